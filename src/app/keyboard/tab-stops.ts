/** Overlays that keep the focus inside while they are open. */
const OPEN_OVERLAY_SELECTOR =
  ':is(ion-alert, ion-action-sheet, ion-loading, ion-menu.show-menu, ion-modal, ion-popover):not(.overlay-hidden)';

/** List rows. They show the focus with their own style instead of an outline. */
export const LIST_ROW_SELECTOR = '.row, ion-item';

export const findTopmostOverlay = (): Element | undefined =>
  [...document.querySelectorAll(OPEN_OVERLAY_SELECTOR)].at(-1);

export const isDisplayed = (element: Element): boolean => element.getClientRects().length > 0;

/** Lists the elements that the Tab key reaches, in their order, including those inside Ionic's elements. */
export function listTabStopsInside(container: Element): HTMLElement[] {
  const slotted = container instanceof HTMLSlotElement ? container.assignedElements() : [];
  // Unlike `children`, `querySelectorAll` also returns elements that an Ionic component has created itself.
  const ownChildren = container.shadowRoot?.children ?? container.querySelectorAll(':scope > *');
  const isStop =
    container instanceof HTMLElement &&
    container.tabIndex >= 0 &&
    !container.matches(':disabled, [aria-hidden="true"], [role="alertdialog"]') &&
    isDisplayed(container) &&
    getComputedStyle(container).visibility === 'visible';
  return [
    ...(isStop ? [container] : []),
    ...[...(slotted.length ? slotted : ownChildren)].flatMap(listTabStopsInside),
  ];
}

export function focusWithoutScrolling(element: HTMLElement): void {
  // An Ionic button or row reacts to keys only if the native button inside it has the focus.
  const button = element.shadowRoot?.querySelector<HTMLElement>('button, a');
  if (!button && element.tabIndex < 0) {
    element.tabIndex = -1;
    if (!element.matches(LIST_ROW_SELECTOR)) element.style.outline = 'none';
  }
  (button ?? element).focus({ preventScroll: true });
}
