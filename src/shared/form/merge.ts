/** Records are the same by their ids: the server may write the rest anew each time, such as a file's address. */
const written = (value: unknown): string | undefined =>
  JSON.stringify(value, (_, part: { id?: unknown; type?: unknown; pictureHeadline?: boolean } | null) =>
    part?.id ? { record: part.id, of: part.type, isHeadline: !!part.pictureHeadline } : part,
  );

const isSame = (one: unknown, other: unknown): boolean => written(one) === written(other);

/** The fields in which two values differ. */
export const differences = <Value extends object>(one: Value, other: Value): (keyof Value)[] =>
  (Object.keys(one) as (keyof Value)[]).filter((field) => !isSame(one[field], other[field]));

/** The value with some of its fields as in the other one. */
export const withFields = <Value extends object>(
  value: Value,
  fields: readonly (keyof Value)[],
  from: Value,
): Value => ({ ...value, ...Object.fromEntries(fields.map((field) => [field, from[field]])) });

const isList = (value: unknown): value is unknown[] => Array.isArray(value);

/** My list with what others have added to the former one, if that is all they have done. */
function withAdditions(former: unknown, mine: unknown, theirs: unknown): unknown[] | undefined {
  if (!isList(former) || !isList(mine) || !isList(theirs)) return undefined;
  const isIn = (list: unknown[]) => (row: unknown) => list.some((other) => isSame(row, other));
  if (!former.every(isIn(theirs))) return undefined;
  return [...mine, ...theirs.filter((row) => !isIn(former)(row) && !isIn(mine)(row))];
}

/**
 * Brings together what two people have made of the same value, field by field: whoever has changed one is followed.
 * Where both have, it is as in `mine`, and among the `conflicts`.
 *
 * Of the fields that are `relied` on, a change by others is a conflict also where I have made none: I have written the
 * rest in view of what was there.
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
    const [was, here, there] = [former[field], mine[field], theirs[field]];
    if (isSame(here, was) && !relied.includes(field as string)) continue;
    value[field] = here;
    if (isSame(there, was) || isSame(there, here)) continue;
    const list = withAdditions(was, here, there);
    if (list) value[field] = list as Value[typeof field];
    else conflicts.push(field);
  }
  return { value, conflicts };
}
