import { inject, Service } from '@angular/core';
import dayjs from 'dayjs';
import { map, type Observable, tap } from 'rxjs';
import { PLATFORM } from '../platform/platform';
import type { MenuGroupTO, PodTO } from '../records/records';
import { Api } from './server/api';
import { StoredSignal } from './stored-signal';

/**
 * The entries of the side menu and the user's favourite entries, with their unread counters.
 *
 * Both lists are signals. The device keeps a copy of each list, which the next start displays until the server
 * responds. `getServerLeftMenu` and `getFavoritePods` load the lists, `getCached…` restores the copies, and `store…`
 * updates the copies.
 *
 * An entry can be in both lists, so its counter always changes in both. A changed counter is displayed at once, until
 * the server returns the current number.
 */
@Service()
export class Menu {
  private readonly api = inject(Api);
  private readonly isDesktop = inject(PLATFORM) === 'core';

  private readonly storedMenu = new StoredSignal<readonly MenuGroupTO[]>('menuMobile', []);
  private readonly storedFavorites = new StoredSignal<readonly PodTO[]>('favoritePods', []);
  readonly leftMenu = this.storedMenu.value;
  readonly favoritePods = this.storedFavorites.value;

  /** Loads the side menu from the server and updates `leftMenu`. */
  getServerLeftMenu(): Observable<MenuGroupTO[]> {
    const date = dayjs().format('DD/MM/YYYY HH:mm:00');
    return this.api.getOrFailIfMissing<MenuGroupTO[]>('/userdata/menuMobile', { date }).pipe(
      map((groups) =>
        groups
          .map((group) => ({ ...group, podTOs: this.removeUnsupportedMenuEntries(group.podTOs) }))
          .filter(({ podTOs }) => podTOs.length > 0),
      ),
      tap((menu) => this.leftMenu.set(menu)),
    );
  }

  getFavoritePods(): Observable<PodTO[]> {
    return this.api.getList<PodTO>('/pod/list/favorite').pipe(
      map((pods) => this.removeUnsupportedMenuEntries(pods)),
      tap((pods) => this.favoritePods.set(pods)),
    );
  }

  getCachedLeftMenu = () => this.storedMenu.restoreFromDevice();
  getCachedFavoritePods = () => this.storedFavorites.restoreFromDevice();

  storeLeftMenu = (menu: readonly MenuGroupTO[]) => this.storedMenu.setAndStoreOnDevice(menu);
  storeFavoritePods = (pods: readonly PodTO[]) => this.storedFavorites.setAndStoreOnDevice(pods);

  getPod(pageName: string): PodTO | undefined {
    return this.pods().find(({ podTypeForMobile }) => podTypeForMobile === pageName);
  }

  hasPod(pageName: string): boolean {
    return this.getPod(pageName) !== undefined;
  }

  /** Adds `difference` to the unread counter of a menu entry. The counter never falls below 0. */
  addToUnreadCountOfMenuEntry(menuEntryKey: string, difference: number): void {
    this.changeUnreadCountOfMenuEntry(menuEntryKey, (unread) => Math.max(0, unread + difference));
  }

  /** Called by pages that count their unread items themselves. */
  setUnreadCountOfMenuEntry(menuEntryKey: string, unread: number): void {
    this.changeUnreadCountOfMenuEntry(menuEntryKey, () => unread);
  }

  pods(menu = this.leftMenu()): PodTO[] {
    return menu.flatMap(({ podTOs }) => podTOs);
  }

  /** Leaves out the menu entries that the desktop version can't open. */
  private removeUnsupportedMenuEntries(menuEntries: PodTO[] = []): PodTO[] {
    return this.isDesktop
      ? menuEntries.filter(({ mobileNativeRender }) => mobileNativeRender === true)
      : menuEntries;
  }

  private changeUnreadCountOfMenuEntry(menuEntryKey: string, change: CountChange): void {
    this.favoritePods.update((pods) => changeUnreadCountInMenuEntries(pods, menuEntryKey, change));
    this.leftMenu.update((groups) => {
      const changed = groups.findIndex(({ podTOs }) =>
        podTOs.some(({ podType }) => podType === menuEntryKey),
      );
      return groups.map((group, i) =>
        i === changed
          ? { ...group, podTOs: changeUnreadCountInMenuEntries(group.podTOs, menuEntryKey, change) }
          : group,
      );
    });
  }
}

type CountChange = (unread: number) => number;

/** Changes the unread counter of the first menu entry with this key. */
function changeUnreadCountInMenuEntries(
  menuEntries: readonly PodTO[],
  menuEntryKey: string,
  change: CountChange,
): PodTO[] {
  const changed = menuEntries.findIndex(({ podType }) => podType === menuEntryKey);
  return menuEntries.map((pod, i) => (i === changed ? { ...pod, unread: change(pod.unread ?? 0) } : pod));
}
