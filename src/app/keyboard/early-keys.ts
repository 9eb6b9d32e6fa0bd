import { appendTypedText } from '../../navigation/early-typing';
import { findTopmostOverlay, listTabStops } from './tab-stops';

const CHOICE_OVERLAYS = ['Popover', 'Alert', 'ActionSheet'];
const PRESS_KEYS = ['Enter', ' '];
/**
 * How often waiting keys are checked, and how long they wait at most. If the code of a list fails to load, the list
 * never opens.
 */
const CHECK_INTERVAL_MS = 50;
const MAX_WAIT_MS = 3_000;
/** A list may take this long to open after its button was pressed. No event announces the list before that. */
const MAX_OPENING_DELAY_MS = 300;
/**
 * An opening list that can take keys has the focus inside. Two elements get the focus too early and don't count: the
 * frame of an alert, and the options of a select, where Ionic moves the focus once more after opening.
 */
const READY_FOCUS_SELECTOR = ':focus:not(.ion-overlay-wrapper, ion-select-popover *)';

/**
 * Holds back the keys that the user presses while a list of choices (popover, alert or action sheet) is still opening.
 * Without this, the keys would act on the page below.
 *
 * The held keys are replayed in their order as soon as the list can take them, or after `MAX_WAIT_MS` if it never
 * opens. `isListLoading` returns true while the code of a list is still loading.
 */
export function holdKeysWhileListOpens(isListLoading: () => boolean): void {
  /** The list that is opening. */
  let openingOverlay: Element | undefined;
  /** The held keys, and the time of the first one. */
  let heldKeys: KeyboardEvent[] = [];
  let heldSince = 0;
  /** True if the list has not opened in time. Keys are then no longer held back until another list is opening. */
  let hasTimedOut = false;
  /** The time at which a button that opens a list was last pressed. */
  let buttonPressedAt = -Infinity;
  const isListOpening = () =>
    !!openingOverlay?.isConnected ||
    performance.now() - buttonPressedAt < MAX_OPENING_DELAY_MS ||
    isListLoading();

  const replayHeldKeys = () => {
    const keys = heldKeys;
    [heldKeys, openingOverlay] = [[], undefined];
    for (const key of keys) replayKey(key);
  };
  const replayOnceFocused = () => {
    // Ionic focuses the selected option of a select only after its event for the end of the opening.
    const isFocusMissing =
      !!openingOverlay?.querySelector('ion-select-popover') && !openingOverlay.querySelector(':focus-within');
    if (isFocusMissing && performance.now() - heldSince < MAX_WAIT_MS)
      setTimeout(replayOnceFocused, CHECK_INTERVAL_MS);
    else replayHeldKeys();
  };
  const checkHeldKeys = () => {
    if (!heldKeys.length) return;
    hasTimedOut = performance.now() - heldSince > MAX_WAIT_MS;
    if (hasTimedOut || !isListOpening()) replayHeldKeys();
    else setTimeout(checkHeldKeys, CHECK_INTERVAL_MS);
  };
  const holdKey = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey) return;
    const canTakeKeys = !heldKeys.length && !!openingOverlay?.querySelector(READY_FOCUS_SELECTOR);
    // Computed once, because this runs at each keystroke of a long text.
    const isOpening = isListOpening();
    hasTimedOut &&= isOpening;
    if (canTakeKeys || hasTimedOut || !(heldKeys.length || isOpening)) {
      const [pressedElement] = event.composedPath() as Element[];
      if (PRESS_KEYS.includes(event.key) && pressedElement.matches('[aria-haspopup]'))
        buttonPressedAt = performance.now();
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    // Pressing the same button again must not choose the first option.
    if (!heldKeys.length && PRESS_KEYS.includes(event.key)) return;
    if (heldKeys.push(event) > 1) return;
    heldSince = performance.now();
    setTimeout(checkHeldKeys, CHECK_INTERVAL_MS);
  };

  document.addEventListener('keydown', holdKey, { capture: true });
  for (const kind of CHOICE_OVERLAYS) {
    document.addEventListener(`ion${kind}WillPresent`, ({ target }) => {
      openingOverlay = target as Element;
      buttonPressedAt = -Infinity;
    });
    document.addEventListener(`ion${kind}DidPresent`, () => setTimeout(replayOnceFocused));
    // A list that is closed while it is still opening never takes keys.
    document.addEventListener(`ion${kind}WillDismiss`, ({ target }) => {
      if (target === openingOverlay) openingOverlay = undefined;
    });
  }
}

/**
 * Does what the browser would do for this key. Browsers ignore the default actions of keyboard events that a script
 * dispatches.
 */
function replayKey(event: KeyboardEvent): void {
  const { key, shiftKey } = event;
  let target = document.activeElement as HTMLElement | null;
  while (target?.shadowRoot?.activeElement) target = target.shadowRoot.activeElement as HTMLElement;
  if (!target) return;
  if (key === 'Tab') {
    const stops = listTabStops(findTopmostOverlay() ?? document.body);
    const currentStop = stops.indexOf(target);
    stops.at(shiftKey ? Math.max(currentStop, 0) - 1 : (currentStop + 1) % stops.length)?.focus();
  } else if (key.length === 1 && target instanceof HTMLInputElement) appendTypedText(target, key);
  else if (PRESS_KEYS.includes(key) && !(target instanceof HTMLInputElement)) target.click();
  else target.dispatchEvent(new KeyboardEvent('keydown', event));
}
