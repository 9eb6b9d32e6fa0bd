import dayjs from 'dayjs';
import { catchError, forkJoin, map, type Observable, of, throwError } from 'rxjs';
import { toComparableText } from '../../records/file-address';
import { isNotFound, isUnreachable } from '../../services/busy';
import { escapeHtml, lettersOf, withoutMentioned } from '../text/safe-html';

/**
 * A value that was sent and not rejected. The server may have it. It is stored with drafts: don't rename its fields.
 */
export interface Sent<Value> {
  value: Value;
  at: number;
  /** The keys of the records in the list before the sending. Undefined if they are not known. */
  before?: readonly string[];
}

/** How a sent value is recognised among the records of the server. */
export interface Recognition<Stored extends object> {
  /** Loads the fields that are missing in the list. Not needed if the list has all fields. */
  load?: (id: number) => Observable<Stored | null>;
  /** Converts a record to the fields of the form. */
  read?: (stored: Stored) => object;
  /** True if the list contains records of all users without naming their authors. */
  isAnybodys?: boolean;
}

export interface Arrival<Stored> {
  record: Stored;
  /** False if the record may be an older one with the same text, or if its details could not be loaded. */
  isSure: boolean;
}

type Fields = Record<string, unknown>;

interface Reading {
  /** The time of the sending, in milliseconds. */
  at: number;
  /** How many characters of a text are compared. Lists may shorten texts. */
  length?: number;
}

/** Of shortened texts, this many characters are compared. */
const BEGINNING = 30;
/** Loads the details of at most this many records. */
const MOST = 5;

/** The fields for the author and the status. They differ between records. */
const authors = ['createdBy', 'creator'];
const statuses = ['status', 'statusString'];
const firstOf = (names: readonly string[], record: object) =>
  names.map((name) => (record as Fields)[name]).find(Boolean);

/** True if somebody has rejected the request. */
export const isRejected = (record: object): boolean => firstOf(statuses, record) === 'REJECTED';

const isFields = (value: unknown): value is Fields => !!value && typeof value === 'object';
const isEmpty = (value: unknown) => !value || (Array.isArray(value) && !value.length);

function isSameText(told: string, sent: string, { at, length }: Reading): boolean {
  if ([told, sent].every((text) => /^\d{4}-\d\d-\d\dT/.test(text))) {
    const [start, wanted] = [Date.parse(told), Date.parse(sent)];
    // A publication that was to begin at once begins when it arrives at the server, a little later.
    return dayjs(start).isSame(wanted, 'minute') || (wanted <= at && wanted < start && start < Date.now());
  }
  // A form sends either HTML or plain text. Plain text may contain characters that look like HTML.
  const [one, ...others] = [told, sent, escapeHtml(sent)].map((text) =>
    lettersOf(text).toLowerCase().slice(0, length),
  );
  return others.includes(one);
}

/**
 * True if the server's value can be the one that was sent, apart from its format. Missing values are equal to
 * everything. So are switches: they say what the server should do, and it doesn't return them.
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
    // The server may store an uploaded file under a new id.
    if (sent.mimeType && names.length) return names.some(isAlike);
    return (names.length ? [names[0], 'type'] : Object.keys(sent)).every(isAlike);
  }
  return !isFields(told) && !isFields(sent) && isSameText(`${told as string}`, `${sent as string}`, reading);
}

/** Removes the names of mentioned people from all texts. A form with plain text can't tell them from typed text. */
const withoutNames = (record: object): object =>
  Object.fromEntries(
    Object.entries(record).map(([field, told]: [string, unknown]) => [
      field,
      typeof told === 'string' && /directory-mention|showUser/.test(told)
        ? withoutMentioned(told).innerHTML
        : told,
    ]),
  );

/** Identifies a record in its list: by its id, or else by its content. */
export const keyOf = (row: object): string => toComparableText((row as { id?: unknown }).id ?? row);

/**
 * Searches the rows of a list for the record that was sent. The record must belong to the user, must not have existed
 * before, and must agree in each field. A similar record is not enough: the user would lose the new one.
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
  // Fields that the list leaves out are read as empty ones.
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
        // If the details can't be found, the row was deleted or is a record of another kind. After other errors it
        // stays possible.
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
