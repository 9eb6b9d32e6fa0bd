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
import { SocketService } from '../../../services/socket';
import { inTime, orArrived, unreached } from '../../../services/until-reached';
import { type Upload, UploadList } from '../../../services/uploader';
import { LIMIT, Outbox } from '../../../shared/message-bar/outbox';
import { escapeHtml } from '../../../shared/text/safe-html';
import type { ChatPostCreateTO } from '../records';
import { isShutOut, PAGE_SIZE, Transcript } from './transcript';
import { WaitingFiles } from './waiting-files';

/** The server's copy of what was sent comes over the websocket; after this long it is asked for. */
const PATIENCE = 3_000;

/** A conversation in which its user writes: each message goes out once, in its turn, or comes back into the bar. */
export class Thread extends Transcript {
  private readonly drafts = inject(Drafts);
  private readonly files = inject(WaitingFiles);
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);
  private readonly socket = inject(SocketService);

  /** The user has said something: it stands at the end. */
  readonly said = new Subject<void>();
  /** What is being written. It outlives the screen. */
  readonly draft = computed(() => this.drafts.read(this.storeKey()));

  /** The newest messages of the user's own. */
  private readonly own = computed(() =>
    this.posts()
      .slice(-PAGE_SIZE)
      .filter(({ myPost }) => myPost)
      .map(({ id, content }) => ({ id, text: content })),
  );
  private readonly sending = this.outbox.sending(this.storeKey, this.own);
  /** With those on their way, which have no id yet. */
  readonly shown = computed(() => [...this.posts(), ...this.sending().map((text) => this.createDummy(text))]);

  /** Each file is stored first, and then sent as a message of its own. */
  readonly uploads: UploadList = new UploadList(async (upload) => {
    void this.files.keep(this.chatId(), upload);
    const stored = await upload.send({
      path: '/storage/uploadChatAttachment',
      failure: 'Error',
      patient: true,
    });
    if (!stored.ok) return false;
    await this.files.keep(this.chatId(), upload);
    return this.outbox.inTurn(this.storeKey(), () => this.sendFile(stored.value, upload));
  });

  constructor(chatId: () => number) {
    super(chatId);
    this.arrived.subscribe(() => {
      this.outbox.settle(this.storeKey(), this.own());
      for (const upload of this.uploads.all())
        if (upload.canRetry() && this.shows(upload.answer)) this.uploads.remove(upload);
    });
    // What was on its way when the app was closed goes out now.
    void this.outbox.bringBack(this.storeKey()).then((left) => left.forEach((text) => void this.send(text)));
  }

  write(text: string): void {
    this.drafts.write(this.storeKey(), text);
  }

  async send(text: string): Promise<void> {
    this.sounds.play('bongo');
    const sending = this.outbox.send(this.storeKey(), text, {
      known: () => (this.state() === 'loaded' ? this.own() : undefined),
      list: () => this.latest(),
      isBarFree: true,
      send: (content) => {
        // Without the others, nobody can tell which one is new: the server's yes has to do.
        const isKnown = this.state() === 'loaded';
        return this.post({ content }, () => !isKnown || !this.sending().includes(content));
      },
    });
    this.said.next();
    const outcome = await sending;
    // Its copy may have come all the same.
    if (!outcome.ok && !this.outbox.settle(this.storeKey(), this.own())) this.explain(outcome.error);
  }

  /** Until its turn comes, a file can be given up. */
  private async sendFile(file: FileTO, upload: Upload): Promise<boolean> {
    if (!this.uploads.all().includes(upload)) return true;
    upload.markFinal();
    const isThere = () => this.shows(file);
    const latest = this.latest().pipe(inTime(LIMIT));
    this.sounds.play('bongo');
    this.said.next();
    try {
      if (upload.isRetried) await firstValueFrom(latest);
      if (!isThere())
        await firstValueFrom(
          this.post({ attachment: file }, isThere).pipe(inTime(LIMIT), orArrived(latest, isThere)),
        );
      return true;
    } catch (error) {
      this.explain(error);
      return false;
    }
  }

  private shows(file?: FileTO): boolean {
    return !!file && this.posts().some(({ attachment }) => attachment?.id === file.id);
  }

  /** Ends when the conversation shows the message, or has been loaded anew since the server took it. */
  private post(post: Partial<ChatPostCreateTO>, isThere: () => boolean): Observable<unknown> {
    const body: ChatPostCreateTO = { chatId: this.chatId(), content: '', attachment: {}, ...post };
    const refreshed = timer(PATIENCE, PATIENCE).pipe(
      exhaustMap(() => this.refresh()),
      filter(Boolean),
    );
    // The screen, which passes them on, may have been left.
    const copies = this.events.on('receivedChatPost').pipe(
      filter((copy) => copy.chatId === this.chatId() && this.isMine(copy)),
      tap((copy) => this.accept([copy])),
      ignoreElements(),
    );
    const sent = this.api.send('POST', '/chat/post', body).pipe(
      switchMap(() => {
        // No copy comes without a websocket. A server that is a moment behind may not show the message yet.
        if (!this.socket.isOpen()) void this.refresh();
        return merge(merge(of(0), this.arrived).pipe(filter(isThere)), refreshed);
      }),
    );
    return merge(copies, sent);
  }

  private latest() {
    return defer(() => this.refresh()).pipe(
      filter(Boolean),
      throwIfEmpty(unreached),
      map(() => this.own()),
    );
  }

  private explain(error: unknown): void {
    if (isShutOut(error)) this.fail(error);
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
