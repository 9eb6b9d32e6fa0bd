import { inject, signal, type WritableSignal } from '@angular/core';
import { NativeStore } from '../platform/store';

/** A record that screens read as a signal, and that the device keeps for the next start. */
export class StoredSignal<Value> {
  private readonly store = inject(NativeStore);
  readonly value: WritableSignal<Value>;

  constructor(
    private readonly key: string,
    private readonly initial: Value,
  ) {
    this.value = signal(initial);
  }

  /** Brings the device's copy onto the screen; fails where nothing is known, as some devices keep nothing. */
  async restore(): Promise<NonNullable<Value>> {
    const known = this.value();
    const value = await this.store.get<NonNullable<Value>>(this.key).catch((error: unknown) => {
      if (!known || known === this.initial) throw error;
      return known;
    });
    // What hangs on it would be asked for anew.
    if (JSON.stringify(value) !== JSON.stringify(known)) this.value.set(value);
    return value;
  }

  set(value: NonNullable<Value>): void {
    this.value.set(value);
    void this.store.set(this.key, value).catch(console.error);
  }
}
