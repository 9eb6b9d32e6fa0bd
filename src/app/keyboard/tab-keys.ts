import { giveFocus, isDrawn, stopsIn, topmost } from './tab-stops';

/** Beyond this end of what is open the Tab key begins anew. */
const edge = document.createElement('span');
edge.tabIndex = 0;
edge.ariaHidden = 'true';
/** From here the browser looks for the next stop of the Tab key itself. */
export const tabStart = document.createElement('span');
tabStart.tabIndex = 0;
tabStart.addEventListener('blur', () => tabStart.remove());
/**
 * For each element around the last focus, what stood in it just before the way there: once what had the focus is gone, the
 * Tab key goes on from this place.
 */
export const gaps = new WeakMap<Element, Element | null>();

/** Who has scrolled away from what has the focus goes on with what they see. */
export function tabIntoView({ key, shiftKey }: KeyboardEvent): void {
  const focused = document.activeElement;
  const content = focused?.closest('ion-content');
  if (key !== 'Tab' || shiftKey || !focused || !content) return;
  const gap = gaps.get(focused);
  const view = content.getBoundingClientRect();
  const { top, bottom } = focused.getBoundingClientRect();
  const holdsOthers = focused.matches('ion-content, [tabindex="-1"]');
  if (gap?.isConnected) gap.after(tabStart);
  // From what is no stop itself, the browser would go back to the first one if none is left below.
  else if (holdsOthers && top > view.top) focused.prepend(tabStart);
  else if (!holdsOthers && bottom > view.top && top < view.bottom) return;
  else {
    const first = [...content.querySelectorAll('*')].find(
      (element) =>
        !element.closest('[slot="fixed"]') &&
        isDrawn(element) &&
        element.getBoundingClientRect().top >= view.top,
    );
    first?.before(tabStart);
  }
  giveFocus(tabStart);
}

/** Past the last stop of what is open comes its first. The framework overlooks fields and wheels, or lets the focus out. */
export function goRound({ key, shiftKey }: KeyboardEvent): void {
  if (key !== 'Tab') return;
  const open = topmost();
  // What fades away holds the keys no longer.
  if (!open?.contains(document.activeElement)) return;
  // On its way out the focus would scroll what lies below.
  if (shiftKey) open.prepend(edge);
  else open.append(edge);
  const stay = (event: FocusEvent) => {
    const target = event.target as Element;
    if (open.contains(target) && !target.matches('[aria-hidden="true"]')) return;
    const next = stopsIn(open).at(shiftKey ? -1 : 0);
    if (!next) return;
    event.stopImmediatePropagation();
    next.focus();
  };
  addEventListener('focus', stay, { capture: true, once: true });
  setTimeout(() => {
    removeEventListener('focus', stay, { capture: true });
    edge.remove();
  });
}

/** Of a text field with several lines, the browser brings only the cursor's into sight. */
export function showWhole({ key }: KeyboardEvent): void {
  const show = () => document.activeElement?.closest('ion-textarea')?.scrollIntoView({ block: 'nearest' });
  if (key === 'Tab') setTimeout(show);
}
