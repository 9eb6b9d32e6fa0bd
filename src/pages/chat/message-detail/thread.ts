import { HttpErrorResponse } from '@angular/common/http';
import { computed, inject, signal } from '@angular/core';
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
import { Sounds } from '../../../platform/sounds';
import { GeneralStore } from '../../../platform/store';
import { isBy } from '../../../records/chat-records';
import type { ChatPostTO, ChatTO, FileTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { isUnreachable } from '../../../services/busy';
import { Drafts, withoutLines } from '../../../services/drafts';
import { Menu } from '../../../services/menu';
import { Messages } from '../../../services/messages';
import { Unfinished } from '../../../services/unfinished';
import { type Upload, UploadList } from '../../../services/uploader';
import { escapeHtml } from '../../../shared/text/safe-html';
import { CHAT_LIST, type ChatPostCreateTO, readChat } from '../records';
import { isCopy, isPending, mergePosts, type ThreadPost } from './merge-posts';

const PAGE_SIZE = 20;
/** The server's copy of what was sent comes over the websocket; after this long it is asked for. */
const PATIENCE = 3_000;
const VIEW_PAUSE = 1_000;
/** A message that takes longer is given back, and lets the next one go. */
const LIMIT = 20_000;
/** More missed or unread messages than this are not fetched in one go: the thread then begins anew at its end. */
const LONGEST_GAP = 200;

/** The user has no part in the conversation. */
const isRefusal = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && [403, 404].includes(error.status);

/** Names what the device keeps of them. */
export const UNSENT = 'unsentMessage';

/** A message that the server has not confirmed. */
export interface Unsent {
  text: string;
  post: ThreadPost;
  /** Nobody knows whether it has arrived; its text is back in the bar. */
  isLost?: boolean;
}

type Left = [place: string, unsent: Unsent];

const unreached = () => new HttpErrorResponse({ status: 0 });

const inTime = <Value>() =>
  timeout<Value, Observable<never>>({
    first: LIMIT,
    with: () => throwError(unreached),
  });

/** The messages of one conversation, as far back as they were asked for, and what is done with them. */
export class Thread {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly drafts = inject(Drafts);
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly messages = inject(Messages);
  private readonly sounds = inject(Sounds);
  private readonly store = inject(GeneralStore);
  private readonly unfinished = inject(Unfinished);

  readonly chat = signal<ChatTO | undefined>(undefined);
  readonly posts = signal<readonly ThreadPost[]>([]);
  /** "gone": the user does not belong to the conversation, or no longer. */
  readonly state = signal<'loading' | 'loaded' | 'failed' | 'gone'>('loading');
  readonly hasOlder = signal(false);
  readonly isLoadingOlder = signal(false);
  readonly hasOlderFailed = signal(false);
  readonly unread = computed(() => this.posts().filter((post) => this.isUnread(post)));
  /** The newest page has come. */
  readonly refreshed = new Subject<void>();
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

  /** The newest request: what older ones answer is dropped. */
  private request = 0;
  private isLoading = false;
  private refreshing = Promise.resolve(false);
  /** The reader has reached the oldest message before the newest page was there. */
  private isOlderWanted = false;
  /** The user's messages leave one after the other, or the second might overtake the first. */
  private sending: Promise<unknown>;
  private sent = 0;
  /** Messages have come, whichever way. */
  private readonly arrived = new Subject<void>();
  /** Messages that the server has taken, though their copies may be lost on the way. */
  private readonly accepted = new Set<number>();
  /** Nobody knows whether the server got these. */
  private lost: readonly Left[] = [];
  /** What they may have become: each copy is the arrival of one only. */
  private readonly claimed = new Set<number>();
  /** Of the lost ones, those that are no longer in the bar but go out again. */
  private readonly again = new Set<Left>();
  /** The menu's counters do not hold these: they came before the user's eyes, or have been taken off. */
  private readonly uncounted = new Set<number>();
  private viewPause?: ReturnType<typeof setTimeout>;
  /** More has been seen since the server was last told. */
  private isViewUntold = false;

  /** `left` is what waited here when the app was left. */
  constructor(
    private readonly chatId: () => number,
    left: Promise<Left[]> = Promise.resolve([]),
  ) {
    this.sending = left.then((left) => this.resume(left)).catch(console.error);
  }

  /** Shows what the device has kept, until the server answers. */
  async restore(): Promise<void> {
    const stored = await this.store.get<ChatTO>(this.storeKey()).catch(() => this.listed());
    // The server may have failed already.
    if (stored && ['loading', 'failed'].includes(this.state())) {
      this.chat.set(readChat(stored));
      this.accept(this.chat()?.posts ?? []);
    }
  }

  /** What waited goes out before all else, unless the newest page has it. */
  private async resume(left: Left[]): Promise<void> {
    if (!left.length) return;
    await Promise.all([this.restore(), this.drafts.restored]);
    for (const [place, unsent] of left.filter(([, { isLost }]) => isLost))
      if (this.draft().includes(unsent.text)) this.lost = [...this.lost, [place, unsent]];
      else void this.unfinished.forget(place);
    this.accept([]);
    const waiting = left
      .filter(([, { isLost }]) => !isLost)
      .map(([place, { text, post }]): Left => [place, { text, post: { ...post, key: -++this.sent } }]);
    if (!waiting.length) return;

    const older = waiting.map(([, { post }]) => post);
    this.posts.update((posts) => [...this.stored(), ...older, ...posts.filter(isPending)]);
    const answered = firstValueFrom(this.refreshed.pipe(inTime()));
    void this.refresh();
    for (const [place, unsent] of waiting) {
      const isSent = await this.deliver(place, unsent, answered);
      // A file has no place in the bar: it has another chance next time.
      if (!isSent && !unsent.text && this.state() !== 'gone') void this.unfinished.keep(place, unsent);
    }
  }

  /** What the list of conversations knows of one that is opened for the first time: with whom it is. */
  private async listed(): Promise<ChatTO | undefined> {
    const chats = await this.store.get<ChatTO[]>(CHAT_LIST).catch(() => []);
    return chats.find(({ id }) => Number(id) === this.chatId());
  }

  /** Brings in what is new, also what came while nobody could tell; answers whether that went well. */
  refresh(): Promise<boolean> {
    this.refreshing = this.loadNewest();
    return this.refreshing;
  }

  private async loadNewest(): Promise<boolean> {
    this.isOlderWanted ||= this.isLoadingOlder();
    this.isLoadingOlder.set(false);
    const request = this.begin();
    const before = new Set(this.posts().map(({ key }) => key));
    const accepted = new Set(this.accepted);
    try {
      const chat = await this.getPage(0);
      let posts = chat.posts ?? [];
      let isWhole = posts.length < PAGE_SIZE;
      // Where the unread messages begin is known only until they count as read.
      const longest = () =>
        this.state() === 'loaded' || posts.every((post) => this.isUnread(post)) ? LONGEST_GAP : PAGE_SIZE;
      while (!isWhole && !this.reaches(posts) && posts.length < longest()) {
        const { posts: older = [] } = await this.getPage(posts.length);
        posts = [...older, ...posts];
        isWhole = older.length < PAGE_SIZE;
      }
      if (request !== this.request) return await this.refreshing;

      const isApart = !this.reaches(posts);
      if (isApart)
        this.posts.update((shown) => shown.filter((post) => isPending(post) || !before.has(post.key)));
      this.accept(posts);
      // Their copies are among these, whatever the server has made of their words.
      this.posts.update((shown) => shown.filter((post) => !isPending(post) || !accepted.has(post.key)));
      for (const key of accepted) this.accepted.delete(key);
      if (isWhole || isApart || this.state() !== 'loaded') this.hasOlder.set(!isWhole);
      this.chat.set(chat);
      this.events.publish('loadedChat', chat);
      this.state.set('loaded');
      this.keep();
      this.refreshed.next();
      return true;
    } catch (error) {
      if (request !== this.request) return await this.refreshing;
      this.fail(error);
      return false;
    } finally {
      this.end(request);
    }
  }

  async loadOlder(): Promise<void> {
    if (this.isLoadingOlder()) return;
    this.isOlderWanted = this.isLoading || this.state() !== 'loaded';
    if (this.isOlderWanted || !this.hasOlder()) return;
    const request = this.begin();
    this.isLoadingOlder.set(true);
    this.hasOlderFailed.set(false);
    try {
      const { posts = [] } = await this.getPage(this.stored().length);
      if (request !== this.request) return;
      this.accept(posts);
      this.hasOlder.set(posts.length === PAGE_SIZE);
    } catch (error) {
      console.error(error);
      if (request === this.request) this.hasOlderFailed.set(true);
    } finally {
      this.end(request);
    }
  }

  /** A message has come over the websocket, while the user looks at the thread or at something else. */
  receive(post: ChatPostTO, isOpen: boolean): void {
    const isKnown = this.posts().some(({ id }) => id === post.id);
    this.accept([post]);
    this.keep();
    // The conversation may stand twice in the stack: what the lower screen has brought is known to the upper one.
    if (isOpen) this.uncounted.add(post.id);
    if (!isKnown && !this.isMine(post)) this.sounds.play('notify');
  }

  /** The user has seen the messages on show. */
  markViewed(): void {
    const unread = this.unread();
    this.posts.update((posts) => posts.map((post) => (post.readed ? post : { ...post, readed: true })));
    for (const { id } of unread) {
      if (this.uncounted.has(id)) continue;
      this.uncounted.add(id);
      this.menu.decrementPodCount('message');
      this.menu.decrementFooterPodCount('message');
    }
    this.keep();
    this.tellViewed();
  }

  /** At once, and then no more than once a second however fast people write. */
  private tellViewed(): void {
    this.isViewUntold = this.viewPause !== undefined;
    if (this.isViewUntold) return;
    this.viewPause = setTimeout(() => {
      this.viewPause = undefined;
      if (this.isViewUntold) this.tellViewed();
    }, VIEW_PAUSE);
    this.api.send('PUT', path`/chat/${this.chatId()}/post/setAsViewed`).subscribe({
      next: () => this.events.publish('setAsViewed', this.chatId()),
      // The next page says that they are unread.
      error: console.error,
    });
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
    void this.unfinished.keep(place, { text, post });
    upload?.cancelled.subscribe(() => void this.unfinished.forget(place));
    const sending = this.deliver(place, { text, post }, this.sending, this.lostIn(text), upload);
    this.sending = sending;
    return sending;
  }

  /** Those that came back without an answer and go out again with this text. */
  private lostIn(text: string): readonly Left[] {
    let rest = text;
    return this.lost.filter((lost) => {
      const before = rest;
      if (!this.again.has(lost)) rest = withoutLines(rest, lost[1].text);
      if (rest !== before) this.again.add(lost);
      return rest !== before;
    });
  }

  private async deliver(
    place: string,
    { text, post }: Unsent,
    before: Promise<unknown>,
    again: readonly Left[] = [],
    upload?: Upload,
  ): Promise<boolean> {
    let isPosted = !!post.after;
    try {
      await before;
      await this.reachEnd(again.length > 0 || !!upload?.isRetried);
      text = this.restOf(text, again);
      const isDue = text || this.isWanted(post, upload);
      post = { ...post, content: escapeHtml(text), after: this.stored().at(-1) ?? { id: 0, createdOn: 0 } };
      this.posts.update((posts) =>
        posts
          .map((other) => (other.key === post.key && isPending(other) ? post : other))
          .filter((other) => other !== post || isDue),
      );
      isPosted = true;
      if (isDue) await this.post(place, { text, post });
      this.accepted.add(post.key);
      void this.unfinished.forget(place);
      setTimeout(() => this.hasUnseenCopies() && void this.refresh(), PATIENCE);
      return true;
    } catch (error) {
      this.posts.update((posts) => posts.filter(({ id, key }) => id || key !== post.key));
      for (const lost of again) this.again.delete(lost);
      if (text && isPosted && isUnreachable(error)) {
        this.lost = [...this.lost, [place, { text, post }]];
        void this.unfinished.keep(place, { text, post, isLost: true });
      } else void this.unfinished.forget(place);
      if (text) this.drafts.giveBack(this.storeKey(), text);
      if (isRefusal(error)) this.fail(error);
      void this.messages.presentToast('Erro de conexão ao enviar mensagem', 'danger');
      return false;
    }
  }

  /** Whether a file is still to be sent: until its turn comes, it can be given up. */
  private isWanted({ attachment: file }: ThreadPost, upload?: Upload): boolean {
    if (!file?.id || this.stored().some(({ attachment }) => attachment?.id === file.id)) return false;
    if (upload && !this.uploads.all().includes(upload)) return false;
    upload?.markFinal();
    return true;
  }

  /** Ends with the server's answer, or as soon as the message has come back from it. */
  private async post(place: string, unsent: Unsent): Promise<void> {
    const { key, attachment = {} } = unsent.post;
    const isThere = () => this.posts().some((post) => post.key === key && !isPending(post));
    if (isThere()) return;
    void this.unfinished.keep(place, unsent);
    const body: ChatPostCreateTO = { chatId: this.chatId(), content: unsent.text, attachment };
    const answer = firstValueFrom(this.api.send('POST', '/chat/post', body).pipe(inTime()));
    await firstValueFrom(merge(from(answer), this.arrived.pipe(filter(isThere))));
  }

  /** Only who knows what was said before can tell the copy of a message from an older one with the same words. */
  private async reachEnd(isAnew: boolean): Promise<void> {
    const refreshing = isAnew ? this.refresh() : this.refreshing.then((isKnown) => isKnown || this.refresh());
    await firstValueFrom(from(refreshing).pipe(filter(Boolean), throwIfEmpty(unreached), inTime()));
  }

  /** What is left of a text without those of its parts that got through although nobody heard of it. */
  private restOf(text: string, again: readonly Left[]): string {
    const missing = again.filter((lost) => this.lost.includes(lost));
    // From now on they are part of this one.
    this.lost = this.lost.filter((lost) => !missing.includes(lost));
    for (const [place] of missing) void this.unfinished.forget(place);
    return again
      .filter((lost) => !missing.includes(lost))
      .reduce((rest, [, arrived]) => withoutLines(rest, arrived.text), text);
  }

  /** Something is still on its way, or came back from it. */
  get isBusy(): boolean {
    return this.uploads.all().length > 0 || this.lost.length > 0 || this.posts().some(isPending);
  }

  /** The server has taken a message whose copy has not come: the websocket may be down. */
  hasUnseenCopies(): boolean {
    return this.posts().some((post) => isPending(post) && this.accepted.has(post.key));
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

  private accept(posts: readonly ChatPostTO[]): void {
    const arrived = posts
      .filter((post) => !isPending(post))
      .map((post) => ({ ...post, myPost: this.isMine(post) }));
    this.posts.update((shown) => mergePosts(shown, arrived));
    // It got through after all: nobody should send it again.
    this.lost = this.lost.filter((lost) => {
      const [place, { text, post }] = lost;
      // A message that took the place of one on its way has another key.
      const copy = this.posts().find(
        (copy) => copy.id === copy.key && !this.claimed.has(copy.id) && isCopy(copy, post),
      );
      if (!copy) return true;
      this.claimed.add(copy.id);
      if (!this.again.has(lost)) this.drafts.takeOut(this.storeKey(), text);
      void this.unfinished.forget(place);
      return false;
    });
    this.arrived.next();
  }

  private isUnread(post: ChatPostTO): boolean {
    return !post.readed && !this.isMine(post);
  }

  private isMine(post: ChatPostTO): boolean {
    return isBy(post, this.account.loggedUser()?.id);
  }

  private reaches(posts: readonly ChatPostTO[]): boolean {
    const shown = new Set(this.posts().map(({ id }) => id));
    return posts.some(({ id }) => shown.has(id));
  }

  private async getPage(first: number): Promise<ChatTO> {
    const url = path`/chat/${this.chatId()}`;
    return readChat(await firstValueFrom(this.api.get<ChatTO>(url, { first, pageSize: PAGE_SIZE })));
  }

  private begin(): number {
    this.isLoading = true;
    return ++this.request;
  }

  private end(request: number): void {
    if (request !== this.request) return;
    this.isLoading = false;
    this.isLoadingOlder.set(false);
    if (this.isOlderWanted) void this.loadOlder();
  }

  private fail(error: unknown): void {
    const isGone = isRefusal(error);
    if (isGone) {
      this.posts.set([]);
      void this.store.remove(this.storeKey()).catch(console.error);
    }
    if (isGone || this.state() !== 'loaded') this.state.set(isGone ? 'gone' : 'failed');
  }

  /** What the server has. */
  private stored = () => this.posts().filter((post) => !isPending(post));
  private storeKey = () => `chat:${this.chatId()}`;

  /** The newest page is what the thread begins with next time. */
  private keep(): void {
    if (!this.chat()) return;
    const posts = this.stored().slice(-PAGE_SIZE);
    void this.store.set(this.storeKey(), { ...this.chat(), posts }).catch(console.error);
  }
}
