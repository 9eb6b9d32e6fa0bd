import { DestroyRef, inject } from '@angular/core';
import type { FileTO } from '../../records/records';
import { createFileChooser } from '../../services/files/file-picker';
import { type Upload, UploadList } from '../../services/files/uploader';
import { Messages } from '../../services/overlays/messages';
import { FormDialog } from '../../shared/form/form-dialog';
import type { NewTicketFile, ServiceDeskId } from './records';
import { ServiceDeskGateway } from './service-desk-gateway';

export const ATTACH_FILE_FAILED_TEXT = 'Erro ao inserir Anexos. Favor tentar novamente.';

interface TicketFileUploadsOptions {
  /** Undefined for a new ticket. */
  ticketId?: () => ServiceDeskId;
  galleryText: string;
  /** The error message if the user enters no description for the file. */
  missingDescriptionError: string;
  /**
   * Called when a file is uploaded and the user has described it. Returns false on failure, so that the user can try
   * again.
   */
  addDescribedFile: (file: NewTicketFile, isRetry: boolean) => boolean | Promise<boolean>;
}

/**
 * Adds files to a ticket. The app uploads each file and asks the user for a description. Meanwhile, the form can't be
 * saved.
 */
export class TicketFileUploads {
  private readonly dialog = inject(FormDialog);
  private readonly destroyRef = inject(DestroyRef);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  /** The files that the user has already described. On a retry, the app doesn't ask for the description again. */
  private readonly describedFiles = new WeakMap<Upload, NewTicketFile>();

  readonly uploads = new UploadList((upload) =>
    this.dialog.blockSavingDuring(this.uploadFileAndAskForDescription(upload)),
  );

  constructor(private readonly options: TicketFileUploadsOptions) {
    this.dialog.requireCompletedUploads(this.uploads);
    this.destroyRef.onDestroy(() => this.uploads.cancelUploadsUnlessSending());
  }

  readonly chooseFileToAttach = createFileChooser(
    () =>
      this.dialog.isFormLoaded()
        ? {
            galleryText: this.options.galleryText,
            videos: 'as they are',
            quality: 70,
            maxFiles: 1,
            recoveryKey: `ticket ${this.options.ticketId?.()}`,
          }
        : undefined,
    async ([file]) => this.uploads.addAndStartUpload(await file.createUpload()),
  );

  private async uploadFileAndAskForDescription(upload: Upload): Promise<boolean> {
    const stored = await upload.send({
      path: '/storage/upload/serviceDesk/',
      name: upload.kind === 'image' ? 'serviceDesk_image.jpg' : undefined,
      failure: ATTACH_FILE_FAILED_TEXT,
    });
    if (!stored.ok || this.destroyRef.destroyed) return stored.ok;
    const described = this.describedFiles.get(upload);
    const file = described ?? (await this.askForFileDescription(stored.value));
    // If the user has cancelled the description, the file is not added to the ticket.
    if (!file) return true;
    this.describedFiles.set(upload, file);
    return this.options.addDescribedFile(file, !!described);
  }

  private async askForFileDescription({ name = '' }: FileTO): Promise<NewTicketFile | undefined> {
    const description = await this.messages.presentPrompt({
      header: 'Descrição do Anexo',
      placeholder: 'Digite a descrição',
      confirmText: 'Enviar',
      requiredError: this.options.missingDescriptionError,
    });
    return description ? { name, address: this.gateway.getPublicFileAddress(name), description } : undefined;
  }
}
