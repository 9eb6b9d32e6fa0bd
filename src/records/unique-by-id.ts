/** Each record once: lists that grow while they are read hand some out again with the next page. */
export function uniqueById<Row extends { id?: number }>(rows: readonly Row[]): Row[] {
  const shown = new Set<number>();
  return rows.filter(({ id }) => id === undefined || (!shown.has(id) && shown.add(id)));
}
