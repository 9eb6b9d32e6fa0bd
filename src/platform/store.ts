import { Service } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import { quickStore } from './quick-store';

/** Items kept on the device as JSON. Reading a missing item fails. */
interface KeyValueStore {
  get<Value>(key: string): Promise<Value>;
  set(key: string, value: unknown): Promise<void>;
  remove(key: string): Promise<void>;
  keys(): Promise<string[]>;
}

const missing = (key: string) => new Error(`Nothing is stored under "${key}"`);

/** The device's own preferences: the session's records, small and soon at hand. */
@Service()
export class NativeStore implements KeyValueStore {
  constructor() {
    // Browsers fetch the plugin's code at its first use: now, while the app itself is still starting.
    void Preferences.configure({}).catch(console.error);
  }

  async get<Value>(key: string): Promise<Value> {
    const { value } = await Preferences.get({ key });
    if (value === null) throw missing(key);
    return JSON.parse(value) as Value;
  }

  set(key: string, value: unknown): Promise<void> {
    return Preferences.set({ key, value: JSON.stringify(value) });
  }

  remove(key: string): Promise<void> {
    return Preferences.remove({ key });
  }

  async keys(): Promise<string[]> {
    return (await Preferences.keys()).keys;
  }
}

const TABLE = 'items';
/** In local storage, since the database is the slower one. */
const FIRST_LIST = 'firstList';

const openDatabase = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const opening = indexedDB.open('myapp', 1);
    opening.onupgradeneeded = () => opening.result.createObjectStore(TABLE);
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error ?? new Error('The database does not open'));
  });

/** A database in the web view, for the lists of the pods, which outgrow the preferences. */
@Service()
export class GeneralStore implements KeyValueStore {
  private database = openDatabase();

  /** The list that the last start showed first, read before its screen is there to ask for it. */
  private ahead?: { key: string; value?: unknown };
  private isListKnown = false;

  constructor() {
    // Each use reports the failure itself.
    this.database.catch(() => undefined);
    const key = quickStore.get(FIRST_LIST);
    if (key) void this.readAhead((this.ahead = { key }));
  }

  /** Hands out once what was read ahead; the first list to ask is the one to read ahead at the next start. */
  takeAhead<Value>(key: string): Value | undefined {
    if (!this.isListKnown) quickStore.set(FIRST_LIST, key);
    this.isListKnown = true;
    const { ahead } = this;
    if (ahead?.key !== key) return undefined;
    this.ahead = undefined;
    return ahead.value as Value | undefined;
  }

  async get<Value>(key: string): Promise<Value> {
    const value = await this.run('readonly', (items) => items.get(key) as IDBRequest<Value | undefined>);
    if (value === undefined) throw missing(key);
    return value;
  }

  async set(key: string, value: unknown): Promise<void> {
    this.outdate(key);
    await this.run('readwrite', (items) => items.put(value, key));
  }

  async remove(key: string): Promise<void> {
    this.outdate(key);
    await this.run('readwrite', (items) => items.delete(key));
  }

  async keys(): Promise<string[]> {
    return (await this.run('readonly', (items) => items.getAllKeys())) as string[];
  }

  private async readAhead(ahead: { key: string; value?: unknown }): Promise<void> {
    ahead.value = await this.get(ahead.key).catch(() => undefined);
  }

  private outdate(key: string): void {
    if (this.ahead?.key === key) this.ahead = undefined;
  }

  /** Phones cut the connection while the app is in the background. */
  private async begin(mode: IDBTransactionMode): Promise<IDBObjectStore> {
    try {
      return (await this.database).transaction(TABLE, mode).objectStore(TABLE);
    } catch {
      this.database = openDatabase();
      return (await this.database).transaction(TABLE, mode).objectStore(TABLE);
    }
  }

  private async run<Result>(
    mode: IDBTransactionMode,
    use: (items: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result> {
    const items = await this.begin(mode);
    return new Promise((resolve, reject) => {
      const request = use(items);
      // By itself the browser asks the page first, and forgets the change if that has been left meanwhile.
      items.transaction.commit();
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error ?? new Error('The database refused'));
    });
  }
}
