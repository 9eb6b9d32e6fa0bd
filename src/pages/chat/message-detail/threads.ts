import { inject, Injector, runInInjectionContext, Service } from '@angular/core';
import { Unfinished } from '../../../services/unfinished';
import { Thread, UNSENT, type Unsent } from './thread';

/** Hands out the conversations. One with something still to be sent is kept until its reader comes back. */
@Service()
export class Threads {
  private readonly injector = inject(Injector);
  private readonly threads = new Map<number, Thread>();
  /** What waited when the app was left, and has no thread yet that sends it. */
  private left = inject(Unfinished)
    .inherit<Omit<Unsent, 'place'>>(UNSENT)
    .then((left) => left.map(([place, unsent]): Unsent => ({ ...unsent, place })));

  constructor() {
    this.left.then((left) => left.forEach(({ post }) => this.open(post.chatId))).catch(console.error);
  }

  open(chatId: number): Thread {
    const known = this.threads.get(chatId);
    if (known) return known;
    const isHere = ({ post }: Unsent) => post.chatId === chatId;
    const left = this.left.then((left) => left.filter(isHere));
    this.left = this.left.then((left) => left.filter((unsent) => !isHere(unsent)));
    const thread = runInInjectionContext(this.injector, () => new Thread(() => chatId, left));
    this.threads.set(chatId, thread);
    return thread;
  }

  leave(chatId: number, thread: Thread): void {
    if (!thread.isBusy && this.threads.get(chatId) === thread) this.threads.delete(chatId);
  }
}
