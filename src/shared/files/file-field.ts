import {
  booleanAttribute,
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  model,
  signal,
} from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { star, starOutline } from 'ionicons/icons';
import { FileOpener, findPictureAddress } from '../../navigation/file-opener';
import type { FileTO } from '../../records/records';
import { type ChosenFile, createFileChooser, type FilePickerOptions } from '../../services/files/file-picker';
import { UploadList } from '../../services/files/uploader';
import { FormFieldControl } from '../form/field-control';
import { FormDialog } from '../form/form-dialog';
import { RemoveButton } from '../remove-button';
import { ui } from '../ui';
import { FileNamePipe } from './file-name';
import { FileThumbnail } from './file-thumbnail';
import { UploadRows } from './upload-rows';

addIcons({ star, starOutline });

/**
 * A form field for files. Each file is uploaded as soon as the user has chosen it. The form can't be saved until all
 * files are uploaded.
 */
@Component({
  selector: 'app-file-field',
  imports: [ui, FileNamePipe, FileThumbnail, RemoveButton, TranslatePipe, UploadRows],
  templateUrl: './file-field.html',
  styleUrl: './file-field.scss',
})
export class FileField extends FormFieldControl implements FormValueControl<readonly FileTO[]> {
  readonly value = model<readonly FileTO[]>([]);
  readonly heading = input.required<string>();
  /** Displayed while there are no files. */
  readonly emptyText = input('');
  readonly pickerOptions = input<FilePickerOptions>({});
  readonly maxFiles = input(Infinity);
  /** The user can choose one picture as the main picture of the article. */
  readonly hasMainPicture = input(false, { transform: booleanAttribute });
  /** If false, the first picture automatically becomes the main picture. */
  readonly isMainPictureOptional = input(false, { transform: booleanAttribute });
  /** The path that files are uploaded to. */
  readonly uploadPath = input('/storage/uploadFile');
  readonly uploadErrorText = input('Erro ao salvar');

  protected readonly fileOpener = inject(FileOpener);
  private readonly dialog = inject(FormDialog, { optional: true });

  /**
   * Resolves when the previous file has been added. Each file waits for the previous one, to keep the order in which
   * the user chose the files.
   */
  private earlierFilesAdded: Promise<unknown> = Promise.resolve();
  protected readonly uploads = new UploadList((upload) => {
    const uploading = upload.send({ path: this.uploadPath(), failure: this.uploadErrorText() });
    const adding = this.earlierFilesAdded.then(async () => {
      const stored = await uploading;
      if (stored.ok)
        this.value.update((files) => [...files, this.markAsMainPictureIfFirst(stored.value, !files.length)]);
      return stored.ok;
    });
    this.earlierFilesAdded = adding;
    return this.blockFormSavingDuring(adding);
  });

  /** Files that are still being read are not in `uploads` yet, but count towards `maxFiles`. */
  private readonly countOfFilesBeingRead = signal(0);
  protected readonly addableFileCount = computed(
    () => this.maxFiles() - this.value().length - this.uploads.all().length - this.countOfFilesBeingRead(),
  );

  constructor() {
    super();
    this.dialog?.requireCompletedUploads(this.uploads);
    inject(DestroyRef).onDestroy(() => this.uploads.cancelUploadsUnlessSending());
  }

  protected readonly chooseFiles = createFileChooser(
    () =>
      this.dialog?.isFormLoaded() === false
        ? undefined
        : {
            ...this.pickerOptions(),
            maxFiles: this.addableFileCount(),
            recoveryKey: `${this.dialog?.draft?.draftKey} ${this.heading()}`,
          },
    (files) => this.addFiles(files),
  );

  private async addFiles(chosenFiles: readonly ChosenFile[]): Promise<void> {
    // Other files may have been added while the user was choosing.
    const files = chosenFiles.slice(0, Math.max(0, this.addableFileCount()));
    this.countOfFilesBeingRead.update((count) => count + files.length);
    for (const file of files) {
      const upload = await this.blockFormSavingDuring(file.createUpload());
      this.countOfFilesBeingRead.update((count) => count - 1);
      void this.uploads.addAndStartUpload(upload);
    }
  }

  /** Prevents the form from being saved until the promise settles. */
  private blockFormSavingDuring<Value>(fileUpload: Promise<Value>): Promise<Value> {
    return this.dialog?.blockSavingDuring(fileUpload) ?? fileUpload;
  }

  protected removeFile(removed: FileTO): void {
    this.value.update((files) => files.filter((file) => file !== removed));
  }

  /** Makes a picture the main picture. If it already is the main picture, there is no main picture afterwards. */
  protected toggleMainPicture(picture: FileTO): void {
    this.value.update((files) =>
      files.map((file) => {
        const pictureHeadline = file === picture && !file.pictureHeadline;
        return !!file.pictureHeadline === pictureHeadline ? file : { ...file, pictureHeadline };
      }),
    );
  }

  private markAsMainPictureIfFirst(file: FileTO, isFirst: boolean): FileTO {
    return this.hasMainPicture() && !this.isMainPictureOptional() && isFirst
      ? { ...file, pictureHeadline: true }
      : file;
  }
}

/** Returns the pictures with the main picture first. The server returns the main picture separately. */
export function putMainPictureFirst(
  pictures: readonly FileTO[] = [],
  headline?: FileTO | null,
): readonly FileTO[] {
  if (!headline) return pictures;
  // Many pictures have the same name, so only ids and addresses can identify them.
  const address = findPictureAddress(headline);
  const isHeadline = (file: FileTO) =>
    headline.id && file.id ? file.id === headline.id : !!address && findPictureAddress(file) === address;
  const others = pictures.filter((file) => !isHeadline(file));
  return [
    { ...headline, pictureHeadline: true },
    ...others.map((file) => (file.pictureHeadline ? { ...file, pictureHeadline: false } : file)),
  ];
}
