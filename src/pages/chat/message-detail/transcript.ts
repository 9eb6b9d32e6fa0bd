import { HttpErrorResponse } from '@angular/common/http';
import { computed, inject, signal } from '@angular/core';
import { firstValueFrom, Subject, throttleTime } from 'rxjs';
import { Sounds } from '../../../platform/sounds';
import { GeneralStore } from '../../../platform/store';
import { isBy } from '../../../records/chat-records';
import type { ChatPostTO, ChatTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { Menu } from '../../../services/menu';
import { CHAT_LIST, readChat } from '../records';
import { mergePosts } from './merge-posts';

export const PAGE_SIZE = 20;
const VIEW_PAUSE = 1_000;
/** More missed or unread messages than this are not fetched in one go: the thread then begins anew at its end. */
const LONGEST_GAP = 200;

/** The user has no part in the conversation. */
export const isShutOut = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && [403, 404].includes(error.status);

/** The messages of one conversation, as far back as they were asked for, and which of them its user has read. */
export class Transcript {
  protected readonly account = inject(Account);
  protected readonly api = inject(Api);
  protected readonly sounds = inject(Sounds);
  protected readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly store = inject(GeneralStore);

  readonly chat = signal<ChatTO | undefined>(undefined);
  readonly posts = signal<readonly ChatPostTO[]>([]);
  /** "gone": the user does not belong to the conversation, or no longer. */
  readonly state = signal<'loading' | 'loaded' | 'failed' | 'gone'>('loading');
  readonly hasOlder = signal(false);
  readonly isLoadingOlder = signal(false);
  readonly hasOlderFailed = signal(false);
  readonly unread = computed(() => this.posts().filter((post) => this.isUnread(post)));
  /** The newest page has not come: messages may be missing, and nobody tells of them again. */
  hasMissed = false;
  /** The newest page has come. */
  readonly refreshed = new Subject<void>();
  /** Messages have come, whichever way. */
  protected readonly arrived = new Subject<void>();

  private refreshing = Promise.resolve(false);
  /** The newest request, while it runs: what older ones answer is dropped. */
  private request?: symbol;
  /** The reader has reached the oldest message before the newest page was there. */
  private isOlderWanted = false;
  /** The menu's counters do not hold these: they came before the user's eyes, or have been taken off. */
  private readonly uncounted = new Set<number>();
  private readonly views = new Subject<void>();

  constructor(protected readonly chatId: () => number) {
    // At once, and then no more than once a second however fast people write.
    this.views
      .pipe(throttleTime(VIEW_PAUSE, undefined, { leading: true, trailing: true }))
      .subscribe(() => this.tellViewed());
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
    const request = (this.request = Symbol());
    const before = new Set(this.posts().map(({ id }) => id));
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
      if (isApart) this.posts.update((shown) => shown.filter(({ id }) => !before.has(id)));
      this.accept(posts);
      if (isWhole || isApart || this.state() !== 'loaded') this.hasOlder.set(!isWhole);
      this.chat.set(chat);
      this.events.publish('loadedChat', chat);
      this.state.set('loaded');
      this.hasMissed = false;
      this.keep();
      this.refreshed.next();
      return true;
    } catch (error) {
      if (request !== this.request) return await this.refreshing;
      this.fail(error);
      this.hasMissed = true;
      return false;
    } finally {
      this.end(request);
    }
  }

  async loadOlder(): Promise<void> {
    if (this.isLoadingOlder()) return;
    this.isOlderWanted = !!this.request || this.state() !== 'loaded';
    if (this.isOlderWanted || !this.hasOlder()) return;
    const request = (this.request = Symbol());
    this.isLoadingOlder.set(true);
    this.hasOlderFailed.set(false);
    try {
      const { posts = [] } = await this.getPage(this.posts().length);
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

  private end(request: symbol): void {
    if (request !== this.request) return;
    this.request = undefined;
    this.isLoadingOlder.set(false);
    if (this.isOlderWanted) void this.loadOlder();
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
      this.menu.addToPodCount('message', -1);
    }
    this.keep();
    this.views.next();
  }

  private tellViewed(): void {
    this.api.withoutRefresh.send('PUT', path`/chat/${this.chatId()}/post/setAsViewed`).subscribe({
      next: () => this.events.publish('setAsViewed', this.chatId()),
      // The next page says that they are unread.
      error: console.error,
    });
  }

  protected accept(posts: readonly ChatPostTO[]): void {
    const arrived = posts.map((post) => ({ ...post, myPost: this.isMine(post) }));
    this.posts.update((shown) => mergePosts(shown, arrived));
    this.arrived.next();
  }

  private isUnread(post: ChatPostTO): boolean {
    return !post.readed && !this.isMine(post);
  }

  protected isMine(post: ChatPostTO): boolean {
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

  protected fail(error: unknown): void {
    const isGone = isShutOut(error);
    if (isGone) {
      this.posts.set([]);
      void this.store.remove(this.storeKey()).catch(console.error);
    }
    if (isGone || this.state() !== 'loaded') this.state.set(isGone ? 'gone' : 'failed');
  }

  protected storeKey = () => `chat:${this.chatId()}`;

  /** The newest page is what the thread begins with next time. */
  private keep(): void {
    if (!this.chat()) return;
    const posts = this.posts().slice(-PAGE_SIZE);
    void this.store.set(this.storeKey(), { ...this.chat(), posts }).catch(console.error);
  }
}
