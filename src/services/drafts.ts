import { inject, Service, signal } from '@angular/core';
import { locks } from '../platform/locks';
import { GeneralStore } from '../platform/store';

const STORED = 'draft ';
/** A draft's file, which is read only when it is needed. */
const FILE = 'file of draft ';

/** As many windows can write the same form at once without getting into each other's drafts. */
const WINDOWS = [' #1', ' #2', ' #3'];

/** Takes the lock if no window has it, and answers how to give it back. */
const lock = (name: string): Promise<(() => void) | undefined> =>
  new Promise((resolve) => {
    void locks.request(name, { ifAvailable: true }, async (lock) =>
      lock ? new Promise<void>((release) => resolve(release)) : resolve(undefined),
    );
  });

const keysOf = (place: string) => ['', ...WINDOWS].map((window) => STORED + place + window);

/**
 * What people have written and not yet sent, by where it belongs: it waits there when they come back,
 * also after their session has ended or their phone has closed the app. Each window of a browser has its own.
 */
@Service()
export class Drafts {
  private readonly store = inject(GeneralStore);
  private readonly texts = signal<ReadonlyMap<string, string>>(new Map());
  /** The key under which this window keeps the draft of a place, and how to leave that to other windows. */
  private readonly slots = new Map<string, Promise<{ key: string; release: () => void }>>();
  /** The key under which the draft of a place was found or left. */
  private readonly origins = new Map<string, string>();
  /** Until then nothing can be read. */
  readonly restored = this.restore();

  /** Where something is written. */
  places(): string[] {
    return [...this.texts()].flatMap(([place, text]) => (text ? [place] : []));
  }

  read(place: string): string {
    return this.texts().get(place) ?? '';
  }

  write(place: string, text: string): void {
    if (text === this.read(place)) return;
    this.texts.update((texts) => new Map(texts).set(place, text));
    void this.keyOf(place)
      .then((key) => (text ? this.store.set(key, text) : this.store.remove(key)))
      .catch(console.error);
  }

  /** Brings the newest draft that no other window is at, until it is released. */
  async open(place: string): Promise<void> {
    const slot = this.restored.then(async () => {
      // Other windows may have written since this one began.
      const texts = new Map<string, string>();
      for (const key of keysOf(place)) texts.set(key, await this.store.get<string>(key).catch(() => ''));
      const slot = await this.take(
        [...keysOf(place)].sort((one, other) => +!texts.get(one) - +!texts.get(other)),
      );
      this.texts.update((known) => new Map(known).set(place, texts.get(slot.key) ?? ''));
      return slot;
    });
    this.slots.set(place, slot);
    await slot;
  }

  release(place: string): void {
    void this.slots.get(place)?.then(({ key, release }) => {
      // What is still to come of it goes there, too.
      this.origins.set(place, key);
      release();
    });
    this.slots.delete(place);
  }

  /** Keeps what belongs to a draft and is no text; without a `file` there is none any more. */
  async keepFile(place: string, file: unknown): Promise<void> {
    const key = FILE + (await this.keyOf(place));
    await (file ? this.store.set(key, file) : this.store.remove(key)).catch(console.error);
  }

  async readFile<Kept>(place: string): Promise<Kept | undefined> {
    return this.store.get<Kept>(FILE + (await this.keyOf(place))).catch(() => undefined);
  }

  private async keyOf(place: string): Promise<string> {
    let slot = this.slots.get(place);
    if (!slot) {
      slot = this.restored.then(async () => {
        const written = new Set(await this.store.keys().catch(() => []));
        const empty = keysOf(place).filter((key) => !written.has(key));
        return this.take([this.origins.get(place) ?? empty[0], ...empty, ...keysOf(place)]);
      });
      this.slots.set(place, slot);
    }
    return (await slot).key;
  }

  /** The first key that no other window has. */
  private async take(keys: readonly string[]): Promise<{ key: string; release: () => void }> {
    for (const key of keys) {
      const release = await lock(key);
      if (release) return { key, release };
    }
    return { key: keys[0], release: () => undefined };
  }

  private async restore(): Promise<void> {
    const { held = [] } = await locks.query();
    const others = new Set(held.map(({ name }) => name));
    const keys = (await this.store.keys().catch(() => [])).filter((key) => key.startsWith(STORED));
    const stored = new Map<string, string>();
    for (const key of keys.sort().reverse()) {
      const place = key.slice(STORED.length).replace(/ #\d$/, '');
      if (others.has(key)) continue;
      stored.set(place, await this.store.get<string>(key).catch(() => ''));
      this.origins.set(place, key);
    }
    this.texts.update((texts) => new Map([...stored, ...texts]));
  }
}
