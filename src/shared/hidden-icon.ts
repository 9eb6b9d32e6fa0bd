import { Directive } from '@angular/core';

/**
 * Icons stand beside words, or in buttons that have a name: read out, they would only repeat it.
 * One that says something by itself has an `[aria-label]`, which is found here as `[attr.aria-label]` is not.
 */
@Directive({ selector: 'ion-icon:not([aria-label])', host: { 'aria-hidden': 'true' } })
export class HiddenIcon {}
