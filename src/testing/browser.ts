type Work = (lock: object) => unknown;

/** By the name of the lock, the last work that is running or waiting. */
const lastWorkByLock = new Map<string, Promise<unknown>>();

/**
 * The browser of the unit tests has no `navigator.locks`. As it has only one window, work with the same name just runs
 * in turn.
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
