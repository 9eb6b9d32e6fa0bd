const LONGEST_PAUSE = 30_000;

/** Brings code that can't be done without: again and again, until it is there. */
export async function fetchCode<Code>(load: () => Promise<Code>): Promise<Code> {
  for (let pause = 500; ; pause = Math.min(2 * pause, LONGEST_PAUSE)) {
    try {
      return await load();
    } catch (error) {
      // Once, the shell is told: it looks whether a newer app has taken this one's place.
      if (pause === 500) void Promise.reject(error as Error);
      await new Promise((resolve) => {
        setTimeout(resolve, pause);
        addEventListener('online', resolve, { once: true });
      });
    }
  }
}
