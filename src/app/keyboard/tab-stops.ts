/** What keeps the focus while it is open. */
const OVERLAYS =
  ':is(ion-alert, ion-action-sheet, ion-loading, ion-menu.show-menu, ion-modal, ion-popover):not(.overlay-hidden)';

/** A row of a list shows its focus by itself. */
export const ROW = '.row, ion-item';

export const topmost = (): Element | undefined => [...document.querySelectorAll(OVERLAYS)].at(-1);

export const isDrawn = (element: Element): boolean => element.getClientRects().length > 0;

/** What the Tab key stops at, in its order, also inside the framework's elements. */
export function stopsIn(element: Element): HTMLElement[] {
  const slotted = element instanceof HTMLSlotElement ? element.assignedElements() : [];
  // The framework's elements leave out of `children` what they have made themselves.
  const own = element.shadowRoot?.children ?? element.querySelectorAll(':scope > *');
  const isStop =
    element instanceof HTMLElement &&
    element.tabIndex >= 0 &&
    !element.matches(':disabled, [aria-hidden="true"], [role="alertdialog"]') &&
    isDrawn(element) &&
    getComputedStyle(element).visibility === 'visible';
  return [...(isStop ? [element] : []), ...[...(slotted.length ? slotted : own)].flatMap(stopsIn)];
}

export function giveFocus(element: HTMLElement): void {
  // No key can press the shell of a button or row.
  const button = element.shadowRoot?.querySelector<HTMLElement>('button, a');
  if (!button && element.tabIndex < 0) {
    element.tabIndex = -1;
    if (!element.matches(ROW)) element.style.outline = 'none';
  }
  (button ?? element).focus({ preventScroll: true });
}
