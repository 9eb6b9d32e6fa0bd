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
import { pageRestored } from './lifecycle';

interface NetworkChange {
  connected: boolean;
  /** The kind of connection, such as "wifi". */
  type: string;
}

interface BrowserConnection {
  effectiveType?: string;
  type?: string;
}

const watchBrowserNetwork = (): Observable<NetworkChange> =>
  merge(fromEvent(window, 'online'), fromEvent(window, 'offline')).pipe(
    map(({ type }) => {
      const connection = (navigator as { connection?: BrowserConnection }).connection;
      return {
        connected: type === 'online',
        type: connection?.type ?? connection?.effectiveType ?? 'network',
      };
    }),
  );

const watchPhoneNetwork = () =>
  new Observable<NetworkChange>((changes) => {
    const registration = import('@capacitor/network').then(({ Network }) =>
      Network.addListener('networkStatusChange', ({ connected, connectionType }) =>
        changes.next({ connected, type: connectionType }),
      ),
    );
    return () => void registration.then((listener) => listener.remove());
  });

const PAGE_REQUEST_TIMEOUT_MS = 5_000;

@Service()
export class Network {
  private readonly allChanges = Capacitor.isNativePlatform() ? watchPhoneNetwork() : watchBrowserNetwork();

  /** Emits when the device goes online or offline. */
  readonly onlineStatusChanged = this.allChanges.pipe(
    distinctUntilChanged((a, b) => a.connected === b.connected),
  );
  /** Emits when the device goes online or offline, or changes to another network. */
  readonly connectionChanged = this.allChanges.pipe(
    distinctUntilChanged((a, b) => a.connected === b.connected && a.type === b.type),
  );

  /**
   * Emits when failed requests should be repeated: when the device is online again, or when the user returns from
   * another website to the restored page. Emits once more after two seconds, because the network may not work at once.
   */
  readonly reconnected = merge(
    this.onlineStatusChanged.pipe(map(({ connected }) => connected)),
    pageRestored.pipe(map(() => true)),
  ).pipe(
    switchMap((isConnected) => (isConnected ? timer(0, 2_000).pipe(take(2)) : EMPTY)),
    share(),
  );
  /** Grows whenever `reconnected` emits. Resources that read this signal then load again. */
  readonly reconnectionCount = toSignal(this.reconnected.pipe(scan((count) => count + 1, 0)), {
    initialValue: 0,
  });

  /**
   * Returns whether the page's files can be reached, so that reloading the page would work. Errors such as 405 count as
   * reached, because some servers reject HEAD requests.
   */
  async canReloadPage(): Promise<boolean> {
    if (Capacitor.isNativePlatform()) return true;
    const signal = AbortSignal.timeout(PAGE_REQUEST_TIMEOUT_MS);
    return fetch(document.baseURI, { method: 'HEAD', cache: 'no-store', signal }).then(
      ({ status }) => status < 500 && status !== 404,
      () => false,
    );
  }

  /**
   * Returns whether the server has a newer version of the app. The server may then no longer have the files of the
   * version that is running in this window.
   */
  async hasServerNewerAppVersion(): Promise<boolean> {
    if (Capacitor.isNativePlatform()) return false;
    const own = document.querySelector('script[type="module"]')?.getAttribute('src');
    const signal = AbortSignal.timeout(PAGE_REQUEST_TIMEOUT_MS);
    const page = await fetch(document.baseURI, { cache: 'no-store', signal }).then(
      (answer) => (answer.ok ? answer.text() : ''),
      () => '',
    );
    return !!own && page.includes('<script') && !page.includes(own);
  }
}
