/** Values that could not be written to local storage. They are lost when the page is closed. */
const unsavedValues = new Map<string, string>();

/**
 * Local storage for a few short texts. If the browser blocks it or it is full, the texts stay in memory until the page
 * closes.
 */
export const safeLocalStorage = {
  get(key: string): string | null {
    try {
      return unsavedValues.get(key) ?? localStorage.getItem(key);
    } catch {
      return null;
    }
  },

  set(key: string, value: string): void {
    try {
      localStorage.setItem(key, value);
      unsavedValues.delete(key);
    } catch {
      safeLocalStorage.remove(key);
      unsavedValues.set(key, value);
    }
  },

  remove(key: string): void {
    unsavedValues.delete(key);
    try {
      localStorage.removeItem(key);
    } catch {
      // If local storage is blocked, there is no value to remove.
    }
  },
};
