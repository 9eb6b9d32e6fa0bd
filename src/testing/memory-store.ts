/** Replaces the stores of the device in tests. */
export class MemoryStore {
  private readonly items = new Map<string, string>();

  get<Value>(key: string): Promise<Value> {
    const item = this.items.get(key);
    return item === undefined
      ? Promise.reject(new Error(`Nothing is stored under "${key}"`))
      : Promise.resolve(JSON.parse(item) as Value);
  }

  set(key: string, value: unknown): Promise<void> {
    this.items.set(key, JSON.stringify(value));
    return Promise.resolve();
  }

  remove(key: string): Promise<void> {
    this.items.delete(key);
    return Promise.resolve();
  }

  keys(): Promise<string[]> {
    return Promise.resolve([...this.items.keys()]);
  }
}
