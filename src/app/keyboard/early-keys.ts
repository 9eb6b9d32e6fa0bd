import { appendTextAsIfTyped } from '../../navigation/early-typing';
import { getFocusedElement } from '../../platform/keyboard';
import { findTopmostOverlay, listTabStopsInside } from './tab-stops';

const IONIC_OVERLAYS_WITH_CHOICES = ['Popover', 'Alert', 'ActionSheet'];
const KEYS_THAT_PRESS_BUTTONS = ['Enter', ' '];
/**
 * How often to check whether a list of choices has opened, and when to stop waiting. A list never opens if its code
 * can't be loaded.
 */
const HELD_KEYS_CHECK_INTERVAL_MS = 50;
const HELD_KEYS_TIMEOUT_MS = 3_000;
/** After a button is pressed, its list can take this long to open. Keys pressed in this time belong to the list. */
const MAX_TIME_TO_OPEN_LIST_MS = 300;
/**
 * Matches the focused element of a list of choices that already reacts to keys. The frame of an alert and the options
 * of a select are left out, because Ionic focuses them before the list reacts.
 */
const FOCUSED_ELEMENT_IN_OPEN_LIST_SELECTOR = ':focus:not(.ion-overlay-wrapper, ion-select-popover *)';

/**
 * Holds back the keys that the user presses while a list of choices (popover, alert or action sheet) is still opening.
 * Without this, the keys would act on the page below the list.
 *
 * When the list is open, it receives the held keys in the same order. If the list has not opened after three seconds,
 * the page receives them. `isListLoading` returns true while the code of a list is still loading.
 */
export function delayKeysUntilChoiceListIsOpen(isListLoading: () => boolean): void {
  let openingOverlay: Element | undefined;
  /** The keys that the user has pressed while a list of choices was opening, and the time of the first one. */
  let heldKeys: KeyboardEvent[] = [];
  let heldSince = 0;
  /**
   * True if a list of choices has not opened after three seconds. Keys then go to the page without delay, until the
   * user opens another list.
   */
  let hasTimedOut = false;
  /** The time at which a button that opens a list was last pressed. */
  let buttonPressedAt = -Infinity;
  const isListOpening = () =>
    !!openingOverlay?.isConnected ||
    performance.now() - buttonPressedAt < MAX_TIME_TO_OPEN_LIST_MS ||
    isListLoading();

  const replayHeldKeys = () => {
    const keys = heldKeys;
    [heldKeys, openingOverlay] = [[], undefined];
    for (const key of keys) simulateKeyPress(key);
  };
  const replayOnceFocused = () => {
    // Ionic focuses the selected option only some time after the list has opened.
    const isFocusMissing =
      !!openingOverlay?.querySelector('ion-select-popover') && !openingOverlay.querySelector(':focus-within');
    if (isFocusMissing && performance.now() - heldSince < HELD_KEYS_TIMEOUT_MS)
      setTimeout(replayOnceFocused, HELD_KEYS_CHECK_INTERVAL_MS);
    else replayHeldKeys();
  };
  const checkHeldKeys = () => {
    if (!heldKeys.length) return;
    hasTimedOut = performance.now() - heldSince > HELD_KEYS_TIMEOUT_MS;
    if (hasTimedOut || !isListOpening()) replayHeldKeys();
    else setTimeout(checkHeldKeys, HELD_KEYS_CHECK_INTERVAL_MS);
  };
  const holdKey = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey) return;
    const canTakeKeys =
      !heldKeys.length && !!openingOverlay?.querySelector(FOCUSED_ELEMENT_IN_OPEN_LIST_SELECTOR);
    const isOpening = isListOpening();
    hasTimedOut &&= isOpening;
    if (canTakeKeys || hasTimedOut || !(heldKeys.length || isOpening)) {
      const [pressedElement] = event.composedPath() as Element[];
      if (KEYS_THAT_PRESS_BUTTONS.includes(event.key) && pressedElement.matches('[aria-haspopup]'))
        buttonPressedAt = performance.now();
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    // If the user presses Enter twice on the button that opens the list, the second press must not choose the first
    // option.
    if (!heldKeys.length && KEYS_THAT_PRESS_BUTTONS.includes(event.key)) return;
    if (heldKeys.push(event) > 1) return;
    heldSince = performance.now();
    setTimeout(checkHeldKeys, HELD_KEYS_CHECK_INTERVAL_MS);
  };

  document.addEventListener('keydown', holdKey, { capture: true });
  for (const kind of IONIC_OVERLAYS_WITH_CHOICES) {
    document.addEventListener(`ion${kind}WillPresent`, ({ target }) => {
      openingOverlay = target as Element;
      buttonPressedAt = -Infinity;
    });
    document.addEventListener(`ion${kind}DidPresent`, () => setTimeout(replayOnceFocused));
    // If the user closes a list of choices before it is fully open, the page receives the keys that were held back.
    document.addEventListener(`ion${kind}WillDismiss`, ({ target }) => {
      if (target === openingOverlay) openingOverlay = undefined;
    });
  }
}

/** Does what the browser would do for this key. Browsers ignore keys that a script sends. */
function simulateKeyPress(heldKeyEvent: KeyboardEvent): void {
  const { key, shiftKey } = heldKeyEvent;
  const target = getFocusedElement();
  if (!target) return;
  if (key === 'Tab') {
    const stops = listTabStopsInside(findTopmostOverlay() ?? document.body);
    const currentStop = stops.indexOf(target);
    stops.at(shiftKey ? Math.max(currentStop, 0) - 1 : (currentStop + 1) % stops.length)?.focus();
  } else if (key.length === 1 && target instanceof HTMLInputElement) appendTextAsIfTyped(target, key);
  else if (KEYS_THAT_PRESS_BUTTONS.includes(key) && !(target instanceof HTMLInputElement)) target.click();
  else target.dispatchEvent(new KeyboardEvent('keydown', heldKeyEvent));
}
