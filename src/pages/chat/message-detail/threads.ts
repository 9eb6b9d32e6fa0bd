import { inject, Injector, runInInjectionContext, Service } from '@angular/core';
import { locks } from '../../../platform/locks';
import { Drafts } from '../../../services/drafts';
import { Thread } from './thread';
import { WaitingFiles } from './waiting-files';

/** Hands out the conversations. One with files still to be sent is kept until its reader comes back, also to the app. */
@Service()
export class Threads {
  private readonly injector = inject(Injector);
  private readonly threads = new Map<number, Thread>();

  constructor() {
    const drafts = inject(Drafts);
    // Of several windows that begin together, one sends what was on its way when the app was closed.
    void locks.request('unsent messages', { ifAvailable: true }, async (lock) => {
      if (!lock) return;
      await drafts.restored;
      for (const place of drafts.places()) {
        const [, chatId] = /^chat:(\d+) sent$/.exec(place) ?? [];
        if (chatId) this.open(Number(chatId));
      }
      await new Promise(() => undefined);
    });
    void inject(WaitingFiles)
      .left()
      .then((left) => left.forEach(({ chatId, upload }) => void this.open(chatId).uploads.add(upload)))
      .catch(console.error);
  }

  /** A screen that is back says which one it has: a second screen may have left it since. */
  open(
    chatId: number,
    thread = this.threads.get(chatId) ?? runInInjectionContext(this.injector, () => new Thread(() => chatId)),
  ): Thread {
    this.threads.set(chatId, thread);
    return thread;
  }

  leave(chatId: number, thread: Thread): void {
    if (!thread.uploads.all().length && this.threads.get(chatId) === thread) this.threads.delete(chatId);
  }
}
