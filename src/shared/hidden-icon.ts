import { Directive } from '@angular/core';

/**
 * Hides icons from screen readers, because most icons only repeat the text beside them. To give an icon a name, use
 * `[aria-label]`: icons with `[attr.aria-label]` are hidden, too.
 */
@Directive({ selector: 'ion-icon:not([aria-label])', host: { 'aria-hidden': 'true' } })
export class HiddenIcon {}
