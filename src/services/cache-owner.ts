import { inject, Service } from '@angular/core';
import { quickStore } from '../platform/quick-store';
import { GeneralStore, NativeStore } from '../platform/store';

const OWNER = 'cacheOwner';
/** In local storage, so that it is written before the new token can be used. */
const DOUBT = 'cacheInDoubt';
/** What belongs to the company or the device, and what waits there for its writer. */
const KEPT = new Set(['jwt', 'configuration', 'teams', 'deviceToken', 'presenceLog']);

/** Remembers whose data the stores hold, so that nobody sees what another user of the device left there. */
@Service()
export class CacheOwner {
  private readonly stores = [inject(NativeStore), inject(GeneralStore)] as const;

  /** Somebody has just signed in: the stored data may be another user's. */
  doubt(): void {
    quickStore.set(DOUBT, 'true');
  }

  get inDoubt(): boolean {
    return quickStore.get(DOUBT) !== null;
  }

  /** Ends the doubt: only the data of this very user stays. */
  async settle(userId: number): Promise<void> {
    const [native] = this.stores;
    const owner = await native.get<number>(OWNER).catch(() => undefined);
    if (owner !== userId) await this.clear();
    // Without an owner the stores count as another's at the next sign-in.
    await native.set(OWNER, userId).catch(console.error);
    quickStore.remove(DOUBT);
  }

  private async clear(): Promise<void> {
    for (const store of this.stores) {
      const keys = await store.keys().catch(() => []);
      await Promise.all(keys.filter((key) => !KEPT.has(key)).map((key) => store.remove(key)));
    }
  }
}
