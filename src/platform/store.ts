import { Service } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import { quickStore } from './quick-store';

/** A store on the device. Reading a missing key fails. */
interface KeyValueStore {
  get<Value>(key: string): Promise<Value>;
  set(key: string, value: unknown): Promise<void>;
  remove(key: string): Promise<void>;
  keys(): Promise<string[]>;
}

const missing = (key: string) => new Error(`Nothing is stored under "${key}"`);

/** The device's preferences, for small records that are needed at the start. */
@Service()
export class NativeStore implements KeyValueStore {
  constructor() {
    // Browsers load the plugin's code at the first use. This call starts that while the app itself is still starting.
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
/** The key in local storage for the name of the first displayed list. Local storage is faster than the database. */
const FIRST_LIST = 'firstList';

const openDatabase = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('myapp', 1);
    request.onupgradeneeded = () => request.result.createObjectStore(TABLE);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The database does not open'));
  });

/** A database in the web view, for data that is too large for the preferences, such as the pods' lists. */
@Service()
export class GeneralStore implements KeyValueStore {
  private database = openDatabase();

  /**
   * The list that the last start displayed first. It is loaded before its page exists, so that the page can show it at
   * once.
   */
  private ahead?: { key: string; value?: unknown };
  private isListKnown = false;

  constructor() {
    // Each access to the database reports this error itself.
    this.database.catch(() => undefined);
    const key = quickStore.get(FIRST_LIST);
    if (key) void this.readAhead((this.ahead = { key }));
  }

  /**
   * Returns the list that was loaded in advance, but only once. The first list requested after a start is the one that
   * the next start loads in advance.
   */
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

  private async readAhead(list: { key: string; value?: unknown }): Promise<void> {
    list.value = await this.get(list.key).catch(() => undefined);
  }

  private outdate(key: string): void {
    if (this.ahead?.key === key) this.ahead = undefined;
  }

  /** Phones close the connection to the database while the app is in the background. It is then opened again. */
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
    createRequest: (items: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result> {
    const items = await this.begin(mode);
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
