import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  type OnInit,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ViewDidEnter, ViewWillLeave } from '@ionic/angular/common';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { attach, chatbubbleOutline, chevronDown, exitOutline, people } from 'ionicons/icons';
import { catchError, filter, fromEvent, map, merge, of, startWith, switchMap, take } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import type { ChatPostTO, TypingTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { ActiveWork } from '../../../services/active-work';
import { AppEvents } from '../../../services/app-events';
import { createFileChooser } from '../../../services/files/file-picker';
import { Api, path } from '../../../services/server/api';
import { SocketService } from '../../../services/server/socket';
import { UploadRows } from '../../../shared/files/upload-rows';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { RetryNote } from '../../../shared/lists/retry-note';
import { Row } from '../../../shared/lists/virtual-rows';
import { MessageBar } from '../../../shared/message-bar/message-bar';
import { Avatar } from '../../../shared/people/avatar';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { DayHeadingPipe } from '../day-heading';
import { PostAnnouncer } from '../post-announcer';
import { PostBubble } from './post-bubble';
import { createPostRows } from './post-rows';
import type { Thread } from './thread';
import { Threads } from './threads';

addIcons({ attach, chatbubbleOutline, chevronDown, exitOutline, people });

/** A conversation with its messages and the message bar. */
@Component({
  selector: 'page-message-detail',
  imports: [
    ui,
    Avatar,
    DayHeadingPipe,
    EmptyCard,
    LoadFailed,
    LoadingSpinner,
    MessageBar,
    PersonNamePipe,
    PostAnnouncer,
    PostBubble,
    RetryNote,
    SpanHtml,
    TranslatePipe,
    UploadRows,
  ],
  templateUrl: './message-detail.html',
  styleUrl: './message-detail.scss',
})
export class MessageDetailPage implements OnInit, ViewDidEnter, ViewWillLeave {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly events = inject(AppEvents);
  private readonly navigation = inject(Navigation);
  private readonly socket = inject(SocketService);
  private readonly threads = inject(Threads);
  private readonly work = inject(ActiveWork);
  private readonly destroyRef = inject(DestroyRef);

  readonly idChat = input.required<number | string>();

  private readonly chatId = computed(() => parseRecordId(this.idChat()) ?? 0);
  protected thread!: Thread;
  protected readonly chat = computed(() => this.thread.chat());

  private readonly isPageOpen = signal(false);
  private readonly isWindowVisible = toSignal(
    fromEvent(document, 'visibilitychange').pipe(
      startWith(undefined),
      map(() => !document.hidden),
    ),
  );
  private readonly firstUnreadPostId = signal<number | undefined>(undefined);
  protected readonly messageRows = computed(() =>
    createPostRows(this.thread.displayedPosts(), this.firstUnreadPostId()),
  );

  /** The latest typing signal from another member. `typing` is false after the member has stopped typing. */
  protected readonly typingObject = signal<TypingTO | undefined>(undefined);
  /** True if the other person in a one-to-one conversation is online. */
  private readonly isOnline = signal(false);
  protected readonly hasInternetConnection = toSignal(this.events.on('hasInternetConnection'), {
    initialValue: navigator.onLine,
  });
  protected readonly typingOrOnlineText = computed(() => {
    const { typing, label } = this.typingObject() ?? {};
    if (typing) return label;
    return this.chat()?.status === 'ONE_TO_ONE' && this.isOnline() ? 'Online' : '';
  });

  protected readonly virtualRows = viewChild(Row);
  protected readonly loadOlder = () => void this.thread.loadOlderPosts();
  private readonly messageBar = viewChild(MessageBar);
  /** The latest message from the websocket. */
  protected readonly latestReceivedPost = signal<ChatPostTO | undefined>(undefined);
  /** The id of the newest message that the user has seen. Newer messages are counted on the scroll-down button. */
  private readonly lastSeenPostId = signal(0);
  protected readonly unseenMessageCount = computed(
    () => this.thread.posts().filter(({ id, myPost }) => !myPost && id > this.lastSeenPostId()).length,
  );

  constructor() {
    // The websocket may be dead although it seems to be open, for example on a phone that has changed its network.
    repeatWhilePageIsVisible(() => void this.thread.refreshPosts());
    effect(() => {
      const newest = Math.max(
        0,
        ...this.thread
          .posts()
          .slice(-20)
          .map(({ id }) => id),
      );
      if (this.virtualRows()?.isScrolledToEnd() ?? true) this.lastSeenPostId.set(newest);
    });
    effect(() => {
      if (this.thread.conversationState() !== 'loaded' || !this.thread.unreadPosts().length) return;
      if (this.isPageOpen() && this.isWindowVisible() && !this.work.isUserInactive())
        untracked(() => this.thread.markAllPostsAsRead());
    });
  }

  ngOnInit(): void {
    this.thread = this.threads.openThread(this.chatId());
    this.destroyRef.onDestroy(() => {
      this.ionViewWillLeave();
      this.threads.removeThreadIfAllMessagesAreSent(this.chatId(), this.thread);
    });
    this.subscribeToConversationEvents();
    void this.thread.restoreStoredPosts();
  }

  ionViewDidEnter(): void {
    this.isPageOpen.set(true);
    this.threads.openThread(this.chatId(), this.thread);
    this.messageBar()?.focusMessageField();
    this.loadMissedPosts();
  }

  /**
   * Loads the messages that have arrived while the user was away, and marks the first of them. If there are none, the
   * earlier mark is removed, or stays if `isMarkKept` is true.
   */
  private loadMissedPosts(isMarkKept = false): void {
    // The server may still return messages as unread that the user has just read.
    const readPostIds = new Set(this.thread.posts().flatMap(({ id, readed }) => (readed ? [id] : [])));
    this.thread.conversationRefreshed.pipe(take(1)).subscribe(() => {
      const firstMissedPost = this.thread.unreadPosts().find(({ id }) => !readPostIds.has(id));
      // The old mark is removed in the same step. Otherwise, the messages would move down and up again.
      this.firstUnreadPostId.update((id) => firstMissedPost?.id ?? (isMarkKept ? id : undefined));
    });
    void this.thread.refreshPosts();
  }

  ionViewWillLeave(): void {
    if (this.isPageOpen() && this.thread.messageDraft()) this.onTyping('');
    this.isPageOpen.set(false);
  }

  protected writeDraft(text: string): void {
    if (text === this.thread.messageDraft()) return;
    this.thread.writeMessageDraft(text);
    this.onTyping(text);
  }

  protected sendMsg(text: string): void {
    void this.thread.sendText(text);
    this.onTyping('');
  }

  protected readonly attachFile = createFileChooser(
    () => ({
      sources: ['camera', 'gallery', 'sound', 'clip', 'document'],
      videos: 'as they are',
      galleryText: 'Abrir Galeria',
      noVideoError: 'Erro ao gravar o vídeo',
      quality: 70,
      maxFiles: 1,
      recoveryKey: `chat ${this.chatId()}`,
    }),
    async ([file]) => {
      const upload = await file.createUpload();
      // The user can type the next message while the file is being sent.
      if (upload) this.messageBar()?.focusMessageField();
      await this.thread.uploads.addAndStartUpload(upload);
    },
  );

  protected openMemberList(): void {
    const chat = this.chat();
    void this.navigation.push('MessageMemberList', {
      memberList: chat?.participants ?? [],
      chatId: this.chatId(),
      isUsersPostViewers: false,
      chatName: chat?.name,
      chatLogo: chat?.logo,
    });
  }

  protected openPartnerProfile(): void {
    void this.navigation.push('DirectoryDetail', { selectedUser: this.chat()?.createdBy });
  }

  /** Notifies the other members that the user is typing, or has stopped if the text is empty. */
  private onTyping(text: string): void {
    const senderId = this.account.loggedUser()?.id;
    if (senderId === undefined) return;
    this.socket.send(JSON.stringify({ chatId: this.chatId(), senderId, typing: text !== '' }));
  }

  private subscribeToConversationEvents(): void {
    const { destroyRef, events, thread } = this;
    thread.ownMessageAdded
      .pipe(takeUntilDestroyed(destroyRef))
      .subscribe(() => setTimeout(() => this.virtualRows()?.scrollToEnd()));
    const isOfThisChat = <Data extends { chatId: number }>({ chatId }: Data) => chatId === this.chatId();
    events
      .on('receivedChatPost')
      .pipe(filter(isOfThisChat), takeUntilDestroyed(destroyRef))
      .subscribe((post) => {
        this.thread.addReceivedPost(post, this.isPageOpen());
        this.latestReceivedPost.set(post);
      });
    events
      .on('isTyping')
      .pipe(filter(isOfThisChat), takeUntilDestroyed(destroyRef))
      .subscribe((signal) => this.typingObject.set(signal));
    merge(events.on('doRefresh'), this.socket.messagesMissed)
      .pipe(takeUntilDestroyed(destroyRef))
      .subscribe(() => this.loadMissedPosts(true));
    events.staleDataPeriodEnded
      .pipe(takeUntilDestroyed(destroyRef))
      .subscribe(() => void this.thread.refreshPosts());
    merge(events.on('onlineUsersChanged'), this.thread.conversationRefreshed)
      .pipe(
        map(() => this.chat()),
        filter((chat) => chat?.status === 'ONE_TO_ONE' && chat.createdBy !== undefined),
        switchMap((chat) =>
          this.api
            .get<boolean>(path`/chat/${chat?.createdBy?.id ?? 0}/isUserConnected`)
            .pipe(catchError(() => of(false))),
        ),
        takeUntilDestroyed(destroyRef),
      )
      .subscribe((isOnline) => this.isOnline.set(isOnline));
  }
}
