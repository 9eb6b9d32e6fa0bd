import { computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { type FileChoice, FilePicker } from '../../services/file-picker';
import { type Sending, type Upload, Uploader } from '../../services/uploader';
import { FormDialog } from './form-dialog';

interface KeptFile {
  file: File;
  /** True if the file must still be converted before it is uploaded. */
  isRaw: boolean;
}

interface NewRecord {
  id?: number;
}

/**
 * The photo, video or audio file of a new record. The server needs the record first: the upload's address contains its
 * id.
 *
 * 1. The user chooses a file. It is stored with the draft and restored after a reload.
 * 2. `send` saves the record. From then on `waitingId` holds its id.
 * 3. `send` uploads the file and clears `waitingId`.
 *
 * If a step fails, calling `send` again continues with that step, so there is never a second record. Create a
 * `RecordFile` in a field initialiser of the page, after `FormDialog.edit`.
 */
export class RecordFile {
  private readonly dialog = inject(FormDialog);
  private readonly edition = this.dialog.edition!;
  private readonly picker = inject(FilePicker);
  private readonly uploader = inject(Uploader);

  private readonly chosen = signal<Upload<unknown> | undefined>(undefined);
  /** Undefined if the device can't convert the chosen video: the record can't be sent with it. */
  readonly upload = computed(() => (this.chosen()?.stage() === 'unreadable' ? undefined : this.chosen()));
  readonly isChoosing = signal(false);
  readonly isSending = signal(false);
  /** The id of a saved record whose file is still missing. */
  readonly waitingId = signal<number | undefined>(undefined);

  private readonly isRestored = signal(false);
  private readonly needsConversion = computed(() => this.upload()?.stage() === 'converting');

  /** `sending` returns the address and the messages for uploading the file of a record. */
  constructor(private readonly sending: (id: number) => Sending) {
    inject(DestroyRef).onDestroy(() => this.chosen()?.release());
    effect(() => {
      if (this.edition.isReady()) untracked(() => void this.restore());
    });
    effect(() => {
      const [upload, isRaw] = [this.upload(), this.needsConversion()];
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

  /** Saves the record if that has not happened yet, then uploads its file. Returns true if both have succeeded. */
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
    const storedFile = await this.edition.readFile<KeptFile>();
    if (storedFile && !this.chosen()) {
      const upload = this.uploader.prepare<unknown>(storedFile.file);
      if (storedFile.isRaw) void upload.convert();
      this.chosen.set(upload);
      this.waitingId.set((this.edition.answer as NewRecord | undefined)?.id);
    }
    this.isRestored.set(true);
    const picture = await this.picker.recover<unknown>({ asker: this.edition.place });
    if (picture) this.chosen.set(picture);
  }
}
