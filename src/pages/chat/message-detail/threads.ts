import { inject, Injector, runInInjectionContext, Service } from '@angular/core';
import { Thread } from './thread';
import { WaitingFiles } from './waiting-files';

/** Hands out the conversations. One with files still to be sent is kept until its reader comes back, also to the app. */
@Service()
export class Threads {
  private readonly injector = inject(Injector);
  private readonly threads = new Map<number, Thread>();

  constructor() {
    void inject(WaitingFiles)
      .left()
      .then((left) => left.forEach(({ chatId, upload }) => void this.open(chatId).uploads.add(upload)))
      .catch(console.error);
  }

  open(chatId: number): Thread {
    const thread =
      this.threads.get(chatId) ?? runInInjectionContext(this.injector, () => new Thread(() => chatId));
    this.threads.set(chatId, thread);
    return thread;
  }

  leave(chatId: number, thread: Thread): void {
    if (!thread.uploads.all().length && this.threads.get(chatId) === thread) this.threads.delete(chatId);
  }
}
