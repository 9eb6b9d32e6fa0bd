/**
 * A conversation in which the user can write. `Transcript` holds the messages from the server. `Thread` adds the
 * messages that the user is writing or sending.
 *
 * - Text: a sent text is displayed as a pending message until the conversation from the server contains it. If the
 *   server rejects the text or doesn't respond, or if the device is offline, the text is restored to the message field.
 *   See `Outbox`.
 * - Files: a file is uploaded first and then sent as a message. If sending fails, the file stays in `uploads`, and the
 *   user can try again.
 *
 * Messages are sent one at a time, so that they arrive in order: each leaves as soon as the server has accepted the one
 * before. Drafts, pending texts and files are stored on the device. After a restart of the app, pending messages are sent.
 */
import { computed, inject, signal } from '@angular/core';
import {
  defer,
  exhaustMap,
  filter,
  firstValueFrom,
  fromEvent,
  ignoreElements,
  map,
  merge,
  type Observable,
  of,
  Subject,
  switchMap,
  takeUntil,
  tap,
  throwIfEmpty,
  timer,
} from 'rxjs';
import type { ChatPostTO, FileTO } from '../../../records/records';
import { Drafts } from '../../../services/drafts';
import { type Upload, UploadList } from '../../../services/files/uploader';
import { Messages } from '../../../services/overlays/messages';
import {
  createServerUnreachableError,
  failIfServerIsSilentFor,
  ignoreErrorIfRequestSucceeded,
  searchForSentChange,
} from '../../../services/server/request-retries';
import { SocketService } from '../../../services/server/socket';
import { MESSAGE_RESPONSE_TIMEOUT_MS, Outbox } from '../../../shared/message-bar/outbox';
import { escapeHtml } from '../../../shared/text/safe-html';
import type { ChatPostCreateTO } from '../records';
import { isNoAccessError, Transcript } from './transcript';
import { WaitingFiles } from './waiting-files';

/**
 * The server normally returns a sent message over the websocket. If it doesn't within this time, the app loads the
 * conversation again.
 */
const MAX_WAIT_FOR_SENT_MESSAGE_MS = 3_000;

/**
 * A text waits this long for a file that was attached before it, so that a photo arrives before the text about it. It
 * doesn't wait longer, because the upload of a long video may take minutes.
 */
const MAX_WAIT_FOR_EARLIER_FILE_MS = 10_000;

/** A phone that changes from Wi-Fi to the mobile network is offline for a moment. */
const SHORT_OFFLINE_PERIOD_MS = 3_000;

/**
 * Ends early if the user leaves the app, because the phone may then close it before the text is sent. Also ends if the
 * device stays offline, so that the user soon learns that the text was not sent.
 */
const waitWhileAppIsOpenAndOnline = (durationMs: number): Promise<void> =>
  firstValueFrom(
    merge(
      timer(navigator.onLine ? durationMs : 0),
      fromEvent(window, 'offline').pipe(
        switchMap(() => timer(SHORT_OFFLINE_PERIOD_MS).pipe(takeUntil(fromEvent(window, 'online')))),
      ),
      fromEvent(document, 'visibilitychange').pipe(filter(() => document.hidden)),
    ).pipe(map(() => undefined)),
  );

/** A conversation in which the user can write. The top of this file explains how messages are sent. */
export class Thread extends Transcript {
  private readonly drafts = inject(Drafts);
  private readonly waitingFiles = inject(WaitingFiles);
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);
  private readonly socket = inject(SocketService);

  /** Emits when the user sends a message. The page then scrolls to the message. */
  readonly ownMessageAdded = new Subject<void>();
  /** The text in the message field. */
  readonly messageDraft = computed(() => this.drafts.readDraft(this.storeKey()));

  /** The conversation in the format of `Outbox`, which finds out from it which texts the server has received. */
  private readonly messagesForOutbox = computed(() =>
    this.posts().map(({ id, content, myPost }) => ({ id, text: content, isOwn: myPost === true })),
  );
  /** Texts that the server has accepted, but that `posts` doesn't contain yet. */
  private readonly acceptedTexts = signal<readonly { text: string }[]>([]);
  private readonly textsBeingSent = this.outbox.watchPendingTexts(this.storeKey, this.messagesForOutbox);
  private readonly pendingTexts = computed(() => [
    ...this.acceptedTexts().map(({ text }) => text),
    ...this.textsBeingSent(),
  ]);
  /** The messages from the server, followed by pending messages, which have the id 0. */
  readonly displayedPosts = computed(() => [
    ...this.posts(),
    ...this.pendingTexts().map((text) => this.createDummy(text)),
  ]);

  /**
   * The user's own messages from the websocket. The page adds messages only while it is open, but the user may have closed
   * it before the server has returned a sent message. So these messages are added here, too.
   */
  private readonly addOwnPostsFromSocket = this.events.on('receivedChatPost').pipe(
    filter((copy) => copy.chatId === this.chatId() && this.isOwnPost(copy)),
    tap((copy) => this.addPosts([copy])),
    ignoreElements(),
  );

  /** Uploads each file and then sends the file as a message. */
  readonly uploads: UploadList = new UploadList(async (upload) => {
    void this.waitingFiles.storeFileUntilSent(this.chatId(), upload);
    const storing = upload.send({
      path: '/storage/uploadChatAttachment',
      failure: 'Error',
      waitsForConnection: true,
    });
    const sendFile = async () => {
      const stored = await storing;
      if (!stored.ok) return false;
      await this.waitingFiles.storeFileUntilSent(this.chatId(), upload);
      return this.sendUploadedFile(stored.value, upload);
    };
    const timeIsUp = waitWhileAppIsOpenAndOnline(MAX_WAIT_FOR_EARLIER_FILE_MS);
    // Undefined if the upload takes longer than the next text waits.
    const isSentInOrder = await this.outbox.runAfterEarlierMessages(this.storeKey(), async () => {
      const stored = await Promise.race([storing, timeIsUp]);
      return stored && sendFile();
    });
    await storing;
    const isSent =
      isSentInOrder ?? (await this.outbox.runAfterEarlierMessages<boolean>(this.storeKey(), sendFile));
    if (isSent && this.uploads.all().includes(upload))
      await this.waitForSentPost(() => this.hasPostWithFile(upload.storedFile));
    return isSent;
  });

  /** True if a text is being sent, or if a file has not been sent yet, for example because its upload has failed. */
  readonly hasUnsentMessages = computed(() => this.pendingTexts().length + this.uploads.all().length > 0);

  constructor(chatId: () => number) {
    super(chatId);
    this.postsAdded.subscribe(() => {
      this.outbox.removeDeliveredTextsFromMessageField(this.storeKey(), this.messagesForOutbox());
      for (const upload of this.uploads.all())
        if (upload.canUserRetry() && this.hasPostWithFile(upload.storedFile))
          this.uploads.cancelAndRemoveUpload(upload);
    });
    // Sends the texts that were pending when the app was closed.
    void this.outbox
      .restoreInterruptedMessages(this.storeKey())
      .then((texts) => texts.forEach((text) => void this.sendText(text)));
  }

  writeMessageDraft(text: string): void {
    this.drafts.writeDraft(this.storeKey(), text);
  }

  async sendText(text: string): Promise<void> {
    this.sounds.playSound('bongo');
    const sending = this.outbox.send(this.storeKey(), text, {
      getMessages: () => (this.conversationState() === 'loaded' ? this.messagesForOutbox() : undefined),
      loadMessages: () => this.loadMessagesForOutbox(),
      send: (content, hasArrived) =>
        this.sendPost({ content }).pipe(
          tap(() => void this.displayAcceptedText(content, () => hasArrived(this.messagesForOutbox()))),
        ),
    });
    this.ownMessageAdded.next();
    const outcome = await sending;
    // If the message has arrived and only the server's response was lost, no error is shown.
    if (
      !outcome.ok &&
      !this.outbox.removeDeliveredTextsFromMessageField(this.storeKey(), this.messagesForOutbox())
    )
      this.showSendingError(outcome.error);
  }

  /** Displays the text as a pending message until the conversation contains the sent message. */
  private async displayAcceptedText(text: string, hasArrived: () => boolean): Promise<void> {
    const accepted = { text };
    this.acceptedTexts.update((texts) => [...texts, accepted]);
    await this.waitForSentPost(hasArrived);
    this.acceptedTexts.update((texts) => texts.filter((other) => other !== accepted));
  }

  /** Returns false if sending has failed and the user can try again. */
  private async sendUploadedFile(file: FileTO, upload: Upload): Promise<boolean> {
    // The user may have cancelled the file while an earlier message was being sent.
    if (!this.uploads.all().includes(upload)) return true;
    upload.markUploadAsNotCancellable();
    const hasArrived = () => this.hasPostWithFile(file);
    const messages = this.loadMessagesForOutbox().pipe(failIfServerIsSilentFor(MESSAGE_RESPONSE_TIMEOUT_MS));
    this.sounds.playSound('bongo');
    this.ownMessageAdded.next();
    try {
      if (upload.isRetried)
        await firstValueFrom(searchForSentChange(messages, hasArrived, this.events.staleDataPeriodEnd));
      if (!hasArrived())
        await firstValueFrom(
          this.sendPost({ attachment: file }).pipe(
            failIfServerIsSilentFor(MESSAGE_RESPONSE_TIMEOUT_MS),
            ignoreErrorIfRequestSucceeded(messages, hasArrived),
          ),
        );
      return true;
    } catch (error) {
      this.showSendingError(error);
      return false;
    }
  }

  private hasPostWithFile(file?: FileTO): boolean {
    return !!file && this.posts().some(({ attachment }) => String(attachment?.id) === String(file.id));
  }

  /** Sends a message. Emits when the server has accepted it. */
  private sendPost(post: Partial<ChatPostCreateTO>): Observable<unknown> {
    const body: ChatPostCreateTO = { chatId: this.chatId(), content: '', attachment: {}, ...post };
    return merge(this.addOwnPostsFromSocket, this.api.send('POST', '/chat/post', body));
  }

  /** Waits until the conversation contains a message that the server has accepted. */
  private async waitForSentPost(hasArrived: () => boolean): Promise<void> {
    // Without a websocket, the conversation is refreshed at once. If the server returns stale data without the message,
    // `refreshed` loads the conversation again a few seconds later.
    if (!this.socket.isConnectionOpen()) void this.refreshPosts();
    const refreshed = timer(MAX_WAIT_FOR_SENT_MESSAGE_MS, MAX_WAIT_FOR_SENT_MESSAGE_MS).pipe(
      exhaustMap(() => this.refreshPosts()),
      filter((isRefreshed) => isRefreshed || this.conversationState() === 'gone'),
    );
    const arrived = merge(of(0), this.postsAdded).pipe(filter(hasArrived));
    await firstValueFrom(merge(this.addOwnPostsFromSocket, arrived, refreshed));
  }

  private loadMessagesForOutbox() {
    return defer(() => this.refreshPosts()).pipe(
      filter(Boolean),
      throwIfEmpty(createServerUnreachableError),
      map(() => this.messagesForOutbox()),
    );
  }

  private showSendingError(error: unknown): void {
    if (isNoAccessError(error)) this.markConversationAsGoneOrFailed(error);
    void this.messages.presentToast('Erro de conexão ao enviar mensagem', 'danger');
  }

  /** Creates the pending message that is displayed until the server returns the sent text. */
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
