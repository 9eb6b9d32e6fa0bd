import { EDITABLE } from '../platform/keys';

/** As if it were typed at the end of the field. */
export function typeInto(field: HTMLInputElement, text: string): void {
  field.value += text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Catches what somebody types while the field is still to come that it is meant for. */
export function catchTyping() {
  let text = '';
  const take = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey } = event;
    const isText = key.length === 1 && !ctrlKey && !metaKey && (text || key !== ' ');
    const target = event.composedPath()[0] as Element;
    if (!isText || target.matches(EDITABLE)) return;
    // A blank would press the button again.
    event.preventDefault();
    text += key;
  };
  document.addEventListener('keydown', take, { capture: true });
  return {
    end: () => document.removeEventListener('keydown', take, { capture: true }),
    goOnIn: (field: HTMLInputElement | null) => {
      field?.focus();
      if (field && text) typeInto(field, text);
    },
  };
}
