import dayjs from 'dayjs';
import { catchError, forkJoin, map, type Observable, of, throwError } from 'rxjs';
import { isUnreachable } from '../../services/busy';
import { lettersOf } from '../text/safe-html';

/** What was sent, and not refused. It may have arrived. */
export interface Sent<Value> {
  value: Value;
  at: number;
}

/** How something new is known again among what the server has. */
export interface Recognition<Stored extends object> {
  /** Brings what its list leaves out. Missing where the list tells everything. */
  load?: (id: number) => Observable<Stored | null>;
  /** The fields of the form, as far as the server tells them. */
  read?: (stored: Stored) => object;
}

export interface Arrival<Stored> {
  record: Stored;
  /** When it was stored, where that may have been before the sending: then it may be an older one of the same words. */
  earlier?: number;
}

type Fields = Record<string, unknown>;

interface Reading {
  /** When it was sent. */
  at: number;
  /** How much of a text counts, where it may be shortened. */
  length?: number;
}

/** The server's times may lack the seconds. */
const MINUTE = 60_000;
/** They may also lack their zone, and clocks may be wrong: what is older by less may still be what was sent. */
const DAY = 24 * 60 * MINUTE;
/** Lists may shorten a text; its beginning tells it from most others. */
const BEGINNING = 30;
/** So many of them are asked for in full. */
const MOST = 5;

/** How records name their author, and when they were stored. */
const authors = ['createdBy', 'creator'];
const times = ['createdOn', 'createdOnString', 'creationDate', 'creationDateString', 'dateString'];
const statuses = ['status', 'statusString'];
const firstOf = (names: readonly string[], record: object) =>
  names.map((name) => (record as Fields)[name]).find(Boolean);

const isFields = (value: unknown): value is Fields => !!value && typeof value === 'object';
const isEmpty = (value: unknown) => !value || (Array.isArray(value) && !value.length);

function isSameText(told: string, sent: string, { at, length }: Reading): boolean {
  if ([told, sent].every((text) => /^\d{4}-\d\d-\d\dT/.test(text))) {
    const [start, wanted] = [Date.parse(told), Date.parse(sent)];
    // What was to begin at once may have begun only when it arrived.
    return dayjs(start).isSame(wanted, 'minute') || (wanted <= at && wanted < start && start < Date.now());
  }
  const [one, other] = [told, sent].map((text) => lettersOf(text).toLowerCase().slice(0, length));
  return one === other;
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
    const name = ['id', 'name'].find((name) => told[name] && sent[name]);
    return (name ? [name, 'type'] : Object.keys(sent)).every((field) =>
      isSame(told[field], sent[field], reading),
    );
  }
  return !isFields(told) && !isFields(sent) && isSameText(`${told as string}`, `${sent as string}`, reading);
}

/**
 * Finds what was sent among the rows of a list: the user's own, no older than its sending, and the same field by field.
 * What is only similar is another one.
 */
export function findArrival<Stored extends object>(
  rows: readonly object[],
  { value, at }: Sent<object>,
  { load, read = (stored) => stored }: Recognition<Stored>,
  userId?: number,
): Observable<Arrival<Stored> | undefined> {
  const timeOf = (record: object) => {
    const time = firstOf(times, record) as string | undefined;
    // Where no time is told, nothing speaks against it.
    return (time && dayjs(time).valueOf()) || at;
  };
  const isPossible = (record: object) => {
    const author = firstOf(authors, record) as { id?: number } | undefined;
    const isOwn = !author?.id || !userId || author.id === userId;
    return isOwn && timeOf(record) > at - DAY && firstOf(statuses, record) !== 'CANCELLED';
  };
  const fieldsOf = (record: object) => Object.entries(read(record as Stored));
  // What a row leaves out reads as if it were empty.
  const empty = new Map(fieldsOf({}).map(([field, nothing]) => [field, JSON.stringify(nothing)]));
  const agrees = (record: object, length?: number) =>
    fieldsOf(record).every(
      ([field, told]) =>
        (length && JSON.stringify(told) === empty.get(field)) ||
        isSame(told, (value as Fields)[field], { at, length }),
    );
  const complete = (row: object): Observable<object | null> =>
    load?.((row as { id: number }).id).pipe(
      map((record) => record && { ...row, ...record }),
      // Of another kind, or gone.
      catchError((error: unknown) => (isUnreachable(error) ? throwError(() => error) : of(null))),
    ) ?? of(row);
  const possible = rows.filter((row) => isPossible(row) && agrees(row, BEGINNING)).slice(0, MOST);
  return (possible.length ? forkJoin(possible.map(complete)) : of([])).pipe(
    map((records) => {
      const [record] = records
        .filter((record) => record !== null)
        .filter((record) => isPossible(record) && agrees(record))
        .sort((one, other) => timeOf(other) - timeOf(one));
      const time = record && timeOf(record);
      return record && { record: record as Stored, earlier: time < at - MINUTE ? time : undefined };
    }),
  );
}
