type Work = (lock: object) => unknown;

/** By name, the last work that began or waits. */
const turns = new Map<string, Promise<unknown>>();

/** The tests' browser has no locks. In its only window nobody else holds one, but the same work takes turns. */
Object.defineProperty(navigator, 'locks', {
  configurable: true,
  value: {
    request: (name: string, ...rest: Work[]) => {
      const work = () => rest.at(-1)?.({});
      if (rest.length > 1) return Promise.resolve(work());
      const turn = (turns.get(name) ?? Promise.resolve()).then(work, work);
      turns.set(name, turn);
      return turn;
    },
    query: () => Promise.resolve({ held: [] }),
  },
});
