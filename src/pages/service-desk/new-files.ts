import { DestroyRef, inject, signal } from '@angular/core';
import { Busy } from '../../services/busy';
import { FilePicker } from '../../services/file-picker';
import { Messages } from '../../services/messages';
import { type Upload, UploadList } from '../../services/uploader';
import type { FileTO } from '../../shared/records';
import { ServiceDeskGateway } from './gateway';
import type { DeskId, NewTicketFile } from './records';

export const FILES_FAILED = 'Erro ao inserir Anexos. Favor tentar novamente.';

/** Files on their way to a ticket: chosen, stored, described, and then given to the desk. */
export class NewFiles {
  private readonly busy = inject(Busy);
  private readonly destroyRef = inject(DestroyRef);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  private readonly picker = inject(FilePicker);

  readonly uploads = new UploadList<FileTO>((upload) => this.store(upload));
  /** Those that the desk has not got yet. */
  readonly described = signal<readonly NewTicketFile[]>([]);

  constructor(
    private readonly galleryText: string,
    /** Said when the description is empty. */
    private readonly missing: string,
  ) {
    this.destroyRef.onDestroy(() => this.uploads.release());
  }

  async add(): Promise<void> {
    const upload = await this.picker.choose({
      galleryText: this.galleryText,
      videos: 'as they are',
      quality: 70,
    });
    await this.uploads.add(upload);
  }

  remove(removed: NewTicketFile): void {
    this.described.update((files) => files.filter((file) => file !== removed));
  }

  /** Gives the files to the ticket; those that it did not get stay. Answers whether none is left. */
  async attach(id: DeskId): Promise<boolean> {
    for (const file of this.described()) {
      if ((await this.busy.run(this.gateway.attach(id, file))).ok) this.remove(file);
    }
    return !this.described().length;
  }

  private async store(upload: Upload): Promise<boolean> {
    const stored = await upload.send({
      path: '/storage/upload/serviceDesk/',
      name: upload.kind === 'image' ? 'serviceDesk_image.jpg' : undefined,
      failure: FILES_FAILED,
    });
    if (!stored.ok) return false;
    const { name } = stored.value;
    if (!name || this.destroyRef.destroyed) return true;
    const description = await this.messages.presentPrompt({
      header: 'Descrição do Anexo',
      placeholder: 'Digite a descrição',
      yes: 'Enviar',
      missing: this.missing,
    });
    if (description)
      this.described.update((files) => [
        ...files,
        { name, address: this.gateway.publicAddress(name), description },
      ]);
    return true;
  }
}
