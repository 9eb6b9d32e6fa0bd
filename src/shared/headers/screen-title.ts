import { Directive } from '@angular/core';

/** The title of a screen is its first heading, where screen readers begin. */
@Directive({ selector: 'ion-title', host: { role: 'heading', 'aria-level': '1' } })
export class ScreenTitle {}
