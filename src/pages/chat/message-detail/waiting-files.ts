import { inject, Service } from '@angular/core';
import type { FileTO } from '../../../records/records';
import { Unfinished } from '../../../services/unfinished';
import { type Upload, Uploader } from '../../../services/uploader';

const KIND = 'chatFile';

interface WaitingFile {
  chatId: number;
  file: File;
  /** It was still to be converted. */
  isRaw: boolean;
  /** The server's record of the file, once it has it. */
  stored?: FileTO;
}

/** Files on their way into conversations outlive the app: a recording exists nowhere else. */
@Service()
export class WaitingFiles {
  private readonly unfinished = inject(Unfinished);
  private readonly uploader = inject(Uploader);
  private readonly places = new WeakMap<Upload, string>();

  /** Until it has arrived, or is given up. */
  async keep(chatId: number, upload: Upload): Promise<void> {
    const place = this.places.get(upload) ?? this.watch(upload, this.unfinished.place(KIND));
    const { file, answer: stored } = upload;
    const isRaw = upload.stage() === 'converting';
    await this.unfinished.keep(place, { chatId, file, isRaw, stored });
  }

  /** What the end of the app has interrupted. */
  async left(): Promise<{ chatId: number; upload: Upload }[]> {
    const left = await this.unfinished.inherit<WaitingFile>(KIND);
    return left.map(([place, { chatId, file, isRaw, stored }]) => {
      const upload = this.uploader.prepare(file, stored);
      if (isRaw) void upload.convert();
      this.watch(upload, place);
      return { chatId, upload };
    });
  }

  private watch(upload: Upload, place: string): string {
    this.places.set(upload, place);
    upload.cancelled.subscribe(() => void this.unfinished.forget(place));
    return place;
  }
}
