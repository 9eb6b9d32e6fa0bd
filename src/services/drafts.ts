import { inject, Service, signal } from '@angular/core';
import { DatabaseStore } from '../platform/device-stores';
import { locks } from '../platform/locks';

const DRAFT_STORAGE_KEY_PREFIX = 'draft ';
/** The file of a draft is stored separately, so that it is only loaded when it is needed. */
const DRAFT_FILE_STORAGE_KEY_PREFIX = 'file of draft ';

/** If several windows edit the same draft, each further window adds one of these endings to its storage key. */
const STORAGE_KEY_SUFFIXES_OF_FURTHER_WINDOWS = [' #1', ' #2', ' #3'];

/** Acquires the lock if no other window holds it. Returns the function that releases it. */
const acquireLockIfFree = (lockName: string): Promise<(() => void) | undefined> =>
  new Promise((resolve) => {
    void locks.request(lockName, { ifAvailable: true }, async (acquired) =>
      acquired ? new Promise<void>((release) => resolve(release)) : resolve(undefined),
    );
  });

const listPossibleStorageKeys = (draftKey: string) =>
  ['', ...STORAGE_KEY_SUFFIXES_OF_FURTHER_WINDOWS].map(
    (suffix) => DRAFT_STORAGE_KEY_PREFIX + draftKey + suffix,
  );

/**
 * Stores drafts: texts and forms that the user has not sent yet. A draft survives a reload, the end of the session, and
 * a phone that closes the app. Its draft key names the record or page that it belongs to.
 *
 * Two windows of a browser may edit drafts with the same draft key, and must not overwrite each other's text. So each
 * draft key has four storage keys, and each window locks the storage key that it uses:
 * - When the app starts, it loads all drafts that no other window has locked. Until `restored` resolves, `readDraft`
 *   returns an empty text.
 * - `loadAndLockDraft` locks a storage key. If it was not called, the first `writeDraft` locks one.
 * - `unlockDraft` ends the lock, and so does closing the window. The draft stays stored until an empty text is written.
 *
 * If a fifth window edits the same draft, it has to share the first storage key.
 */
@Service()
export class Drafts {
  private readonly store = inject(DatabaseStore);
  private readonly draftTexts = signal<ReadonlyMap<string, string>>(new Map());
  /**
   * For each draft that this window edits, the key under which the device stores the text. If two windows edit the same
   * draft, each window locks a storage key of its own, so that they don't overwrite each other's text.
   */
  private readonly lockedStorageKeys = new Map<string, Promise<{ key: string; release: () => void }>>();
  /**
   * The storage keys that this window has used before, by draft key. A later change of the draft is stored under the
   * same storage key if possible.
   */
  private readonly formerStorageKeys = new Map<string, string>();
  /** Resolves when the stored drafts have been loaded. */
  readonly restored = this.loadStoredDrafts();

  listKeysOfStoredDrafts(): string[] {
    return [...this.draftTexts()].flatMap(([draftKey, text]) => (text ? [draftKey] : []));
  }

  readDraft(draftKey: string): string {
    return this.draftTexts().get(draftKey) ?? '';
  }

  writeDraft(draftKey: string, text: string): void {
    if (text === this.readDraft(draftKey)) return;
    this.draftTexts.update((texts) => new Map(texts).set(draftKey, text));
    void this.lockStorageKeyOfDraft(draftKey)
      .then((key) => (text ? this.store.set(key, text) : this.store.remove(key)))
      .catch(console.error);
  }

  /**
   * Loads the stored draft and locks it until `unlockDraft` is called. Ignores drafts that another window has locked.
   */
  async loadAndLockDraft(draftKey: string): Promise<void> {
    const slot = this.restored.then(async () => {
      // Other windows may have changed drafts since this window was opened.
      const texts = new Map<string, string>();
      for (const key of listPossibleStorageKeys(draftKey))
        texts.set(key, await this.store.get<string>(key).catch(() => ''));
      const slot = await this.lockFirstFreeStorageKey(
        [...listPossibleStorageKeys(draftKey)].sort((one, other) => +!texts.get(one) - +!texts.get(other)),
      );
      this.draftTexts.update((current) => new Map(current).set(draftKey, texts.get(slot.key) ?? ''));
      return slot;
    });
    this.lockedStorageKeys.set(draftKey, slot);
    await slot;
  }

  unlockDraft(draftKey: string): void {
    void this.lockedStorageKeys.get(draftKey)?.then(({ key, release }) => {
      // A form may save its draft once more after it has closed. This must not create a second draft.
      this.formerStorageKeys.set(draftKey, key);
      release();
    });
    this.lockedStorageKeys.delete(draftKey);
  }

  /** Stores a file or other data with the draft. If `file` is undefined, the stored file is deleted. */
  async storeDraftFile(draftKey: string, file: unknown): Promise<void> {
    const key = DRAFT_FILE_STORAGE_KEY_PREFIX + (await this.lockStorageKeyOfDraft(draftKey));
    await (file ? this.store.set(key, file) : this.store.remove(key)).catch(console.error);
  }

  async readDraftFile<Kept>(draftKey: string): Promise<Kept | undefined> {
    return this.store
      .get<Kept>(DRAFT_FILE_STORAGE_KEY_PREFIX + (await this.lockStorageKeyOfDraft(draftKey)))
      .catch(() => undefined);
  }

  private async lockStorageKeyOfDraft(draftKey: string): Promise<string> {
    let slot = this.lockedStorageKeys.get(draftKey);
    if (!slot) {
      slot = this.restored.then(async () => {
        const usedKeys = new Set(await this.store.keys().catch(() => []));
        const freeKeys = listPossibleStorageKeys(draftKey).filter((key) => !usedKeys.has(key));
        const formerKey = this.formerStorageKeys.get(draftKey);
        return this.lockFirstFreeStorageKey([
          ...(formerKey ? [formerKey] : []),
          ...freeKeys,
          ...listPossibleStorageKeys(draftKey),
        ]);
      });
      this.lockedStorageKeys.set(draftKey, slot);
    }
    return (await slot).key;
  }

  /** If other windows have locked all storage keys, returns the first one without a lock. */
  private async lockFirstFreeStorageKey(
    keys: readonly string[],
  ): Promise<{ key: string; release: () => void }> {
    for (const key of keys) {
      const release = await acquireLockIfFree(key);
      if (release) return { key, release };
    }
    return { key: keys[0], release: () => undefined };
  }

  private async loadStoredDrafts(): Promise<void> {
    const { held = [] } = await locks.query();
    const lockedKeys = new Set(held.map(({ name }) => name));
    const keys = (await this.store.keys().catch(() => [])).filter((key) =>
      key.startsWith(DRAFT_STORAGE_KEY_PREFIX),
    );
    const stored = new Map<string, string>();
    for (const key of keys.sort().reverse()) {
      const draftKey = key.slice(DRAFT_STORAGE_KEY_PREFIX.length).replace(/ #\d$/, '');
      if (lockedKeys.has(key)) continue;
      stored.set(draftKey, await this.store.get<string>(key).catch(() => ''));
      this.formerStorageKeys.set(draftKey, key);
    }
    this.draftTexts.update((texts) => new Map([...stored, ...texts]));
  }
}
