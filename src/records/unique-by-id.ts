/**
 * Removes records with the same id. If a list grows while the user scrolls, the server repeats some of its rows on the
 * next page of rows.
 */
export function removeDuplicateIds<Row extends { id?: number }>(rows: readonly Row[]): Row[] {
  const knownIds = new Set<number>();
  return rows.filter(({ id }) => id === undefined || (!knownIds.has(id) && knownIds.add(id)));
}
