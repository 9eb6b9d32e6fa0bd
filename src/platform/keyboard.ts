/**
 * Elements in which the user types text. The app must not use keys that are pressed there, for example for scrolling.
 */
export const TEXT_FIELD_SELECTOR = 'input, textarea, [contenteditable]';

/** Guesses whether the device has a physical keyboard: devices with a mouse usually have one. */
export const hasPhysicalKeyboard = (): boolean => matchMedia('(hover: hover) and (pointer: fine)').matches;

/** Returns the element that receives the pressed keys. It may be inside one of Ionic's elements. */
export function getFocusedElement(): HTMLElement | null {
  let focused = document.activeElement as HTMLElement | null;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement as HTMLElement;
  return focused;
}
