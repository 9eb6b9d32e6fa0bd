import { inject, Injector, runInInjectionContext, Service } from '@angular/core';
import { Thread } from './thread';

/** Hands out the conversations. One with files still to be sent keeps them until its reader comes back. */
@Service()
export class Threads {
  private readonly injector = inject(Injector);
  private readonly waiting = new Map<number, Thread>();

  open(chatId: number): Thread {
    return this.waiting.get(chatId) ?? runInInjectionContext(this.injector, () => new Thread(() => chatId));
  }

  leave(chatId: number, thread: Thread): void {
    if (thread.uploads.all().length) this.waiting.set(chatId, thread);
    else this.waiting.delete(chatId);
  }
}
