import type {} from '@ionic/core';
import dayjs from 'dayjs';
import { striptags } from '../text/safe-html';

/** The most that fits into a question. */
const LONGEST = 300;

const recordName = (record: object): string => {
  const { name, title, description } = record as Partial<Record<string, string>>;
  return name ?? title ?? description ?? '';
};

/** Another value of a field under the name that the field has on screen: `Título: "Festa"`. */
export function inWords(
  field: HTMLElement | undefined,
  value: unknown,
  translate: (phrase: string) => string,
): string {
  const { label } = (field ?? {}) as Partial<HTMLIonInputElement>;
  const name =
    label ||
    translate(field?.getAttribute('label') ?? field?.getAttribute('heading') ?? '') ||
    field?.querySelector('legend, ion-list-header')?.textContent.trim() ||
    field?.textContent.trim();
  const choice = typeof value === 'boolean' ? (value ? 'Sim' : 'Não') : '';
  const phrase = field?.localName === 'app-audience-field' && !value ? 'Publicar Para Todos' : choice;
  const text = translate(phrase) || said(field, value) || '–';
  return `${name}: "${text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text}"`;
}

function said(field: HTMLElement | undefined, value: unknown): string {
  if (Array.isArray(value)) return value.map((part) => said(field, part)).join(', ');
  if (value && typeof value === 'object') return recordName(value);
  const text = typeof value === 'string' ? value : JSON.stringify(value ?? '');
  switch (field?.localName) {
    case 'app-date-field':
      return text && dayjs(text).format(text.includes('T') ? 'D MMM YYYY HH:mm' : 'D MMM YYYY');
    case 'app-rich-text-field':
      return striptags(text);
    case 'ion-select':
      return (
        [...field.querySelectorAll('ion-select-option')].find((option) => option.value === value)
          ?.textContent ?? text
      ).trim();
    default:
      return text;
  }
}
