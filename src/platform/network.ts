import { Service } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Capacitor } from '@capacitor/core';
import {
  distinctUntilChanged,
  EMPTY,
  fromEvent,
  map,
  merge,
  Observable,
  scan,
  share,
  switchMap,
  take,
  timer,
} from 'rxjs';

interface NetworkChange {
  connected: boolean;
  /** The platform's name for the connection, such as "wifi". */
  type: string;
}

interface BrowserConnection {
  effectiveType?: string;
  type?: string;
}

const browserChanges = (): Observable<NetworkChange> =>
  merge(fromEvent(window, 'online'), fromEvent(window, 'offline')).pipe(
    map(({ type }) => {
      const connection = (navigator as { connection?: BrowserConnection }).connection;
      return {
        connected: type === 'online',
        type: connection?.type ?? connection?.effectiveType ?? 'network',
      };
    }),
  );

const phoneChanges = () =>
  new Observable<NetworkChange>((changes) => {
    const listening = import('@capacitor/network').then(({ Network }) =>
      Network.addListener('networkStatusChange', ({ connected, connectionType }) =>
        changes.next({ connected, type: connectionType }),
      ),
    );
    return () => void listening.then((listener) => listener.remove());
  });

const ANSWER_TIMEOUT = 5_000;

@Service()
export class Network {
  private readonly all = Capacitor.isNativePlatform() ? phoneChanges() : browserChanges();

  /** The device gains or loses its network. */
  readonly changes = this.all.pipe(distinctUntilChanged((a, b) => a.connected === b.connected));
  /** It also moves from one network to another: connections over the former are dead. */
  readonly moves = this.all.pipe(
    distinctUntilChanged((a, b) => a.connected === b.connected && a.type === b.type),
  );

  /** It has come back: what could not be fetched is worth another try, and one more, as it may carry nothing yet. */
  readonly back = this.changes.pipe(
    switchMap(({ connected }) => (connected ? timer(0, 2_000).pipe(take(2)) : EMPTY)),
    share(),
  );
  /** Rises then. */
  readonly returns = toSignal(this.back.pipe(scan((count) => count + 1, 0)), { initialValue: 0 });

  /** Whether the page could be loaded anew. A phone has it on the device. Servers may refuse to be asked like this. */
  async reachesApp(): Promise<boolean> {
    if (Capacitor.isNativePlatform()) return true;
    const signal = AbortSignal.timeout(ANSWER_TIMEOUT);
    return fetch(document.baseURI, { method: 'HEAD', cache: 'no-store', signal }).then(
      ({ status }) => status < 500 && status !== 404,
      () => false,
    );
  }

  /** A newer app has taken the place of the one on this page, which can load nothing more. */
  async hasNewerApp(): Promise<boolean> {
    if (Capacitor.isNativePlatform()) return false;
    const own = document.querySelector('script[type="module"]')?.getAttribute('src');
    const signal = AbortSignal.timeout(ANSWER_TIMEOUT);
    const page = await fetch(document.baseURI, { cache: 'no-store', signal }).then(
      (answer) => (answer.ok ? answer.text() : ''),
      () => '',
    );
    return !!own && page.includes('<script') && !page.includes(own);
  }
}
