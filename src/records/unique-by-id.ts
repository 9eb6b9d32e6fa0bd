/** Removes records that occur twice. If a list grows while the user scrolls, the server sends some rows again. */
export function removeDuplicateRows<Row extends { id?: number }>(rows: readonly Row[]): Row[] {
  const knownIds = new Set<number>();
  return rows.filter(({ id }) => id === undefined || (!knownIds.has(id) && knownIds.add(id)));
}
