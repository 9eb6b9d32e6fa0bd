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
  private readonly unfinished = inject(PendingUploads);
  private readonly uploader = inject(Uploader);
  private readonly places = new WeakMap<Upload, string>();

  /** Stores the file until its message has been sent or the user cancels it. */
  async store(chatId: number, upload: Upload): Promise<void> {
    const place =
      this.places.get(upload) ?? this.forgetWhenDone(upload, this.unfinished.place(STORAGE_PREFIX));
    const { file, answer: stored } = upload;
    const isRaw = upload.stage() === 'converting';
    await this.unfinished.keep(place, { chatId, file, isRaw, stored });
  }

  /** Returns the files that were unsent when the app was closed, ready to be sent. */
  async restoreUnsent(): Promise<{ chatId: number; upload: Upload }[]> {
    const interrupted = await this.unfinished.inherit<WaitingFile>(STORAGE_PREFIX);
    return interrupted.map(([place, { chatId, file, isRaw, stored }]) => {
      const upload = this.uploader.prepare(file, stored);
      if (isRaw) void upload.convert();
      this.forgetWhenDone(upload, place);
      return { chatId, upload };
    });
  }

  private forgetWhenDone(upload: Upload, place: string): string {
    this.places.set(upload, place);
    upload.cancelled.subscribe(() => void this.unfinished.forget(place));
    return place;
  }
}
