import { HttpErrorResponse } from '@angular/common/http';
import { computed, inject } from '@angular/core';
import {
  filter,
  firstValueFrom,
  from,
  merge,
  type Observable,
  Subject,
  throwError,
  throwIfEmpty,
  timeout,
} from 'rxjs';
import type { FileTO } from '../../../records/records';
import { isUnreachable } from '../../../services/busy';
import { Drafts, partsOf, withoutLines } from '../../../services/drafts';
import { Messages } from '../../../services/messages';
import { Unfinished } from '../../../services/unfinished';
import { type Upload, UploadList } from '../../../services/uploader';
import { escapeHtml } from '../../../shared/text/safe-html';
import type { ChatPostCreateTO } from '../records';
import { isCopy, isPending, type ThreadPost } from './merge-posts';
import { isRefusal, Transcript } from './transcript';

/** The server's copy of what was sent comes over the websocket; after this long it is asked for. */
const PATIENCE = 3_000;
/** A message that takes longer is given back, and lets the next one go. */
const LIMIT = 20_000;

/** Names what the device keeps of them. */
export const UNSENT = 'unsentMessage';

/** A message that the server has not confirmed. */
export interface Unsent {
  /** Where the device keeps it. */
  place: string;
  text: string;
  post: ThreadPost;
  /** Nobody knows whether it has arrived; its text is back in the bar. */
  isLost?: boolean;
}

const unreached = () => new HttpErrorResponse({ status: 0 });

const inTime = <Value>() =>
  timeout<Value, Observable<never>>({
    first: LIMIT,
    with: () => throwError(unreached),
  });

/** A conversation in which its user writes: each message goes out once, in its turn, or comes back into the bar. */
export class Thread extends Transcript {
  private readonly drafts = inject(Drafts);
  private readonly messages = inject(Messages);
  private readonly unfinished = inject(Unfinished);

  /** The user has said something: it stands at the end. */
  readonly said = new Subject<void>();
  /** What is being written. It outlives the screen. */
  readonly draft = computed(() => this.drafts.read(this.storeKey()));

  /** Each file is stored first, and then sent as a message of its own. */
  readonly uploads: UploadList = new UploadList(async (upload) => {
    const stored = await upload.send({ path: '/storage/uploadChatAttachment', failure: 'Error' });
    if (!stored.ok) return false;
    const { value: file } = stored;
    return this.send('', file, upload);
  });

  /** The user's messages leave one after the other, or the second might overtake the first. */
  private sending: Promise<unknown>;
  private sent = 0;
  /** Back in the bar, though the server may have got them. */
  private lost: readonly Unsent[] = [];
  /** What they have become: each copy is the arrival of one only. */
  private readonly claimed = new Set<number>();

  /** `left` is what waited here when the app was left. */
  constructor(chatId: () => number, left: Promise<Unsent[]> = Promise.resolve([])) {
    super(chatId);
    this.arrived.subscribe(() => this.settle());
    this.sending = left.then((left) => this.resume(left)).catch(console.error);
  }

  /** What waited goes out before all else, unless the newest page has it. */
  private async resume(left: Unsent[]): Promise<void> {
    if (!left.length) return;
    await Promise.all([this.restore(), this.drafts.restored]);
    for (const unsent of left.filter(({ isLost }) => isLost))
      if (this.draft().includes(unsent.text)) this.lost = [...this.lost, unsent];
      else void this.unfinished.forget(unsent.place);
    this.settle();
    const waiting = left
      .filter(({ isLost }) => !isLost)
      .map((unsent) => ({ ...unsent, post: { ...unsent.post, key: -++this.sent } }));
    if (!waiting.length) return;

    const older = waiting.map(({ post }) => post);
    this.posts.update((posts) => [...this.stored(), ...older, ...posts.filter(isPending)]);
    const answered = firstValueFrom(this.refreshed.pipe(inTime()));
    void this.refresh();
    for (const unsent of waiting) {
      const isSent = await this.deliver(unsent, answered);
      // A file has no place in the bar: it has another chance next time.
      if (!isSent && !unsent.text && this.state() !== 'gone') this.keepUnsent(unsent);
    }
  }

  write(text: string): void {
    this.drafts.write(this.storeKey(), text);
  }

  /** Answers whether the server has taken the message, or it was given up before its turn came. */
  send(text: string, attachment: FileTO = {}, upload?: Upload): Promise<boolean> {
    const post = this.createDummy(text, attachment);
    this.sounds.play('bongo');
    this.posts.update((posts) => [...posts, post]);
    this.said.next();
    const place = this.unfinished.place(UNSENT);
    const unsent = { place, text, post };
    this.keepUnsent(unsent);
    upload?.cancelled.subscribe(() => void this.unfinished.forget(place));
    // What came back without an answer and is in this text goes out again with it.
    const parts = partsOf(text, this.lost);
    this.lost = this.lost.filter((lost) => !parts.includes(lost));
    const sending = this.deliver(unsent, this.sending, parts, upload);
    this.sending = sending;
    return sending;
  }

  /** A phone may close the app before the message has arrived. */
  private keepUnsent({ place, ...unsent }: Unsent): void {
    void this.unfinished.keep(place, unsent);
  }

  private async deliver(
    { place, text, post }: Unsent,
    before: Promise<unknown>,
    parts: readonly Unsent[] = [],
    upload?: Upload,
  ): Promise<boolean> {
    let isPosted = !!post.after;
    try {
      await before;
      await this.reachEnd(parts.length > 0 || !!upload?.isRetried);
      // Of its parts, those that got through although nobody heard of it are left out.
      for (const part of parts) {
        if (this.hasArrived(part.post)) text = withoutLines(text, part.text);
        void this.unfinished.forget(part.place);
      }
      parts = [];
      const isDue = text || this.isWanted(post, upload);
      post = { ...post, content: escapeHtml(text), after: this.stored().at(-1) ?? { id: 0, createdOn: 0 } };
      this.change(post, isDue ? post : undefined);
      isPosted = true;
      if (isDue) await this.post({ place, text, post });
      this.change(post, { ...post, isTaken: true });
      void this.unfinished.forget(place);
      setTimeout(() => this.hasUnseenCopies() && void this.refresh(), PATIENCE);
      return true;
    } catch (error) {
      this.change(post, undefined);
      this.lost = [...this.lost, ...parts];
      if (text && isPosted && isUnreachable(error)) {
        const lost = { place, text, post, isLost: true };
        this.lost = [...this.lost, lost];
        this.keepUnsent(lost);
      } else void this.unfinished.forget(place);
      if (text) this.drafts.giveBack(this.storeKey(), text);
      if (isRefusal(error)) this.fail(error);
      void this.messages.presentToast('Erro de conexão ao enviar mensagem', 'danger');
      return false;
    }
  }

  /** As long as the server's copy has not taken its place. */
  private change({ key }: ThreadPost, post: ThreadPost | undefined): void {
    this.posts.update((posts) =>
      posts.flatMap((other) => (other.key === key && isPending(other) ? (post ?? []) : other)),
    );
  }

  /** Whether a file is still to be sent: until its turn comes, it can be given up. */
  private isWanted({ attachment: file }: ThreadPost, upload?: Upload): boolean {
    if (!file?.id || this.stored().some(({ attachment }) => attachment?.id === file.id)) return false;
    if (upload && !this.uploads.all().includes(upload)) return false;
    upload?.markFinal();
    return true;
  }

  /** Ends with the server's answer, or as soon as the message has come back from it. */
  private async post(unsent: Unsent): Promise<void> {
    const { key, attachment = {} } = unsent.post;
    const isThere = () => this.posts().some((post) => post.key === key && !isPending(post));
    if (isThere()) return;
    this.keepUnsent(unsent);
    const body: ChatPostCreateTO = { chatId: this.chatId(), content: unsent.text, attachment };
    const answer = firstValueFrom(this.api.send('POST', '/chat/post', body).pipe(inTime()));
    await firstValueFrom(merge(from(answer), this.arrived.pipe(filter(isThere))));
  }

  /** Only who knows what was said before can tell the copy of a message from an older one with the same words. */
  private async reachEnd(isAnew: boolean): Promise<void> {
    const refreshing = isAnew ? this.refresh() : this.refreshing.then((isKnown) => isKnown || this.refresh());
    await firstValueFrom(from(refreshing).pipe(filter(Boolean), throwIfEmpty(unreached), inTime()));
  }

  /** Takes what got through after all out of the bar: nobody should send it again. */
  private settle(): void {
    this.lost = this.lost.filter(({ place, text, post }) => {
      if (!this.hasArrived(post)) return true;
      this.drafts.takeOut(this.storeKey(), text);
      void this.unfinished.forget(place);
      return false;
    });
  }

  private hasArrived(sent: ThreadPost): boolean {
    // A message that took the place of one on its way has another key.
    const copy = this.posts().find(
      (copy) => copy.id === copy.key && !this.claimed.has(copy.id) && isCopy(copy, sent),
    );
    if (copy) this.claimed.add(copy.id);
    return !!copy;
  }

  /** Something is still on its way, or came back from it. */
  get isBusy(): boolean {
    return this.uploads.all().length > 0 || this.lost.length > 0 || this.posts().some(isPending);
  }

  /** The server has taken a message whose copy has not come: the websocket may be down. */
  hasUnseenCopies(): boolean {
    return this.posts().some(({ isTaken }) => isTaken);
  }

  private createDummy(text: string, attachment: FileTO): ThreadPost {
    const user = this.account.loggedUser();
    return {
      id: 0,
      key: -++this.sent,
      chatId: this.chatId(),
      content: escapeHtml(text),
      createdBy: user ?? { id: 0 },
      createdOn: Date.now(),
      myPost: true,
      readed: true,
      attachment,
    };
  }
}
