import { EDITABLE } from '../../platform/keys';
import { giveFocus, isDrawn } from './tab-stops';

const SCROLL_KEYS = ['PageDown', 'PageUp', 'Home', 'End', 'ArrowDown', 'ArrowUp', ' '];

/** A screen opens with the focus on its heading, above what the keys are to scroll. */
export function scrollByKey(event: KeyboardEvent): void {
  const { key } = event;
  if (!SCROLL_KEYS.includes(key) || event.defaultPrevented) return;
  const target = event.target as Element;
  const header = target.closest('ion-header');
  const heading = header && target.closest('h1, ion-title');
  const contents = header?.closest('.ion-page')?.querySelectorAll('ion-content') ?? [];
  const content = [...contents].find(isDrawn) ?? target.closest('ion-content');
  const scroller = content?.shadowRoot?.querySelector<HTMLElement>('.inner-scroll');
  if (!scroller) return;
  if (header && !heading) {
    // A field or button keeps the focus.
    const pages = { PageDown: 0.9, PageUp: -0.9, ArrowDown: 0.1, ArrowUp: -0.1 }[key] ?? 0;
    scroller.scrollBy({ top: pages * scroller.clientHeight, behavior: 'smooth' });
  }
  // The browser scrolls what has the focus once the key has been told.
  if (heading) giveFocus(scroller);
  if (!['Home', 'End'].includes(key) || event.altKey || target.matches(EDITABLE)) return;
  // On its way the browser would pass rows that grow once they are drawn, and miss the end.
  event.preventDefault();
  scroller.scrollTop = key === 'End' ? scroller.scrollHeight : 0;
}
