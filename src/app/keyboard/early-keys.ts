import { typeInto } from '../../navigation/early-typing';
import { stopsIn, topmost } from './tab-stops';

const CHOICES = ['Popover', 'Alert', 'ActionSheet'];
const PRESSES = ['Enter', ' '];
/** How often those on their way are looked for, and how long: if their code got lost, they never come. */
const LOOK = 50;
const LONGEST_WAIT = 3_000;
/** For so long nothing tells that a list was asked for. */
const UNTOLD = 300;
/**
 * The focus is where keys belong. Not yet so on the frame of an alert, which has the focus before its options, and in the
 * list of a select: when that is open, Ionic puts the focus on the chosen option once more.
 */
const READY = ':focus:not(.ion-overlay-wrapper, ion-select-popover *)';

/** Choices take keys only once they stand. What a quick hand presses before waits until then, all in its order. */
export function catchEarlyKeys(isAskedFor: () => boolean): void {
  /** The choices that are on their way in. */
  let coming: Element | undefined;
  /** What was pressed meanwhile, and when the first of it. */
  let waiting: KeyboardEvent[] = [];
  let since = 0;
  /** They did not come: until others are asked for, no key waits. */
  let isVain = false;
  /** When the button of a list was last pressed. */
  let pressedAt = -Infinity;
  const isOnTheWay = () => !!coming?.isConnected || performance.now() - pressedAt < UNTOLD || isAskedFor();

  const deliver = () => {
    const keys = waiting;
    [waiting, coming] = [[], undefined];
    for (const key of keys) press(key);
  };
  const arrive = () => {
    // The framework goes to the option that counts only after it has told that the choices stand.
    const isLost = !!coming?.querySelector('ion-select-popover') && !coming.querySelector(':focus-within');
    if (isLost && performance.now() - since < LONGEST_WAIT) setTimeout(arrive, LOOK);
    else deliver();
  };
  const look = () => {
    if (!waiting.length) return;
    isVain = performance.now() - since > LONGEST_WAIT;
    if (isVain || !isOnTheWay()) deliver();
    else setTimeout(look, LOOK);
  };
  const catchKey = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey) return;
    const isReady = !waiting.length && !!coming?.querySelector(READY);
    // Looked up once: each letter of a long text comes by here.
    const isComing = isOnTheWay();
    isVain &&= isComing;
    if (isReady || isVain || !(waiting.length || isComing)) {
      const [pressed] = event.composedPath() as Element[];
      if (PRESSES.includes(event.key) && pressed.matches('[aria-haspopup]')) pressedAt = performance.now();
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    // A second press on the way to the choices means the same ones.
    if (!waiting.length && PRESSES.includes(event.key)) return;
    if (waiting.push(event) > 1) return;
    since = performance.now();
    setTimeout(look, LOOK);
  };

  document.addEventListener('keydown', catchKey, { capture: true });
  for (const kind of CHOICES) {
    document.addEventListener(`ion${kind}WillPresent`, ({ target }) => {
      coming = target as Element;
      pressedAt = -Infinity;
    });
    document.addEventListener(`ion${kind}DidPresent`, () => setTimeout(arrive));
    // Closed on its way in, it never stands.
    document.addEventListener(`ion${kind}WillDismiss`, ({ target }) => {
      if (target === coming) coming = undefined;
    });
  }
}

/** Does what the browser would have done: a page's own keys move and write nothing. */
function press(event: KeyboardEvent): void {
  const { key, shiftKey } = event;
  let target = document.activeElement as HTMLElement | null;
  while (target?.shadowRoot?.activeElement) target = target.shadowRoot.activeElement as HTMLElement;
  if (!target) return;
  if (key === 'Tab') {
    const stops = stopsIn(topmost() ?? document.body);
    const at = stops.indexOf(target);
    stops.at(shiftKey ? Math.max(at, 0) - 1 : (at + 1) % stops.length)?.focus();
  } else if (key.length === 1 && target instanceof HTMLInputElement) typeInto(target, key);
  else if (PRESSES.includes(key) && !(target instanceof HTMLInputElement)) target.click();
  else target.dispatchEvent(new KeyboardEvent('keydown', event));
}
