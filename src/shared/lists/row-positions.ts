import { computed, signal } from '@angular/core';

/** Rows are drawn up to this distance above and below the viewport. */
export const RENDER_MARGIN_AROUND_VIEWPORT_PX = 1_000;

/** A part of the list: its distance from the top of the list and its height, in pixels. */
export interface ListSection {
  top: number;
  height: number;
}

/** The rows from the index `start` up to, but not including, `end`. */
export interface RowRange {
  start: number;
  end: number;
}

/**
 * Finds the first row that begins more than `distanceFromTop` pixels below the top of the list, with a binary search.
 */
export function findFirstRowBelow(rowTops: Float64Array, distanceFromTop: number): number {
  let low = 0;
  let high = rowTops.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (rowTops[middle] > distanceFromTop) high = middle;
    else low = middle + 1;
  }
  return low;
}

export const isSameRowRange = (a: RowRange, b: RowRange) => a.start === b.start && a.end === b.end;

/**
 * The heights of a list's rows, and their distances from the top of the list.
 *
 * `rowHeights` contains the height of each row that was drawn. All other rows are assumed to have the average height of
 * the first rows.
 */
export class RowPositions {
  /** The heights of all rows that were drawn, by row key. */
  readonly rowHeights = new Map<unknown, number>();
  /**
   * The estimated height of rows that were not drawn yet. It is set only once, because a change would move the rows
   * below.
   */
  estimatedRowHeight?: number;
  /** Increases when `rowHeights` has changed. */
  private readonly rowHeightsVersion = signal(0);
  /** The top of each row of the list, followed by the height of the whole list. */
  readonly rowTopPositions = computed(() => {
    this.rowHeightsVersion();
    return this.computeRowTopPositions(this.rowKeys());
  });

  private readonly rowKeys: () => readonly unknown[];
  /** Returns the estimated height of a row, as long as no row was drawn. */
  private readonly getInitialRowHeight: () => number;

  constructor(rowKeys: () => readonly unknown[], getInitialRowHeight: () => number) {
    this.rowKeys = rowKeys;
    this.getInitialRowHeight = getInitialRowHeight;
  }

  /** Moves the rows to the positions that result from the latest `rowHeights`. */
  updatePositions(): void {
    this.estimatedRowHeight ??=
      [...this.rowHeights.values()].reduce((sum, h) => sum + h, 0) / this.rowHeights.size;
    this.rowHeightsVersion.update((count) => count + 1);
  }

  /** Returns the top of each row, followed by the height of the whole list. */
  computeRowTopPositions(keys: readonly unknown[]): Float64Array {
    const estimatedHeight = this.estimatedRowHeight ?? this.getInitialRowHeight();
    const tops = new Float64Array(keys.length + 1);
    keys.forEach((key, i) => (tops[i + 1] = tops[i] + (this.rowHeights.get(key) ?? estimatedHeight)));
    return tops;
  }

  /** Finds the rows in a section of the list, and those near it. */
  findRowsToDraw({ top, height }: ListSection): RowRange {
    const tops = this.rowTopPositions();
    const last = this.rowKeys().length;
    // At first only visible rows are drawn, so that they appear sooner.
    const margin = this.estimatedRowHeight ? RENDER_MARGIN_AROUND_VIEWPORT_PX : 0;
    const rowAt = (height: number) => {
      const next = findFirstRowBelow(tops, height);
      return next > last ? last : Math.max(0, next - 1);
    };
    return { start: rowAt(top - margin), end: Math.min(last, rowAt(top + height + margin) + 1) };
  }
}
