/** The tests' browser has no locks. Nobody else holds one there. */
Object.defineProperty(navigator, 'locks', {
  configurable: true,
  value: {
    request: async (_name: string, ...rest: ((lock: object) => unknown)[]) => rest.at(-1)?.({}),
    query: () => Promise.resolve({ held: [] }),
  },
});
