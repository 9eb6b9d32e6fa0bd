import { inject, Service } from '@angular/core';
import { DatabaseStore } from '../../platform/device-stores';
import { locks } from '../../platform/locks';

type StoredUpload<Item> = Item & { window: string };

/**
 * Stores uploads on the device until the server has accepted them. If the app is closed during an upload, the upload
 * continues after the next start.
 *
 * Each stored upload names the window that sends it. Each window holds a lock with its own name until it is closed. If
 * this lock is gone, the upload has been interrupted, and another window can take it over with
 * `takeOverInterruptedUploads`. So two windows never send the same file.
 */
@Service()
export class PendingUploads {
  private readonly store = inject(DatabaseStore);
  /** The name of this window, and of the lock that it holds while it is open. */
  private readonly windowName = `window ${Date.now()} ${Math.random()}`;
  private nextUploadNumber = 0;

  constructor() {
    void locks.request(this.windowName, () => new Promise(() => undefined)).catch(console.error);
  }

  /** Creates the storage key for a new upload. In alphabetical order, the oldest upload comes first. */
  createUploadKey(uploadKind: string): string {
    return `${uploadKind} ${Date.now()} ${String(this.nextUploadNumber++).padStart(5, '0')}`;
  }

  async storePendingUpload(uploadKey: string, upload: object): Promise<void> {
    await this.store.set(uploadKey, { ...upload, window: this.windowName }).catch(console.error);
  }

  async deletePendingUpload(uploadKey: string): Promise<void> {
    await this.store.remove(uploadKey).catch(console.error);
  }

  /** Takes over the uploads of closed windows. Returns them with their storage keys, oldest first. */
  async takeOverInterruptedUploads<Item extends object>(
    uploadKind: string,
  ): Promise<[uploadKey: string, upload: Item][]> {
    return locks.request(uploadKind, async () => {
      const { held = [] } = await locks.query();
      const openWindows = new Set([this.windowName, ...held.map(({ name }) => name)]);
      const interrupted: [string, Item][] = [];
      for (const uploadKey of (await this.store.keys())
        .filter((key) => key.startsWith(`${uploadKind} `))
        .sort()) {
        const upload = await this.store.get<StoredUpload<Item>>(uploadKey).catch(() => undefined);
        if (!upload || openWindows.has(upload.window)) continue;
        await this.storePendingUpload(uploadKey, upload);
        interrupted.push([uploadKey, upload]);
      }
      return interrupted;
    });
  }
}
