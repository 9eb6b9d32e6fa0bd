import { Service } from '@angular/core';
import { EMPTY, Observable, repeat, Subject, Subscription, switchMap, take, timeout, timer } from 'rxjs';
import type { ConfigurationTO, LoggedUserMobileTO } from '../../records/records';
import { STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../app-events';

/** The pause before the first attempt to reconnect. It doubles after each failed attempt, up to the maximum below. */
const FIRST_RECONNECT_PAUSE_MS = 1_000;
const MAX_RECONNECT_PAUSE_MS = 30_000;
/** A connection that lasts this long has been accepted. If the user has no access, the server closes it earlier. */
const ASSUME_CONNECTION_ACCEPTED_AFTER_MS = 5_000;
/** A connection without any message for this long may be dead, and is replaced. */
const RECONNECT_AFTER_TIME_WITHOUT_MESSAGE_MS = 5 * 60_000;

/**
 * The app's only websocket. After a lost connection, it reconnects by itself. Unsent texts wait for the new connection,
 * and `messages` continues to emit.
 */
@Service()
export class SocketService {
  private readonly receivedMessages = new Subject<string>();
  readonly messages = this.receivedMessages.asObservable();
  /** Emits each time the websocket has connected. */
  readonly connectionOpened = new Subject<void>();
  /**
   * Emits when the data has to be loaded again, because messages that the server sent without a connection are lost.
   * Emits again some seconds later, because the server may first return stale data without these messages.
   */
  readonly messagesMissed = this.connectionOpened.pipe(
    switchMap(() => timer(0, STALE_DATA_PERIOD_AFTER_CHANGE_MS).pipe(take(2))),
  );

  /** Emits when several attempts to connect have failed in a row. The user may have lost access. */
  readonly connectionRefused = new Subject<void>();
  /** The number of failed attempts in a row. A connection that the server closes at once counts as failed. */
  private failedConnectionAttemptCount = 0;

  /** The texts that wait to be sent. */
  private readonly inputStream: string[] = [];
  private subscription?: Subscription;
  private socket?: WebSocket;

  /** Does nothing if the websocket is already open or reconnecting. */
  connect(baseUrl: string, user: LoggedUserMobileTO, tenantId: ConfigurationTO['tenantId']): void {
    if (this.subscription) return;
    this.subscription = this.connectAndReceiveMessages(
      baseUrl + encodeUserIdentity(user, tenantId),
    ).subscribe((text) => this.receivedMessages.next(text));
  }

  isConnectionOpen(): boolean {
    return this.socket?.readyState === WebSocket.OPEN;
  }

  /** Sends the text as soon as the connection is open. Texts are sent in the order of the calls. */
  send(text: string): void {
    this.inputStream.push(text);
    this.sendWaitingMessages();
  }

  desconnect(): void {
    // Discards unsent texts. A message such as "Ana is typing" would be out of date when the websocket connects again.
    this.inputStream.length = 0;
    this.subscription?.unsubscribe();
    this.subscription = undefined;
  }

  private connectAndReceiveMessages(websocketAddress: string): Observable<string> {
    return new Observable<string>((messages) => {
      const socket = new WebSocket(websocketAddress);
      this.socket = socket;
      let acceptedTimer: ReturnType<typeof setTimeout>;
      socket.onopen = () => {
        acceptedTimer = setTimeout(
          () => (this.failedConnectionAttemptCount = 0),
          ASSUME_CONNECTION_ACCEPTED_AFTER_MS,
        );
        this.sendWaitingMessages();
        this.connectionOpened.next();
      };
      socket.onmessage = ({ data }: MessageEvent<string>) => {
        this.failedConnectionAttemptCount = 0;
        messages.next(data);
      };
      socket.onclose = () => messages.complete();
      return () => {
        clearTimeout(acceptedTimer);
        this.socket = undefined;
        socket.close();
      };
    }).pipe(
      timeout({ each: RECONNECT_AFTER_TIME_WITHOUT_MESSAGE_MS, with: () => EMPTY }),
      repeat({ delay: () => this.waitBeforeReconnecting() }),
    );
  }

  private waitBeforeReconnecting(): Observable<unknown> {
    const pause = FIRST_RECONNECT_PAUSE_MS * 2 ** this.failedConnectionAttemptCount;
    if (this.failedConnectionAttemptCount++) this.connectionRefused.next();
    return timer(Math.min(pause, MAX_RECONNECT_PAUSE_MS));
  }

  private sendWaitingMessages(): void {
    while (this.socket?.readyState === WebSocket.OPEN) {
      const text = this.inputStream.shift();
      if (text === undefined) return;
      this.socket.send(text);
    }
  }
}

/** The server identifies the user by this text at the end of the websocket's address. */
export function encodeUserIdentity(
  { id, name, email, externalCode, cpf, photoS3 }: LoggedUserMobileTO,
  tenantId: ConfigurationTO['tenantId'],
): string {
  const record = JSON.stringify({
    id,
    name,
    email: email || externalCode || cpf,
    photoS3,
    tenantId,
    client: 'mobile',
  });
  // `btoa` only accepts characters up to 0xff, so all other characters are written as JSON escapes.
  return btoa(
    record.replace(/[^\0-\xff]/g, (char) => `\\u${char.charCodeAt(0).toString(16).padStart(4, '0')}`),
  );
}
