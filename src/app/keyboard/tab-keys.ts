import { findTopmostOverlay, focusWithoutScrolling, isDisplayed, listTabStops } from './tab-stops';

/**
 * Placed at the end of an open overlay. When the Tab key reaches it, the focus continues at the overlay's other end.
 */
const overlayEdge = document.createElement('span');
overlayEdge.tabIndex = 0;
overlayEdge.ariaHidden = 'true';
/** Placed in front of the element that the Tab key should reach next. The browser continues from here. */
export const tabStart = document.createElement('span');
tabStart.tabIndex = 0;
tabStart.addEventListener('blur', () => tabStart.remove());
/**
 * For each ancestor of the last focused element: the sibling before the child that contained the focus. If that child
 * is removed, the Tab key continues after this sibling.
 */
export const siblingsBeforeFocus = new WeakMap<Element, Element | null>();

/** If the user has scrolled away from the focused element, the Tab key continues with the first element in view. */
export function continueTabInView({ key, shiftKey }: KeyboardEvent): void {
  const focused = document.activeElement;
  const content = focused?.closest('ion-content');
  if (key !== 'Tab' || shiftKey || !focused || !content) return;
  const previousSibling = siblingsBeforeFocus.get(focused);
  const view = content.getBoundingClientRect();
  const { top, bottom } = focused.getBoundingClientRect();
  const isContainer = focused.matches('ion-content, [tabindex="-1"]');
  if (previousSibling?.isConnected) previousSibling.after(tabStart);
  // A container is no tab stop. If no stop follows it, the browser would return to the first one of the document.
  else if (isContainer && top > view.top) focused.prepend(tabStart);
  else if (!isContainer && bottom > view.top && top < view.bottom) return;
  else {
    const firstInView = [...content.querySelectorAll('*')].find(
      (element) =>
        !element.closest('[slot="fixed"]') &&
        isDisplayed(element) &&
        element.getBoundingClientRect().top >= view.top,
    );
    firstInView?.before(tabStart);
  }
  focusWithoutScrolling(tabStart);
}

/**
 * Keeps the Tab key inside an open overlay: after the last element comes the first. Ionic does so, too, but skips some
 * text fields and date wheels, or lets the focus out.
 */
export function keepTabInOverlay({ key, shiftKey }: KeyboardEvent): void {
  if (key !== 'Tab') return;
  const overlay = findTopmostOverlay();
  // An overlay that is closing does not keep the focus.
  if (!overlay?.contains(document.activeElement)) return;
  // Without `edge`, the focus would leave the overlay for a moment, and the page below would scroll.
  if (shiftKey) overlay.prepend(overlayEdge);
  else overlay.append(overlayEdge);
  const returnFocus = (event: FocusEvent) => {
    const target = event.target as Element;
    if (overlay.contains(target) && !target.matches('[aria-hidden="true"]')) return;
    const next = listTabStops(overlay).at(shiftKey ? -1 : 0);
    if (!next) return;
    event.stopImmediatePropagation();
    next.focus();
  };
  addEventListener('focus', returnFocus, { capture: true, once: true });
  setTimeout(() => {
    removeEventListener('focus', returnFocus, { capture: true });
    overlayEdge.remove();
  });
}

/** Browsers scroll only the line with the cursor into view. This shows the whole text field. */
export function scrollToWholeTextField({ key }: KeyboardEvent): void {
  const show = () => document.activeElement?.closest('ion-textarea')?.scrollIntoView({ block: 'nearest' });
  if (key === 'Tab') setTimeout(show);
}
