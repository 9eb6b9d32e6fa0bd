import { inject, Service } from '@angular/core';
import { ToastController } from '@ionic/angular/toast-controller';
import { concatMap, merge, partition, skip, throttle, timer } from 'rxjs';
import { Navigation } from '../navigation/navigation';
import { TargetRouter } from '../navigation/target-router';
import { Lifecycle } from '../platform/lifecycle';
import { Network } from '../platform/network';
import { readChatPost, readTyping } from '../records/chat-records';
import type { ChatPostTO, LoggedUserMobileTO, TypingTO, UserTO } from '../records/records';
import { AppEvents } from '../services/app-events';
import { AuthService } from '../services/auth';
import { Menu } from '../services/menu';
import { headerOnShow, Messages } from '../services/messages';
import { Presence } from '../services/presence';
import { SocketService } from '../services/socket';
import { Tenant } from '../services/tenant';
import { forgetNulls } from '../services/without-nulls';
import { settings } from '../settings/settings';
import { PersonNamePipe } from '../shared/people/name-pipes';
import { striptags } from '../shared/text/safe-html';

/** Each letter brings a new signal. */
const TYPING_LASTS = 10_000;
/** Ten thousand people online make three million letters, which come anew whenever one of them comes or goes. */
const LETTERS_PER_MS = 500;

const isOfPresence = (text: string) => /"type"\s*:\s*"ONLINE_USERS"/.test(text);

/** An incoming websocket text. A typing signal's fields stand beside its type. */
interface SocketMessage {
  type?: string;
  chatPost?: ChatPostTO;
  onlineUsers?: UserTO[];
}

/** Keeps the signed-in user's websocket open while the app is in use, and hands on what it brings. */
@Service()
export class SocketDispatch {
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly messages = inject(Messages);
  private readonly presence = inject(Presence);
  private readonly tenant = inject(Tenant);
  private readonly navigation = inject(Navigation);
  private readonly socket = inject(SocketService);
  private readonly targets = inject(TargetRouter);
  private readonly toasts = inject(ToastController);

  private user?: LoggedUserMobileTO;
  /** Of the newest message. */
  private toast?: HTMLIonToastElement;
  /** By conversation, what ends its typing signal. */
  private readonly typing = new Map<number, ReturnType<typeof setTimeout>>();

  constructor() {
    const [presence, others] = partition(this.socket.messages, isOfPresence);
    // Of long lists that follow each other closely only the newest is read.
    const pause = ({ length }: string) => timer(length / LETTERS_PER_MS);
    merge(others, presence.pipe(throttle(pause, { leading: true, trailing: true })))
      .pipe(concatMap((text) => this.onReceivedSocket(read(text)).catch(console.error)))
      .subscribe();
    // The counters miss what came while there was no connection.
    this.socket.opened.pipe(skip(1)).subscribe(() => this.events.publish('updateNotificationCount'));
    // Its session may have ended, which is found out there.
    this.socket.refused.subscribe(inject(AuthService).refused);
    inject(Lifecycle).changes.subscribe((change) => {
      if (change === 'pause') return this.socket.desconnect();
      if (this.user) this.events.publish('doRefresh');
      this.reconnect();
    });
    inject(Network).moves.subscribe(({ connected }) => {
      if (connected) this.reconnect();
      else this.socket.desconnect();
    });
  }

  watchSocket(user: LoggedUserMobileTO): void {
    this.user = user;
    this.reconnect();
  }

  /** A connection from before a sleep, or over another network, may be dead without knowing it. */
  private reconnect(): void {
    const tenantId = this.tenant.configuration()?.tenantId;
    this.socket.desconnect();
    if (this.user && tenantId !== undefined) this.socket.connect(settings.socketBaseUrl, this.user, tenantId);
  }

  private async onReceivedSocket(message: SocketMessage | undefined): Promise<void> {
    switch (message?.type) {
      case 'NOTIFICATION':
        if (message.chatPost) await this.receiveChatPost(readChatPost(message.chatPost));
        break;
      case 'ONTYPING':
        if (await this.isChatting()) this.receiveTyping(readTyping(message));
        break;
      case 'ONLINE_USERS':
        this.presence.onlineUsers.set(message.onlineUsers ?? []);
        if (await this.isChatting()) this.events.publish('connect_disconnect');
        break;
    }
  }

  private async isChatting(): Promise<boolean> {
    const name = (await this.navigation.active())?.name;
    return name === 'Message' || name === 'MessageDetailPage';
  }

  /** Somebody who closes the app over a half-written text never says that they have stopped. */
  private receiveTyping(signal: TypingTO): void {
    const { chatId, typing } = signal;
    clearTimeout(this.typing.get(chatId));
    this.events.publish('isTyping', signal);
    const stop = () => this.events.publish('isTyping', { ...signal, typing: false });
    if (typing) this.typing.set(chatId, setTimeout(stop, TYPING_LASTS));
  }

  private async receiveChatPost(post: ChatPostTO): Promise<void> {
    this.events.publish('receivedChatPost', post);
    if (!post.chatId || String(post.createdBy.id) === String(this.user?.id)) return;
    const { top } = await this.navigation.address();
    // The list of conversations may stand beside an open one.
    if (!top || top.name === 'Message') return;
    // Under a photo or another dialog, a conversation is still read.
    const screens = [top, await this.navigation.active()];
    const chats = screens.filter((screen) => screen?.name === 'MessageDetailPage');
    if (chats.some((chat) => String(chat?.params.idChat) === String(post.chatId))) return;
    this.menu.addToPodCount('message', 1);
    this.messages.endNews();
    const toast = await this.toasts.create({
      message: summary(post),
      position: 'top',
      positionAnchor: headerOnShow(),
      duration: 3_000,
      cssClass: ['toast-info', 'avatar'],
      buttons: [
        {
          text: this.messages.translate('VER'),
          handler: () => void this.targets.open('chat', post.chatId, { isFromOutside: true }),
        },
      ],
    });
    // Later messages do not wait until this one has slid in, and take its place.
    void toast.present();
    void this.toast?.dismiss();
    this.toast = toast;
  }
}

function read(text: string): SocketMessage | undefined {
  try {
    const message = JSON.parse(text) as SocketMessage | undefined;
    forgetNulls(message);
    return message;
  } catch {
    return undefined;
  }
}

function summary(post: ChatPostTO): string {
  const text = striptags(post.content ?? '');
  if (post.status === 'JOIN_LEAVE') return text;
  // What the system itself writes has no author.
  const { name } = post.createdBy;
  const content = text || (post.attachment?.mimeType ?? '');
  return name ? `${new PersonNamePipe().transform(name)}: ${content}` : content;
}
