/** Overlays that keep the focus inside while they are open. */
const OVERLAYS =
  ':is(ion-alert, ion-action-sheet, ion-loading, ion-menu.show-menu, ion-modal, ion-popover):not(.overlay-hidden)';

/** List rows. They have a focus style of their own. */
export const ROW = '.row, ion-item';

export const topmost = (): Element | undefined => [...document.querySelectorAll(OVERLAYS)].at(-1);

export const isDrawn = (element: Element): boolean => element.getClientRects().length > 0;

/** Lists the elements that the Tab key reaches, in their order, including those inside Ionic's elements. */
export function stopsIn(element: Element): HTMLElement[] {
  const slotted = element instanceof HTMLSlotElement ? element.assignedElements() : [];
  // For Ionic's elements, `children` leaves out those that the element has created itself.
  const ownChildren = element.shadowRoot?.children ?? element.querySelectorAll(':scope > *');
  const isStop =
    element instanceof HTMLElement &&
    element.tabIndex >= 0 &&
    !element.matches(':disabled, [aria-hidden="true"], [role="alertdialog"]') &&
    isDrawn(element) &&
    getComputedStyle(element).visibility === 'visible';
  return [...(isStop ? [element] : []), ...[...(slotted.length ? slotted : ownChildren)].flatMap(stopsIn)];
}

export function giveFocus(element: HTMLElement): void {
  // The outer element of an Ionic button or row ignores keys. Its inner button reacts to them.
  const button = element.shadowRoot?.querySelector<HTMLElement>('button, a');
  if (!button && element.tabIndex < 0) {
    element.tabIndex = -1;
    if (!element.matches(ROW)) element.style.outline = 'none';
  }
  (button ?? element).focus({ preventScroll: true });
}
