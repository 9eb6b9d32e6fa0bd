import dayjs from 'dayjs';
import { catchError, forkJoin, map, type Observable, of, throwError } from 'rxjs';
import { toComparableText } from '../../records/file-address';
import { isNotFound, isUnreachable } from '../../services/busy';
import { escapeHtml, lettersOf, withoutMentioned } from '../text/safe-html';

/** What was sent, and not refused. It may have arrived. */
export interface Sent<Value> {
  value: Value;
  at: number;
  /** What its list had before; missing where that is not known. */
  before?: readonly string[];
}

/** How something new is known again among what the server has. */
export interface Recognition<Stored extends object> {
  /** Brings what its list leaves out. Missing where the list tells everything. */
  load?: (id: number) => Observable<Stored | null>;
  /** The fields of the form, as far as the server tells them. */
  read?: (stored: Stored) => object;
  /** The list has everybody's, and does not say whose they are. */
  isAnybodys?: boolean;
}

export interface Arrival<Stored> {
  record: Stored;
  /** Else it may be an older one of the same words, or something of which the server has told too little. */
  isSure: boolean;
}

type Fields = Record<string, unknown>;

interface Reading {
  /** When it was sent. */
  at: number;
  /** How much of a text counts, where it may be shortened. */
  length?: number;
}

/** Lists may shorten a text; its beginning tells it from most others. */
const BEGINNING = 30;
/** So many of them are asked for in full. */
const MOST = 5;

/** How records name their author, and how they stand. */
const authors = ['createdBy', 'creator'];
const statuses = ['status', 'statusString'];
const firstOf = (names: readonly string[], record: object) =>
  names.map((name) => (record as Fields)[name]).find(Boolean);

/** Somebody has decided against it meanwhile. */
export const isRejected = (record: object): boolean => firstOf(statuses, record) === 'REJECTED';

const isFields = (value: unknown): value is Fields => !!value && typeof value === 'object';
const isEmpty = (value: unknown) => !value || (Array.isArray(value) && !value.length);

function isSameText(told: string, sent: string, { at, length }: Reading): boolean {
  if ([told, sent].every((text) => /^\d{4}-\d\d-\d\dT/.test(text))) {
    const [start, wanted] = [Date.parse(told), Date.parse(sent)];
    // What was to begin at once may have begun only when it arrived.
    return dayjs(start).isSame(wanted, 'minute') || (wanted <= at && wanted < start && start < Date.now());
  }
  // What was sent is markup, or looks like it and was typed.
  const [one, ...others] = [told, sent, escapeHtml(sent)].map((text) =>
    lettersOf(text).toLowerCase().slice(0, length),
  );
  return others.includes(one);
}

/**
 * Whether the server tells of what was sent, in its own way of writing. What it leaves out makes no difference; nor does
 * a switch, which says what is to be done rather than what it is.
 */
function isSame(told: unknown, sent: unknown, reading: Reading): boolean {
  if (told === undefined || sent === undefined || typeof sent === 'boolean') return true;
  if (isEmpty(told) || isEmpty(sent)) return isEmpty(told) && isEmpty(sent);
  if (Array.isArray(told) && Array.isArray(sent))
    return (
      told.length === sent.length && sent.every((one) => told.some((other) => isSame(other, one, reading)))
    );
  if (isFields(told) && isFields(sent)) {
    const isAlike = (field: string) => isSame(told[field], sent[field], reading);
    const names = ['id', 'name'].filter((name) => told[name] && sent[name]);
    // A file may be kept under a new id.
    if (sent.mimeType && names.length) return names.some(isAlike);
    return (names.length ? [names[0], 'type'] : Object.keys(sent)).every(isAlike);
  }
  return !isFields(told) && !isFields(sent) && isSameText(`${told as string}`, `${sent as string}`, reading);
}

/** Some forms hold only the text of a record: it would no longer tell a mentioned name from what was typed. */
const withoutNames = (record: object): object =>
  Object.fromEntries(
    Object.entries(record).map(([field, told]: [string, unknown]) => [
      field,
      typeof told === 'string' && /directory-mention|showUser/.test(told)
        ? withoutMentioned(told).innerHTML
        : told,
    ]),
  );

/** Tells a row from the others of its list. */
export const keyOf = (row: object): string => toComparableText((row as { id?: unknown }).id ?? row);

/**
 * Finds what was sent among the rows of a list: the user's own, not there before, and the same field by field. What is
 * only similar is another one.
 */
export function findArrival<Stored extends object>(
  rows: readonly object[],
  { value, at, before }: Sent<object>,
  { load, read = (stored) => stored, isAnybodys }: Recognition<Stored>,
  userId?: number,
): Observable<Arrival<Stored> | undefined> {
  const isPossible = (record: object) => {
    const author = firstOf(authors, record) as { id?: number } | undefined;
    const isOwn = !author?.id || !userId || author.id === userId;
    return isOwn && firstOf(statuses, record) !== 'CANCELLED';
  };
  const fieldsOf = (record: object) => Object.entries(read(withoutNames(record) as Stored));
  // What a row leaves out reads as if it were empty.
  const empty = new Map(fieldsOf({}).map(([field, nothing]) => [field, JSON.stringify(nothing)]));
  const agrees = (record: object, length?: number) =>
    fieldsOf(record).every(
      ([field, told]) =>
        (length && JSON.stringify(told) === empty.get(field)) ||
        isSame(told, (value as Fields)[field], { at, length }),
    );
  const complete = (row: object): Observable<{ record: object; isWhole: boolean }[]> =>
    load?.((row as { id: number }).id).pipe(
      map((record) => (record ? [{ record: { ...row, ...record }, isWhole: true }] : [])),
      catchError((error: unknown) => {
        if (isUnreachable(error)) return throwError(() => error);
        // Of another kind, or gone.
        return of(isNotFound(error) ? [] : [{ record: row, isWhole: false }]);
      }),
    ) ?? of([{ record: row, isWhole: true }]);
  const possible = rows
    .filter((row) => !before?.includes(keyOf(row)) && isPossible(row) && agrees(row, BEGINNING))
    .slice(0, MOST);
  return (possible.length ? forkJoin(possible.map(complete)) : of([])).pipe(
    map((found) => {
      const same = found
        .flat()
        .filter(({ record, isWhole }) => isPossible(record) && (!isWhole || agrees(record)));
      const arrival = same.find(({ isWhole }) => isWhole) ?? same.at(0);
      return (
        arrival && { record: arrival.record as Stored, isSure: arrival.isWhole && !!before && !isAnybodys }
      );
    }),
  );
}
