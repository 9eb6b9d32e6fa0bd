import { inject, Service } from '@angular/core';
import { quickStore } from '../platform/quick-store';
import { GeneralStore, NativeStore } from '../platform/store';

const OWNER = 'cacheOwner';
/**
 * Set from the sign-in until `settle` has run. Local storage is written at once, so this mark exists before the new
 * token is used.
 */
const DOUBT = 'cacheInDoubt';
/**
 * These keys are not deleted: they belong to the company or the device. The presence log belongs to the user who wrote
 * it, and is only sent for that user.
 */
const KEPT = new Set(['jwt', 'configuration', 'teams', 'deviceToken', 'presenceLog']);

/**
 * Deletes the data stored on the device when a different user signs in.
 *
 * Each sign-in calls `doubt`, because the stored data may now belong to somebody else. While `inDoubt` is true, nothing
 * may be read from the stores. When the server has returned the new user's record, `settle` compares that user with the
 * stored owner, deletes the data if they differ, and sets `inDoubt` to false.
 */
@Service()
export class CacheOwner {
  private readonly stores = [inject(NativeStore), inject(GeneralStore)] as const;

  /** Marks the stored data as possibly another user's. */
  doubt(): void {
    quickStore.set(DOUBT, 'true');
  }

  get inDoubt(): boolean {
    return quickStore.get(DOUBT) !== null;
  }

  /** Deletes the stored data if it belongs to another user, and makes this user its owner. */
  async settle(userId: number): Promise<void> {
    const [native] = this.stores;
    const owner = await native.get<number>(OWNER).catch(() => undefined);
    if (owner !== userId) await this.clear();
    // If this fails, there is no owner, and the next sign-in deletes the data.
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
