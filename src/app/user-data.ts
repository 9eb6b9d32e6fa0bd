import { inject, Service } from '@angular/core';
import { catchError, filter, firstValueFrom, Subscription, takeUntil } from 'rxjs';
import type { ConfigurationTO, LoggedUserMobileTO } from '../records/records';
import { Account } from '../services/account';
import { Api } from '../services/api';
import { AuthService } from '../services/auth';
import { CacheOwner } from '../services/cache-owner';
import { LanguageService } from '../services/language';
import { Menu } from '../services/menu';
import { Tenant } from '../services/tenant';
import { retryUntilAnswered } from '../services/until-reached';

/** What every start loads for its user; what the server does not give comes from the device. */
@Service()
export class UserData {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly cacheOwner = inject(CacheOwner);
  private readonly language = inject(LanguageService);
  private readonly menu = inject(Menu);
  private readonly tenant = inject(Tenant);

  /** Asked for ahead, for the first try to start. */
  private configuration?: Promise<ConfigurationTO>;
  private pods = Subscription.EMPTY;
  private favorites = Subscription.EMPTY;

  /** Goes out beside the check of the session, and ends with it if that fails. */
  askForConfiguration(): void {
    const failed = this.auth.authUser.pipe(filter(({ value }) => value === undefined));
    this.configuration = firstValueFrom(this.tenant.getServerConfiguration().pipe(takeUntil(failed)));
    this.configuration.catch(() => (this.configuration = undefined));
  }

  /** Answers whether there is one. */
  async loadConfiguration(): Promise<boolean> {
    try {
      const asked = this.configuration ?? firstValueFrom(this.tenant.getServerConfiguration());
      this.configuration = undefined;
      this.tenant.storeConfiguration(await asked);
      return true;
    } catch {
      return this.tenant.getCachedConfiguration().then(
        () => true,
        () => false,
      );
    }
  }

  async loadUser(): Promise<LoggedUserMobileTO> {
    const user = await firstValueFrom(
      this.api.getExisting<LoggedUserMobileTO>('/userdata/loggedUserMobile').pipe(
        catchError((error: unknown) => this.storedUser().catch(() => Promise.reject(error as Error))),
        retryUntilAnswered(),
      ),
    );
    if (user.preferredLocale) this.language.setPreferredLocale(user.preferredLocale);
    else void this.language.getDeviceLocale(user.id);
    this.account.storeLoggedUserMobile(user);
    return user;
  }

  private async storedUser(): Promise<LoggedUserMobileTO> {
    if (this.cacheOwner.inDoubt) throw new Error('The stored user may be another');
    return this.account.getCachedLoggedUserMobile();
  }

  /** Where the stores may be another's, nothing in them counts until the user is known. */
  async settleStores(): Promise<LoggedUserMobileTO | undefined> {
    if (!this.cacheOwner.inDoubt) return undefined;
    const user = await this.loadUser();
    await this.cacheOwner.settle(user.id);
    // What the stores held of another user is gone now, and this record with it.
    this.account.storeLoggedUserMobile(user);
    return user;
  }

  /** Without them the first screen's footer would change its height. */
  async restoreFavoritePods(): Promise<void> {
    await this.menu.getCachedFavoritePods().catch(() => undefined);
  }

  /** The pods again, with what has become unread since. */
  renewPods(): void {
    this.pods.unsubscribe();
    this.pods = this.menu
      .getServerLeftMenu()
      .subscribe({ next: (menu) => this.menu.storeLeftMenu(menu), error: console.error });
    this.loadFavoritePods();
  }

  loadFavoritePods(): void {
    this.favorites.unsubscribe();
    this.favorites = this.menu
      .getFavoritePods()
      .pipe(retryUntilAnswered())
      .subscribe({ next: (pods) => this.menu.storeFavoritePods(pods), error: console.error });
  }
}
