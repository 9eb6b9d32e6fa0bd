import { inject } from '@angular/core';
import { DatabaseStore } from '../../platform/device-stores';

/** Rows are stored at most once in this many milliseconds, because storing a long list is slow. */
const WRITE_INTERVAL_MS = 1_000;

/**
 * Stores the first rows of a list on the device. At the next start, these rows are displayed until the server responds.
 *
 * The storage key may depend on the selected filter. After a change of filter, nothing is stored until the rows of the
 * new filter have loaded.
 */
export class StoredRows<Row> {
  private readonly store = inject(DatabaseStore);
  /** The storage key of the displayed rows. */
  private key?: string;
  private unwritten?: readonly Row[];
  /** While this timer runs, changed rows are not stored yet. */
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

  /** Reads the stored rows and passes them to `display`, unless the server responds first. */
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

  /** Stores the rows after a delay, because storing them while the user scrolls would make scrolling less smooth. */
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
