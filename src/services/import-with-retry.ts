const MAX_PAUSE_BETWEEN_IMPORT_ATTEMPTS_MS = 30_000;

/** Loads a module that the app can't work without. Tries again until the module has loaded. */
export async function importModuleWithRetry<Code>(importModule: () => Promise<Code>): Promise<Code> {
  for (let pause = 500; ; pause = Math.min(2 * pause, MAX_PAUSE_BETWEEN_IMPORT_ATTEMPTS_MS)) {
    try {
      return await importModule();
    } catch (error) {
      // Reports the first error to the app, which then checks whether the server has a newer version.
      if (pause === 500) void Promise.reject(error as Error);
      await new Promise((resolve) => {
        setTimeout(resolve, pause);
        addEventListener('online', resolve, { once: true });
      });
    }
  }
}
