import { pageRestored } from './lifecycle';

type LockedWork<Result> = (lock: object | null) => Promise<Result>;

/** The part of the browser's `LockManager` that the app uses. */
interface Locks {
  request<Result>(name: string, work: LockedWork<Result>): Promise<Result>;
  request<Result>(name: string, options: { ifAvailable: true }, work: LockedWork<Result>): Promise<Result>;
  query(): Promise<{ held?: { name?: string }[] }>;
}

/** Tells the other windows of the app which locks a window holds. */
interface HeldLocksMessage {
  from: number;
  names: readonly string[];
  /** True if the window has just been opened. All other windows then send their locks. */
  isNew?: boolean;
}

/** How long a new window waits until the other windows have reported which locks they hold. */
const OTHER_WINDOWS_REPLY_TIMEOUT_MS = 500;

/**
 * Replaces `navigator.locks` where it can't be used. Each window reports its locks to the other windows through a
 * `BroadcastChannel`. If two windows request the same lock at the same moment, both may get it.
 */
class BroadcastLocks implements Locks {
  private readonly windowId = Math.random();
  private readonly channel = new BroadcastChannel('locks');
  private readonly ownLocks = new Set<string>();
  private readonly locksOfOtherWindows = new Map<number, readonly string[]>();
  private waitingRequests: (() => void)[] = [];
  private readonly repliesReceived = new Promise((done) => setTimeout(done, OTHER_WINDOWS_REPLY_TIMEOUT_MS));

  constructor() {
    this.channel.onmessage = ({ data }: MessageEvent<HeldLocksMessage>) => {
      this.locksOfOtherWindows.set(data.from, data.names);
      if (data.isNew) this.sendOwnLocksToOtherWindows();
      this.retryWaitingLockRequests();
    };
    addEventListener('pagehide', () => {
      this.ownLocks.clear();
      this.sendOwnLocksToOtherWindows();
    });
    this.sendOwnLocksToOtherWindows(true);
  }

  async request<Result>(
    name: string,
    ...rest: [LockedWork<Result>] | [object, LockedWork<Result>]
  ): Promise<Result> {
    const work = rest.at(-1) as LockedWork<Result>;
    await this.repliesReceived;
    while (this.listHeldLocks().includes(name)) {
      if (rest.length > 1) return work(null);
      await new Promise<void>((wake) => this.waitingRequests.push(wake));
    }
    this.ownLocks.add(name);
    this.sendOwnLocksToOtherWindows();
    try {
      return await work({});
    } finally {
      this.ownLocks.delete(name);
      this.sendOwnLocksToOtherWindows();
      this.retryWaitingLockRequests();
    }
  }

  async query() {
    await this.repliesReceived;
    return { held: this.listHeldLocks().map((name) => ({ name })) };
  }

  private listHeldLocks = () => [...this.ownLocks, ...[...this.locksOfOtherWindows.values()].flat()];

  private sendOwnLocksToOtherWindows(isNewWindow = false): void {
    this.channel.postMessage({ from: this.windowId, names: [...this.ownLocks], isNew: isNewWindow });
  }

  private retryWaitingLockRequests(): void {
    const { waitingRequests } = this;
    this.waitingRequests = [];
    for (const wake of waitingRequests) wake();
  }
}

/** Returns a replacement where `navigator.locks` fails: without https, or if the browser blocks the site's data. */
async function getBrowserLocksOrReplacement(): Promise<Locks> {
  try {
    await navigator.locks.query();
    return navigator.locks;
  } catch {
    return new BroadcastLocks();
  }
}

const supportedLocks = getBrowserLocksOrReplacement();

/** The work that this window is doing under a lock, with the name of the lock. */
const lockedWork = new Map<Promise<unknown>, string>();

const rememberLockedWork =
  (name: string, work: LockedWork<unknown>): LockedWork<unknown> =>
  (lock) => {
    const result = work(lock);
    if (lock) lockedWork.set(result, name);
    return result.finally(() => lockedWork.delete(result));
  };

// Safari restores a page without its locks, so they are requested again. Otherwise, a new window would repeat work that
// this window is still doing, such as sending a message.
pageRestored.subscribe(() => {
  for (const [work, name] of lockedWork)
    void locks.request(name, { ifAvailable: true }, async (lock) => lock && work).catch(console.error);
});

/** Prevents several windows of the browser from doing the same work at the same time. */
export const locks = {
  request: async (name: string, ...rest: unknown[]) => {
    const work = rememberLockedWork(name, rest.pop() as LockedWork<unknown>);
    return (await supportedLocks).request(name, ...([...rest, work] as [LockedWork<unknown>]));
  },
  query: async () => (await supportedLocks).query(),
} as Locks;
