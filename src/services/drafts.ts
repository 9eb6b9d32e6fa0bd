import { inject, Service, signal } from '@angular/core';
import { GeneralStore } from '../platform/store';

const STORED = 'draft ';
/** A draft's file, which is read only when it is needed. */
const FILE = 'file of draft ';

/** As many windows can write the same form at once without getting into each other's drafts. */
const WINDOWS = [' #1', ' #2', ' #3'];

/** Takes the lock if no window has it, and answers how to give it back. */
const take = (name: string): Promise<(() => void) | undefined> =>
  new Promise((resolve) => {
    // Only safe addresses have locks.
    if (!('locks' in navigator)) return resolve(() => undefined);
    void navigator.locks.request(name, { ifAvailable: true }, (lock) =>
      lock ? new Promise<void>((release) => resolve(release)) : resolve(undefined),
    );
  });

/**
 * What people have written and not yet sent, by where it belongs: it waits there when they come back,
 * also after their session has ended or their phone has closed the app.
 */
@Service()
export class Drafts {
  private readonly store = inject(GeneralStore);
  private readonly texts = signal<ReadonlyMap<string, string>>(new Map());
  /** Until then nothing can be read. */
  readonly restored = this.restore();

  read(place: string): string {
    return this.texts().get(place) ?? '';
  }

  write(place: string, text: string): void {
    if (text === this.read(place)) return;
    this.texts.update((texts) => new Map(texts).set(place, text));
    const key = STORED + place;
    void this.restored
      .then(() => (text ? this.store.set(key, text) : this.store.remove(key)))
      .catch(console.error);
  }

  /** A place that no other window writes to until it is released; one with a draft comes first. */
  async claim(place: string): Promise<{ place: string; release: () => void }> {
    await this.restored;
    const places = [place, ...WINDOWS.map((window) => place + window)];
    // Other windows may have written since this one began.
    const texts = await Promise.all(
      places.map((name) => this.store.get<string>(STORED + name).catch(() => '')),
    );
    this.texts.update((known) => new Map([...known, ...places.map((name, i) => [name, texts[i]] as const)]));
    const [written, empty] = [true, false].map((isWritten) =>
      places.filter((_, i) => !!texts[i] === isWritten),
    );
    for (const name of [...written, ...empty]) {
      const release = await take(STORED + name);
      if (release) return { place: name, release };
    }
    return { place, release: () => undefined };
  }

  /** What belongs to a draft and is no text; nothing takes it away. */
  async keepFile(place: string, file: unknown): Promise<void> {
    const key = FILE + place;
    await (file ? this.store.set(key, file) : this.store.remove(key)).catch(console.error);
  }

  readFile<Kept>(place: string): Promise<Kept | undefined> {
    return this.store.get<Kept>(FILE + place).catch(() => undefined);
  }

  private async restore(): Promise<void> {
    const keys = (await this.store.keys().catch(() => [])).filter((key) => key.startsWith(STORED));
    const stored = await Promise.all(
      keys.map(async (key) => {
        const text = await this.store.get<string>(key).catch(() => '');
        return [key.slice(STORED.length), text] as const;
      }),
    );
    this.texts.update((texts) => new Map([...stored, ...texts]));
  }
}
