/**
 * Converts a value to text for comparing. Records are equal if their ids are: the server may return their other fields
 * differently each time, such as signed file addresses.
 */
const written = (value: unknown): string | undefined =>
  JSON.stringify(value, (_, part: { id?: unknown; type?: unknown; pictureHeadline?: boolean } | null) =>
    part?.id ? { record: part.id, of: part.type, isHeadline: !!part.pictureHeadline } : part,
  );

const isSame = (first: unknown, second: unknown): boolean => written(first) === written(second);

/** Returns the names of the fields in which two values differ. */
export const differences = <Value extends object>(first: Value, second: Value): (keyof Value)[] =>
  (Object.keys(first) as (keyof Value)[]).filter((field) => !isSame(first[field], second[field]));

/** Returns the value with the given fields taken from another one. */
export const withFields = <Value extends object>(
  value: Value,
  fields: readonly (keyof Value)[],
  from: Value,
): Value => ({ ...value, ...Object.fromEntries(fields.map((field) => [field, from[field]])) });

const isList = (value: unknown): value is unknown[] => Array.isArray(value);

/**
 * Adds to my list the entries that another user has added. Returns undefined if the other user has also removed
 * entries.
 */
function withAdditions(former: unknown, mine: unknown, theirs: unknown): unknown[] | undefined {
  if (!isList(former) || !isList(mine) || !isList(theirs)) return undefined;
  const isIn = (list: unknown[]) => (row: unknown) => list.some((other) => isSame(row, other));
  if (!former.every(isIn(theirs))) return undefined;
  return [...mine, ...theirs.filter((row) => !isIn(former)(row) && !isIn(mine)(row))];
}

/**
 * Merges the changes that two users have made to the same value, field by field.
 *
 * - A field that only one of them has changed gets that change.
 * - Lists get the entries that the other user has added.
 * - A field that both have changed differently keeps `mine` and is listed in `conflicts`: the caller must ask the user.
 *
 * The fields in `relied` count as changed by me. An example is the audience: I wrote my text for the people who could
 * see it then, so another audience needs my consent.
 */
export function merge<Value extends object>(
  former: Value,
  mine: Value,
  theirs: Value,
  relied: readonly string[] = [],
) {
  const value = { ...theirs };
  const conflicts: (keyof Value)[] = [];
  for (const field of Object.keys(theirs) as (keyof Value)[]) {
    const [formerField, myField, theirField] = [former[field], mine[field], theirs[field]];
    if (isSame(myField, formerField) && !relied.includes(field as string)) continue;
    value[field] = myField;
    if (isSame(theirField, formerField) || isSame(theirField, myField)) continue;
    const mergedList = withAdditions(formerField, myField, theirField);
    if (mergedList) value[field] = mergedList as Value[typeof field];
    else conflicts.push(field);
  }
  return { value, conflicts };
}
