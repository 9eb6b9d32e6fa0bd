import { Service } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import { safeLocalStorage } from './safe-local-storage';

/** A store on the device. Reading a missing key fails. */
interface KeyValueStore {
  get<Value>(key: string): Promise<Value>;
  set(key: string, value: unknown): Promise<void>;
  remove(key: string): Promise<void>;
  keys(): Promise<string[]>;
}

const createMissingKeyError = (key: string) => new Error(`Nothing is stored under "${key}"`);

/** The device's preferences, for small records that are needed at the start. */
@Service()
export class PreferencesStore implements KeyValueStore {
  constructor() {
    // Browsers load the plugin's code at the first use. This call starts that while the app itself is still starting.
    void Preferences.configure({}).catch(console.error);
  }

  async get<Value>(key: string): Promise<Value> {
    const { value } = await Preferences.get({ key });
    if (value === null) throw createMissingKeyError(key);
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

const TABLE_NAME = 'items';
/** The key in local storage for the name of the first displayed list. Local storage is faster than the database. */
const FIRST_LIST_KEY = 'firstList';

const openDatabase = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('myapp', 1);
    request.onupgradeneeded = () => request.result.createObjectStore(TABLE_NAME);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The database does not open'));
  });

/** A database in the web view, for data that is too large for the preferences, such as the pods' lists. */
@Service()
export class DatabaseStore implements KeyValueStore {
  private database = openDatabase();

  /**
   * The list that the last start displayed first. It is loaded before its page exists, so that the page can show it at
   * once.
   */
  private preloadedList?: { key: string; value?: unknown };
  private isFirstListKnown = false;

  constructor() {
    // Each access to the database reports this error itself.
    this.database.catch(() => undefined);
    const key = safeLocalStorage.get(FIRST_LIST_KEY);
    if (key) void this.preloadList((this.preloadedList = { key }));
  }

  /**
   * Returns the list that was loaded in advance, but only once. The first list requested after a start is the one that
   * the next start loads in advance.
   */
  takePreloadedList<Value>(key: string): Value | undefined {
    if (!this.isFirstListKnown) safeLocalStorage.set(FIRST_LIST_KEY, key);
    this.isFirstListKnown = true;
    const { preloadedList } = this;
    if (preloadedList?.key !== key) return undefined;
    this.preloadedList = undefined;
    return preloadedList.value as Value | undefined;
  }

  async get<Value>(key: string): Promise<Value> {
    const value = await this.runRequest(
      'readonly',
      (items) => items.get(key) as IDBRequest<Value | undefined>,
    );
    if (value === undefined) throw createMissingKeyError(key);
    return value;
  }

  async set(key: string, value: unknown): Promise<void> {
    this.discardPreloadedList(key);
    await this.runRequest('readwrite', (items) => items.put(value, key));
  }

  async remove(key: string): Promise<void> {
    this.discardPreloadedList(key);
    await this.runRequest('readwrite', (items) => items.delete(key));
  }

  async keys(): Promise<string[]> {
    return (await this.runRequest('readonly', (items) => items.getAllKeys())) as string[];
  }

  private async preloadList(list: { key: string; value?: unknown }): Promise<void> {
    list.value = await this.get(list.key).catch(() => undefined);
  }

  private discardPreloadedList(key: string): void {
    if (this.preloadedList?.key === key) this.preloadedList = undefined;
  }

  /** Phones close the connection to the database while the app is in the background. It is then opened again. */
  private async openTransaction(mode: IDBTransactionMode): Promise<IDBObjectStore> {
    try {
      return (await this.database).transaction(TABLE_NAME, mode).objectStore(TABLE_NAME);
    } catch {
      this.database = openDatabase();
      return (await this.database).transaction(TABLE_NAME, mode).objectStore(TABLE_NAME);
    }
  }

  private async runRequest<Result>(
    mode: IDBTransactionMode,
    createRequest: (items: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result> {
    const items = await this.openTransaction(mode);
    return new Promise((resolve, reject) => {
      const request = createRequest(items);
      // Without this, the browser waits for further requests of the page, and discards the change if the page closes
      // meanwhile.
      items.transaction.commit();
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error ?? new Error('The database refused'));
    });
  }
}
