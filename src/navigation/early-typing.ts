import { TEXT_FIELD_SELECTOR } from '../platform/keyboard';

export function appendTextAsIfTyped(field: HTMLInputElement, text: string): void {
  field.value += text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Records the text that the user types while a page is loading. The text is then added to the page's text field. */
export function recordTypingWhilePageLoads() {
  let text = '';
  const previouslyFocused = document.activeElement;
  const recordKey = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey } = event;
    const isText = key.length === 1 && !ctrlKey && !metaKey && (text || key !== ' ');
    const target = event.composedPath()[0] as Element;
    if (!isText || target.matches(TEXT_FIELD_SELECTOR)) return;
    // A space would press the focused button again.
    event.preventDefault();
    text += key;
  };
  document.addEventListener('keydown', recordKey, { capture: true });
  return {
    stop: () => document.removeEventListener('keydown', recordKey, { capture: true }),
    insertInto: (field: HTMLInputElement | null) => {
      // The user may already be typing in another field.
      const { activeElement } = document;
      if (activeElement === previouslyFocused || !activeElement?.matches(TEXT_FIELD_SELECTOR)) field?.focus();
      if (field && text) appendTextAsIfTyped(field, text);
    },
  };
}
