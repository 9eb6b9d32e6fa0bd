import { inject, Service } from '@angular/core';
import type { FileTO } from '../../../records/records';
import { PendingUploads } from '../../../services/pending-uploads';
import { type Upload, Uploader } from '../../../services/uploader';

const STORAGE_PREFIX = 'chatFile';

interface WaitingFile {
  chatId: number;
  file: File;
  /** The file must be converted before it is uploaded. */
  isRaw: boolean;
  /** The server's record of the file, once it has been uploaded. */
  stored?: FileTO;
}

/** Stores unsent files of conversations on the device, in case the app is closed. A recording exists nowhere else. */
@Service()
export class WaitingFiles {
  private readonly pendingUploads = inject(PendingUploads);
  private readonly uploader = inject(Uploader);
  private readonly storageKeys = new WeakMap<Upload, string>();

  /** Stores the file until its message has been sent or the user cancels it. */
  async storeUntilSent(chatId: number, upload: Upload): Promise<void> {
    const place =
      this.storageKeys.get(upload) ??
      this.deleteWhenSent(upload, this.pendingUploads.createKey(STORAGE_PREFIX));
    const { file, storedFile: stored } = upload;
    const isRaw = upload.stage() === 'converting';
    await this.pendingUploads.storeUpload(place, { chatId, file, isRaw, stored });
  }

  /** Returns the files that were unsent when the app was closed, ready to be sent. */
  async restoreUnsent(): Promise<{ chatId: number; upload: Upload }[]> {
    const interrupted = await this.pendingUploads.takeOverInterrupted<WaitingFile>(STORAGE_PREFIX);
    return interrupted.map(([place, { chatId, file, isRaw, stored }]) => {
      const upload = this.uploader.createUpload(file, stored);
      if (isRaw) void upload.convert();
      this.deleteWhenSent(upload, place);
      return { chatId, upload };
    });
  }

  private deleteWhenSent(upload: Upload, place: string): string {
    this.storageKeys.set(upload, place);
    upload.cancelled.subscribe(() => void this.pendingUploads.deleteUpload(place));
    return place;
  }
}
