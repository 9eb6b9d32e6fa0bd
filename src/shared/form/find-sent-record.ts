import dayjs from 'dayjs';
import { catchError, forkJoin, map, type Observable, of, throwError } from 'rxjs';
import { toComparableText } from '../../records/file-address';
import { isNotFound, isUnreachable } from '../../services/busy';
import { escapeHtml, parseWithoutMentions, toComparableLetters } from '../text/safe-html';

/**
 * A value that was sent and not rejected. The server may have it. It is stored with drafts: don't rename its fields.
 */
export interface SentValue<Value> {
  value: Value;
  at: number;
  /** The keys of the records in the list before the sending. Undefined if they are not known. */
  before?: readonly string[];
}

/** How a sent value is recognised among the records of the server. */
export interface MatchOptions<Stored extends object> {
  /** Loads the fields that are missing in the list. Not needed if the list has all fields. */
  load?: (id: number) => Observable<Stored | null>;
  /** Converts a record to the fields of the form. */
  read?: (stored: Stored) => object;
  /** True if the list contains records of all users without naming their authors. */
  hasUnknownAuthors?: boolean;
}

export interface FoundRecord<Stored> {
  record: Stored;
  /** False if the record may be an older one with the same text, or if its details could not be loaded. */
  isCertain: boolean;
}

type RecordFields = Record<string, unknown>;

interface ComparisonOptions {
  /** The time of the sending, in milliseconds. */
  sentAt: number;
  /** How many characters of a text are compared. Lists may shorten texts. */
  length?: number;
}

/** Of shortened texts, this many characters are compared. */
const COMPARED_PREFIX_LENGTH = 30;
/** Loads the details of at most this many records. */
const MAX_DETAILS_TO_LOAD = 5;

/** The fields for the author and the status. They differ between records. */
const AUTHOR_FIELDS = ['createdBy', 'creator'];
const STATUS_FIELDS = ['status', 'statusString'];
const getFirstFilledField = (names: readonly string[], record: object) =>
  names.map((name) => (record as RecordFields)[name]).find(Boolean);

/** True if somebody has rejected the request. */
export const isRejected = (record: object): boolean =>
  getFirstFilledField(STATUS_FIELDS, record) === 'REJECTED';

const isFields = (value: unknown): value is RecordFields => !!value && typeof value === 'object';
const isEmpty = (value: unknown) => !value || (Array.isArray(value) && !value.length);

function isSameText(received: string, sent: string, { sentAt, length }: ComparisonOptions): boolean {
  if ([received, sent].every((text) => /^\d{4}-\d\d-\d\dT/.test(text))) {
    const [receivedTime, sentTime] = [Date.parse(received), Date.parse(sent)];
    // A publication that was to begin at once begins when it arrives at the server, a little later.
    return (
      dayjs(receivedTime).isSame(sentTime, 'minute') ||
      (sentTime <= sentAt && sentTime < receivedTime && receivedTime < Date.now())
    );
  }
  // A form sends either HTML or plain text. Plain text may contain characters that look like HTML.
  const [receivedText, ...sentTexts] = [received, sent, escapeHtml(sent)].map((text) =>
    toComparableLetters(text).toLowerCase().slice(0, length),
  );
  return sentTexts.includes(receivedText);
}

/**
 * True if the server's value can be the one that was sent, apart from its format. Missing values are equal to
 * everything. So are switches: they say what the server should do, and it doesn't return them.
 */
function isSameValue(received: unknown, sent: unknown, reading: ComparisonOptions): boolean {
  if (received === undefined || sent === undefined || typeof sent === 'boolean') return true;
  if (isEmpty(received) || isEmpty(sent)) return isEmpty(received) && isEmpty(sent);
  if (Array.isArray(received) && Array.isArray(sent))
    return (
      received.length === sent.length &&
      sent.every((sentEntry) =>
        received.some((receivedEntry) => isSameValue(receivedEntry, sentEntry, reading)),
      )
    );
  if (isFields(received) && isFields(sent)) {
    const isSameField = (field: string) => isSameValue(received[field], sent[field], reading);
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
const removeMentions = (record: object): object =>
  Object.fromEntries(
    Object.entries(record).map(([field, fieldValue]: [string, unknown]) => [
      field,
      typeof fieldValue === 'string' && /directory-mention|showUser/.test(fieldValue)
        ? parseWithoutMentions(fieldValue).innerHTML
        : fieldValue,
    ]),
  );

/** Identifies a record in its list: by its id, or else by its content. */
export const toRecordKey = (row: object): string => toComparableText((row as { id?: unknown }).id ?? row);

/**
 * Searches the rows of a list for the record that was sent. The record must belong to the user, must not have existed
 * before, and must agree in each field. A similar record is not enough: the user would lose the new one.
 */
export function findSentRecord<Stored extends object>(
  rows: readonly object[],
  { value, at, before }: SentValue<object>,
  { load, read = (stored) => stored, hasUnknownAuthors }: MatchOptions<Stored>,
  userId?: number,
): Observable<FoundRecord<Stored> | undefined> {
  const isPossible = (record: object) => {
    const author = getFirstFilledField(AUTHOR_FIELDS, record) as { id?: number } | undefined;
    const isOwn = !author?.id || !userId || author.id === userId;
    return isOwn && getFirstFilledField(STATUS_FIELDS, record) !== 'CANCELLED';
  };
  const fieldsOf = (record: object) => Object.entries(read(removeMentions(record) as Stored));
  // Fields that the list leaves out are read as empty ones.
  const emptyFields = new Map(fieldsOf({}).map(([field, emptyValue]) => [field, JSON.stringify(emptyValue)]));
  const hasSameFields = (record: object, length?: number) =>
    fieldsOf(record).every(
      ([field, fieldValue]) =>
        (length && JSON.stringify(fieldValue) === emptyFields.get(field)) ||
        isSameValue(fieldValue, (value as RecordFields)[field], { sentAt: at, length }),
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
    .filter(
      (row) =>
        !before?.includes(toRecordKey(row)) && isPossible(row) && hasSameFields(row, COMPARED_PREFIX_LENGTH),
    )
    .slice(0, MAX_DETAILS_TO_LOAD);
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
