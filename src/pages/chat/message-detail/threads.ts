import { inject, Injector, runInInjectionContext, Service } from '@angular/core';
import { locks } from '../../../platform/locks';
import { Drafts } from '../../../services/drafts';
import { Thread } from './thread';
import { WaitingFiles } from './waiting-files';

/**
 * Holds the `Thread` of each open conversation. A thread with unsent files is kept after its page has closed, so that the
 * files are still sent, and displayed when the user comes back. After a restart of the app, it is created again.
 */
@Service()
export class Threads {
  private readonly injector = inject(Injector);
  private readonly threads = new Map<number, Thread>();

  constructor() {
    const drafts = inject(Drafts);
    // Texts that were pending when the app was closed are sent by one window only, even if several open at once.
    void locks.request('unsent messages', { ifAvailable: true }, async (lock) => {
      if (!lock) return;
      await drafts.restored;
      for (const place of drafts.listDraftKeys()) {
        const [, chatId] = /^chat:(\d+) sent$/.exec(place) ?? [];
        if (chatId) this.openThread(Number(chatId));
      }
      // Keeps the lock until the window is closed.
      await new Promise(() => undefined);
    });
    void inject(WaitingFiles)
      .restoreUnsent()
      .then((left) => left.forEach(({ chatId, upload }) => void this.openThread(chatId).uploads.add(upload)))
      .catch(console.error);
  }

  /**
   * Returns the thread of a conversation. The back stack may hold two pages of the same conversation. When the upper one
   * closes, the thread is removed, so the lower one passes its own thread to add it again.
   */
  openThread(
    chatId: number,
    thread = this.threads.get(chatId) ?? runInInjectionContext(this.injector, () => new Thread(() => chatId)),
  ): Thread {
    this.threads.set(chatId, thread);
    return thread;
  }

  releaseThread(chatId: number, thread: Thread): void {
    if (!thread.uploads.all().length && this.threads.get(chatId) === thread) this.threads.delete(chatId);
  }
}
