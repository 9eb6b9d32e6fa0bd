import { Directive } from '@angular/core';

/** Icons stand beside words, or in buttons that have a name: read out, they would only repeat it. */
@Directive({ selector: 'ion-icon', host: { 'aria-hidden': 'true' } })
export class HiddenIcon {}
