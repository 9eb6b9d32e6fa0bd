import { inject, Service } from '@angular/core';
import dayjs from 'dayjs';
import { map, type Observable, tap } from 'rxjs';
import { PLATFORM } from '../platform/platform';
import type { MenuGroupTO, PodTO } from '../records/records';
import { Api } from './api';
import { StoredSignal } from './stored-signal';

/** The pods that the signed-in user may open, and the favourites among them, with their unread counters. */
@Service()
export class Menu {
  private readonly api = inject(Api);
  private readonly isDesktop = inject(PLATFORM) === 'core';

  private readonly menu = new StoredSignal<readonly MenuGroupTO[]>('menuMobile', []);
  private readonly favorites = new StoredSignal<readonly PodTO[]>('favoritePods', []);
  readonly leftMenu = this.menu.value;
  readonly favoritePods = this.favorites.value;

  getServerLeftMenu(): Observable<MenuGroupTO[]> {
    const date = dayjs().format('DD/MM/YYYY HH:mm:00');
    return this.api.getExisting<MenuGroupTO[]>('/userdata/menuMobile', { date }).pipe(
      map((groups) =>
        groups
          .map((group) => ({ ...group, podTOs: this.shown(group.podTOs) }))
          .filter(({ podTOs }) => podTOs.length > 0),
      ),
      tap((menu) => this.leftMenu.set(menu)),
    );
  }

  getFavoritePods(): Observable<PodTO[]> {
    return this.api.getList<PodTO>('/pod/list/favorite').pipe(
      map((pods) => this.shown(pods)),
      tap((pods) => this.favoritePods.set(pods)),
    );
  }

  getCachedLeftMenu = () => this.menu.restore();
  getCachedFavoritePods = () => this.favorites.restore();

  storeLeftMenu = (menu: readonly MenuGroupTO[]) => this.menu.set(menu);
  storeFavoritePods = (pods: readonly PodTO[]) => this.favorites.set(pods);

  getPod(pageName: string): PodTO | undefined {
    return this.pods().find(({ podTypeForMobile }) => podTypeForMobile === pageName);
  }

  hasPod(pageName: string): boolean {
    return this.getPod(pageName) !== undefined;
  }

  /** So many unread more in the menu and among the favourites, or fewer; there are never less than none. */
  addToPodCount(podKey: string, more: number): void {
    this.changeCount(podKey, (unread) => Math.max(0, unread + more));
  }

  /** For a pod whose screen knows itself how much is unread. */
  setPodCount(podKey: string, unread: number): void {
    this.changeCount(podKey, () => unread);
  }

  pods(menu = this.leftMenu()): PodTO[] {
    return menu.flatMap(({ podTOs }) => podTOs);
  }

  /** A desktop shows only the pods that have a screen of their own there. */
  private shown(pods: PodTO[] = []): PodTO[] {
    return this.isDesktop ? pods.filter(({ mobileNativeRender }) => mobileNativeRender === true) : pods;
  }

  private changeCount(podKey: string, change: Change): void {
    this.favoritePods.update((pods) => count(pods, podKey, change));
    this.leftMenu.update((groups) => {
      const changed = groups.findIndex(({ podTOs }) => podTOs.some(({ podType }) => podType === podKey));
      return groups.map((group, i) =>
        i === changed ? { ...group, podTOs: count(group.podTOs, podKey, change) } : group,
      );
    });
  }
}

type Change = (unread: number) => number;

/** Changes the counter of the first pod with the key. */
function count(pods: readonly PodTO[], podKey: string, change: Change): PodTO[] {
  const changed = pods.findIndex(({ podType }) => podType === podKey);
  return pods.map((pod, i) => (i === changed ? { ...pod, unread: change(pod.unread ?? 0) } : pod));
}
