import { inject, Injector, runInInjectionContext, Service } from '@angular/core';
import { locks } from '../../../platform/locks';
import { Drafts } from '../../../services/drafts';
import { Thread } from './thread';
import { WaitingFiles } from './waiting-files';

/**
 * Holds a `Thread` for each open conversation. If the user closes a conversation before all its messages are sent, its
 * `Thread` is kept. The messages are then displayed when the user returns.
 */
@Service()
export class Threads {
  private readonly injector = inject(Injector);
  private readonly threads = new Map<number, Thread>();

  constructor() {
    const drafts = inject(Drafts);
    // Sends the texts that were pending when the app was closed. If several windows open, only one window sends the
    // texts.
    void locks.request('unsent messages', { ifAvailable: true }, async (lock) => {
      if (!lock) return;
      await drafts.restored;
      for (const draftKey of drafts.listKeysOfStoredDrafts()) {
        const [, chatId] = /^chat:(\d+) sent$/.exec(draftKey) ?? [];
        if (chatId) this.openThread(Number(chatId));
      }
      // This promise never ends, so the window keeps the lock until it is closed.
      await new Promise(() => undefined);
    });
    void inject(WaitingFiles)
      .restoreUnsentFiles()
      .then((left) =>
        left.forEach(({ chatId, upload }) => void this.openThread(chatId).uploads.addAndStartUpload(upload)),
      )
      .catch(console.error);
  }

  /**
   * Returns the `Thread` of a conversation, and creates it if necessary.
   *
   * Two pages can display the same conversation. When one of them is closed, it removes the `Thread` from this class.
   * The other page then passes its `thread` to this method to add it again.
   */
  openThread(
    chatId: number,
    thread = this.threads.get(chatId) ?? runInInjectionContext(this.injector, () => new Thread(() => chatId)),
  ): Thread {
    this.threads.set(chatId, thread);
    return thread;
  }

  removeThreadIfAllMessagesAreSent(chatId: number, thread: Thread): void {
    if (!thread.hasUnsentMessages() && this.threads.get(chatId) === thread) this.threads.delete(chatId);
  }
}
