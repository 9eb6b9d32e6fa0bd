type Work<Result> = (lock: object | null) => Promise<Result>;

/** What this app needs of the browser's own locks. */
interface Locks {
  request<Result>(name: string, work: Work<Result>): Promise<Result>;
  request<Result>(name: string, options: { ifAvailable: true }, work: Work<Result>): Promise<Result>;
  query(): Promise<{ held?: { name?: string }[] }>;
}

/** What a window holds. */
interface News {
  from: number;
  names: readonly string[];
  /** It has just been opened, and wants to hear of the others. */
  isNew?: boolean;
}

/** The other windows answer a new one within this time. */
const GREETING = 500;

/** The windows tell each other what they hold. */
class ToldLocks implements Locks {
  private readonly id = Math.random();
  private readonly channel = new BroadcastChannel('locks');
  private readonly own = new Set<string>();
  private readonly others = new Map<number, readonly string[]>();
  private waiting: (() => void)[] = [];
  private readonly greeted = new Promise((done) => setTimeout(done, GREETING));

  constructor() {
    this.channel.onmessage = ({ data: { from, names, isNew } }: MessageEvent<News>) => {
      this.others.set(from, names);
      if (isNew) this.tell();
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

/** Plain http pages have no `navigator.locks`, and with its site data blocked the browser refuses them. */
async function choose(): Promise<Locks> {
  try {
    await navigator.locks.query();
    return navigator.locks;
  } catch {
    return new ToldLocks();
  }
}

const chosen = choose();

/** Keeps the browser's windows from doing the same thing at once. */
export const locks = {
  request: async (name: string, ...rest: [Work<unknown>]) => (await chosen).request(name, ...rest),
  query: async () => (await chosen).query(),
} as Locks;
