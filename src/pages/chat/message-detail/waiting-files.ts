import { inject, Service } from '@angular/core';
import type { FileTO } from '../../../records/records';
import { PendingUploads } from '../../../services/files/pending-uploads';
import { type Upload, Uploader } from '../../../services/files/uploader';

const WAITING_FILE_KEY_PREFIX = 'chatFile';

interface WaitingFile {
  chatId: number;
  file: File;
  /** True if the file must be converted before the upload. */
  isRaw: boolean;
  /** The server's record of the uploaded file. Undefined until the file has been uploaded. */
  stored?: FileTO;
}

/** Stores files on the device until they are sent. Otherwise a voice recording would be lost if the app is closed. */
@Service()
export class WaitingFiles {
  private readonly pendingUploads = inject(PendingUploads);
  private readonly uploader = inject(Uploader);
  private readonly storageKeys = new WeakMap<Upload, string>();

  /** Stores the file until it has been sent or the user cancels it. */
  async storeFileUntilSent(chatId: number, upload: Upload): Promise<void> {
    const storageKey =
      this.storageKeys.get(upload) ??
      this.deleteStoredFileWhenSent(upload, this.pendingUploads.createUploadKey(WAITING_FILE_KEY_PREFIX));
    const { file, storedFile: stored } = upload;
    const isRaw = upload.stage() === 'converting';
    await this.pendingUploads.storePendingUpload(storageKey, { chatId, file, isRaw, stored });
  }

  /** Returns the files that had not been sent when the app was closed. */
  async restoreUnsentFiles(): Promise<{ chatId: number; upload: Upload }[]> {
    const interrupted =
      await this.pendingUploads.takeOverInterruptedUploads<WaitingFile>(WAITING_FILE_KEY_PREFIX);
    return interrupted.map(([storageKey, { chatId, file, isRaw, stored }]) => {
      const upload = this.uploader.createUpload(file, stored);
      if (isRaw) void upload.convertToPlayableFormat();
      this.deleteStoredFileWhenSent(upload, storageKey);
      return { chatId, upload };
    });
  }

  private deleteStoredFileWhenSent(upload: Upload, storageKey: string): string {
    this.storageKeys.set(upload, storageKey);
    upload.cancelled.subscribe(() => void this.pendingUploads.deletePendingUpload(storageKey));
    return storageKey;
  }
}
