import { inject } from '@angular/core';
import { DatabaseStore } from '../../platform/device-stores';

/** Rows are stored at most once in this many milliseconds, because storing a long list is slow. */
const PAUSE_BETWEEN_ROW_WRITES_MS = 1_000;

/**
 * Stores the first rows of a list on the device. At the next start, these rows are displayed until the server responds.
 *
 * The storage key may depend on the selected filter. After a change of filter, nothing is stored until the rows of the
 * new filter have loaded.
 */
export class StoredRows<Row> {
  private readonly store = inject(DatabaseStore);
  /** The storage key of the displayed rows. */
  private storageKey?: string;
  private unwrittenRows?: readonly Row[];
  /** While this timer runs, changed rows are not stored yet. */
  private writeTimer?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly readStorageKey: () => string | undefined,
    private readonly maxRows: number,
  ) {}

  pauseStoringRows(): void {
    this.storageKey = undefined;
    this.unwrittenRows = undefined;
  }

  updateStorageKey(): void {
    this.storageKey = this.readStorageKey();
  }

  /** Reads the stored rows and passes them to `display`, unless the server responds first. */
  restoreRows(display: (rows: readonly Row[]) => void): void {
    const key = this.readStorageKey();
    if (!key) return;
    const displayStored = (rows: readonly Row[]) => {
      this.storageKey = key;
      display(rows);
    };
    const preloaded = this.store.takePreloadedList<Row[]>(key);
    if (preloaded) return displayStored(preloaded);
    this.store.get<Row[]>(key).then(
      (rows) => !this.storageKey && key === this.readStorageKey() && displayStored(rows),
      () => undefined,
    );
  }

  storeRowsOnDevice(rows: readonly Row[]): void {
    this.unwrittenRows = rows;
    if (!this.writeTimer) this.storeRowsOnDeviceNow();
  }

  /** Stores the rows after a delay, because storing them while the user scrolls would make scrolling less smooth. */
  storeRowsOnDeviceLater(rows: readonly Row[]): void {
    this.unwrittenRows = rows;
    this.writeTimer ??= setTimeout(() => this.storeRowsOnDeviceNow(), PAUSE_BETWEEN_ROW_WRITES_MS);
  }

  private storeRowsOnDeviceNow(): void {
    this.writeTimer = undefined;
    if (!this.unwrittenRows || !this.storageKey) return;
    void this.store.set(this.storageKey, this.unwrittenRows.slice(0, this.maxRows)).catch(console.error);
    this.unwrittenRows = undefined;
    this.writeTimer = setTimeout(() => this.storeRowsOnDeviceNow(), PAUSE_BETWEEN_ROW_WRITES_MS);
  }
}
