/**
 * A `Thread` is a conversation in which the user can write. Its base class `Transcript` has the messages that the server
 * has; `Thread` adds those that the user is writing or sending. It sends them one at a time, so that they arrive in order.
 *
 * - A text begins as the draft in the message field. Once sent, it is displayed as a pending message until the server
 *   returns it, over the websocket or with a refresh. If the server rejects it or doesn't respond, it is restored to the
 *   message field. `Outbox` takes care that no text is lost or sent twice.
 * - A file is uploaded first, and then waits for its turn to be sent as a message. Until then the user can cancel it.
 *   If sending fails, the file stays in `uploads`, where the user can try again.
 *
 * Drafts, pending texts and files stay on the device when the app is closed. The next `Thread` continues to send them.
 */
import { computed, inject } from '@angular/core';
import {
  defer,
  exhaustMap,
  filter,
  firstValueFrom,
  ignoreElements,
  map,
  merge,
  type Observable,
  of,
  Subject,
  switchMap,
  tap,
  throwIfEmpty,
  timer,
} from 'rxjs';
import type { ChatPostTO, FileTO } from '../../../records/records';
import { Drafts } from '../../../services/drafts';
import { Messages } from '../../../services/messages';
import { createTimeoutError, recoverIfArrived, withTimeout } from '../../../services/request-retries';
import { SocketService } from '../../../services/socket';
import { type Upload, UploadList } from '../../../services/uploader';
import { Outbox, SEND_TIMEOUT_MS } from '../../../shared/message-bar/outbox';
import { escapeHtml } from '../../../shared/text/safe-html';
import type { ChatPostCreateTO } from '../records';
import { isNoAccessError, PAGE_SIZE, Transcript } from './transcript';
import { WaitingFiles } from './waiting-files';

/** The server returns each new message over the websocket. If it doesn't arrive within this time, it is loaded. */
const COPY_TIMEOUT_MS = 3_000;

/** A conversation in which the user can write. */
export class Thread extends Transcript {
  private readonly drafts = inject(Drafts);
  private readonly waitingFiles = inject(WaitingFiles);
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);
  private readonly socket = inject(SocketService);

  /** Emits when the user sends a message, so that the page scrolls down to it. */
  readonly ownMessageAdded = new Subject<void>();
  /** The text in the message field. It is stored on the device. */
  readonly draft = computed(() => this.drafts.read(this.storeKey()));

  /** The user's own messages in the newest page. `Outbox` looks for sent texts among them. */
  private readonly ownMessages = computed(() =>
    this.posts()
      .slice(-PAGE_SIZE)
      .filter(({ myPost }) => myPost)
      .map(({ id, content }) => ({ id, text: content })),
  );
  private readonly pendingTexts = this.outbox.watchPendingTexts(this.storeKey, this.ownMessages);
  /** The messages to display. Pending ones come last and have the id 0. */
  readonly displayedPosts = computed(() => [
    ...this.posts(),
    ...this.pendingTexts().map((text) => this.createDummy(text)),
  ]);

  /** Each file is uploaded first and then sent as a message of its own. */
  readonly uploads: UploadList = new UploadList(async (upload) => {
    void this.waitingFiles.storeUntilSent(this.chatId(), upload);
    const stored = await upload.send({
      path: '/storage/uploadChatAttachment',
      failure: 'Error',
      waitsForConnection: true,
    });
    if (!stored.ok) return false;
    await this.waitingFiles.storeUntilSent(this.chatId(), upload);
    return this.outbox.enqueue(this.storeKey(), () => this.sendFile(stored.value, upload));
  });

  constructor(chatId: () => number) {
    super(chatId);
    this.postsAdded.subscribe(() => {
      this.outbox.removeArrived(this.storeKey(), this.ownMessages());
      for (const upload of this.uploads.all())
        if (upload.canRetry() && this.hasMessageWith(upload.storedFile)) this.uploads.remove(upload);
    });
    // Sends the texts that were pending when the app was closed.
    void this.outbox
      .restoreInterrupted(this.storeKey())
      .then((texts) => texts.forEach((text) => void this.send(text)));
  }

  writeDraft(text: string): void {
    this.drafts.write(this.storeKey(), text);
  }

  async send(text: string): Promise<void> {
    this.sounds.play('bongo');
    const sending = this.outbox.send(this.storeKey(), text, {
      getOwnMessages: () => (this.state() === 'loaded' ? this.ownMessages() : undefined),
      loadOwnMessages: () => this.loadOwnMessages(),
      canTypeMeanwhile: true,
      send: (content, isSent) => this.sendPost({ content }, () => this.ownMessages().some(isSent)),
    });
    this.ownMessageAdded.next();
    const outcome = await sending;
    // If the message has arrived and only the response was lost, there is no error to show.
    if (!outcome.ok && !this.outbox.removeArrived(this.storeKey(), this.ownMessages()))
      this.reportFailure(outcome.error);
  }

  /** Returns whether the file needs no further attempt. */
  private async sendFile(file: FileTO, upload: Upload): Promise<boolean> {
    // The user may have cancelled the file while it waited for its turn.
    if (!this.uploads.all().includes(upload)) return true;
    upload.markNotCancellable();
    const hasArrived = () => this.hasMessageWith(file);
    const ownMessages = this.loadOwnMessages().pipe(withTimeout(SEND_TIMEOUT_MS));
    this.sounds.play('bongo');
    this.ownMessageAdded.next();
    try {
      if (upload.isRetried) await firstValueFrom(ownMessages);
      if (!hasArrived())
        await firstValueFrom(
          this.sendPost({ attachment: file }, hasArrived).pipe(
            withTimeout(SEND_TIMEOUT_MS),
            recoverIfArrived(ownMessages, hasArrived),
          ),
        );
      return true;
    } catch (error) {
      this.reportFailure(error);
      return false;
    }
  }

  private hasMessageWith(file?: FileTO): boolean {
    return !!file && this.posts().some(({ attachment }) => attachment?.id === file.id);
  }

  /** Sends a message. Emits once the conversation displays it, or has been refreshed after the server accepted it. */
  private sendPost(post: Partial<ChatPostCreateTO>, hasArrived: () => boolean): Observable<unknown> {
    const body: ChatPostCreateTO = { chatId: this.chatId(), content: '', attachment: {}, ...post };
    const refreshed = timer(COPY_TIMEOUT_MS, COPY_TIMEOUT_MS).pipe(
      exhaustMap(() => this.refresh()),
      filter(Boolean),
    );
    // Usually the page of the conversation adds the messages from the websocket, but it may have been closed.
    const copies = this.events.on('receivedChatPost').pipe(
      filter((copy) => copy.chatId === this.chatId() && this.isOwnPost(copy)),
      tap((copy) => this.addPosts([copy])),
      ignoreElements(),
    );
    const sent = this.api.send('POST', '/chat/post', body).pipe(
      switchMap(() => {
        // Without a websocket, the message must be loaded. If the server returns stale data, `refreshed` tries again.
        if (!this.socket.isOpen()) void this.refresh();
        return merge(merge(of(0), this.postsAdded).pipe(filter(hasArrived)), refreshed);
      }),
    );
    return merge(copies, sent);
  }

  private loadOwnMessages() {
    return defer(() => this.refresh()).pipe(
      filter(Boolean),
      throwIfEmpty(createTimeoutError),
      map(() => this.ownMessages()),
    );
  }

  private reportFailure(error: unknown): void {
    if (isNoAccessError(error)) this.updateStateAfterError(error);
    void this.messages.presentToast('Erro de conexão ao enviar mensagem', 'danger');
  }

  private createDummy(text: string): ChatPostTO {
    return {
      id: 0,
      chatId: this.chatId(),
      content: escapeHtml(text),
      createdBy: this.account.loggedUser() ?? { id: 0 },
      createdOn: Date.now(),
      myPost: true,
      readed: true,
    };
  }
}
