import { computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { type FileChoice, FilePicker } from '../../services/file-picker';
import { type Sending, type Upload, Uploader } from '../../services/uploader';
import { FormDialog } from './form-dialog';

interface KeptFile {
  file: File;
  /** It still has to be converted. */
  isRaw: boolean;
}

interface NewRecord {
  id?: number;
}

/**
 * The photo, video or sound that something new is about. The record comes first, then its file: another try goes on with
 * what is missing, also after a reload. Make one where the screen is set up, after `FormDialog.edit`.
 */
export class RecordFile {
  private readonly dialog = inject(FormDialog);
  private readonly edition = this.dialog.edition!;
  private readonly picker = inject(FilePicker);
  private readonly uploader = inject(Uploader);

  private readonly chosen = signal<Upload<unknown> | undefined>(undefined);
  /** A clip that the device can't convert is as good as none. */
  readonly upload = computed(() => (this.chosen()?.stage() === 'unreadable' ? undefined : this.chosen()));
  readonly isChoosing = signal(false);
  readonly isSending = signal(false);
  /** The id of the record that stands already and waits for its file. */
  readonly waitingId = signal<number | undefined>(undefined);

  private readonly isRestored = signal(false);
  private readonly isRaw = computed(() => this.upload()?.stage() === 'converting');

  /** `sending` says where the file of a record goes. */
  constructor(private readonly sending: (id: number) => Sending) {
    inject(DestroyRef).onDestroy(() => this.chosen()?.release());
    effect(() => {
      if (this.edition.isReady()) untracked(() => void this.restore());
    });
    effect(() => {
      const [upload, isRaw] = [this.upload(), this.isRaw()];
      if (this.isRestored()) untracked(() => this.edition.keepFile(upload && { file: upload.file, isRaw }));
    });
  }

  async choose(choice: FileChoice): Promise<void> {
    this.isChoosing.set(true);
    const chosen = await this.picker.choose<unknown>({ ...choice, asker: this.edition.place });
    this.isChoosing.set(false);
    if (chosen) this.chosen.set(chosen);
  }

  clear(): void {
    this.chosen()?.cancel();
    this.chosen.set(undefined);
  }

  /** Sends the record, if it does not stand yet, and then its file. Answers whether both have arrived. */
  async send(): Promise<boolean> {
    const upload = this.upload();
    const saved = await this.dialog.saveOnly<NewRecord>();
    const id = saved?.answer?.id;
    if (!upload || !id) return false;
    this.waitingId.set(id);
    this.isSending.set(true);
    const { ok } = await this.dialog.waitFor(upload.send({ ...this.sending(id), isPart: true }));
    this.isSending.set(false);
    if (ok) this.waitingId.set(undefined);
    return ok;
  }

  private async restore(): Promise<void> {
    const kept = await this.edition.readFile<KeptFile>();
    if (kept && !this.chosen()) {
      const upload = this.uploader.prepare<unknown>(kept.file);
      if (kept.isRaw) void upload.convert();
      this.chosen.set(upload);
      this.waitingId.set((this.edition.answer as NewRecord | undefined)?.id);
    }
    this.isRestored.set(true);
    const picture = await this.picker.recover<unknown>({ asker: this.edition.place });
    if (picture) this.chosen.set(picture);
  }
}
