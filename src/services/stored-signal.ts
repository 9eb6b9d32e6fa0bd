import { inject, signal, type WritableSignal } from '@angular/core';
import { PreferencesStore } from '../platform/device-stores';

/**
 * A signal with a copy on the device, so that the next start can display the value before the server responds.
 * - `set` changes the signal and the copy.
 * - `value.set` changes only the signal.
 * - `restoreFromDevice` loads the copy into the signal.
 */
export class StoredSignal<Value> {
  private readonly store = inject(PreferencesStore);
  readonly value: WritableSignal<Value>;

  constructor(
    private readonly key: string,
    private readonly initialValue: Value,
  ) {
    this.value = signal(initialValue);
  }

  /**
   * Loads the value that is stored on the device into the signal, and returns it. If the device has no value, returns
   * the signal's current value. Fails if the signal still has its initial value.
   */
  async restoreFromDevice(): Promise<NonNullable<Value>> {
    const current = this.value();
    const value = await this.store.get<NonNullable<Value>>(this.key).catch((error: unknown) => {
      if (!current || current === this.initialValue) throw error;
      return current;
    });
    // Setting an equal object would make everything that depends on the signal load again.
    if (JSON.stringify(value) !== JSON.stringify(current)) this.value.set(value);
    return value;
  }

  setAndStoreOnDevice(value: NonNullable<Value>): void {
    this.value.set(value);
    void this.store.set(this.key, value).catch(console.error);
  }
}
