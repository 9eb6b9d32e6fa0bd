import type { RowRange } from './row-positions';

const MAX_PAGES_TO_REFRESH = 5;

/**
 * Refreshes a part of a list, so that a refresh of a long list needs only a few requests: finds the pages with the
 * visible rows, and merges the server's responses into the list.
 */
export class PartialRefresh<Row> {
  constructor(
    private readonly pageSize: number,
    private readonly list: { key(row: Row): unknown },
  ) {}

  /** Finds the pages to request for the visible rows. `from` is the offset of the first page. */
  findPagesToRefresh({ start, end }: RowRange): { from: number; count: number } {
    // Also requests the row above the visible rows, to find out whether the first visible row was deleted.
    const from = end <= this.pageSize ? 0 : Math.max(0, start - 1);
    const count = Math.ceil((end - from) / this.pageSize);
    return { from, count: Math.min(Math.max(1, count), MAX_PAGES_TO_REFRESH) };
  }

  /**
   * Replaces the rows from the offset `firstOffset` with the refreshed pages. All other rows stay. Returns undefined if
   * the list must be loaded again from the start.
   */
  mergeRefreshedPages({
    before,
    firstOffset,
    pages,
    nextPageOffset,
    displayedRowRange,
    isWholeList = false,
  }: {
    before: readonly Row[];
    firstOffset: number;
    pages: readonly Row[][];
    nextPageOffset: number;
    displayedRowRange?: RowRange;
    isWholeList?: boolean;
  }) {
    const refreshed = pages.reduce<readonly Row[]>((rows, page) => this.appendPage(rows, page), []);
    const indexes = new Map(before.map((row, index) => [this.list.key(row), index]));
    const known = refreshed
      .map((row) => indexes.get(this.list.key(row)))
      .filter((index) => index !== undefined);
    // If the server has returned only new rows, the list is loaded again from the start.
    if (firstOffset && !known.length) return undefined;

    const nextOffset = firstOffset + pages.length * this.pageSize;
    const isLastPageFull = pages[pages.length - 1].length === this.pageSize;
    const isContinued =
      !isWholeList && (isLastPageFull || Math.max(nextPageOffset, before.length) > nextOffset);
    const refreshedKeys = this.toRowKeys(refreshed);
    const listOthers = (start: number, end?: number) =>
      before.slice(start, end).filter((row) => !refreshedKeys.has(this.list.key(row)));
    const rowsBefore = firstOffset ? listOthers(0, known[0]) : [];
    // If another user has moved a row, the last refreshed row may have been above the first one.
    const firstRowAfter = Math.max(firstOffset && known[0], known[known.length - 1] + 1);
    const rowsAfter = isContinued && known.length ? listOthers(firstRowAfter) : [];
    const rows = [...rowsBefore, ...refreshed, ...rowsAfter];

    // All requested rows are now up to date, unless the first one is missing from the response. If another user has
    // deleted a row above it, the first row is now on the previous page, which was not requested.
    const requested = before.slice(
      firstOffset && firstOffset + 1,
      Math.max(nextOffset, displayedRowRange?.end ?? 0),
    );
    return {
      rows,
      isContinued,
      currentKeys: new Set([...refreshedKeys, ...this.toRowKeys(requested)]),
      // If other users have deleted rows, the next page begins earlier.
      nextPageOffset:
        firstOffset || (isContinued && known.length)
          ? Math.min(nextPageOffset, nextPageOffset + rows.length - before.length)
          : Math.max(nextOffset, rows.length),
    };
  }

  /**
   * Adds the next page to the rows. It may contain rows that are already in the list, because other users have added or
   * moved rows meanwhile. These rows move to their new position, so that the rows have the same order as on the server.
   */
  appendPage(rows: readonly Row[], page: readonly Row[]): readonly Row[] {
    const known = new Map(rows.map((row) => [this.list.key(row), row]));
    if (page.every((row) => known.has(this.list.key(row)))) return rows;
    const pageKeys = this.toRowKeys(page);
    const others = rows.filter((row) => !pageKeys.has(this.list.key(row)));
    // The known row may contain a change by the user that the server's response lacks.
    return [...others, ...page.map((row) => known.get(this.list.key(row)) ?? row)];
  }

  toRowKeys(rows: readonly Row[]): Set<unknown> {
    return new Set(rows.map((row) => this.list.key(row)));
  }
}
