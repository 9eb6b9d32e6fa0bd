import { typeInto } from '../../navigation/early-typing';
import { stopsIn, topmost } from './tab-stops';

const CHOICES = ['Popover', 'Alert', 'ActionSheet'];
const PRESSES = ['Enter', ' '];
/**
 * How often waiting keys are checked, and how long they wait at most. If the code of a list fails to load, the list
 * never opens.
 */
const LOOK = 50;
const LONGEST_WAIT = 3_000;
/** A list may take this long to open after its button was pressed. No event announces the list before that. */
const UNTOLD = 300;
/**
 * An opening list that can take keys has the focus inside. Two elements get the focus too early and don't count: the
 * frame of an alert, and the options of a select, where Ionic moves the focus once more after opening.
 */
const READY = ':focus:not(.ion-overlay-wrapper, ion-select-popover *)';

/**
 * Holds back the keys that the user presses while a list of choices (popover, alert or action sheet) is still opening.
 * Without this, the keys would act on the page below.
 *
 * The held keys are replayed in their order as soon as the list can take them, or after `LONGEST_WAIT` if it never
 * opens. `isListLoading` returns true while the code of a list is still loading.
 */
export function catchEarlyKeys(isListLoading: () => boolean): void {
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
    !!openingOverlay?.isConnected || performance.now() - buttonPressedAt < UNTOLD || isListLoading();

  const replayHeldKeys = () => {
    const keys = heldKeys;
    [heldKeys, openingOverlay] = [[], undefined];
    for (const key of keys) press(key);
  };
  const replayOnceFocused = () => {
    // Ionic focuses the selected option of a select only after its event for the end of the opening.
    const isFocusMissing =
      !!openingOverlay?.querySelector('ion-select-popover') && !openingOverlay.querySelector(':focus-within');
    if (isFocusMissing && performance.now() - heldSince < LONGEST_WAIT) setTimeout(replayOnceFocused, LOOK);
    else replayHeldKeys();
  };
  const checkHeldKeys = () => {
    if (!heldKeys.length) return;
    hasTimedOut = performance.now() - heldSince > LONGEST_WAIT;
    if (hasTimedOut || !isListOpening()) replayHeldKeys();
    else setTimeout(checkHeldKeys, LOOK);
  };
  const holdKey = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey) return;
    const canTakeKeys = !heldKeys.length && !!openingOverlay?.querySelector(READY);
    // Computed once, because this runs at each keystroke of a long text.
    const isOpening = isListOpening();
    hasTimedOut &&= isOpening;
    if (canTakeKeys || hasTimedOut || !(heldKeys.length || isOpening)) {
      const [pressedElement] = event.composedPath() as Element[];
      if (PRESSES.includes(event.key) && pressedElement.matches('[aria-haspopup]'))
        buttonPressedAt = performance.now();
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    // Pressing the same button again must not choose the first option.
    if (!heldKeys.length && PRESSES.includes(event.key)) return;
    if (heldKeys.push(event) > 1) return;
    heldSince = performance.now();
    setTimeout(checkHeldKeys, LOOK);
  };

  document.addEventListener('keydown', holdKey, { capture: true });
  for (const kind of CHOICES) {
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
function press(event: KeyboardEvent): void {
  const { key, shiftKey } = event;
  let target = document.activeElement as HTMLElement | null;
  while (target?.shadowRoot?.activeElement) target = target.shadowRoot.activeElement as HTMLElement;
  if (!target) return;
  if (key === 'Tab') {
    const stops = stopsIn(topmost() ?? document.body);
    const currentStop = stops.indexOf(target);
    stops.at(shiftKey ? Math.max(currentStop, 0) - 1 : (currentStop + 1) % stops.length)?.focus();
  } else if (key.length === 1 && target instanceof HTMLInputElement) typeInto(target, key);
  else if (PRESSES.includes(key) && !(target instanceof HTMLInputElement)) target.click();
  else target.dispatchEvent(new KeyboardEvent('keydown', event));
}
