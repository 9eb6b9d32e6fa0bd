import { inject, Service } from '@angular/core';
import { catchError, filter, firstValueFrom, type Observable, Subscription, takeUntil } from 'rxjs';
import type { ConfigurationTO, LoggedUserMobileTO } from '../records/records';
import { Account } from '../services/account';
import { CacheOwner } from '../services/cache-owner';
import { LanguageService } from '../services/language';
import { Menu } from '../services/menu';
import { Api } from '../services/server/api';
import { AuthService } from '../services/server/auth';
import { retryUntilAcceptedOrRejected } from '../services/server/request-retries';
import { Tenant } from '../services/tenant';

/**
 * Loads the data that each start of the app needs: the company's configuration, the user's record and the menu. If the
 * server does not respond, the copy on the device is used.
 *
 * After a sign-in, this copy may belong to another user of the device, which `CacheOwner.isStoredDataOwnerUncertain`
 * reports. The app must then not use the copy until `loadUserAndDeleteDataOfOthers` has finished.
 */
@Service()
export class UserData {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly cacheOwner = inject(CacheOwner);
  private readonly language = inject(LanguageService);
  private readonly menu = inject(Menu);
  private readonly tenant = inject(Tenant);

  /** The configuration requested by `preloadCompanyConfiguration`, until `loadCompanyConfiguration` uses it. */
  private requestedConfiguration?: Promise<ConfigurationTO>;
  private podsRequest = Subscription.EMPTY;
  private favoritesRequest = Subscription.EMPTY;

  /**
   * Requests the configuration early, while the session is still being checked. If there is no session, the request is
   * cancelled.
   */
  preloadCompanyConfiguration(): void {
    const sessionMissing = this.auth.authUser.pipe(filter(({ value }) => value === undefined));
    this.requestedConfiguration = firstValueFrom(
      this.tenant.getServerConfiguration().pipe(takeUntil(sessionMissing)),
    );
    this.requestedConfiguration.catch(() => (this.requestedConfiguration = undefined));
  }

  /** Returns false if neither the server nor the device has a configuration. */
  async loadCompanyConfiguration(): Promise<boolean> {
    try {
      const request = this.requestedConfiguration ?? firstValueFrom(this.tenant.getServerConfiguration());
      this.requestedConfiguration = undefined;
      this.tenant.storeConfiguration(await request);
      return true;
    } catch {
      return this.tenant.getCachedConfiguration().then(
        () => true,
        () => false,
      );
    }
  }

  async loadUser(): Promise<LoggedUserMobileTO> {
    const user = this.api
      .getOrFailIfMissing<LoggedUserMobileTO>('/userdata/loggedUserMobile')
      .pipe(
        catchError((error: unknown) =>
          this.getUserStoredOnDevice().catch(() => Promise.reject(error as Error)),
        ),
      );
    return this.applyUser(user);
  }

  /** Loads the user after the profile was changed. The copy on the device is then out of date, so it isn't used. */
  loadChangedUser(): Promise<LoggedUserMobileTO> {
    return this.applyUser(this.api.getOrFailIfMissing<LoggedUserMobileTO>('/userdata/loggedUserMobile'));
  }

  private async applyUser(request: Observable<LoggedUserMobileTO>): Promise<LoggedUserMobileTO> {
    const user = await firstValueFrom(request.pipe(retryUntilAcceptedOrRejected()));
    if (user.preferredLocale) this.language.setPreferredLocale(user.preferredLocale);
    else void this.language.getDeviceLocale(user.id);
    this.account.storeLoggedUserMobile(user);
    return user;
  }

  private async getUserStoredOnDevice(): Promise<LoggedUserMobileTO> {
    if (this.cacheOwner.isStoredDataOwnerUncertain) throw new Error('The stored user may be another');
    return this.account.getCachedLoggedUserMobile();
  }

  /**
   * Deletes the stored data if it belongs to another user. Returns the signed-in user's record, or undefined if no
   * check was necessary.
   */
  async loadUserAndDeleteDataOfOthers(): Promise<LoggedUserMobileTO | undefined> {
    if (!this.cacheOwner.isStoredDataOwnerUncertain) return undefined;
    const user = await this.loadUser();
    await this.cacheOwner.setStoredDataOwner(user.id);
    // `setStoredDataOwner` may have deleted all stored records, including the user's.
    this.account.storeLoggedUserMobile(user);
    return user;
  }

  /** Restores the favourites from the device, because the footer of the first page displays them. */
  async restoreFavoriteMenuEntries(): Promise<void> {
    await this.menu.getCachedFavoritePods().catch(() => undefined);
  }

  /** Refreshes the side menu and the favourites with their unread counters. */
  refreshMenuEntries(): void {
    this.podsRequest.unsubscribe();
    this.podsRequest = this.menu
      .getServerLeftMenu()
      .subscribe({ next: (menu) => this.menu.storeLeftMenu(menu), error: console.error });
    this.loadFavoriteMenuEntries();
  }

  loadFavoriteMenuEntries(): void {
    this.favoritesRequest.unsubscribe();
    this.favoritesRequest = this.menu
      .getFavoritePods()
      .pipe(retryUntilAcceptedOrRejected())
      .subscribe({ next: (pods) => this.menu.storeFavoritePods(pods), error: console.error });
  }
}
