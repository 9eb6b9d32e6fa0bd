import { inject, Service } from '@angular/core';
import { DatabaseStore, PreferencesStore } from '../platform/device-stores';
import { safeLocalStorage } from '../platform/safe-local-storage';

const STORED_DATA_OWNER_KEY = 'cacheOwner';
/** Set when a user signs in, until `setStoredDataOwner` has checked whose data is stored on the device. */
const IS_DATA_OWNER_UNCERTAIN_KEY = 'cacheInDoubt';
/**
 * Data that is kept when another user signs in, because it belongs to the company or the device. The attendance records
 * in `presenceLog` are only sent while their author is signed in.
 */
const STORAGE_KEYS_KEPT_FOR_NEXT_USER = new Set([
  'jwt',
  'configuration',
  'teams',
  'deviceToken',
  'presenceLog',
]);
/** The texts and files that a user has not sent yet. They are kept unless another user signs in. */
const UNSENT_DATA_KEY = /^(draft|file of draft|chatFile|waitingPicture) /;

/**
 * Deletes the data stored on the device when a different user signs in. After a sign-out, `deleteLoadedContent` deletes
 * the lists and conversations, so that the next person at the device can't read them.
 *
 * At each sign-in, `isStoredDataOwnerUncertain` becomes true, because the stored data may belong to somebody else. The
 * app must not read the data in this time. When the server has returned the new user's record, `setStoredDataOwner`
 * compares the user with the stored owner, deletes the data if they differ, and sets `isStoredDataOwnerUncertain` to
 * false.
 */
@Service()
export class CacheOwner {
  private readonly stores = [inject(PreferencesStore), inject(DatabaseStore)] as const;

  /** Called at each sign-in, because the stored data may belong to another user. */
  markStoredDataOwnerAsUncertain(): void {
    safeLocalStorage.set(IS_DATA_OWNER_UNCERTAIN_KEY, 'true');
  }

  get isStoredDataOwnerUncertain(): boolean {
    return safeLocalStorage.get(IS_DATA_OWNER_UNCERTAIN_KEY) !== null;
  }

  /** Deletes the stored data if it belongs to another user, and makes this user its owner. */
  async setStoredDataOwner(userId: number): Promise<void> {
    const [native] = this.stores;
    const owner = await native.get<number>(STORED_DATA_OWNER_KEY).catch(() => undefined);
    if (owner !== userId) await this.deleteStoredUserData();
    // If storing the new owner's id fails, the next sign-in deletes the data.
    await native.set(STORED_DATA_OWNER_KEY, userId).catch(console.error);
    safeLocalStorage.remove(IS_DATA_OWNER_UNCERTAIN_KEY);
  }

  /** Deletes the user's record and the lists and conversations that the user has loaded. */
  async deleteLoadedContent(): Promise<void> {
    const [native, database] = this.stores;
    await native.remove('loggedUserMobile');
    const keys = (await database.keys()).filter(
      (key) => !UNSENT_DATA_KEY.test(key) && !STORAGE_KEYS_KEPT_FOR_NEXT_USER.has(key),
    );
    await Promise.all(keys.map((key) => database.remove(key)));
  }

  private async deleteStoredUserData(): Promise<void> {
    for (const store of this.stores) {
      const keys = await store.keys().catch(() => []);
      await Promise.all(
        keys.filter((key) => !STORAGE_KEYS_KEPT_FOR_NEXT_USER.has(key)).map((key) => store.remove(key)),
      );
    }
  }
}
