import { inject, Service } from '@angular/core';
import { ToastController } from '@ionic/angular/toast-controller';
import { concatMap, merge, partition, skip, throttle, timer } from 'rxjs';
import { Navigation } from '../navigation/navigation';
import { TargetRouter } from '../navigation/target-router';
import { Lifecycle } from '../platform/lifecycle';
import { Network } from '../platform/network';
import { normalizeChatPost, normalizeOnlineUsers, normalizeTypingStatus } from '../records/chat-records';
import type { ChatPostTO, LoggedUserMobileTO, TypingTO, UserTO } from '../records/records';
import { AppEvents } from '../services/app-events';
import { Menu } from '../services/menu';
import { findTopmostVisiblePageHeader, Messages } from '../services/overlays/messages';
import { Presence } from '../services/presence';
import { AuthService } from '../services/server/auth';
import { SocketService } from '../services/server/socket';
import { removeNullsFromRecord } from '../services/server/without-nulls';
import { Tenant } from '../services/tenant';
import { settings } from '../settings/settings';
import { PersonNamePipe } from '../shared/people/name-pipes';
import { striptags } from '../shared/text/safe-html';

/** A typing indicator disappears after this time, unless another keystroke renews it. */
const TYPING_INDICATOR_DURATION_MS = 10_000;
/**
 * The server sends a list of all online users whenever a user comes or goes. The list can have millions of characters.
 * The longer a list was, the longer the app waits before it reads the next one.
 */
const ONLINE_LIST_CHARACTERS_PER_MS_OF_PAUSE = 500;

const isOnlineUsersMessage = (text: string) => /"type"\s*:\s*"ONLINE_USERS"/.test(text);

/** A message from the websocket. Messages about typing have further fields. */
interface SocketMessage {
  type?: string;
  chatPost?: ChatPostTO;
  onlineUsers?: UserTO[];
}

/** Keeps the user's websocket open while the app is in use, and passes its messages on to the pages and counters. */
@Service()
export class SocketDispatch {
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly messages = inject(Messages);
  private readonly presence = inject(Presence);
  private readonly tenant = inject(Tenant);
  private readonly navigation = inject(Navigation);
  private readonly socket = inject(SocketService);
  private readonly targetRouter = inject(TargetRouter);
  private readonly toasts = inject(ToastController);

  private signedInUser?: LoggedUserMobileTO;
  private newestMessageToast?: HTMLIonToastElement;
  /** For each conversation id, the timer that hides the typing indicator. */
  private readonly typingTimers = new Map<number, ReturnType<typeof setTimeout>>();

  constructor() {
    const [presence, otherMessages] = partition(this.socket.messages, isOnlineUsersMessage);
    // If several long lists of online users arrive in quick succession, only the newest is read.
    const getPause = ({ length }: string) => timer(length / ONLINE_LIST_CHARACTERS_PER_MS_OF_PAUSE);
    merge(otherMessages, presence.pipe(throttle(getPause, { leading: true, trailing: true })))
      .pipe(concatMap((text) => this.onReceivedSocket(parseSocketMessage(text)).catch(console.error)))
      .subscribe();
    // The app may have missed messages while the connection was lost, so the unread counters are refreshed.
    this.socket.connectionOpened
      .pipe(skip(1))
      .subscribe(() => this.events.publish('updateNotificationCount'));
    // The server may refuse the websocket because the session has ended. `sessionTokenRejected` lets the app
    // check this, and sign the user out if necessary.
    this.socket.connectionRefused.subscribe(inject(AuthService).sessionTokenRejected);
    inject(Lifecycle).pausedOrResumed.subscribe((change) => {
      if (change === 'pause') return this.socket.desconnect();
      if (this.signedInUser) this.events.publish('doRefresh');
      this.reconnectSocket();
    });
    inject(Network).connectionChanged.subscribe(({ connected }) => {
      if (connected) this.reconnectSocket();
      else this.socket.desconnect();
    });
  }

  watchSocket(user: LoggedUserMobileTO): void {
    this.signedInUser = user;
    this.reconnectSocket();
  }

  /** Opens a new connection. After standby or a change of the network, the old connection may have stopped working. */
  private reconnectSocket(): void {
    const tenantId = this.tenant.configuration()?.tenantId;
    this.socket.desconnect();
    if (this.signedInUser && tenantId !== undefined)
      this.socket.connect(settings.socketBaseUrl, this.signedInUser, tenantId);
  }

  private async onReceivedSocket(message: SocketMessage | undefined): Promise<void> {
    switch (message?.type) {
      case 'NOTIFICATION':
        if (message.chatPost) await this.countAndAnnounceChatMessage(normalizeChatPost(message.chatPost));
        break;
      case 'ONTYPING':
        if (await this.isChatPageOpen()) this.publishTypingStatus(normalizeTypingStatus(message));
        break;
      case 'ONLINE_USERS':
        this.presence.onlineUsers.set(normalizeOnlineUsers(message.onlineUsers ?? []));
        if (await this.isChatPageOpen()) this.events.publish('onlineUsersChanged');
        break;
    }
  }

  private async isChatPageOpen(): Promise<boolean> {
    const name = (await this.navigation.getVisiblePage())?.name;
    return name === 'Message' || name === 'MessageDetailPage';
  }

  /**
   * If a user closes the app while typing, the server never reports the end of typing. So a timer hides the indicator.
   */
  private publishTypingStatus(typingStatus: TypingTO): void {
    const { chatId, typing } = typingStatus;
    clearTimeout(this.typingTimers.get(chatId));
    this.events.publish('isTyping', typingStatus);
    const endTyping = () => this.events.publish('isTyping', { ...typingStatus, typing: false });
    if (typing) this.typingTimers.set(chatId, setTimeout(endTyping, TYPING_INDICATOR_DURATION_MS));
  }

  private async countAndAnnounceChatMessage(post: ChatPostTO): Promise<void> {
    this.events.publish('receivedChatPost', post);
    if (!post.chatId || String(post.createdBy.id) === String(this.signedInUser?.id)) return;
    const { top } = await this.navigation.getOpenPages();
    // The list of conversations shows new messages itself, so it needs no toast.
    if (!top || top.name === 'Message') return;
    // A conversation counts as open even if a photo or another dialog covers it.
    const openPages = [top, await this.navigation.getVisiblePage()];
    const openChats = openPages.filter((page) => page?.name === 'MessageDetailPage');
    if (openChats.some((chat) => String(chat?.params.idChat) === String(post.chatId))) return;
    this.menu.addToUnreadCountOfMenuEntry('message', 1);
    this.messages.closeSuccessToasts();
    const toast = await this.toasts.create({
      message: toNewMessageToastText(post),
      position: 'top',
      positionAnchor: findTopmostVisiblePageHeader(),
      duration: 3_000,
      cssClass: ['toast-info', 'avatar'],
      buttons: [
        {
          text: this.messages.translate('VER'),
          handler: () =>
            void this.targetRouter.openContent('chat', post.chatId, { isFromNotification: true }),
        },
      ],
    });
    // Not awaited: the next message must replace this toast even during its animation.
    void toast.present();
    void this.newestMessageToast?.dismiss();
    this.newestMessageToast = toast;
  }
}

function parseSocketMessage(text: string): SocketMessage | undefined {
  try {
    const message = JSON.parse(text) as SocketMessage | undefined;
    removeNullsFromRecord(message);
    return message;
  } catch {
    return undefined;
  }
}

function toNewMessageToastText(post: ChatPostTO): string {
  const text = striptags(post.content ?? '');
  if (post.status === 'JOIN_LEAVE') return text;
  // Messages that the system has written have no author.
  const { name } = post.createdBy;
  const content = text || (post.attachment?.mimeType ?? '');
  return name ? `${new PersonNamePipe().transform(name)}: ${content}` : content;
}
