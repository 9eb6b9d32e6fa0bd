import { DestroyRef, inject } from '@angular/core';
import type { FileTO } from '../../records/records';
import { FilePicker } from '../../services/file-picker';
import { Messages } from '../../services/messages';
import { type Upload, UploadList } from '../../services/uploader';
import { FormDialog } from '../../shared/form/form-dialog';
import { ServiceDeskGateway } from './gateway';
import type { NewTicketFile } from './records';

export const FILES_FAILED = 'Erro ao inserir Anexos. Favor tentar novamente.';

interface Options {
  galleryText: string;
  /** The error if the user enters no description. */
  missing: string;
  /**
   * Receives each file after the upload, with its description. Returns false if this fails: the user can then retry the
   * file.
   */
  take: (file: NewTicketFile, isRetry: boolean) => boolean | Promise<boolean>;
}

/**
 * Adds files to a ticket: the user chooses them, the app uploads them, and the user describes each one. The form can't
 * be saved until all are done.
 */
export class NewFiles {
  private readonly dialog = inject(FormDialog);
  private readonly destroyRef = inject(DestroyRef);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  private readonly picker = inject(FilePicker);
  /** The files that already have a description. At a retry, the user is not asked for it again. */
  private readonly described = new WeakMap<Upload, NewTicketFile>();

  readonly uploads = new UploadList((upload) => this.dialog.waitFor(this.store(upload)));

  constructor(private readonly options: Options) {
    this.dialog.guard(this.uploads);
    this.destroyRef.onDestroy(() => this.uploads.release());
  }

  async add(): Promise<void> {
    const { galleryText } = this.options;
    await this.uploads.add(await this.picker.choose({ galleryText, videos: 'as they are', quality: 70 }));
  }

  private async store(upload: Upload): Promise<boolean> {
    const stored = await upload.send({
      path: '/storage/upload/serviceDesk/',
      name: upload.kind === 'image' ? 'serviceDesk_image.jpg' : undefined,
      failure: FILES_FAILED,
    });
    if (!stored.ok || this.destroyRef.destroyed) return stored.ok;
    const described = this.described.get(upload);
    const file = described ?? (await this.describe(stored.value));
    // The user has cancelled the description. The file is then not added to the ticket.
    if (!file) return true;
    this.described.set(upload, file);
    return this.options.take(file, !!described);
  }

  private async describe({ name = '' }: FileTO): Promise<NewTicketFile | undefined> {
    const description = await this.messages.presentPrompt({
      header: 'Descrição do Anexo',
      placeholder: 'Digite a descrição',
      yes: 'Enviar',
      missing: this.options.missing,
    });
    return description ? { name, address: this.gateway.publicAddress(name), description } : undefined;
  }
}
