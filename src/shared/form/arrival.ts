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

function isSameText(received: string, sent: string, { at, length }: Reading): boolean {
  if ([received, sent].every((text) => /^\d{4}-\d\d-\d\dT/.test(text))) {
    const [receivedTime, sentTime] = [Date.parse(received), Date.parse(sent)];
    // A publication that was to begin at once begins when it arrives at the server, a little later.
    return (
      dayjs(receivedTime).isSame(sentTime, 'minute') ||
      (sentTime <= at && sentTime < receivedTime && receivedTime < Date.now())
    );
  }
  // A form sends either HTML or plain text. Plain text may contain characters that look like HTML.
  const [receivedText, ...sentTexts] = [received, sent, escapeHtml(sent)].map((text) =>
    lettersOf(text).toLowerCase().slice(0, length),
  );
  return sentTexts.includes(receivedText);
}

/**
 * True if the server's value can be the one that was sent, apart from its format. Missing values are equal to
 * everything. So are switches: they say what the server should do, and it doesn't return them.
 */
function isSame(received: unknown, sent: unknown, reading: Reading): boolean {
  if (received === undefined || sent === undefined || typeof sent === 'boolean') return true;
  if (isEmpty(received) || isEmpty(sent)) return isEmpty(received) && isEmpty(sent);
  if (Array.isArray(received) && Array.isArray(sent))
    return (
      received.length === sent.length &&
      sent.every((sentEntry) => received.some((receivedEntry) => isSame(receivedEntry, sentEntry, reading)))
    );
  if (isFields(received) && isFields(sent)) {
    const isSameField = (field: string) => isSame(received[field], sent[field], reading);
    const sharedKeys = ['id', 'name'].filter((name) => received[name] && sent[name]);
    // The server may store an uploaded file under a new id.
    if (sent.mimeType && sharedKeys.length) return sharedKeys.some(isSameField);
    return (sharedKeys.length ? [sharedKeys[0], 'type'] : Object.keys(sent)).every(isSameField);
  }
  return (
    !isFields(received) &&
    !isFields(sent) &&
    isSameText(`${received as string}`, `${sent as string}`, reading)
  );
}

/** Removes the names of mentioned people from all texts. A form with plain text can't tell them from typed text. */
const withoutNames = (record: object): object =>
  Object.fromEntries(
    Object.entries(record).map(([field, fieldValue]: [string, unknown]) => [
      field,
      typeof fieldValue === 'string' && /directory-mention|showUser/.test(fieldValue)
        ? withoutMentioned(fieldValue).innerHTML
        : fieldValue,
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
  const emptyFields = new Map(fieldsOf({}).map(([field, emptyValue]) => [field, JSON.stringify(emptyValue)]));
  const hasSameFields = (record: object, length?: number) =>
    fieldsOf(record).every(
      ([field, fieldValue]) =>
        (length && JSON.stringify(fieldValue) === emptyFields.get(field)) ||
        isSame(fieldValue, (value as Fields)[field], { at, length }),
    );
  const loadDetails = (row: object): Observable<{ record: object; isWhole: boolean }[]> =>
    load?.((row as { id: number }).id).pipe(
      map((record) => (record ? [{ record: { ...row, ...record }, isWhole: true }] : [])),
      catchError((error: unknown) => {
        if (isUnreachable(error)) return throwError(() => error);
        // If the details can't be found, the row was deleted or is a record of another kind. After other errors it
        // stays possible.
        return of(isNotFound(error) ? [] : [{ record: row, isWhole: false }]);
      }),
    ) ?? of([{ record: row, isWhole: true }]);
  const candidates = rows
    .filter((row) => !before?.includes(keyOf(row)) && isPossible(row) && hasSameFields(row, BEGINNING))
    .slice(0, MOST);
  return (candidates.length ? forkJoin(candidates.map(loadDetails)) : of([])).pipe(
    map((detailedRows): Arrival<Stored> | undefined => {
      const matches = detailedRows
        .flat()
        .filter(({ record, isWhole }) => isPossible(record) && (!isWhole || hasSameFields(record)));
      const arrival = matches.find(({ isWhole }) => isWhole) ?? matches.at(0);
      return (
        arrival && { record: arrival.record as Stored, isSure: arrival.isWhole && !!before && !isAnybodys }
      );
    }),
  );
}
