/** By name, the last work that began or waits in this window. */
const turns = new Map<string, Promise<unknown>>();

/** Does the work while no other of the same name is going on, in this window or another one of the browser. */
export function alone<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  if ('locks' in navigator) return navigator.locks.request(name, work);
  // Only https pages can wait for other windows.
  const turn = (turns.get(name) ?? Promise.resolve()).catch(() => undefined).then(work);
  turns.set(name, turn);
  return turn;
}
