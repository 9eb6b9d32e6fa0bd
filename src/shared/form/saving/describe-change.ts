import type {} from '@ionic/core';
import dayjs from 'dayjs';
import { toPlainText } from '../../text/safe-html';

/** Longer quotes would not fit into the dialog. */
const MAX_QUOTED_TEXT_LENGTH = 300;
/** How many unchanged words are quoted before and after a change. */
const QUOTED_WORD_COUNT_AROUND_CHANGE = 5;

const getNameOrTitle = (record: object): string => {
  const { name, title, description } = record as Partial<Record<string, string>>;
  return name ?? title ?? description ?? '';
};

/** Describes what another user has changed in a field, for example `Título: "Festa"`. */
export function describeOtherUsersChange(
  field: HTMLElement | undefined,
  { former, theirs }: { former: unknown; theirs: unknown },
  translate: (phrase: string) => string,
): string {
  const { label } = (field ?? {}) as Partial<HTMLIonInputElement>;
  const name =
    label ||
    translate(field?.getAttribute('label') ?? field?.getAttribute('heading') ?? '') ||
    field?.querySelector('legend, ion-list-header')?.textContent.trim() ||
    field?.textContent.trim();
  const text = (value: unknown) => {
    const yesOrNo = typeof value === 'boolean' ? (value ? 'Sim' : 'Não') : '';
    const phrase = field?.localName === 'app-audience-field' && !value ? 'Publicar Para Todos' : yesOrNo;
    return translate(phrase) || toDisplayedFieldValue(field, value) || '–';
  };
  return `${name}: "${quoteChangedPassage(text(former), text(theirs))}"`;
}

/** Returns the text from the first to the last changed word, with a few words around it. */
function quoteChangedPassage(oldText: string, newText: string): string {
  const [before, words] = [oldText, newText].map((text) => text.split(/\s+/));
  let [start, end] = [0, words.length];
  while (start < end && words[start] === before[start]) start++;
  while (start < end && words[end - 1] === before[before.length - words.length + end - 1]) end--;
  const [from, to] = [
    Math.max(0, start - QUOTED_WORD_COUNT_AROUND_CHANGE),
    end + QUOTED_WORD_COUNT_AROUND_CHANGE,
  ];
  const passage = (from ? '…' : '') + words.slice(from, to).join(' ');
  return (
    passage.slice(0, MAX_QUOTED_TEXT_LENGTH) +
    (passage.length > MAX_QUOTED_TEXT_LENGTH || to < words.length ? '…' : '')
  );
}

function toDisplayedFieldValue(field: HTMLElement | undefined, value: unknown): string {
  if (Array.isArray(value)) return value.map((part) => toDisplayedFieldValue(field, part)).join(', ');
  if (value && typeof value === 'object') return getNameOrTitle(value);
  const text = typeof value === 'string' ? value : JSON.stringify(value ?? '');
  switch (field?.localName) {
    case 'app-date-field':
      return text && dayjs(text).format(text.includes('T') ? 'D MMM YYYY HH:mm' : 'D MMM YYYY');
    case 'app-rich-text-field':
      return toPlainText(text);
    case 'ion-select':
      return (
        [...field.querySelectorAll('ion-select-option')].find((option) => option.value === value)
          ?.textContent ?? text
      ).trim();
    default:
      return text;
  }
}
