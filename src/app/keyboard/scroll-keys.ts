import { TEXT_FIELD_SELECTOR } from '../../platform/keyboard';
import { focusWithoutScrolling, isDisplayed } from './tab-stops';

const SCROLL_KEYS = ['PageDown', 'PageUp', 'Home', 'End', 'ArrowDown', 'ArrowUp', ' '];

/**
 * Lets keys such as PageDown scroll a newly opened page. The focus is then on the page's heading, which lies outside
 * the scrolling content.
 */
export function scrollPageByKey(event: KeyboardEvent): void {
  const { key } = event;
  if (!SCROLL_KEYS.includes(key) || event.defaultPrevented) return;
  const target = event.target as Element;
  const header = target.closest('ion-header');
  const heading = header && target.closest('h1, ion-title');
  const contents = header?.closest('.ion-page')?.querySelectorAll('ion-content') ?? [];
  const content = [...contents].find(isDisplayed) ?? target.closest('ion-content');
  const scroller = content?.shadowRoot?.querySelector<HTMLElement>('.inner-scroll');
  if (!scroller) return;
  if (header && !heading) {
    // Scrolls without moving the focus, which belongs to a text field or button in the header.
    const pages = { PageDown: 0.9, PageUp: -0.9, ArrowDown: 0.1, ArrowUp: -0.1 }[key] ?? 0;
    scroller.scrollBy({ top: pages * scroller.clientHeight, behavior: 'smooth' });
  }
  // Focuses the scrolling element. The browser handles the key after this event, and then scrolls this element.
  if (heading) focusWithoutScrolling(scroller);
  if (!['Home', 'End'].includes(key) || event.altKey || target.matches(TEXT_FIELD_SELECTOR)) return;
  // The browser would scroll smoothly and miss the end, because rows change their height when they are first drawn.
  event.preventDefault();
  scroller.scrollTop = key === 'End' ? scroller.scrollHeight : 0;
}
