type Work = (lock: object) => unknown;

/** For each lock, the last function that is running or waiting. */
const lastWorkByLock = new Map<string, Promise<unknown>>();

/**
 * Replaces `navigator.locks`, which the browser of the unit tests does not have. Functions with the same lock run one
 * after the other.
 */
Object.defineProperty(navigator, 'locks', {
  configurable: true,
  value: {
    request: (name: string, ...rest: Work[]) => {
      const work = () => rest.at(-1)?.({});
      if (rest.length > 1) return Promise.resolve(work());
      const turn = (lastWorkByLock.get(name) ?? Promise.resolve()).then(work, work);
      lastWorkByLock.set(name, turn);
      return turn;
    },
    query: () => Promise.resolve({ held: [] }),
  },
});
