import { Component, ElementRef, inject, input, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { KeywordTO } from '../../../records/records';
import { retryDeletionIfResponseWasLost } from '../../../services/deletion';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { UploadRow } from '../../../shared/files/upload-row';
import { type Audience, AudienceField, requireAtLeastOneGroup } from '../../../shared/form/audience-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { requireText } from '../../../shared/form/rules/require-text';
import { RecordFile } from '../../../shared/form/saving/record-file';
import { keepHtmlIfTextUnchanged, toPlainText } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import type { VideoTO } from '../records';

/** The form for publishing or editing a video. Returns `true` once the video is saved. */
@Component({
  selector: 'page-video-form',
  imports: [ui, formUi, AudienceField, KeywordField, TranslatePipe, UploadRow],
  providers: [formDialog],
  templateUrl: './video-form.html',
})
export class VideoFormPage {
  /** The id of the video to edit. */
  readonly id = input<number>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);

  protected readonly form = this.dialog.createForm({
    value: {
      preTitle: '',
      title: '',
      description: '',
      sendPush: true,
      audience: null as Audience,
      keywordsTO: [] as readonly KeywordTO[],
    },
    rules: (fields) => {
      requireText(fields.preTitle, { message: 'Preencha o campo do Pre-Título', shortest: 3, longest: 100 });
      requireText(fields.title, { message: 'Preencha o campo do Título', shortest: 3, longest: 500 });
      requireText(fields.description, { message: 'Preencha o campo da Descrição', shortest: 3 });
      requireAtLeastOneGroup(fields.audience);
    },
    record: {
      id: () => this.id(),
      load: (id) => this.api.get<VideoTO>(path`/video/${id}`),
      read: (video) => ({
        preTitle: video.preTitle ?? '',
        title: video.title ?? '',
        description: toPlainText(video.description ?? ''),
        sendPush: video.sendPush ?? false,
        audience: video.publicVideo ? null : (video.wrapperList ?? []),
        keywordsTO: video.keywordsTO ?? [],
      }),
    },
    send: ({ audience, ...video }, stored) => {
      const sponsorsTO = stored?.sponsors ?? [];
      return this.api.post<VideoTO>('/video/', {
        ...video,
        id: stored?.id ?? 0,
        publicVideo: !audience,
        wrapperList: audience ?? [],
        description: keepHtmlIfTextUnchanged(video.description, stored?.description),
        references: stored?.references ?? [],
        sponsors: sponsorsTO.map(({ id }) => id),
        sponsorsTO,
      });
    },
    duplicateCheck: () => this.api.getList('/video/list', { pageNumber: 0, pagesize: 10 }),
    failureMessage: 'Erro ao Salvar',
  });

  protected readonly videoFile = new RecordFile((id) => ({
    path: path`/storage/upload/video/${id}`,
    name: 'video.mp4',
    failure: 'Erro ao enviar arquivo',
    waitsForConnection: true,
  }));
  /** The row with the progress of the upload. */
  private readonly uploadRow = viewChild<unknown, ElementRef<HTMLElement>>(UploadRow, { read: ElementRef });
  private wasFormClosedDuringUpload = false;

  protected readonly save = async (): Promise<void> => {
    if (this.id()) return void (await this.dialog.save());
    if (!this.dialog.validateBeforeSaving()) return;
    const upload = this.videoFile.upload();
    if (!upload) return void this.dialog.showFormMessage('Favor adicionar um arquivo de vídeo.');
    if (this.videoFile.isSendingFile() || upload.isRunning())
      return void this.dialog.showFormMessage('Favor aguardar o upload do vídeo.');
    this.uploadRow()?.nativeElement.scrollIntoView({ block: 'nearest' });
    const isSent = await this.videoFile.sendRecordAndFile();
    // Saves what the user has changed in the form during the upload.
    if (isSent && (this.wasFormClosedDuringUpload || (await this.dialog.saveWithoutClosing())))
      await this.closeFormWithSuccessMessage();
    // The upload has failed, and the user can't try again because the form is closed. So the video's record is deleted.
    else if (this.wasFormClosedDuringUpload) this.deleteIncompleteVideo().subscribe({ error: console.error });
  };

  /**
   * Closes the form. A running upload continues in the background. If the upload has failed, the video's record is
   * deleted.
   */
  protected readonly cancel = async (): Promise<void> => {
    this.wasFormClosedDuringUpload = this.videoFile.isSendingFile();
    if (this.videoFile.idOfRecordAwaitingFile() && !this.wasFormClosedDuringUpload)
      await this.busy.run(this.deleteIncompleteVideo(), 'Erro ao excluir');
    await this.dialog.close();
  };

  private async closeFormWithSuccessMessage(): Promise<void> {
    await this.dialog.close(true);
    void this.messages.presentSimpleAlert(
      'Vídeo criado com sucesso!',
      'Dentro de alguns instantes seu vídeo estará disponível.',
    );
  }

  private deleteIncompleteVideo() {
    return this.api
      .send('DELETE', path`/video/${this.videoFile.idOfRecordAwaitingFile() ?? 0}`)
      .pipe(retryDeletionIfResponseWasLost);
  }
}
