import { inject, Service } from '@angular/core';
import { DatabaseStore, PreferencesStore } from '../platform/device-stores';
import { safeLocalStorage } from '../platform/safe-local-storage';

const OWNER_KEY = 'cacheOwner';
/**
 * Set from the sign-in until `settle` has run. Local storage is written at once, so this mark exists before the new
 * token is used.
 */
const OWNER_UNCERTAIN_KEY = 'cacheInDoubt';
/**
 * These keys are not deleted: they belong to the company or the device. The presence log belongs to the user who wrote
 * it, and is only sent for that user.
 */
const KEYS_TO_KEEP = new Set(['jwt', 'configuration', 'teams', 'deviceToken', 'presenceLog']);

/**
 * Deletes the data stored on the device when a different user signs in.
 *
 * Each sign-in calls `markOwnerUncertain`, because the stored data may now belong to somebody else. While `isOwnerUncertain` is true, nothing
 * may be read from the stores. When the server has returned the new user's record, `settle` compares that user with the
 * stored owner, deletes the data if they differ, and sets `isOwnerUncertain` to false.
 */
@Service()
export class CacheOwner {
  private readonly stores = [inject(PreferencesStore), inject(DatabaseStore)] as const;

  /** Marks the stored data as possibly another user's. */
  markOwnerUncertain(): void {
    safeLocalStorage.set(OWNER_UNCERTAIN_KEY, 'true');
  }

  get isOwnerUncertain(): boolean {
    return safeLocalStorage.get(OWNER_UNCERTAIN_KEY) !== null;
  }

  /** Deletes the stored data if it belongs to another user, and makes this user its owner. */
  async setOwner(userId: number): Promise<void> {
    const [native] = this.stores;
    const owner = await native.get<number>(OWNER_KEY).catch(() => undefined);
    if (owner !== userId) await this.deleteUserData();
    // If this fails, there is no owner, and the next sign-in deletes the data.
    await native.set(OWNER_KEY, userId).catch(console.error);
    safeLocalStorage.remove(OWNER_UNCERTAIN_KEY);
  }

  private async deleteUserData(): Promise<void> {
    for (const store of this.stores) {
      const keys = await store.keys().catch(() => []);
      await Promise.all(keys.filter((key) => !KEYS_TO_KEEP.has(key)).map((key) => store.remove(key)));
    }
  }
}
