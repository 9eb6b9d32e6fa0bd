import { inject, Service } from '@angular/core';
import { locks } from '../platform/locks';
import { GeneralStore } from '../platform/store';

type Kept<Item> = Item & { window: string };

/**
 * Keeps what is on its way to the server: a phone may close the app, or the session end, before it arrives. After the
 * next start it goes on.
 */
@Service()
export class PendingUploads {
  private readonly store = inject(GeneralStore);
  /** Names the lock by which the browser's other windows see that this one is still at work. */
  private readonly window = `window ${Date.now()} ${Math.random()}`;
  private count = 0;

  constructor() {
    void locks.request(this.window, () => new Promise(() => undefined)).catch(console.error);
  }

  /** A new place for something of this kind. In the order of their places they were begun. */
  place(kind: string): string {
    return `${kind} ${Date.now()} ${String(this.count++).padStart(5, '0')}`;
  }

  async keep(place: string, item: object): Promise<void> {
    await this.store.set(place, { ...item, window: this.window }).catch(console.error);
  }

  async forget(place: string): Promise<void> {
    await this.store.remove(place).catch(console.error);
  }

  /** Takes over, with their places, what windows that are gone have left of this kind. */
  async inherit<Item extends object>(kind: string): Promise<[place: string, item: Item][]> {
    return locks.request(kind, async () => {
      const { held = [] } = await locks.query();
      const windows = new Set([this.window, ...held.map(({ name }) => name)]);
      const left: [string, Item][] = [];
      for (const place of (await this.store.keys()).filter((key) => key.startsWith(`${kind} `)).sort()) {
        const kept = await this.store.get<Kept<Item>>(place).catch(() => undefined);
        if (!kept || windows.has(kept.window)) continue;
        await this.keep(place, kept);
        left.push([place, kept]);
      }
      return left;
    });
  }
}
