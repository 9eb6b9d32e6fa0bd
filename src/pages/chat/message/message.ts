import { Component, computed, effect, ElementRef, inject, signal, untracked, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ViewDidEnter, ViewWillEnter, ViewWillLeave } from '@ionic/angular/common';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chatbubblesOutline, createOutline, mailOpenOutline, wifiOutline } from 'ionicons/icons';
import { debounceTime, defer, map, Observable, Subject } from 'rxjs';
import { Conversations } from '../../../navigation/conversations';
import { Navigation } from '../../../navigation/navigation';
import { isChatPostWrittenBy } from '../../../records/chat-records';
import type { ChatPostTO, ChatTO, UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import {
  AppEvents,
  getEndOfStaleDataPeriod,
  STALE_DATA_PERIOD_AFTER_CHANGE_MS,
} from '../../../services/app-events';
import { Menu } from '../../../services/menu';
import { Busy } from '../../../services/overlays/busy';
import { Choices } from '../../../services/overlays/choices';
import { Presence } from '../../../services/presence';
import { Api } from '../../../services/server/api';
import { SocketService } from '../../../services/server/socket';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { TabStack } from '../../../shared/headers/tab-stack';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { PersonRow } from '../../../shared/people/person-row';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import { PostAnnouncer } from '../post-announcer';
import { CHAT_LIST_STORAGE_KEY, normalizeConversation } from '../records';
import {
  addPostToConversationList,
  countUnreadPosts,
  markConversationAsRead,
  updateConversationNameAndPicture,
} from './conversation-list';
import { ConversationRow } from './conversation-row';

addIcons({ chatbubblesOutline, createOutline, mailOpenOutline, wifiOutline });

/** If the page is at least this wide, the selected conversation is displayed next to the list. */
const TWO_COLUMNS_MIN_WIDTH_PX = 860;

type DisplayedListName = 'conversations' | 'online';

/** The list of the user's conversations, and the colleagues who are online. */
@Component({
  selector: 'page-message',
  imports: [
    ui,
    ConversationRow,
    EmptyCard,
    FooterPodsBar,
    ListStatus,
    PersonRow,
    PostAnnouncer,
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

  protected readonly range = signal<DisplayedListName>('conversations');
  private readonly isPageOpen = signal(false);

  /**
   * Emits when the list was reloaded after a change. The server may have returned stale data, so the list is refreshed
   * again later.
   */
  private readonly conversationListReloaded = new Subject<void>();
  /** The latest messages from the websocket. The server's list may not contain them yet, so they are added to it. */
  private recentPosts: { post: ChatPostTO; staleReadsEnd: number }[] = [];
  protected readonly items = new PagedList<ChatTO>(PAGE_SIZE_FOR_ALL_ROWS, () => this.getChatList(), {
    storageKey: CHAT_LIST_STORAGE_KEY,
  });
  /** The latest message from the websocket, except for messages in the conversation next to the list. */
  protected readonly latestPostInOtherConversation = signal<ChatPostTO | undefined>(undefined);
  /** The texts to display while a member is typing, by the id of the conversation. */
  protected readonly typingTextByChatId = signal<ReadonlyMap<number, string>>(new Map());

  protected readonly online = new PagedList<UserTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.range() === 'online' ? this.api.getList<UserTO>('/chat/getOnlineUsers') : undefined,
  );

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly selectedChatStack = viewChild(TabStack);
  protected readonly hasTwoColumns = toSignal(watchWhetherTwoColumnsFit(this.host), { initialValue: false });
  /** The id of the conversation that is displayed next to the list. */
  protected readonly selectedChatId = signal<number | undefined>(undefined);
  /** The selected id as an array. `@for` then creates a new `TabStack` whenever another conversation is selected. */
  protected readonly selectedChatIdAsArray = computed(() =>
    [this.selectedChatId()].filter((id) => id !== undefined),
  );

  constructor() {
    // Without a websocket, the list is refreshed regularly to find new messages.
    repeatWhilePageIsVisible(() => this.socket.isConnectionOpen() || this.items.refresh());
    this.conversationListReloaded
      .pipe(debounceTime(STALE_DATA_PERIOD_AFTER_CHANGE_MS), takeUntilDestroyed())
      .subscribe(() => this.items.refresh());
    this.subscribeToChatEvents();
    // Keeps the unread counter in the menu equal to the counters in the list.
    effect(() => {
      const unread = countUnreadPosts(this.items.rows());
      if (this.isPageOpen() && this.items.state() === 'loaded')
        untracked(() => this.menu.setUnreadCountOfMenuEntry('message', unread));
    });
    effect(() => {
      const selected = this.selectedChatId();
      if (this.hasTwoColumns() || selected === undefined) return;
      this.selectedChatId.set(undefined);
      void this.navigation.push('MessageDetailPage', { idChat: selected });
    });
    effect(() => {
      this.selectedChatId();
      this.navigation.pagesChanged.next();
    });
  }

  ionViewWillEnter(): void {
    this.range.set('conversations');
  }

  ionViewDidEnter(): void {
    this.isPageOpen.set(true);
  }

  ionViewWillLeave(): void {
    this.isPageOpen.set(false);
  }

  protected showConversationsOrOnlineUsers(range: DisplayedListName): void {
    this.range.set(range);
    if (range === 'conversations') this.items.reload();
  }

  protected doRefresh(refresher?: HTMLIonRefresherElement): void {
    (this.range() === 'online' ? this.online : this.items).reload(refresher);
  }

  protected openConversation(idChat: number): void {
    if (!this.hasTwoColumns()) void this.navigation.push('MessageDetailPage', { idChat });
    else if (this.selectedChatId() === idChat) void this.returnToSelectedConversation();
    else {
      this.selectedChatId.set(idChat);
      // The user may have read conversations on another device.
      this.items.refresh();
    }
  }

  /** Returns to the selected conversation if another page, such as the list of its members, is open on top. */
  private async returnToSelectedConversation(): Promise<void> {
    const stack = this.selectedChatStack()?.getPageStackOfTab();
    if (await stack?.canGoBack()) await stack?.popToRoot();
  }

  protected async createOnlineUserChat(user: UserTO): Promise<void> {
    const chat = await this.conversations.createConversation([user], { isReceiverFirst: true });
    if (chat) this.openConversation(Number(chat.id));
  }

  protected async createConversation(): Promise<void> {
    const chat: ChatTO | undefined = await this.navigation.openModal('MessageForm');
    if (!chat) return;
    this.doRefresh();
    this.openConversation(Number(chat.id));
  }

  /** Deletes the conversation, or leaves the group, if the user confirms this. */
  protected async confirmDelete({ id, status }: ChatTO): Promise<void> {
    if (!(await this.choices.confirmDeletion('Confirmar Exclusão'))) return;
    const failure = status === 'MULTICHANNEL' ? 'Erro ao sair da conversa' : 'Erro ao excluir';
    if (!(await this.busy.run(this.conversations.leaveConversation(id), failure)).ok) return;
    this.items.removeRows((chat) => chat.id === id);
    this.reloadConversationListIfLoading();
    if (this.selectedChatId() === id) this.selectedChatId.set(undefined);
  }

  private subscribeToChatEvents(): void {
    const { events } = this;
    this.socket.messagesMissed.pipe(takeUntilDestroyed()).subscribe(() => this.items.reload());
    events.listenUntilPageIsDestroyed('receivedChatPost', (post) => this.addReceivedPost(post));
    events.listenUntilPageIsDestroyed('conversationRead', (chatId) => {
      this.items.changeRows((chats) => markConversationAsRead(chats, chatId));
      this.reloadConversationListIfLoading();
    });
    // The websocket doesn't report changed names and pictures, so they come from the opened conversation.
    events.listenUntilPageIsDestroyed('loadedChat', (chat) =>
      this.items.changeRows((chats) => updateConversationNameAndPicture(chats, chat)),
    );
    events.listenUntilPageIsDestroyed('isTyping', ({ chatId, typing, label = '' }) =>
      this.setTypingIndicator(chatId, typing ? label : undefined),
    );
    events.listenUntilPageIsDestroyed('onlineUsersChanged', () =>
      this.online.changeRows(() => this.presence.onlineUsers()),
    );
  }

  private addReceivedPost(post: ChatPostTO): void {
    this.recentPosts.push({ post, staleReadsEnd: getEndOfStaleDataPeriod() });
    this.setTypingIndicator(post.chatId, undefined);
    if (post.chatId !== this.selectedChatId()) this.latestPostInOtherConversation.set(post);
    const chat = this.items.rows().find(({ id }) => id === post.chatId);
    const userId = this.account.loggedUser()?.id;
    this.items.changeRows((chats) => addPostToConversationList(chats, post, userId));
    // If the user has replied on another device, earlier messages may have been read there. Only the server knows, so
    // the list reloads.
    if (!chat || (chat.unreadedPosts && isChatPostWrittenBy(post, userId))) this.reloadConversationList();
  }

  /**
   * Loads the list again if it is loading right now, because the server's response may not contain the latest change.
   */
  private reloadConversationListIfLoading(): void {
    if (this.items.state() === 'loading') this.reloadConversationList();
  }

  private reloadConversationList(): void {
    this.items.reload();
    this.conversationListReloaded.next();
  }

  private setTypingIndicator(chatId: number, label: string | undefined): void {
    this.typingTextByChatId.update((typing) => {
      const others = [...typing].filter(([id]) => id !== chatId);
      return new Map(label === undefined ? others : [...others, [chatId, label]]);
    });
  }

  private getChatList(): Observable<ChatTO[]> {
    return defer(() => {
      const now = performance.now();
      this.recentPosts = this.recentPosts.filter(({ staleReadsEnd }) => staleReadsEnd > now);
      return this.conversations.loadConversations();
    }).pipe(
      map((chats) => {
        const userId = this.account.loggedUser()?.id;
        return [
          ...this.recentPosts.reduce(
            (rows, { post }) => addPostToConversationList(rows, post, userId),
            normalizeConversations(chats),
          ),
        ];
      }),
    );
  }
}

const normalizeConversations = (chats: ChatTO[]): readonly ChatTO[] => chats.map(normalizeConversation);

const watchWhetherTwoColumnsFit = (host: HTMLElement): Observable<boolean> =>
  new Observable((widths) => {
    const observer = new ResizeObserver(([{ contentRect }]) => {
      // Ionic hides covered pages, and a hidden element has no width.
      if (contentRect.width) widths.next(contentRect.width >= TWO_COLUMNS_MIN_WIDTH_PX);
    });
    observer.observe(host);
    return () => observer.disconnect();
  });
