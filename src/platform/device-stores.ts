import { Service } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import { safeLocalStorage } from './safe-local-storage';

/** Stores values on the device. `get` fails if nothing is stored under the key. */
interface KeyValueStore {
  get<Value>(key: string): Promise<Value>;
  set(key: string, value: unknown): Promise<void>;
  remove(key: string): Promise<void>;
  keys(): Promise<string[]>;
}

const createMissingKeyError = (key: string) => new Error(`Nothing is stored under "${key}"`);

/** Stores small records that are needed when the app starts, in the device's preferences. */
@Service()
export class PreferencesStore implements KeyValueStore {
  constructor() {
    // Loads the plugin's code early, so that the first access to the store is faster.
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

const DATABASE_TABLE_NAME = 'items';
/**
 * Under this key, the app stores which list it displayed first after its last start, so that the next start can load
 * this list early. The key is in local storage, because reading the database takes longer.
 */
const LIST_TO_PRELOAD_STORAGE_KEY = 'firstList';

const openDatabase = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('myapp', 1);
    request.onupgradeneeded = () => request.result.createObjectStore(DATABASE_TABLE_NAME);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The database does not open'));
  });

/** A database in the web view, for data that is too large for the preferences, such as long lists. */
@Service()
export class DatabaseStore implements KeyValueStore {
  private database = openDatabase();

  /**
   * The list that the app displayed first after its last start. It is loaded early, so that its page can display it at
   * once.
   */
  private preloadedList?: { key: string; value?: unknown };
  private isListToPreloadStored = false;

  constructor() {
    // The error is ignored here, because each access to the database reports it again.
    this.database.catch(() => undefined);
    const key = safeLocalStorage.get(LIST_TO_PRELOAD_STORAGE_KEY);
    if (key) void this.preloadListFromDatabase((this.preloadedList = { key }));
  }

  /**
   * Returns the preloaded list, but only for the first request. Also remembers the first list that is requested after a
   * start, so that the next start can preload it.
   */
  takePreloadedList<Value>(key: string): Value | undefined {
    if (!this.isListToPreloadStored) safeLocalStorage.set(LIST_TO_PRELOAD_STORAGE_KEY, key);
    this.isListToPreloadStored = true;
    const { preloadedList } = this;
    if (preloadedList?.key !== key) return undefined;
    this.preloadedList = undefined;
    return preloadedList.value as Value | undefined;
  }

  async get<Value>(key: string): Promise<Value> {
    const value = await this.runDatabaseRequest(
      'readonly',
      (items) => items.get(key) as IDBRequest<Value | undefined>,
    );
    if (value === undefined) throw createMissingKeyError(key);
    return value;
  }

  async set(key: string, value: unknown): Promise<void> {
    this.discardPreloadedList(key);
    await this.runDatabaseRequest('readwrite', (items) => items.put(value, key));
  }

  async remove(key: string): Promise<void> {
    this.discardPreloadedList(key);
    await this.runDatabaseRequest('readwrite', (items) => items.delete(key));
  }

  async keys(): Promise<string[]> {
    return (await this.runDatabaseRequest('readonly', (items) => items.getAllKeys())) as string[];
  }

  private async preloadListFromDatabase(list: { key: string; value?: unknown }): Promise<void> {
    list.value = await this.get(list.key).catch(() => undefined);
  }

  private discardPreloadedList(key: string): void {
    if (this.preloadedList?.key === key) this.preloadedList = undefined;
  }

  /** Phones close the database while the app is in the background. In this case, the database is opened again. */
  private async openDatabaseTransaction(mode: IDBTransactionMode): Promise<IDBObjectStore> {
    try {
      return (await this.database).transaction(DATABASE_TABLE_NAME, mode).objectStore(DATABASE_TABLE_NAME);
    } catch {
      this.database = openDatabase();
      return (await this.database).transaction(DATABASE_TABLE_NAME, mode).objectStore(DATABASE_TABLE_NAME);
    }
  }

  private async runDatabaseRequest<Result>(
    mode: IDBTransactionMode,
    createRequest: (items: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result> {
    const items = await this.openDatabaseTransaction(mode);
    return new Promise((resolve, reject) => {
      const request = createRequest(items);
      // Stores the change at once. The browser would otherwise wait for further changes, and lose this one if the user
      // closes the page.
      items.transaction.commit();
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error ?? new Error('The database refused'));
    });
  }
}
