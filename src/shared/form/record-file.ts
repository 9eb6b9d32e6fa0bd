import { computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { FilePicker, type FilePickerOptions } from '../../services/file-picker';
import { type Upload, Uploader, type UploadOptions } from '../../services/uploader';
import { FormDialog } from './form-dialog';

interface StoredFile {
  file: File;
  /** True if the file must still be converted before the upload. */
  isRaw: boolean;
}

interface NewRecord {
  id?: number;
}

/**
 * The photo, video or audio file of a new record. The record must be saved first, because the upload needs its id.
 *
 * 1. The user chooses a file. The file is stored with the draft and restored after a reload.
 * 2. `sendRecordAndFile` saves the record and keeps its id in `savedRecordId`.
 * 3. `sendRecordAndFile` uploads the file and clears `savedRecordId`.
 *
 * If a step fails, the next call of `sendRecordAndFile` continues with that step. Create a `RecordFile` in a field
 * initialiser of the page, after `FormDialog.createForm`.
 */
export class RecordFile {
  private readonly dialog = inject(FormDialog);
  private readonly edition = this.dialog.draft!;
  private readonly picker = inject(FilePicker);
  private readonly uploader = inject(Uploader);

  private readonly chosenUpload = signal<Upload<unknown> | undefined>(undefined);
  /** Undefined without a file, or if the device can't convert the chosen video. */
  readonly upload = computed(() =>
    this.chosenUpload()?.stage() === 'unreadable' ? undefined : this.chosenUpload(),
  );
  readonly isChoosingFile = signal(false);
  readonly isSendingFile = signal(false);
  /** The id of the saved record while its file has not been uploaded yet. */
  readonly savedRecordId = signal<number | undefined>(undefined);

  private readonly isFileRestored = signal(false);
  private readonly needsConversion = computed(() => this.upload()?.stage() === 'converting');

  /** `sending` returns the upload options for the record with this id. */
  constructor(private readonly sending: (id: number) => UploadOptions) {
    inject(DestroyRef).onDestroy(() => this.chosenUpload()?.cancelUnlessSending());
    effect(() => {
      if (this.edition.isReady()) untracked(() => void this.restoreFile());
    });
    effect(() => {
      const [upload, isRaw] = [this.upload(), this.needsConversion()];
      if (this.isFileRestored())
        untracked(() => this.edition.storeFile(upload && { file: upload.file, isRaw }));
    });
  }

  async chooseFile(pickerOptions: FilePickerOptions): Promise<void> {
    this.isChoosingFile.set(true);
    const chosen = await this.picker.chooseFile<unknown>({
      ...pickerOptions,
      recoveryKey: this.edition.draftKey,
    });
    this.isChoosingFile.set(false);
    if (chosen) this.chosenUpload.set(chosen);
  }

  removeFile(): void {
    this.chosenUpload()?.cancel();
    this.chosenUpload.set(undefined);
  }

  /** Saves the record unless it is saved already, and uploads the file. Returns true if both steps have succeeded. */
  async sendRecordAndFile(): Promise<boolean> {
    const upload = this.upload();
    const saved = await this.dialog.saveWithoutClosing<NewRecord>();
    const id = saved?.answer?.id;
    if (!upload || !id) return false;
    this.savedRecordId.set(id);
    this.isSendingFile.set(true);
    const { ok } = await this.dialog.blockSavingDuring(
      upload.send({ ...this.sending(id), isPartOfRecord: true }),
    );
    this.isSendingFile.set(false);
    if (ok) this.savedRecordId.set(undefined);
    return ok;
  }

  private async restoreFile(): Promise<void> {
    const storedFile = await this.edition.readStoredFile<StoredFile>();
    if (storedFile && !this.chosenUpload()) {
      const upload = this.uploader.createUpload<unknown>(storedFile.file);
      if (storedFile.isRaw) void upload.convert();
      this.chosenUpload.set(upload);
      this.savedRecordId.set((this.edition.response as NewRecord | undefined)?.id);
    }
    this.isFileRestored.set(true);
    const picture = await this.picker.recoverPicture<unknown>({ recoveryKey: this.edition.draftKey });
    if (picture) this.chosenUpload.set(picture);
  }
}
