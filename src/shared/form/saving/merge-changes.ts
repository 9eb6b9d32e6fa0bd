import dayjs from 'dayjs';
import { toComparableText } from '../../../records/file-address';

/**
 * Converts a value to text, so that two values can be compared. Records with the same id are equal, because the server
 * may return other fields differently each time, such as a file's address.
 */
const toJsonForComparingValues = (value: unknown): string | undefined =>
  JSON.stringify(value, (_, part: { id?: unknown; type?: unknown; pictureHeadline?: boolean } | null) =>
    part?.id ? { record: part.id, of: part.type, isHeadline: !!part.pictureHeadline } : part,
  );

const areValuesEqual = (first: unknown, second: unknown): boolean =>
  toJsonForComparingValues(first) === toJsonForComparingValues(second);

export const listDifferingFields = <Value extends object>(first: Value, second: Value): (keyof Value)[] =>
  (Object.keys(first) as (keyof Value)[]).filter((field) => !areValuesEqual(first[field], second[field]));

/** Returns a copy of `value` with the given fields taken from `from`. */
export const replaceFields = <Value extends object>(
  value: Value,
  fields: readonly (keyof Value)[],
  from: Value,
): Value => ({ ...value, ...Object.fromEntries(fields.map((field) => [field, from[field]])) });

const isArray = (value: unknown): value is unknown[] => Array.isArray(value);

/** Adds to my list the entries that another user has added. Returns undefined if the other user has removed entries. */
function mergeListsOfTwoUsers(former: unknown, mine: unknown, theirs: unknown): unknown[] | undefined {
  if (!isArray(former) || !isArray(mine) || !isArray(theirs)) return undefined;
  const isIn = (list: unknown[]) => (row: unknown) => list.some((other) => areValuesEqual(row, other));
  if (!former.every(isIn(theirs))) return undefined;
  return [...mine, ...theirs.filter((row) => !isIn(former)(row) && !isIn(mine)(row))];
}

/**
 * Merges the changes that two users have made to the same record, field by field.
 *
 * - If only one user has changed a field, the change is kept.
 * - If the other user has added entries to a list, the entries are added to my list.
 * - If both users have changed a field differently, the result contains my change, and `conflicts` contains the field's
 *   name. The caller must then ask the user.
 *
 * The fields in `relied` always count as changed by me. An example is the audience: I wrote my text for certain people,
 * so I must agree before other people can read it.
 */
export function mergeChangesOfTwoUsers<Value extends object>(
  former: Value,
  mine: Value,
  theirs: Value,
  relied: readonly string[] = [],
) {
  const value = { ...theirs };
  const conflicts: (keyof Value)[] = [];
  for (const field of Object.keys(theirs) as (keyof Value)[]) {
    const [formerField, myField, theirField] = [former[field], mine[field], theirs[field]];
    if (areValuesEqual(myField, formerField) && !relied.includes(field as string)) continue;
    value[field] = myField;
    // The server signs the addresses of a text's pictures anew in each response. That is no change by another user.
    const isResigned = toComparableText([theirField]) === toComparableText([formerField]);
    if (isResigned || areValuesEqual(theirField, formerField) || areValuesEqual(theirField, myField))
      continue;
    const mergedList = mergeListsOfTwoUsers(formerField, myField, theirField);
    if (mergedList) value[field] = mergedList as Value[typeof field];
    else conflicts.push(field);
  }
  return { value, conflicts };
}

/**
 * Merges a stored draft with the values that the form has loaded since. `former` is the value before the user's changes.
 *
 * If the user has only added an hour to a day, the form has chosen this day, for example today. Such a day is replaced
 * by the one that the form chooses now.
 */
export function mergeDraft<Value extends object>(draft: { former: Value; value: Value }, loaded: Value) {
  const [former, value] = [{ ...draft.former }, { ...draft.value }];
  for (const field of Object.keys(loaded) as (keyof Value)[]) {
    const [day, dayWithHour, newDay] = [former[field], value[field], loaded[field]].map(String);
    const areDays = [day, newDay].every((text) => /^\d{4}-\d\d-\d\d$/.test(text));
    if (!areDays || !dayWithHour.startsWith(`${day}T`)) continue;
    former[field] = loaded[field];
    value[field] = dayjs(newDay + dayWithHour.slice(10, 19)).format() as Value[typeof field];
  }
  return mergeChangesOfTwoUsers(former, value, loaded);
}
