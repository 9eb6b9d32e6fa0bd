type Work<Result> = (lock: object | null) => Promise<Result>;

/** The part of the browser's `LockManager` that the app uses. */
interface Locks {
  request<Result>(name: string, work: Work<Result>): Promise<Result>;
  request<Result>(name: string, options: { ifAvailable: true }, work: Work<Result>): Promise<Result>;
  query(): Promise<{ held?: { name?: string }[] }>;
}

/** A message with which a window tells the others which locks it holds. */
interface News {
  from: number;
  names: readonly string[];
  /** The window has just been opened, and asks the others for their locks. */
  isNew?: boolean;
}

/** A new window waits this long for the other windows' locks. */
const GREETING = 500;

/**
 * Replaces `navigator.locks`. Each window reports its locks to the others through a `BroadcastChannel`. Two windows
 * that request the same lock at the same moment may both get it.
 */
class ToldLocks implements Locks {
  private readonly id = Math.random();
  private readonly channel = new BroadcastChannel('locks');
  private readonly own = new Set<string>();
  private readonly others = new Map<number, readonly string[]>();
  private waiting: (() => void)[] = [];
  private readonly greeted = new Promise((done) => setTimeout(done, GREETING));

  constructor() {
    this.channel.onmessage = ({ data }: MessageEvent<News>) => {
      this.others.set(data.from, data.names);
      if (data.isNew) this.tell();
      this.wake();
    };
    addEventListener('pagehide', () => {
      this.own.clear();
      this.tell();
    });
    this.tell(true);
  }

  async request<Result>(name: string, ...rest: [Work<Result>] | [object, Work<Result>]): Promise<Result> {
    const work = rest.at(-1) as Work<Result>;
    await this.greeted;
    while (this.names().includes(name)) {
      if (rest.length > 1) return work(null);
      await new Promise<void>((wake) => this.waiting.push(wake));
    }
    this.own.add(name);
    this.tell();
    try {
      return await work({});
    } finally {
      this.own.delete(name);
      this.tell();
      this.wake();
    }
  }

  async query() {
    await this.greeted;
    return { held: this.names().map((name) => ({ name })) };
  }

  private names = () => [...this.own, ...[...this.others.values()].flat()];

  private tell(isNew = false): void {
    this.channel.postMessage({ from: this.id, names: [...this.own], isNew });
  }

  private wake(): void {
    const { waiting } = this;
    this.waiting = [];
    for (const wake of waiting) wake();
  }
}

/** `navigator.locks` is missing on pages without https, and fails if the browser blocks the site's data. */
async function choose(): Promise<Locks> {
  try {
    await navigator.locks.query();
    return navigator.locks;
  } catch {
    return new ToldLocks();
  }
}

const chosen = choose();

/** Prevents several windows of the browser from doing the same work at the same time. */
export const locks = {
  request: async (name: string, ...rest: [Work<unknown>]) => (await chosen).request(name, ...rest),
  query: async () => (await chosen).query(),
} as Locks;
