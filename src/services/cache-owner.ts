import { inject, Service } from '@angular/core';
import { GeneralStore, NativeStore } from '../platform/store';

const OWNER = 'cacheOwner';
/** In local storage, so that it is written before the new token can be used. */
const DOUBT = 'cacheInDoubt';
/** What belongs to the company or the device, and what waits there for its writer. */
const KEPT = new Set([
  'jwt',
  'configuration',
  'companies',
  'teams',
  'jobTitles',
  'deviceToken',
  'presenceLog',
]);

/** Remembers whose data the stores hold, so that nobody sees what another user of the device left there. */
@Service()
export class CacheOwner {
  private readonly stores = [inject(NativeStore), inject(GeneralStore)] as const;

  /** Somebody has just signed in: the stored data may be another user's. */
  doubt(): void {
    localStorage.setItem(DOUBT, 'true');
  }

  get inDoubt(): boolean {
    return localStorage.getItem(DOUBT) !== null;
  }

  /** Ends the doubt: only the data of this very user stays. Without a user, nothing stays. */
  async settle(userId?: number): Promise<void> {
    const [native] = this.stores;
    const owner = await native.get<number>(OWNER).catch(() => undefined);
    if (userId === undefined || owner !== userId) await this.clear();
    if (userId === undefined) return;
    await native.set(OWNER, userId);
    localStorage.removeItem(DOUBT);
  }

  private async clear(): Promise<void> {
    for (const store of this.stores) {
      const keys = await store.keys().catch(() => []);
      await Promise.all(keys.filter((key) => !KEPT.has(key)).map((key) => store.remove(key)));
    }
  }
}
