import { inject, Service } from '@angular/core';
import { DatabaseStore, PreferencesStore } from '../platform/device-stores';
import { safeLocalStorage } from '../platform/safe-local-storage';

const OWNER_KEY = 'cacheOwner';
/** Set when a user signs in, until `setOwner` has checked whose data is stored on the device. */
const OWNER_UNCERTAIN_KEY = 'cacheInDoubt';
/**
 * Data that is kept when another user signs in, because it belongs to the company or the device. The attendance records
 * in `presenceLog` are only sent while their author is signed in.
 */
const STORAGE_KEYS_TO_KEEP = new Set(['jwt', 'configuration', 'teams', 'deviceToken', 'presenceLog']);

/**
 * Deletes the data stored on the device when a different user signs in.
 *
 * At each sign-in, `isOwnerUncertain` becomes true, because the stored data may belong to somebody else. The app must
 * not read the data in this time. When the server has returned the new user's record, `setOwner` compares the user with
 * the stored owner, deletes the data if they differ, and sets `isOwnerUncertain` to false.
 */
@Service()
export class CacheOwner {
  private readonly stores = [inject(PreferencesStore), inject(DatabaseStore)] as const;

  /** Called at each sign-in, because the stored data may belong to another user. */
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
    // If storing the new owner's id fails, the next sign-in deletes the data.
    await native.set(OWNER_KEY, userId).catch(console.error);
    safeLocalStorage.remove(OWNER_UNCERTAIN_KEY);
  }

  private async deleteUserData(): Promise<void> {
    for (const store of this.stores) {
      const keys = await store.keys().catch(() => []);
      await Promise.all(keys.filter((key) => !STORAGE_KEYS_TO_KEEP.has(key)).map((key) => store.remove(key)));
    }
  }
}
