type Work<Result> = (lock: object | null) => Promise<Result>;

/** What this app needs of the browser's own locks. */
interface Locks {
  request<Result>(name: string, work: Work<Result>): Promise<Result>;
  request<Result>(name: string, options: { ifAvailable: true }, work: Work<Result>): Promise<Result>;
  query(): Promise<{ held?: { name?: string }[] }>;
}

/** By name, the last work that began or waits. */
const turns = new Map<string, Promise<unknown>>();

/** Knows of no other window; in this one the same work takes turns. */
const ownLocks = {
  request: (name: string, ...rest: [Work<unknown>] | [object, Work<unknown>]) => {
    const work = () => (rest.at(-1) as Work<unknown>)({});
    if (rest.length > 1) return work();
    const turn = (turns.get(name) ?? Promise.resolve()).then(work, work);
    turns.set(name, turn);
    return turn;
  },
  query: () => Promise.resolve({ held: [] }),
} as Locks;

/** The sandbox's plain http pages have no `navigator.locks`, and with its site data blocked the browser refuses them. */
async function choose(): Promise<Locks> {
  try {
    await navigator.locks.query();
    return navigator.locks;
  } catch {
    return ownLocks;
  }
}

const chosen = choose();

/** Keeps the browser's windows from doing the same thing at once. */
export const locks = {
  request: async (name: string, ...rest: [Work<unknown>]) => (await chosen).request(name, ...rest),
  query: async () => (await chosen).query(),
} as Locks;
