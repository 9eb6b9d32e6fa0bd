import { HttpErrorResponse } from '@angular/common/http';
import { computed, inject, signal } from '@angular/core';
import { firstValueFrom, Subject, throttleTime } from 'rxjs';
import { DatabaseStore } from '../../../platform/device-stores';
import { Sounds } from '../../../platform/sounds';
import { isChatPostWrittenBy } from '../../../records/chat-records';
import type { ChatPostTO, ChatTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { AppEvents } from '../../../services/app-events';
import { Menu } from '../../../services/menu';
import { Notifications } from '../../../services/notifications';
import { Api, path } from '../../../services/server/api';
import { CHAT_LIST_STORAGE_KEY, normalizeConversation } from '../records';
import { mergeDisplayedAndReceivedPosts } from './merge-posts';

const POSTS_PER_PAGE = 20;
const MIN_INTERVAL_BETWEEN_READ_RECEIPTS_MS = 1_000;
/** If the user has missed more messages than this, older ones are only loaded when the user scrolls up. */
const MAX_MISSED_POSTS_TO_LOAD = 200;
/**
 * The files of a message open only until the signatures in their addresses expire. A refresh renews the addresses of
 * the newest messages. The addresses of older messages are renewed after this time.
 */
const MAX_AGE_OF_FILE_ADDRESSES_MS = 10 * 60_000;

/** True if the user is not a member of the conversation, or if the conversation doesn't exist. */
export const isNoAccessError = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && [403, 404].includes(error.status);

/**
 * The messages of a conversation. The newest messages are stored on the device, so that the conversation opens at once.
 * Older messages are loaded when the user scrolls up.
 */
export class Transcript {
  protected readonly account = inject(Account);
  protected readonly api = inject(Api);
  protected readonly sounds = inject(Sounds);
  protected readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly notifications = inject(Notifications);
  private readonly store = inject(DatabaseStore);

  readonly chat = signal<ChatTO | undefined>(undefined);
  readonly posts = signal<readonly ChatPostTO[]>([]);
  /** "gone": the user is not a member of the conversation, or the conversation doesn't exist. */
  readonly conversationState = signal<'loading' | 'loaded' | 'failed' | 'gone'>('loading');
  readonly hasOlderPosts = signal(false);
  readonly isLoadingOlderPosts = signal(false);
  readonly hasLoadingOlderPostsFailed = signal(false);
  /**
   * A short conversation is usually complete. The app still requests older messages, because some servers return fewer
   * messages than requested. But the user sees no spinner and no error.
   */
  readonly isProbablyComplete = computed(() => this.posts().length < POSTS_PER_PAGE);
  readonly unreadPosts = computed(() => this.posts().filter((post) => this.isPostUnread(post)));
  readonly conversationRefreshed = new Subject<void>();
  protected readonly postsAdded = new Subject<void>();

  private latestRefresh = Promise.resolve(false);
  /** Identifies the latest request for messages. Responses to earlier requests are ignored. */
  private latestPageRequest?: symbol;
  /** True if older messages must be loaded as soon as the newest ones have arrived. */
  private shouldLoadOlderPosts = false;
  /** The time at which the addresses of all displayed files were last renewed. */
  private fileAddressesRenewedAt = 0;
  /** The ids of messages that the menu's unread counter doesn't include. */
  private readonly uncountedPostIds = new Set<number>();
  private readonly readReceiptRequested = new Subject<void>();

  constructor(protected readonly chatId: () => number) {
    // Reports at most once a second to the server that the user has read messages.
    this.readReceiptRequested
      .pipe(throttleTime(MIN_INTERVAL_BETWEEN_READ_RECEIPTS_MS, undefined, { leading: true, trailing: true }))
      .subscribe(() => this.reportReadPostsToServer());
  }

  /** Displays the messages that are stored on the device, until the server responds. */
  async restoreStoredPosts(): Promise<void> {
    const stored = await this.store.get<ChatTO>(this.storeKey()).catch(() => this.findChatInStoredList());
    // The stored messages are also displayed if the server has already responded with an error.
    if (stored && ['loading', 'failed'].includes(this.conversationState())) {
      this.chat.set(normalizeConversation(stored));
      this.addPosts(this.chat()?.posts ?? []);
    }
  }

  /** Finds the conversation in the stored conversation list, which contains the name and picture but no messages. */
  private async findChatInStoredList(): Promise<ChatTO | undefined> {
    const chats = await this.store.get<ChatTO[]>(CHAT_LIST_STORAGE_KEY).catch(() => []);
    return chats.find(({ id }) => Number(id) === this.chatId());
  }

  /** Loads the newest messages. Returns false if loading has failed. */
  refreshPosts(): Promise<boolean> {
    this.latestRefresh = this.loadNewestPosts();
    return this.latestRefresh;
  }

  private async loadNewestPosts(): Promise<boolean> {
    this.shouldLoadOlderPosts ||= this.isLoadingOlderPosts();
    this.isLoadingOlderPosts.set(false);
    const request = (this.latestPageRequest = Symbol());
    const previousIds = new Set(this.posts().map(({ id }) => id));
    try {
      const chat = await this.loadPageOfPosts(0);
      let posts = chat.posts ?? [];
      let isPageFull = posts.length >= POSTS_PER_PAGE;
      // Loads all unread messages to find the first one. Once the messages are marked as read, the server no longer
      // knows which one was the first.
      const getMaxPosts = () =>
        this.conversationState() === 'loaded' || posts.every((post) => this.isPostUnread(post))
          ? MAX_MISSED_POSTS_TO_LOAD
          : POSTS_PER_PAGE;
      while (isPageFull && !this.isAnyPostDisplayed(posts) && posts.length < getMaxPosts()) {
        const { posts: older = [] } = await this.loadPageOfPosts(posts.length);
        posts = [...older, ...posts];
        isPageFull = older.length >= POSTS_PER_PAGE;
      }
      if (request !== this.latestPageRequest) return await this.latestRefresh;

      const hasGap = !this.isAnyPostDisplayed(posts);
      if (hasGap) this.posts.update((shown) => shown.filter(({ id }) => !previousIds.has(id)));
      this.addPosts(posts);
      // Also after a short page, because some servers return fewer messages than requested.
      if (hasGap || this.conversationState() !== 'loaded') this.hasOlderPosts.set(posts.length > 0);
      this.chat.set(chat);
      this.events.publish('loadedChat', chat);
      this.conversationState.set('loaded');
      this.storeNewestPostsOnDevice();
      this.conversationRefreshed.next();
      void this.renewFileAddressesOfOlderPosts(posts.length);
      return true;
    } catch (error) {
      if (request !== this.latestPageRequest) return await this.latestRefresh;
      this.markConversationAsGoneOrFailed(error);
      return false;
    } finally {
      this.cleanUpAfterLoadingPosts(request);
    }
  }

  /** The newest messages have just been loaded, so they are skipped. */
  private async renewFileAddressesOfOlderPosts(newestPostCount: number): Promise<void> {
    if (Date.now() < this.fileAddressesRenewedAt + MAX_AGE_OF_FILE_ADDRESSES_MS) return;
    this.fileAddressesRenewedAt = Date.now();
    const postCount = Math.min(this.posts().length, MAX_MISSED_POSTS_TO_LOAD);
    try {
      for (let first = newestPostCount; first < postCount; first += POSTS_PER_PAGE)
        this.addPosts((await this.loadPageOfPosts(first)).posts ?? []);
    } catch (error) {
      console.error(error);
      // The next refresh tries again.
      this.fileAddressesRenewedAt = 0;
    }
  }

  async loadOlderPosts(): Promise<void> {
    if (this.isLoadingOlderPosts()) return;
    this.shouldLoadOlderPosts = !!this.latestPageRequest || this.conversationState() !== 'loaded';
    if (this.shouldLoadOlderPosts || !this.hasOlderPosts()) return;
    const request = (this.latestPageRequest = Symbol());
    this.isLoadingOlderPosts.set(true);
    this.hasLoadingOlderPostsFailed.set(false);
    try {
      const { posts = [] } = await this.loadPageOfPosts(this.posts().length);
      if (request !== this.latestPageRequest) return;
      const shownCount = this.posts().length;
      this.addPosts(posts);
      this.hasOlderPosts.set(posts.length === POSTS_PER_PAGE || this.posts().length > shownCount);
    } catch (error) {
      console.error(error);
      if (request === this.latestPageRequest) this.hasLoadingOlderPostsFailed.set(true);
    } finally {
      this.cleanUpAfterLoadingPosts(request);
    }
  }

  private cleanUpAfterLoadingPosts(request: symbol): void {
    if (request !== this.latestPageRequest) return;
    this.latestPageRequest = undefined;
    this.isLoadingOlderPosts.set(false);
    if (this.shouldLoadOlderPosts) void this.loadOlderPosts();
  }

  /** Adds a message from the websocket. `isConversationOpen` is true if the user sees the conversation. */
  addReceivedPost(post: ChatPostTO, isConversationOpen: boolean): void {
    const isKnown = this.posts().some(({ id }) => id === post.id);
    this.addPosts([post]);
    this.storeNewestPostsOnDevice();
    // If the user sees the conversation, the menu doesn't count the message as unread.
    if (isConversationOpen) this.uncountedPostIds.add(post.id);
    if (!isKnown && !this.isOwnPost(post)) this.sounds.playSound('notify');
  }

  /** Marks all loaded messages as read, in the app and on the server. */
  markAllPostsAsRead(): void {
    const unread = this.unreadPosts();
    this.posts.update((posts) => posts.map((post) => (post.readed ? post : { ...post, readed: true })));
    for (const { id } of unread) {
      if (this.uncountedPostIds.has(id)) continue;
      this.uncountedPostIds.add(id);
      this.menu.addToUnreadCountOfMenuEntry('message', -1);
      // A regular refresh may be loading the old number right now, so the menu is refreshed again.
      this.events.publish('updateNotificationCount');
    }
    this.storeNewestPostsOnDevice();
    // At once, so that no unread badge appears in the list beside the conversation.
    this.events.publish('conversationRead', this.chatId());
    this.readReceiptRequested.next();
  }

  private reportReadPostsToServer(): void {
    this.api.withoutRefresh.send('PUT', path`/chat/${this.chatId()}/post/setAsViewed`).subscribe({
      next: () => {
        this.events.publish('conversationRead', this.chatId());
        // Reading the messages may also have marked their notifications as read.
        if (this.notifications.notificationsCount()) this.events.publish('updateNotificationCount');
      },
      // After an error, the next refresh displays the messages as unread again.
      error: console.error,
    });
  }

  protected addPosts(posts: readonly ChatPostTO[]): void {
    const arrived = posts.map((post) => ({ ...post, myPost: this.isOwnPost(post) }));
    this.posts.update((shown) => mergeDisplayedAndReceivedPosts(shown, arrived));
    this.postsAdded.next();
  }

  private isPostUnread(post: ChatPostTO): boolean {
    return !post.readed && !this.isOwnPost(post);
  }

  protected isOwnPost(post: ChatPostTO): boolean {
    return isChatPostWrittenBy(post, this.account.loggedUser()?.id);
  }

  private isAnyPostDisplayed(posts: readonly ChatPostTO[]): boolean {
    const shown = new Set(this.posts().map(({ id }) => id));
    return posts.some(({ id }) => shown.has(id));
  }

  private async loadPageOfPosts(first: number): Promise<ChatTO> {
    const url = path`/chat/${this.chatId()}`;
    return normalizeConversation(
      await firstValueFrom(this.api.get<ChatTO>(url, { first, pageSize: POSTS_PER_PAGE })),
    );
  }

  protected markConversationAsGoneOrFailed(error: unknown): void {
    const isGone = isNoAccessError(error);
    if (isGone) {
      this.posts.set([]);
      void this.store.remove(this.storeKey()).catch(console.error);
    }
    if (isGone || this.conversationState() !== 'loaded')
      this.conversationState.set(isGone ? 'gone' : 'failed');
  }

  protected storeKey = () => `chat:${this.chatId()}`;

  /** Stores the newest messages on the device, so that the conversation opens at once next time. */
  private storeNewestPostsOnDevice(): void {
    if (!this.chat()) return;
    const posts = this.posts().slice(-POSTS_PER_PAGE);
    void this.store.set(this.storeKey(), { ...this.chat(), posts }).catch(console.error);
  }
}
