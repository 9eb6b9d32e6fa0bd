import { Service } from '@angular/core';
import { EMPTY, Observable, repeat, Subject, Subscription, timeout, timer } from 'rxjs';
import type { ConfigurationTO, LoggedUserMobileTO } from '../records/records';

/** Between the end of a connection and the next try; longer each time that none comes about. */
const RETRY_PAUSE = 1_000;
const LONGEST_PAUSE = 30_000;
/** Whom the server does not let in, it puts out sooner. */
const STEADY = 5_000;
/** A connection that has been still for so long may be dead. */
const SILENCE = 5 * 60_000;

/**
 * The one websocket of the app. A lost connection is opened again, for as long as it takes;
 * what could not go out meanwhile waits, and `messages` carries on over the new connection.
 */
@Service()
export class SocketService {
  private readonly received = new Subject<string>();
  readonly messages = this.received.asObservable();
  /** A connection stands, the first or another one: what came in between is lost. */
  readonly opened = new Subject<void>();

  /** The server does not let the user in, or not any more. */
  readonly refused = new Subject<void>();
  /** Tries in a row that have brought no connection, or one that was ended at once. */
  private vain = 0;

  /** What waits to go out. */
  private readonly inputStream: string[] = [];
  private subscription?: Subscription;
  private socket?: WebSocket;

  /** Does nothing while a connection is set up. */
  connect(baseUrl: string, user: LoggedUserMobileTO, tenantId: ConfigurationTO['tenantId']): void {
    if (this.subscription) return;
    this.subscription = this.open(baseUrl + identity(user, tenantId)).subscribe((text) =>
      this.received.next(text),
    );
  }

  /** While it is not, what is new has to be asked for. */
  isOpen(): boolean {
    return this.socket?.readyState === WebSocket.OPEN;
  }

  /** Texts go out in the order given, as soon as the connection is open. */
  send(text: string): void {
    this.inputStream.push(text);
    this.flush();
  }

  desconnect(): void {
    // Who was typing then may have stopped long ago.
    this.inputStream.length = 0;
    this.subscription?.unsubscribe();
    this.subscription = undefined;
  }

  private open(address: string): Observable<string> {
    return new Observable<string>((messages) => {
      const socket = new WebSocket(address);
      this.socket = socket;
      let lasting: ReturnType<typeof setTimeout>;
      socket.onopen = () => {
        lasting = setTimeout(() => (this.vain = 0), STEADY);
        this.flush();
        this.opened.next();
      };
      socket.onmessage = ({ data }: MessageEvent<string>) => {
        this.vain = 0;
        messages.next(data);
      };
      socket.onclose = () => messages.complete();
      return () => {
        clearTimeout(lasting);
        this.socket = undefined;
        socket.close();
      };
    }).pipe(timeout({ each: SILENCE, with: () => EMPTY }), repeat({ delay: () => this.pause() }));
  }

  private pause(): Observable<unknown> {
    const pause = RETRY_PAUSE * 2 ** this.vain;
    if (this.vain++) this.refused.next();
    return timer(Math.min(pause, LONGEST_PAUSE));
  }

  private flush(): void {
    while (this.socket?.readyState === WebSocket.OPEN) {
      const text = this.inputStream.shift();
      if (text === undefined) return;
      this.socket.send(text);
    }
  }
}

/** The user's identity record, as the server reads it from the connection's address. */
export function identity(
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
  // One byte for each character: those beyond Latin-1 go as escapes, which mean the same in JSON.
  return btoa(
    record.replace(/[^\0-\xff]/g, (char) => `\\u${char.charCodeAt(0).toString(16).padStart(4, '0')}`),
  );
}
