import { computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { FilePicker, type FilePickerOptions } from '../../../services/files/file-picker';
import { type Upload, Uploader, type UploadOptions } from '../../../services/files/uploader';
import { FormDialog } from '../form-dialog';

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
 * 2. `sendRecordAndFile` saves the record and keeps its id in `idOfRecordAwaitingFile`.
 * 3. `sendRecordAndFile` uploads the file and clears `idOfRecordAwaitingFile`.
 *
 * If a step fails, the next call of `sendRecordAndFile` continues with that step. Create a `RecordFile` in a field
 * initialiser of the page, after `FormDialog.createForm`.
 */
export class RecordFile {
  private readonly dialog = inject(FormDialog);
  private readonly edition = this.dialog.draft!;
  private readonly picker = inject(FilePicker);
  private readonly uploader = inject(Uploader);

  private readonly chosenFileUpload = signal<Upload<unknown> | undefined>(undefined);
  /** Undefined without a file, or if the device can't convert the chosen video. */
  readonly upload = computed(() =>
    this.chosenFileUpload()?.stage() === 'unreadable' ? undefined : this.chosenFileUpload(),
  );
  readonly isChoosingFile = signal(false);
  readonly isSendingFile = signal(false);
  /** The id of the saved record while its file has not been uploaded yet. */
  readonly idOfRecordAwaitingFile = signal<number | undefined>(undefined);

  private readonly isFileRestoredFromDraft = signal(false);
  private readonly isFileBeingConverted = computed(() => this.upload()?.stage() === 'converting');

  /** `sending` gets the id of the saved record, and returns the options for uploading the record's file. */
  constructor(private readonly sending: (id: number) => UploadOptions) {
    inject(DestroyRef).onDestroy(() => this.chosenFileUpload()?.cancelUploadUnlessSending());
    effect(() => {
      if (this.edition.isDraftLoaded()) untracked(() => void this.restoreFileFromDraft());
    });
    effect(() => {
      const [upload, isRaw] = [this.upload(), this.isFileBeingConverted()];
      if (this.isFileRestoredFromDraft())
        untracked(() => this.edition.storeFileWithDraft(upload && { file: upload.file, isRaw }));
    });
  }

  async chooseFile(pickerOptions: FilePickerOptions): Promise<void> {
    this.isChoosingFile.set(true);
    const chosen = await this.picker.chooseFileToUpload<unknown>({
      ...pickerOptions,
      recoveryKey: this.edition.draftKey,
    });
    this.isChoosingFile.set(false);
    if (chosen) this.chosenFileUpload.set(chosen);
  }

  removeFile(): void {
    this.chosenFileUpload()?.cancel();
    this.chosenFileUpload.set(undefined);
  }

  /** Saves the record unless it is saved already, and uploads the file. Returns true if both steps have succeeded. */
  async sendRecordAndFile(): Promise<boolean> {
    const upload = this.upload();
    const saved = await this.dialog.saveWithoutClosing<NewRecord>();
    const id = saved?.answer?.id;
    if (!upload || !id) return false;
    this.idOfRecordAwaitingFile.set(id);
    this.isSendingFile.set(true);
    const { ok } = await this.dialog.blockSavingDuring(
      upload.send({ ...this.sending(id), isPartOfRecord: true }),
    );
    this.isSendingFile.set(false);
    if (ok) this.idOfRecordAwaitingFile.set(undefined);
    return ok;
  }

  private async restoreFileFromDraft(): Promise<void> {
    const storedFile = await this.edition.readStoredFile<StoredFile>();
    if (storedFile && !this.chosenFileUpload()) {
      const upload = this.uploader.createUpload<unknown>(storedFile.file);
      if (storedFile.isRaw) void upload.convertToPlayableFormat();
      this.chosenFileUpload.set(upload);
      this.idOfRecordAwaitingFile.set((this.edition.response as NewRecord | undefined)?.id);
    }
    this.isFileRestoredFromDraft.set(true);
    const [picture] = await this.picker.recoverPictureAfterRestart<unknown>({
      recoveryKey: this.edition.draftKey,
    });
    const recovered = await picture?.createUpload();
    if (recovered) this.chosenFileUpload.set(recovered);
  }
}
