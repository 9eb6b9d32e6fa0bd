import { HttpErrorResponse } from '@angular/common/http';
import { computed, inject, signal } from '@angular/core';
import { firstValueFrom, Subject } from 'rxjs';
import { Sounds } from '../../../platform/sounds';
import { GeneralStore } from '../../../platform/store';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { isUnreachable } from '../../../services/busy';
import { Drafts } from '../../../services/drafts';
import { Menu } from '../../../services/menu';
import { Messages } from '../../../services/messages';
import { UploadList } from '../../../services/uploader';
import type { ChatPostTO, ChatTO, FileTO } from '../../../records/records';
import { escapeHtml } from '../../../shared/text/safe-html';
import { CHAT_LIST, type ChatPostCreateTO, readChat } from '../records';
import { isCopy, isNewer, isPending, mergePosts, type ThreadPost } from './merge-posts';

const PAGE_SIZE = 20;
/** The server's copy of what was sent comes over the websocket; after this long it is asked for. */
const PATIENCE = 3_000;
/** More missed or unread messages than this are not fetched in one go: the thread then begins anew at its end. */
const LONGEST_GAP = 200;

/** The user has no part in the conversation. */
const isRefusal = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && [403, 404].includes(error.status);

/** The draft without a text that has lines of its own in it. */
const without = (draft: string, text: string): string =>
  `\n${draft}\n`.replace(`\n${text}\n`, '\n').slice(1, -1);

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

  readonly chat = signal<ChatTO | undefined>(undefined);
  readonly posts = signal<readonly ThreadPost[]>([]);
  /** "gone": the user does not belong to the conversation, or no longer. */
  readonly state = signal<'loading' | 'loaded' | 'failed' | 'gone'>('loading');
  readonly hasOlder = signal(false);
  readonly isLoadingOlder = signal(false);
  readonly unread = computed(() => this.posts().filter((post) => this.isUnread(post)));
  /** The newest page has come. */
  readonly refreshed = new Subject<void>();
  /** The user has said something: it stands at the end. */
  readonly said = new Subject<void>();
  /** What is being written. It outlives the screen. */
  readonly draft = computed(() => this.drafts.read(this.storeKey()));

  /** Each file is stored first, and then sent as a message of its own. */
  readonly uploads = new UploadList(async (upload) => {
    const stored = await upload.send({ path: '/storage/uploadChatAttachment', failure: 'Error' });
    if (!stored.ok) return false;
    const { value: file } = stored;
    // An earlier try may have got through after all.
    return this.stored().some(({ attachment }) => attachment?.id === file.id) || this.send('', file);
  });

  /** The newest request: what older ones answer is dropped. */
  private request = 0;
  private isLoading = false;
  /** What the user has written, one after the other. */
  private sending: Promise<unknown> = Promise.resolve();
  private sent = 0;
  /** Messages that the server has taken, though their copies may be lost on the way. */
  private readonly accepted = new Set<number>();
  /** Nobody knows whether the server got these; their text is back in the bar. */
  private lost: { text: string; post: ThreadPost; after?: ThreadPost }[] = [];
  /** Refused texts that stand at the beginning of the draft again. */
  private returned = '';
  /** The menu's counters do not hold these: they came before the user's eyes, or have been taken off. */
  private readonly uncounted = new Set<number>();

  constructor(private readonly chatId: () => number) {}

  /** Shows what the device has kept, until the server answers. */
  async restore(): Promise<void> {
    const stored = await this.store.get<ChatTO>(this.storeKey()).catch(() => this.listed());
    if (!stored || this.state() !== 'loading') return;
    this.chat.set(readChat(stored));
    this.accept(this.chat()?.posts ?? []);
  }

  /** What the list of conversations knows of one that is opened for the first time: with whom it is. */
  private async listed(): Promise<ChatTO | undefined> {
    const chats = await this.store.get<ChatTO[]>(CHAT_LIST).catch(() => []);
    return chats.find(({ id }) => Number(id) === this.chatId());
  }

  /** Brings in what is new, also what came while nobody could tell. */
  async refresh(): Promise<void> {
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
      if (request !== this.request) return;

      const isApart = !this.reaches(posts);
      if (isApart)
        this.posts.update((shown) => shown.filter((post) => isPending(post) || !before.has(post.key)));
      this.accept(posts);
      // Their copies are among these, whatever the server has made of their words.
      this.posts.update((shown) => shown.filter((post) => !isPending(post) || !accepted.has(post.key)));
      for (const key of accepted) this.accepted.delete(key);
      if (isWhole || isApart || this.state() !== 'loaded') this.hasOlder.set(!isWhole);
      this.chat.set(chat);
      this.state.set('loaded');
      this.keep();
      this.refreshed.next();
    } catch (error) {
      if (request === this.request) this.fail(error);
    } finally {
      this.end(request);
    }
  }

  async loadOlder(): Promise<void> {
    if (this.isLoading || !this.hasOlder()) return;
    const request = this.begin();
    this.isLoadingOlder.set(true);
    try {
      const { posts = [] } = await this.getPage(this.stored().length);
      if (request !== this.request) return;
      this.accept(posts);
      this.hasOlder.set(posts.length === PAGE_SIZE);
    } catch (error) {
      console.error(error);
      // The same rows anew: the list then asks again.
      this.posts.update((posts) => [...posts]);
    } finally {
      this.isLoadingOlder.set(false);
      this.end(request);
    }
  }

  /** A message has come over the websocket, while the user looks at the thread or at something else. */
  receive(post: ChatPostTO, isOpen: boolean): void {
    const isKnown = this.posts().some(({ id }) => id === post.id);
    this.accept([post]);
    this.keep();
    if (isKnown || this.isMine(post)) return;
    this.sounds.play('notify');
    if (isOpen) this.uncounted.add(post.id);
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
    this.api.send('PUT', path`/chat/${this.chatId()}/post/setAsViewed`).subscribe({
      next: () => this.events.publish('setAsViewed', this.chatId()),
      // The next page says that they are unread.
      error: console.error,
    });
  }

  write(text: string): void {
    this.drafts.write(this.storeKey(), text);
  }

  /** Answers whether the server has taken the message. It stands in the thread meanwhile. */
  async send(text: string, attachment: FileTO = {}): Promise<boolean> {
    const placeholder = this.createDummy(text, attachment);
    const after = this.stored().at(-1);
    this.sounds.play('bongo');
    this.posts.update((posts) => [...posts, placeholder]);
    this.said.next();
    const body: ChatPostCreateTO = { chatId: this.chatId(), content: text, attachment };
    // One after the other, or the second might overtake the first.
    const sending = this.sending.then(() => firstValueFrom(this.api.send('POST', '/chat/post', body)));
    this.sending = sending.catch(() => undefined);
    try {
      await sending;
      this.accepted.add(placeholder.key);
      setTimeout(() => this.hasUnseenCopies() && void this.refresh(), PATIENCE);
      return true;
    } catch (error) {
      this.posts.update((posts) => posts.filter(({ id, key }) => id || key !== placeholder.key));
      if (isUnreachable(error)) this.lost.push({ text, post: placeholder, after });
      if (text) this.giveBack(text);
      if (isRefusal(error)) this.fail(error);
      void this.messages.presentToast('Erro de conexão ao enviar mensagem', 'danger');
      return false;
    }
  }

  /** The server has taken a message whose copy has not come: the websocket may be down. */
  hasUnseenCopies(): boolean {
    return this.posts().some((post) => isPending(post) && this.accepted.has(post.key));
  }

  /** Refused texts come before what has been typed since, in the order in which they were sent. */
  private giveBack(text: string): void {
    const draft = this.draft();
    const before = draft.startsWith(this.returned) ? this.returned : '';
    const lines = (...texts: string[]) => texts.filter(Boolean).join('\n');
    this.returned = lines(before, text);
    this.write(lines(this.returned, draft.slice(before.length).replace(/^\n/, '')));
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
    this.lost = this.lost.filter(({ text, post, after }) => {
      const isThere = arrived.some((copy) => isCopy(copy, post) && (!after || isNewer(copy, after)));
      if (isThere && text) this.write(without(this.draft(), text));
      return !isThere;
    });
  }

  private isUnread(post: ChatPostTO): boolean {
    return !post.readed && !this.isMine(post);
  }

  private isMine({ myPost, createdBy }: ChatPostTO): boolean {
    return myPost || createdBy.id === this.account.loggedUser()?.id;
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
    if (request === this.request) this.isLoading = false;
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
