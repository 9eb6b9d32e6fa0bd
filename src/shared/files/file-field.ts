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

/** Files that belong to a form: each is stored at once, and its record joins the value. The form waits for them. */
@Component({
  selector: 'app-file-field',
  imports: [ui, FileNamePipe, RemoveButton, TranslatePipe, UploadRows],
  templateUrl: './file-field.html',
  styleUrl: './file-field.scss',
})
export class FileField extends FieldControl implements FormValueControl<readonly FileTO[]> {
  readonly value = model<readonly FileTO[]>([]);
  readonly heading = input.required<string>();
  /** Shown while there is no file. */
  readonly hint = input('');
  readonly choice = input<FileChoice>({});
  readonly most = input(Infinity);
  /** One picture can be marked as the one that stands for the publication. */
  readonly hasHeadline = input(false, { transform: booleanAttribute });
  /** None stands for it unless somebody marks it. */
  readonly mayLackHeadline = input(false, { transform: booleanAttribute });
  /** The call that stores a file, and what is said when it fails. */
  readonly path = input('/storage/uploadFile');
  readonly failure = input('Erro ao salvar');

  protected readonly files = inject(FileOpener);
  private readonly picker = inject(FilePicker);
  private readonly dialog = inject(FormDialog, { optional: true });

  /** Files join in the order in which they were chosen. */
  private former: Promise<unknown> = Promise.resolve();
  protected readonly uploads = new UploadList((upload) => {
    const sending = upload.send({ path: this.path(), failure: this.failure() });
    const joining = this.former.then(async () => {
      const stored = await sending;
      if (stored.ok) this.value.update((files) => [...files, this.marked(stored.value, !files.length)]);
      return stored.ok;
    });
    this.former = joining;
    return this.wait(joining);
  });

  /** Chosen, and still being read. */
  private readonly preparing = signal(0);
  /** How many more files can join. */
  protected readonly free = computed(
    () => this.most() - this.value().length - this.uploads.all().length - this.preparing(),
  );

  constructor() {
    super();
    this.dialog?.guard(this.uploads);
    inject(DestroyRef).onDestroy(() => this.uploads.release());
    const beginning = effect(() => {
      if (!this.dialog?.isReady()) return;
      beginning.destroy();
      void this.picker.recover(this.asking()).then((picture) => {
        if (this.free() > 0) void this.uploads.add(picture);
      });
    });
  }

  private asking() {
    return { ...this.choice(), asker: `${this.dialog?.edition?.place} ${this.heading()}` };
  }

  protected async add(): Promise<void> {
    const chosen = await this.picker.chooseSeveral({ ...this.asking(), most: this.free() });
    // A second choice may have been quicker.
    const files = chosen.slice(0, Math.max(0, this.free()));
    this.preparing.update((count) => count + files.length);
    for (const file of files) {
      const upload = await this.wait(file.prepare());
      this.preparing.update((count) => count - 1);
      void this.uploads.add(upload);
    }
  }

  /** Until then the form can't be saved. */
  private wait<Value>(work: Promise<Value>): Promise<Value> {
    return this.dialog?.waitFor(work) ?? work;
  }

  protected remove(removed: FileTO): void {
    this.value.update((files) => files.filter((file) => file !== removed));
  }

  /** Marks the file, or takes its mark away; there is one at most. */
  protected mark(marked: FileTO): void {
    this.value.update((files) =>
      files.map((file) => {
        const pictureHeadline = file === marked && !file.pictureHeadline;
        return !!file.pictureHeadline === pictureHeadline ? file : { ...file, pictureHeadline };
      }),
    );
  }

  /** The first picture stands for the publication until another one is marked. */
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

/** The pictures of a publication with the one that stands for it, which the server hands out apart. */
export function withHeadline(pictures: readonly FileTO[] = [], headline?: FileTO | null): readonly FileTO[] {
  if (!headline) return pictures;
  // Many pictures bear the same name.
  const address = pictureAddress(headline);
  const isHeadline = (file: FileTO) =>
    headline.id && file.id ? file.id === headline.id : !!address && pictureAddress(file) === address;
  const others = pictures.filter((file) => !isHeadline(file));
  return [
    { ...headline, pictureHeadline: true },
    ...others.map((file) => (file.pictureHeadline ? { ...file, pictureHeadline: false } : file)),
  ];
}
