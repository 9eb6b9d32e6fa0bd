import { inject, Service, signal } from '@angular/core';
import { locks } from '../platform/locks';
import { GeneralStore } from '../platform/store';

const STORED = 'draft ';
/** A draft's file has a storage key of its own, so that it is only loaded when it is needed. */
const FILE = 'file of draft ';

/** Endings of the storage keys for additional windows that edit the same draft. */
const WINDOWS = [' #1', ' #2', ' #3'];

/** Acquires the lock if no other window holds it. Returns the function that releases it. */
const lock = (name: string): Promise<(() => void) | undefined> =>
  new Promise((resolve) => {
    void locks.request(name, { ifAvailable: true }, async (acquired) =>
      acquired ? new Promise<void>((release) => resolve(release)) : resolve(undefined),
    );
  });

const keysOf = (draftKey: string) => ['', ...WINDOWS].map((suffix) => STORED + draftKey + suffix);

/**
 * Stores drafts: texts and forms that the user has not sent yet. A draft survives a reload, the end of the session, and
 * a phone that closes the app. A draft key names the record or page that a draft belongs to.
 *
 * Two windows of a browser must not overwrite each other's draft with the same draft key. So each draft key has four
 * storage keys, and a window locks the storage key that it uses:
 * - When the app starts, all drafts are loaded that no other window has locked. Until `restored` resolves, `read`
 *   returns an empty text.
 * - `open`, or else the first `write`, locks a storage key.
 * - `release` ends the lock, and so does closing the window. The draft itself stays until an empty text is written.
 *
 * If a fifth window edits the same draft, it has to share the first storage key.
 */
@Service()
export class Drafts {
  private readonly store = inject(GeneralStore);
  private readonly texts = signal<ReadonlyMap<string, string>>(new Map());
  /** By draft key, the storage key that this window has locked. */
  private readonly slots = new Map<string, Promise<{ key: string; release: () => void }>>();
  /**
   * By draft key, the storage key from which this window has loaded the draft, or which it has released. `write` locks
   * the same one again if possible.
   */
  private readonly origins = new Map<string, string>();
  /** Resolves when the stored drafts have been loaded. */
  readonly restored = this.restore();

  /** Lists the draft keys under which there is a text. */
  places(): string[] {
    return [...this.texts()].flatMap(([draftKey, text]) => (text ? [draftKey] : []));
  }

  read(draftKey: string): string {
    return this.texts().get(draftKey) ?? '';
  }

  write(draftKey: string, text: string): void {
    if (text === this.read(draftKey)) return;
    this.texts.update((texts) => new Map(texts).set(draftKey, text));
    void this.keyOf(draftKey)
      .then((key) => (text ? this.store.set(key, text) : this.store.remove(key)))
      .catch(console.error);
  }

  /**
   * Loads the stored draft and locks it until `release` is called. A draft that another window has locked is left out.
   */
  async open(draftKey: string): Promise<void> {
    const slot = this.restored.then(async () => {
      // Other windows may have changed drafts since this window was opened.
      const texts = new Map<string, string>();
      for (const key of keysOf(draftKey)) texts.set(key, await this.store.get<string>(key).catch(() => ''));
      const slot = await this.take(
        [...keysOf(draftKey)].sort((one, other) => +!texts.get(one) - +!texts.get(other)),
      );
      this.texts.update((current) => new Map(current).set(draftKey, texts.get(slot.key) ?? ''));
      return slot;
    });
    this.slots.set(draftKey, slot);
    await slot;
  }

  release(draftKey: string): void {
    void this.slots.get(draftKey)?.then(({ key, release }) => {
      // A form may write its draft once more after it has closed, which must go to the same storage key.
      this.origins.set(draftKey, key);
      release();
    });
    this.slots.delete(draftKey);
  }

  /** Stores a file or other data with the draft. Without a `file`, the stored one is deleted. */
  async keepFile(draftKey: string, file: unknown): Promise<void> {
    const key = FILE + (await this.keyOf(draftKey));
    await (file ? this.store.set(key, file) : this.store.remove(key)).catch(console.error);
  }

  async readFile<Kept>(draftKey: string): Promise<Kept | undefined> {
    return this.store.get<Kept>(FILE + (await this.keyOf(draftKey))).catch(() => undefined);
  }

  private async keyOf(draftKey: string): Promise<string> {
    let slot = this.slots.get(draftKey);
    if (!slot) {
      slot = this.restored.then(async () => {
        const usedKeys = new Set(await this.store.keys().catch(() => []));
        const freeKeys = keysOf(draftKey).filter((key) => !usedKeys.has(key));
        return this.take([this.origins.get(draftKey) ?? freeKeys[0], ...freeKeys, ...keysOf(draftKey)]);
      });
      this.slots.set(draftKey, slot);
    }
    return (await slot).key;
  }

  /** Locks the first storage key that no other window has locked. */
  private async take(keys: readonly string[]): Promise<{ key: string; release: () => void }> {
    for (const key of keys) {
      const release = await lock(key);
      if (release) return { key, release };
    }
    return { key: keys[0], release: () => undefined };
  }

  private async restore(): Promise<void> {
    const { held = [] } = await locks.query();
    const lockedKeys = new Set(held.map(({ name }) => name));
    const keys = (await this.store.keys().catch(() => [])).filter((key) => key.startsWith(STORED));
    const stored = new Map<string, string>();
    for (const key of keys.sort().reverse()) {
      const draftKey = key.slice(STORED.length).replace(/ #\d$/, '');
      if (lockedKeys.has(key)) continue;
      stored.set(draftKey, await this.store.get<string>(key).catch(() => ''));
      this.origins.set(draftKey, key);
    }
    this.texts.update((texts) => new Map([...stored, ...texts]));
  }
}
