import { inject, Service, signal, type WritableSignal } from '@angular/core';
import dayjs from 'dayjs';
import { map, type Observable, tap } from 'rxjs';
import { Api } from './api';
import { PLATFORM } from '../platform/platform';
import { NativeStore } from '../platform/store';
import type { ConfigurationTO, LoggedUserMobileTO, MenuGroupTO, PodTO, UserTO } from '../shared/records';

/** What the signed-in user may see: configuration, user, menu and favourites with their unread counters. */
@Service()
export class MenuServiceProvider {
  private readonly api = inject(Api);
  private readonly store = inject(NativeStore);
  private readonly isDesktop = inject(PLATFORM) === 'core';

  readonly configuration = signal<ConfigurationTO | undefined>(undefined);
  readonly loggedUser = signal<LoggedUserMobileTO | undefined>(undefined);
  readonly leftMenu = signal<readonly MenuGroupTO[]>([]);
  readonly favoritePods = signal<readonly PodTO[]>([]);
  readonly onlineUsers = signal<readonly UserTO[]>([]);
  /** Unread notices: the badge on the bell. */
  readonly notificationsCount = signal(0);

  getServerConfiguration(): Observable<ConfigurationTO> {
    return this.api
      .get<ConfigurationTO>('/system/configuration')
      .pipe(tap((configuration) => this.configuration.set(configuration)));
  }

  getServerLeftMenu(): Observable<MenuGroupTO[]> {
    const date = `${this.getDateString()} ${this.getHourAndMinuteString()}`;
    return this.api.get<MenuGroupTO[]>('/userdata/menuMobile', { date }).pipe(
      map((groups) =>
        groups
          .map((group) => ({ ...group, podTOs: this.shown(group.podTOs) }))
          .filter(({ podTOs }) => podTOs.length > 0),
      ),
      tap((menu) => this.leftMenu.set(menu)),
    );
  }

  getFavoritePods(): Observable<PodTO[]> {
    return this.api.get<PodTO[]>('/pod/list/favorite').pipe(
      map((pods) => this.shown(pods)),
      tap((pods) => this.favoritePods.set(pods)),
    );
  }

  readNotification(entityType: string, resourceId: number): Observable<string> {
    return this.api.send('PUT', '/notification/readNotification', null, { entityType, resourceId });
  }

  readAllNotificationsExceptAbonoRequest(): Observable<string> {
    return this.api.send('PUT', '/notification/readAllExceptAbonoRequest');
  }

  countNotification(): Observable<number> {
    return this.api.getText('/notification/count').pipe(map((text) => Number(text)));
  }

  /** Counts the unread notices again for the bell; a failure leaves its badge as it is. */
  refreshNotificationsCount(): void {
    this.countNotification().subscribe({
      next: (count) => this.notificationsCount.set(count || 0),
      error: console.error,
    });
  }

  getCachedConfiguration = () => this.restore('configuration', this.configuration);
  getCachedLoggedUserMobile = () => this.restore('loggedUserMobile', this.loggedUser);
  getCachedLeftMenu = () => this.restore('menuMobile', this.leftMenu);
  getCachedFavoritePods = () => this.restore('favoritePods', this.favoritePods);
  getOnlineUsers = () => this.restore('onlineUsers', this.onlineUsers);

  storeConfiguration = (configuration: ConfigurationTO) =>
    this.keep('configuration', this.configuration, configuration);
  storeLoggedUserMobile = (user: LoggedUserMobileTO) => this.keep('loggedUserMobile', this.loggedUser, user);
  storeLeftMenu = (menu: readonly MenuGroupTO[]) => this.keep('menuMobile', this.leftMenu, menu);
  storeFavoritePods = (pods: readonly PodTO[]) => this.keep('favoritePods', this.favoritePods, pods);
  storeOnlineUsers = (users: readonly UserTO[]) => this.keep('onlineUsers', this.onlineUsers, users);

  getPod(pageName: string): PodTO | undefined {
    return this.pods().find(({ podTypeForMobile }) => podTypeForMobile === pageName);
  }

  hasPod(pageName: string): boolean {
    return this.getPod(pageName) !== undefined;
  }

  /** The page name of the first pod that is no external link. */
  getFirstPod(menu: readonly MenuGroupTO[]): string | undefined {
    return this.pods(menu).find(({ podTypeForMobile }) => podTypeForMobile !== 'CustomLink')
      ?.podTypeForMobile;
  }

  incrementPodCount(podKey: string): void {
    this.countInMenu(podKey, 1);
  }

  decrementPodCount(podKey: string): void {
    this.countInMenu(podKey, -1);
  }

  incrementFooterPodCount(podKey: string): void {
    this.favoritePods.update((pods) => count(pods, podKey, 1));
  }

  decrementFooterPodCount(podKey: string): void {
    this.favoritePods.update((pods) => count(pods, podKey, -1));
  }

  getDateString(): string {
    return dayjs().format('DD/MM/YYYY');
  }

  getHourAndMinuteString(): string {
    return dayjs().format('HH:mm:00');
  }

  pods(menu = this.leftMenu()): PodTO[] {
    return menu.flatMap(({ podTOs }) => podTOs);
  }

  /** A desktop shows only the pods that have a screen of their own there. */
  private shown(pods: PodTO[]): PodTO[] {
    return this.isDesktop ? pods.filter(({ mobileNativeRender }) => mobileNativeRender === true) : pods;
  }

  private countInMenu(podKey: string, step: number): void {
    this.leftMenu.update((groups) => {
      const changed = groups.findIndex(({ podTOs }) => podTOs.some(({ podType }) => podType === podKey));
      return groups.map((group, i) =>
        i === changed ? { ...group, podTOs: count(group.podTOs, podKey, step) } : group,
      );
    });
  }

  private async restore<Value>(key: string, field: WritableSignal<Value>): Promise<NonNullable<Value>> {
    const value = await this.store.get<NonNullable<Value>>(key);
    field.set(value);
    return value;
  }

  private keep<Value>(key: string, field: WritableSignal<Value>, value: NonNullable<Value>): void {
    field.set(value);
    void this.store.set(key, value).catch(console.error);
  }
}

/** Changes the counter of the first pod with the key; a counter never goes below 0. */
function count(pods: readonly PodTO[], podKey: string, step: number): PodTO[] {
  const changed = pods.findIndex(({ podType }) => podType === podKey);
  return pods.map((pod, i) =>
    i === changed ? { ...pod, unread: Math.max(0, (pod.unread ?? 0) + step) } : pod,
  );
}
