/** What could not be written lasts as long as the page. */
const unwritten = new Map<string, string>();

/** The browser's place for a few short texts that are needed at once. It may be forbidden, or full. */
export const quickStore = {
  get(key: string): string | null {
    try {
      return unwritten.get(key) ?? localStorage.getItem(key);
    } catch {
      return null;
    }
  },

  set(key: string, value: string): void {
    try {
      localStorage.setItem(key, value);
      unwritten.delete(key);
    } catch {
      quickStore.remove(key);
      unwritten.set(key, value);
    }
  },

  remove(key: string): void {
    unwritten.delete(key);
    try {
      localStorage.removeItem(key);
    } catch {
      // Where nothing may be read, nothing is left.
    }
  },
};
