import { TEXT_FIELD_SELECTOR } from '../../platform/keyboard';

/**
 * Keeps the scroll position when a tap ends an unfinished word.
 *
 * Android's keyboard finishes a word only at the next space. If the user scrolls away from the text field and taps a
 * button, Chrome first finishes the word and scrolls back to the field. Without this function, the tap would then miss
 * the button.
 */
export function keepScrollPositionAtEndOfWord(): void {
  const field = document.activeElement?.closest(TEXT_FIELD_SELECTOR);
  const scroller = field?.closest('ion-content')?.shadowRoot?.querySelector('.inner-scroll');
  if (!field || !scroller) return;
  const { scrollTop } = scroller;
  const restorePosition = () => (scroller.scrollTop = scrollTop);
  field.addEventListener('blur', restorePosition);
  // By then, the browser has moved the focus.
  setTimeout(() => field.removeEventListener('blur', restorePosition));
}
