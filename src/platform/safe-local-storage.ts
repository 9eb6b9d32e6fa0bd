/** Values that could not be written to local storage. They are lost when the page is closed. */
const unsavedValues = new Map<string, string>();

/** Stores a few short texts that have to be read synchronously. Local storage may be blocked or full. */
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
