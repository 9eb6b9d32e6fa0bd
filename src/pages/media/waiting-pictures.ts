import { inject, Service } from '@angular/core';
import { GeneralStore } from '../../platform/store';
import type { FileTO } from '../../records/records';

/** A picture that is not in its album yet. */
export interface WaitingPicture {
  albumId: number;
  file: File;
  /** The server's record of the file, once it has it. */
  stored?: FileTO;
}

const KEY = 'waitingPicture';

/** Keeps pictures until they are in their album: a phone may close the app, or the session end, before that. */
@Service()
export class WaitingPictures {
  private readonly store = inject(GeneralStore);
  /** Names the lock by which the browser's other windows see that this one is still at its pictures. */
  private readonly window = `${KEY} ${Date.now()} ${Math.random()}`;
  private count = 0;

  constructor() {
    void this.stayAlive().catch(console.error);
  }

  /** A new place for a picture. In the order of their places they were chosen. */
  place(): string {
    return `${KEY} ${Date.now()} ${String(this.count++).padStart(5, '0')}`;
  }

  async keep(place: string, picture: WaitingPicture): Promise<void> {
    await this.store.set(place, { ...picture, window: this.window }).catch(console.error);
  }

  async forget(place: string): Promise<void> {
    await this.store.remove(place).catch(console.error);
  }

  /** Takes over, with their places, the pictures of windows that are gone. */
  inherit(): Promise<[place: string, picture: WaitingPicture][]> {
    return navigator.locks.request(KEY, async () => {
      const { held = [] } = await navigator.locks.query();
      const windows = new Set(held.map(({ name }) => name));
      const left: [string, WaitingPicture][] = [];
      for (const place of (await this.store.keys()).filter((key) => key.startsWith(KEY)).sort()) {
        const kept = await this.store.get<WaitingPicture & { window: string }>(place).catch(() => undefined);
        if (!kept || windows.has(kept.window)) continue;
        await this.keep(place, kept);
        left.push([place, kept]);
      }
      return left;
    });
  }

  private async stayAlive(): Promise<void> {
    await navigator.locks.request(this.window, () => new Promise(() => undefined));
  }
}
