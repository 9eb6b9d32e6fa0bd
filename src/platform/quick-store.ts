/** Values that could not be written to local storage. They are lost when the page is closed. */
const unwritten = new Map<string, string>();

/** Stores a few short texts that have to be read synchronously. Local storage may be blocked or full. */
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
      // If local storage is blocked, there is no value to remove.
    }
  },
};
