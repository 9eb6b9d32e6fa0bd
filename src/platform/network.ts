import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { distinctUntilChanged, fromEvent, map, merge, Observable } from 'rxjs';

export interface NetworkChange {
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

/** Tells when the device gains or loses its network. */
@Service()
export class Network {
  readonly changes = (Capacitor.isNativePlatform() ? phoneChanges() : browserChanges()).pipe(
    distinctUntilChanged((a, b) => a.connected === b.connected),
  );
}
