import {
  booleanAttribute,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  model,
  signal,
} from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { documentOutline, star, starOutline, videocam } from 'ionicons/icons';
import { FileOpener, pictureAddress } from '../../navigation/file-opener';
import { fileKind } from '../../records/file-kind';
import type { FileTO } from '../../records/records';
import { type FileChoice, FilePicker } from '../../services/file-picker';
import { UploadList } from '../../services/uploader';
import { FieldControl } from '../form/field-control';
import { FormDialog } from '../form/form-dialog';
import { RemoveButton } from '../remove-button';
import { ui } from '../ui';
import { FileNamePipe } from './file-name';
import { UploadRows } from './upload-rows';

addIcons({ documentOutline, star, starOutline, videocam });

/**
 * A form field for files. Each chosen file is uploaded at once, and then added to the value. The form can't be saved
 * until all uploads have succeeded or the user has removed them.
 */
@Component({
  selector: 'app-file-field',
  imports: [ui, FileNamePipe, RemoveButton, TranslatePipe, UploadRows],
  templateUrl: './file-field.html',
  styleUrl: './file-field.scss',
})
export class FileField extends FieldControl implements FormValueControl<readonly FileTO[]> {
  readonly value = model<readonly FileTO[]>([]);
  readonly heading = input.required<string>();
  /** Displayed while there are no files. */
  readonly hint = input('');
  readonly choice = input<FileChoice>({});
  readonly most = input(Infinity);
  /** The user can mark one picture as the headline picture, which represents the publication. */
  readonly hasHeadline = input(false, { transform: booleanAttribute });
  /**
   * No picture is the headline picture until the user marks one. Otherwise the first picture is marked automatically.
   */
  readonly mayLackHeadline = input(false, { transform: booleanAttribute });
  /** The server call that stores a file. */
  readonly path = input('/storage/uploadFile');
  readonly failure = input('Erro ao salvar');

  protected readonly files = inject(FileOpener);
  private readonly picker = inject(FilePicker);
  private readonly dialog = inject(FormDialog, { optional: true });

  /**
   * Resolves when the files that were chosen earlier have been added. Each new file waits for it, which keeps the order
   * of the files.
   */
  private former: Promise<unknown> = Promise.resolve();
  protected readonly uploads = new UploadList((upload) => {
    const uploading = upload.send({ path: this.path(), failure: this.failure() });
    const adding = this.former.then(async () => {
      const stored = await uploading;
      if (stored.ok) this.value.update((files) => [...files, this.marked(stored.value, !files.length)]);
      return stored.ok;
    });
    this.former = adding;
    return this.wait(adding);
  });

  /** The number of chosen files that are still being read. */
  private readonly preparing = signal(0);
  /** The number of files that the user can still add. */
  protected readonly free = computed(
    () => this.most() - this.value().length - this.uploads.all().length - this.preparing(),
  );

  constructor() {
    super();
    this.dialog?.guard(this.uploads);
    inject(DestroyRef).onDestroy(() => this.uploads.release());
    const recovery = effect(() => {
      if (!this.dialog?.isReady()) return;
      recovery.destroy();
      void this.picker.recover(this.asking()).then((picture) => {
        if (this.free() > 0) void this.uploads.add(picture);
      });
    });
  }

  private asking() {
    return { ...this.choice(), asker: `${this.dialog?.edition?.place} ${this.heading()}` };
  }

  protected async add(): Promise<void> {
    const chosenFiles = await this.picker.chooseSeveral({ ...this.asking(), most: this.free() });
    // While this choice was open, files from another one may have been added.
    const files = chosenFiles.slice(0, Math.max(0, this.free()));
    this.preparing.update((count) => count + files.length);
    for (const file of files) {
      const upload = await this.wait(file.prepare());
      this.preparing.update((count) => count - 1);
      void this.uploads.add(upload);
    }
  }

  /** Prevents the form from being saved until the promise settles. */
  private wait<Value>(work: Promise<Value>): Promise<Value> {
    return this.dialog?.waitFor(work) ?? work;
  }

  protected remove(removed: FileTO): void {
    this.value.update((files) => files.filter((file) => file !== removed));
  }

  /** Makes a file the headline picture, or removes its mark if it is marked already. */
  protected mark(marked: FileTO): void {
    this.value.update((files) =>
      files.map((file) => {
        const pictureHeadline = file === marked && !file.pictureHeadline;
        return !!file.pictureHeadline === pictureHeadline ? file : { ...file, pictureHeadline };
      }),
    );
  }

  /** Marks the first file as the headline picture, unless the field works without one. */
  private marked(file: FileTO, isFirst: boolean): FileTO {
    return this.hasHeadline() && !this.mayLackHeadline() && isFirst
      ? { ...file, pictureHeadline: true }
      : file;
  }

  protected picture(file: FileTO): string | undefined {
    return this.kind(file) === 'image' ? pictureAddress(file) : undefined;
  }

  protected kind({ mimeType, name }: FileTO) {
    return fileKind({ type: mimeType, name });
  }
}

/** Puts the headline picture first and marks it. The server returns it separately from the other pictures. */
export function withHeadline(pictures: readonly FileTO[] = [], headline?: FileTO | null): readonly FileTO[] {
  if (!headline) return pictures;
  // Many pictures have the same name, so only ids and addresses can identify them.
  const address = pictureAddress(headline);
  const isHeadline = (file: FileTO) =>
    headline.id && file.id ? file.id === headline.id : !!address && pictureAddress(file) === address;
  const others = pictures.filter((file) => !isHeadline(file));
  return [
    { ...headline, pictureHeadline: true },
    ...others.map((file) => (file.pictureHeadline ? { ...file, pictureHeadline: false } : file)),
  ];
}
