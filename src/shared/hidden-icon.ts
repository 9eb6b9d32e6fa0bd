import { Directive } from '@angular/core';

/**
 * Hides icons from screen readers, because the text beside an icon or the name of its button already says the same. An
 * icon with a meaning of its own needs `[aria-label]`. With `[attr.aria-label]` it would still be hidden, because
 * Angular's selectors don't match that binding.
 */
@Directive({ selector: 'ion-icon:not([aria-label])', host: { 'aria-hidden': 'true' } })
export class HiddenIcon {}
