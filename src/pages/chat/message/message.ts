import { Component, computed, effect, ElementRef, inject, signal, untracked, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ViewDidEnter, ViewWillEnter, ViewWillLeave } from '@ionic/angular/common';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chatbubblesOutline, createOutline, mailOpenOutline, wifiOutline } from 'ionicons/icons';
import { defer, map, Observable } from 'rxjs';
import { Conversations } from '../../../navigation/conversations';
import { Navigation } from '../../../navigation/navigation';
import { isBy } from '../../../records/chat-records';
import type { ChatPostTO, ChatTO, UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Api } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { Busy } from '../../../services/busy';
import { Choices } from '../../../services/choices';
import { Menu } from '../../../services/menu';
import { Presence } from '../../../services/presence';
import { SocketService } from '../../../services/socket';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { TabStack } from '../../../shared/headers/tab-stack';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { ALL, PagedList } from '../../../shared/lists/paged-list';
import { renewOnReturn } from '../../../shared/lists/renew-on-return';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import { whileOnShow } from '../../../shared/while-on-show';
import { CHAT_LIST, readChat } from '../records';
import { ConversationRow } from './conversation-row';
import { countUnread, readConversation, receivePost, renameConversation } from './inbox';

addIcons({ chatbubblesOutline, createOutline, mailOpenOutline, wifiOutline });

/** From this width on, the conversation stands beside the list. */
const TWO_COLUMNS = 860;

type Segment = 'conversations' | 'online';

/** One's conversations, the liveliest first, and who could be talked to right now. */
@Component({
  selector: 'page-message',
  imports: [
    ui,
    ConversationRow,
    EmptyCard,
    FooterPodsBar,
    ListStatus,
    PersonRow,
    SegmentHeader,
    TabStack,
    TranslatePipe,
  ],
  templateUrl: './message.html',
  styleUrl: './message.scss',
})
export class Message implements ViewWillEnter, ViewDidEnter, ViewWillLeave {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly conversations = inject(Conversations);
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);
  private readonly presence = inject(Presence);
  private readonly socket = inject(SocketService);

  protected readonly range = signal<Segment>('conversations');
  private readonly isOpen = signal(false);

  /** Came since the list was last asked for: its answer may not know of them yet. */
  private received: ChatPostTO[] = [];
  protected readonly items = new PagedList<ChatTO>(ALL, () => this.getChatList(), { storedAs: CHAT_LIST });
  /** Who is writing, by conversation. */
  protected readonly typing = signal<ReadonlyMap<number, string>>(new Map());

  protected readonly online = new PagedList<UserTO>(ALL, () =>
    this.range() === 'online' ? this.api.getList<UserTO>('/chat/getOnlineUsers') : undefined,
  );

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly pane = viewChild(TabStack);
  protected readonly hasPane = toSignal(isWide(this.host), { initialValue: false });
  /** The conversation beside the list. */
  protected readonly selected = signal<number | undefined>(undefined);
  protected readonly panes = computed(() => [this.selected()].filter((id) => id !== undefined));

  constructor() {
    renewOnReturn(this.items);
    // Without a websocket nobody tells of new messages.
    whileOnShow(() => this.socket.isOpen() || this.items.renew());
    this.follow();
    // The badges of the list and those of the menu tell the same.
    effect(() => {
      const unread = countUnread(this.items.rows());
      if (this.isOpen() && this.items.state() === 'loaded')
        untracked(() => this.menu.setPodCount('message', unread));
    });
    effect(() => {
      const selected = this.selected();
      if (this.hasPane() || selected === undefined) return;
      this.selected.set(undefined);
      void this.navigation.push('MessageDetailPage', { idChat: selected });
    });
    effect(() => {
      this.selected();
      this.navigation.changes.next();
    });
  }

  ionViewWillEnter(): void {
    this.range.set('conversations');
  }

  ionViewDidEnter(): void {
    this.isOpen.set(true);
  }

  ionViewWillLeave(): void {
    this.isOpen.set(false);
  }

  protected show(range: Segment): void {
    this.range.set(range);
    if (range === 'conversations') this.items.reload();
  }

  protected doRefresh(refresher?: HTMLIonRefresherElement): void {
    (this.range() === 'online' ? this.online : this.items).reload(refresher);
  }

  protected open(idChat: number): void {
    if (!this.hasPane()) void this.navigation.push('MessageDetailPage', { idChat });
    else if (this.selected() === idChat) void this.uncover();
    else this.selected.set(idChat);
  }

  /** Another conversation, from a notice, or the members may stand over the one that is marked in the list. */
  private async uncover(): Promise<void> {
    const stack = this.pane()?.stack();
    if (await stack?.canGoBack()) await stack?.popToRoot();
  }

  protected async createOnlineUserChat(user: UserTO): Promise<void> {
    const chat = await this.conversations.create([user], { isReceiverFirst: true });
    if (chat) this.open(Number(chat.id));
  }

  protected async create(): Promise<void> {
    const chat: ChatTO | undefined = await this.navigation.openModal('MessageForm');
    if (!chat) return;
    this.doRefresh();
    this.open(Number(chat.id));
  }

  protected async confirmDelete({ id, status }: ChatTO): Promise<void> {
    if (!(await this.choices.confirm('Confirmar Exclusão'))) return;
    const failure = status === 'MULTICHANNEL' ? 'Erro ao sair da conversa' : 'Erro ao excluir';
    if (!(await this.busy.run(this.conversations.exclude(id), failure)).ok) return;
    this.items.remove((chat) => chat.id === id);
    this.askAnew();
    if (this.selected() === id) this.selected.set(undefined);
  }

  private follow(): void {
    const { events } = this;
    this.socket.opened.pipe(takeUntilDestroyed()).subscribe(() => this.items.reload());
    events.follow('receivedChatPost', (post) => this.receive(post));
    events.follow('setAsViewed', (chatId) => {
      this.items.change((chats) => readConversation(chats, chatId));
      this.askAnew();
    });
    // The websocket does not tell of a new name or picture.
    events.follow('loadedChat', (chat) => this.items.change((chats) => renameConversation(chats, chat)));
    events.follow('isTyping', ({ chatId, typing, label = '' }) =>
      this.setTyping(chatId, typing ? label : undefined),
    );
    events.follow('connect_disconnect', () => this.online.change(() => this.presence.onlineUsers()));
  }

  private receive(post: ChatPostTO): void {
    this.received.push(post);
    this.setTyping(post.chatId, undefined);
    const chat = this.items.rows().find(({ id }) => id === post.chatId);
    const userId = this.account.loggedUser()?.id;
    if (chat) this.items.change((chats) => receivePost(chats, post, userId));
    // Whether those before one's own were read, perhaps on another device, only the server knows.
    if (!chat || (chat.unreadedPosts && isBy(post, userId))) this.items.reload();
  }

  /** A list on its way may still tell what was before. */
  private askAnew(): void {
    if (this.items.state() === 'loading') this.items.reload();
  }

  private setTyping(chatId: number, label: string | undefined): void {
    this.typing.update((typing) => {
      const others = [...typing].filter(([id]) => id !== chatId);
      return new Map(label === undefined ? others : [...others, [chatId, label]]);
    });
  }

  private getChatList(): Observable<ChatTO[]> {
    return defer(() => {
      this.received = [];
      return this.conversations.list();
    }).pipe(
      map((chats) => {
        const userId = this.account.loggedUser()?.id;
        return [...this.received.reduce((rows, post) => receivePost(rows, post, userId), read(chats))];
      }),
    );
  }
}

const read = (chats: ChatTO[]): readonly ChatTO[] => chats.map(readChat);

const isWide = (host: HTMLElement): Observable<boolean> =>
  new Observable((widths) => {
    const observer = new ResizeObserver(([{ contentRect }]) => {
      // Under another screen it has no width.
      if (contentRect.width) widths.next(contentRect.width >= TWO_COLUMNS);
    });
    observer.observe(host);
    return () => observer.disconnect();
  });
