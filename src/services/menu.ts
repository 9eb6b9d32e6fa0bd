import { inject, Service } from '@angular/core';
import dayjs from 'dayjs';
import { map, type Observable, tap } from 'rxjs';
import { PLATFORM } from '../platform/platform';
import type { MenuGroupTO, PodTO } from '../records/records';
import { Api } from './api';
import { StoredSignal } from './stored-signal';

/**
 * The side menu and the user's favourite pods, with their unread counters.
 *
 * Both lists are signals with a copy on the device, which the next start displays until the server responds.
 * `getServerLeftMenu` and `getFavoritePods` load them, `getCached…` restores the copy, and `store…` updates the copy.
 *
 * A pod can be in both lists, so a counter always changes in both. These changes are displayed at once, and are
 * replaced by the server's numbers when the lists are loaded again.
 */
@Service()
export class Menu {
  private readonly api = inject(Api);
  private readonly isDesktop = inject(PLATFORM) === 'core';

  private readonly storedMenu = new StoredSignal<readonly MenuGroupTO[]>('menuMobile', []);
  private readonly storedFavorites = new StoredSignal<readonly PodTO[]>('favoritePods', []);
  readonly leftMenu = this.storedMenu.value;
  readonly favoritePods = this.storedFavorites.value;

  getServerLeftMenu(): Observable<MenuGroupTO[]> {
    const date = dayjs().format('DD/MM/YYYY HH:mm:00');
    return this.api.getExisting<MenuGroupTO[]>('/userdata/menuMobile', { date }).pipe(
      map((groups) =>
        groups
          .map((group) => ({ ...group, podTOs: this.removeUnsupportedPods(group.podTOs) }))
          .filter(({ podTOs }) => podTOs.length > 0),
      ),
      tap((menu) => this.leftMenu.set(menu)),
    );
  }

  getFavoritePods(): Observable<PodTO[]> {
    return this.api.getList<PodTO>('/pod/list/favorite').pipe(
      map((pods) => this.removeUnsupportedPods(pods)),
      tap((pods) => this.favoritePods.set(pods)),
    );
  }

  getCachedLeftMenu = () => this.storedMenu.restore();
  getCachedFavoritePods = () => this.storedFavorites.restore();

  storeLeftMenu = (menu: readonly MenuGroupTO[]) => this.storedMenu.set(menu);
  storeFavoritePods = (pods: readonly PodTO[]) => this.storedFavorites.set(pods);

  getPod(pageName: string): PodTO | undefined {
    return this.pods().find(({ podTypeForMobile }) => podTypeForMobile === pageName);
  }

  hasPod(pageName: string): boolean {
    return this.getPod(pageName) !== undefined;
  }

  /** Adds `difference` to the pod's unread counter. A negative difference lowers the counter, but never below 0. */
  addToUnreadCount(podKey: string, difference: number): void {
    this.changeUnreadCount(podKey, (unread) => Math.max(0, unread + difference));
  }

  /** For pods whose page counts the unread items itself. */
  setUnreadCount(podKey: string, unread: number): void {
    this.changeUnreadCount(podKey, () => unread);
  }

  pods(menu = this.leftMenu()): PodTO[] {
    return menu.flatMap(({ podTOs }) => podTOs);
  }

  /** On desktop, leaves out the pods that have no page there. */
  private removeUnsupportedPods(pods: PodTO[] = []): PodTO[] {
    return this.isDesktop ? pods.filter(({ mobileNativeRender }) => mobileNativeRender === true) : pods;
  }

  private changeUnreadCount(podKey: string, change: CountChange): void {
    this.favoritePods.update((pods) => changeCountOfFirstPod(pods, podKey, change));
    this.leftMenu.update((groups) => {
      const changed = groups.findIndex(({ podTOs }) => podTOs.some(({ podType }) => podType === podKey));
      return groups.map((group, i) =>
        i === changed ? { ...group, podTOs: changeCountOfFirstPod(group.podTOs, podKey, change) } : group,
      );
    });
  }
}

type CountChange = (unread: number) => number;

/** Changes the unread counter of the first pod with this key. */
function changeCountOfFirstPod(pods: readonly PodTO[], podKey: string, change: CountChange): PodTO[] {
  const changed = pods.findIndex(({ podType }) => podType === podKey);
  return pods.map((pod, i) => (i === changed ? { ...pod, unread: change(pod.unread ?? 0) } : pod));
}
