import dayjs from 'dayjs';
import { catchError, forkJoin, map, type Observable, of, throwError } from 'rxjs';
import { toComparableText } from '../../../records/file-address';
import { isNotFoundError, isServerUnreachableError } from '../../../services/server/server-errors';
import { escapeHtml, parseHtmlWithoutMentions, toTextWithoutMentionsAndSpaces } from '../../text/safe-html';

/** A sent value that the server may have saved. It is stored with drafts, so its fields must keep their names. */
export interface SentValue<Value> {
  value: Value;
  at: number;
  /**
   * The keys of the records that the server's list contained before the form was sent. Undefined if the list could not
   * be loaded.
   */
  before?: readonly string[];
}

/** How the form finds a sent record in the server's list. */
export interface MatchOptions<Stored extends object> {
  /** Loads a record with all its fields. Needed if the server's list leaves out some fields. */
  load?: (id: number) => Observable<Stored | null>;
  /** Converts a record to the fields of the form. */
  read?: (stored: Stored) => object;
  /**
   * True if the server's list contains the records of all users, but not their authors. A found record may then have
   * been created by another user.
   */
  hasUnknownAuthors?: boolean;
}

export interface FoundRecord<Stored> {
  record: Stored;
  /** False if the found record may be a different one, for example an older record with the same text. */
  isCertain: boolean;
}

type RecordFields = Record<string, unknown>;

interface ComparisonOptions {
  /** When the value was sent, in milliseconds. */
  sentAt: number;
  /** How many characters of each text are compared. If undefined, the whole texts are compared. */
  length?: number;
}

/** The server's lists may shorten long texts, so only the first characters are compared. */
const MAX_COMPARED_TEXT_LENGTH = 30;
const MAX_RECORDS_TO_LOAD_IN_FULL = 5;

/** Some kinds of records have the fields `createdBy` and `status`, others have `creator` and `statusString`. */
const AUTHOR_FIELD_NAMES = ['createdBy', 'creator'];
const STATUS_FIELD_NAMES = ['status', 'statusString'];
const getFirstFilledField = (names: readonly string[], record: object) =>
  names.map((name) => (record as RecordFields)[name]).find(Boolean);

export const isRecordRejected = (record: object): boolean =>
  getFirstFilledField(STATUS_FIELD_NAMES, record) === 'REJECTED';

const isObjectWithFields = (value: unknown): value is RecordFields => !!value && typeof value === 'object';
const isEmptyFieldValue = (value: unknown) => !value || (Array.isArray(value) && !value.length);

function matchesSentText(received: string, sent: string, { sentAt, length }: ComparisonOptions): boolean {
  if ([received, sent].every((text) => /^\d{4}-\d\d-\d\dT/.test(text))) {
    const [receivedTime, sentTime] = [Date.parse(received), Date.parse(sent)];
    // If a publication starts at once, the server replaces the sent start time with its own, slightly later time.
    return (
      dayjs(receivedTime).isSame(sentTime, 'minute') ||
      (sentTime <= sentAt && sentTime < receivedTime && receivedTime < Date.now())
    );
  }
  // Plain text may contain characters that look like HTML, so the escaped text is compared, too.
  const [receivedText, ...sentTexts] = [received, sent, escapeHtml(sent)].map((text) =>
    toTextWithoutMentionsAndSpaces(text).toLowerCase().slice(0, length),
  );
  return sentTexts.includes(receivedText);
}

/**
 * Returns true if the server's value is equal to the sent value, apart from the format.
 *
 * - Missing values always match, because the server doesn't return every field.
 * - Booleans always match. Some of them only tell the server what to do, such as "send a notification", and the server
 *   may return another value.
 */
function matchesSentValue(received: unknown, sent: unknown, reading: ComparisonOptions): boolean {
  if (received === undefined || sent === undefined || typeof sent === 'boolean') return true;
  if (isEmptyFieldValue(received) || isEmptyFieldValue(sent))
    return isEmptyFieldValue(received) && isEmptyFieldValue(sent);
  if (Array.isArray(received) && Array.isArray(sent))
    return (
      received.length === sent.length &&
      sent.every((sentEntry) =>
        received.some((receivedEntry) => matchesSentValue(receivedEntry, sentEntry, reading)),
      )
    );
  if (isObjectWithFields(received) && isObjectWithFields(sent)) {
    const isSameField = (field: string) => matchesSentValue(received[field], sent[field], reading);
    const sharedKeys = ['id', 'name'].filter((name) => received[name] && sent[name]);
    // The server may give an uploaded file a new id, so an equal name is enough.
    if (sent.mimeType && sharedKeys.length) return sharedKeys.some(isSameField);
    return (sharedKeys.length ? [sharedKeys[0], 'type'] : Object.keys(sent)).every(isSameField);
  }
  return (
    !isObjectWithFields(received) &&
    !isObjectWithFields(sent) &&
    matchesSentText(`${received as string}`, `${sent as string}`, reading)
  );
}

/** Removes mentions of people, which can't be compared with the plain text of a form. */
const removeMentionsFromRecord = (record: object): object =>
  Object.fromEntries(
    Object.entries(record).map(([field, fieldValue]: [string, unknown]) => [
      field,
      typeof fieldValue === 'string' && /directory-mention|showUser/.test(fieldValue)
        ? parseHtmlWithoutMentions(fieldValue).innerHTML
        : fieldValue,
    ]),
  );

export const toRecordKey = (row: object): string => toComparableText((row as { id?: unknown }).id ?? row);

/**
 * Searches a list for the record that the user has sent. The record must be new, belong to the user and have the same
 * value in each field.
 */
export function findSentRecord<Stored extends object>(
  rows: readonly object[],
  { value, at, before }: SentValue<object>,
  { load, read = (stored) => stored, hasUnknownAuthors }: MatchOptions<Stored>,
  userId?: number,
): Observable<FoundRecord<Stored> | undefined> {
  const isPossible = (record: object) => {
    const author = getFirstFilledField(AUTHOR_FIELD_NAMES, record) as { id?: number } | undefined;
    const isOwn = !author?.id || !userId || author.id === userId;
    return isOwn && getFirstFilledField(STATUS_FIELD_NAMES, record) !== 'CANCELLED';
  };
  const fieldsOf = (record: object) => Object.entries(read(removeMentionsFromRecord(record) as Stored));
  // The values that `read` returns for missing fields. In records of the server's list, these values match any sent
  // value, because the list leaves out some fields.
  const emptyFields = new Map(fieldsOf({}).map(([field, emptyValue]) => [field, JSON.stringify(emptyValue)]));
  const hasSameFields = (record: object, length?: number) =>
    fieldsOf(record).every(
      ([field, fieldValue]) =>
        (length && JSON.stringify(fieldValue) === emptyFields.get(field)) ||
        matchesSentValue(fieldValue, (value as RecordFields)[field], { sentAt: at, length }),
    );
  const loadDetails = (row: object): Observable<{ record: object; isWhole: boolean }[]> =>
    load?.((row as { id: number }).id).pipe(
      map((record) => (record ? [{ record: { ...row, ...record }, isWhole: true }] : [])),
      catchError((error: unknown) => {
        if (isServerUnreachableError(error)) return throwError(() => error);
        // A record that has been deleted since the list was loaded is ignored. After any other error, the listed record
        // may still be the one that the user has sent.
        return of(isNotFoundError(error) ? [] : [{ record: row, isWhole: false }]);
      }),
    ) ?? of([{ record: row, isWhole: true }]);
  const candidates = rows
    .filter(
      (row) =>
        !before?.includes(toRecordKey(row)) &&
        isPossible(row) &&
        hasSameFields(row, MAX_COMPARED_TEXT_LENGTH),
    )
    .slice(0, MAX_RECORDS_TO_LOAD_IN_FULL);
  return (candidates.length ? forkJoin(candidates.map(loadDetails)) : of([])).pipe(
    map((detailedRows): FoundRecord<Stored> | undefined => {
      const matches = detailedRows
        .flat()
        .filter(({ record, isWhole }) => isPossible(record) && (!isWhole || hasSameFields(record)));
      const arrival = matches.find(({ isWhole }) => isWhole) ?? matches.at(0);
      return (
        arrival && {
          record: arrival.record as Stored,
          isCertain: arrival.isWhole && !!before && !hasUnknownAuthors,
        }
      );
    }),
  );
}
