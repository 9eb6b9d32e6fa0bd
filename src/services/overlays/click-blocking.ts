/** A second tap within this time may be a double tap, and not meant for a button that has just appeared or changed. */
const SECOND_TAP_PROTECTION_MS = 1_000;

/** The place of the last clicked button. Undefined if the last click did not hit a button. */
let clickedButtonArea: DOMRect | undefined;

document.addEventListener(
  'click',
  ({ target }) => {
    if ((target as Element).matches('.click-shield')) return;
    clickedButtonArea = (target as Element).closest('button, ion-button, ion-item')?.getBoundingClientRect();
  },
  { capture: true },
);

export const getClickedButtonArea = (): DOMRect | undefined => clickedButtonArea;

function cancelEvent(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Adds an invisible element that receives the clicks in a part of the window, given as a CSS `inset` value. */
function createShield(inset: string): HTMLElement {
  const shield = document.createElement('div');
  shield.className = 'click-shield';
  shield.style.cssText = `position: fixed; inset: ${inset}; z-index: 100000`;
  // Without this, pressing the mouse button would take the focus away from the button that was clicked.
  shield.addEventListener('mousedown', cancelEvent);
  document.body.append(shield);
  return shield;
}

/** Blocks clicks in an area of the window for a short time. */
export function blockArea(
  { top, right, bottom, left }: DOMRect,
  durationMs = SECOND_TAP_PROTECTION_MS,
): void {
  const shield = createShield(`${top}px ${innerWidth - right}px ${innerHeight - bottom}px ${left}px`);
  setTimeout(() => shield.remove(), durationMs);
}

/**
 * Blocks the place of the last clicked button for a moment. Call this function before something else appears there, such
 * as a question or the page below a dialog. Otherwise, the second tap of an impatient user would hit it.
 */
export function blockClickedButton(): void {
  if (clickedButtonArea) blockArea(clickedButtonArea);
}

/** Blocks clicks until the returned function is called, so that a double tap does not send a request twice. */
export function blockClicks(): () => void {
  const shield = createShield('0');
  document.addEventListener('click', cancelEvent, { capture: true });
  return () => {
    shield.remove();
    document.removeEventListener('click', cancelEvent, { capture: true });
  };
}

/**
 * Ignores the second click of a double click. If the first click closes a dialog, the second one would hit the page
 * below. The returned function ends this after 300 ms.
 */
export function ignoreSecondClickOfDoubleClicks(): () => void {
  const ignoreSecondClick = (event: MouseEvent) => {
    if (event.detail > 1) event.stopPropagation();
  };
  document.addEventListener('click', ignoreSecondClick, { capture: true });
  return () =>
    setTimeout(() => document.removeEventListener('click', ignoreSecondClick, { capture: true }), 300);
}
