import { EDITABLE } from '../platform/keys';

/** Appends the text to the field, as if the user had typed it. */
export function typeInto(field: HTMLInputElement, text: string): void {
  field.value += text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Records what the user types while the page with the intended field is still loading. */
export function catchTyping() {
  let text = '';
  const recordKey = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey } = event;
    const isText = key.length === 1 && !ctrlKey && !metaKey && (text || key !== ' ');
    const target = event.composedPath()[0] as Element;
    if (!isText || target.matches(EDITABLE)) return;
    // A space would press the focused button again.
    event.preventDefault();
    text += key;
  };
  document.addEventListener('keydown', recordKey, { capture: true });
  return {
    end: () => document.removeEventListener('keydown', recordKey, { capture: true }),
    goOnIn: (field: HTMLInputElement | null) => {
      field?.focus();
      if (field && text) typeInto(field, text);
    },
  };
}
