import { inject } from '@angular/core';
import { DatabaseStore } from '../../platform/device-stores';

/** Writing a long list takes time. Changes within this time lead to one more write. */
const WRITE_INTERVAL_MS = 1_000;

/**
 * The copy of a list's first rows on the device. The list displays the copy until the server has responded.
 *
 * The storage key may depend on a filter or the user. After `forgetKey` nothing is written until `restore` has found rows or
 * `useCurrentKey` was called, so that the rows of one filter are never stored as those of another.
 */
export class StoredRows<Row> {
  private readonly store = inject(DatabaseStore);
  /** The storage key of the displayed rows. */
  private key?: string;
  private unwritten?: readonly Row[];
  /** Runs after each write, and before the write of rows that the user has scrolled to. */
  private writeTimer?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly readKey: () => string | undefined,
    private readonly maxRows: number,
  ) {}

  forgetKey(): void {
    this.key = undefined;
    this.unwritten = undefined;
  }

  useCurrentKey(): void {
    this.key = this.readKey();
  }

  /** Passes the stored rows to `display`, unless the server responds first. */
  restore(display: (rows: readonly Row[]) => void): void {
    const key = this.readKey();
    if (!key) return;
    const displayStored = (rows: readonly Row[]) => {
      this.key = key;
      display(rows);
    };
    const preloaded = this.store.takePreloadedList<Row[]>(key);
    if (preloaded) return displayStored(preloaded);
    this.store.get<Row[]>(key).then(
      (rows) => !this.key && key === this.readKey() && displayStored(rows),
      () => undefined,
    );
  }

  write(rows: readonly Row[]): void {
    this.unwritten = rows;
    if (!this.writeTimer) this.writeNow();
  }

  /** Doesn't write at once: the user is scrolling. */
  writeLater(rows: readonly Row[]): void {
    this.unwritten = rows;
    this.writeTimer ??= setTimeout(() => this.writeNow(), WRITE_INTERVAL_MS);
  }

  private writeNow(): void {
    this.writeTimer = undefined;
    if (!this.unwritten || !this.key) return;
    void this.store.set(this.key, this.unwritten.slice(0, this.maxRows)).catch(console.error);
    this.unwritten = undefined;
    this.writeTimer = setTimeout(() => this.writeNow(), WRITE_INTERVAL_MS);
  }
}
