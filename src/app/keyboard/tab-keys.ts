import { findTopmostOverlay, focusWithoutScrolling, isDisplayed, listTabStopsInside } from './tab-stops';

/**
 * An invisible tab stop at the end of an open dialog. When the Tab key reaches it, the focus returns to the dialog's
 * first element.
 */
const overlayEdge = document.createElement('span');
overlayEdge.tabIndex = 0;
overlayEdge.ariaHidden = 'true';
/** An invisible element that determines where the Tab key continues: at the next tab stop after this element. */
export const tabStart = document.createElement('span');
tabStart.tabIndex = 0;
tabStart.addEventListener('blur', () => tabStart.remove());
/**
 * For each ancestor of the focused element, such as a list, the child before the one that contains the focus. If the
 * focused element is deleted, the Tab key continues after this child.
 */
export const siblingsBeforeFocus = new WeakMap<Element, Element | null>();

/** In Firefox, each scrolling area is a tab stop, but doesn't show the focus. The Tab key skips them. */
export function skipScrollingAreas({ key }: KeyboardEvent): void {
  if (key !== 'Tab') return;
  for (const { shadowRoot } of document.querySelectorAll('ion-content')) {
    const scroller = shadowRoot?.querySelector<HTMLElement>('.inner-scroll:not([tabindex])');
    if (!scroller) continue;
    scroller.tabIndex = -1;
    // The browser moves the focus after this event.
    setTimeout(() => scroller.removeAttribute('tabindex'));
  }
}

/** If the user has scrolled away from the focused element, the Tab key continues with the first element in view. */
export function moveTabStartToVisibleElement({ key, shiftKey }: KeyboardEvent): void {
  const focused = document.activeElement;
  const content = focused?.closest('ion-content');
  if (key !== 'Tab' || shiftKey || !focused || !content) return;
  const previousSibling = siblingsBeforeFocus.get(focused);
  const view = content.getBoundingClientRect();
  const { top, bottom } = focused.getBoundingClientRect();
  const isContainer = focused.matches('ion-content, [tabindex="-1"]');
  if (previousSibling?.isConnected) previousSibling.after(tabStart);
  // The focused element is a container, not a tab stop. The Tab key continues with the first tab stop inside it.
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
 * Keeps the focus inside an open dialog: after the last element, the Tab key returns to the first one. Ionic's own code
 * skips some text fields and date wheels.
 */
export function keepTabFocusInOpenDialog({ key, shiftKey }: KeyboardEvent): void {
  if (key !== 'Tab') return;
  const overlay = findTopmostOverlay();
  // A dialog that is closing has lost the focus, and must not get it back.
  if (!overlay?.contains(document.activeElement)) return;
  // Without this extra tab stop, the focus would leave the dialog for a moment, and the page below would scroll.
  if (shiftKey) overlay.prepend(overlayEdge);
  else overlay.append(overlayEdge);
  const returnFocus = (event: FocusEvent) => {
    const target = event.target as Element;
    if (overlay.contains(target) && !target.matches('[aria-hidden="true"]')) return;
    const next = listTabStopsInside(overlay).at(shiftKey ? -1 : 0);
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

/** Scrolls the whole text field into view. Browsers show only the line with the cursor. */
export function scrollFocusedTextFieldIntoView({ key }: KeyboardEvent): void {
  const show = () => document.activeElement?.closest('ion-textarea')?.scrollIntoView({ block: 'nearest' });
  if (key === 'Tab') setTimeout(show);
}
