import { Component, computed, DestroyRef, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { Busy } from '../../../services/busy';
import { FilePicker } from '../../../services/file-picker';
import { Messages } from '../../../services/messages';
import type { Upload } from '../../../services/uploader';
import { UploadRow } from '../../../shared/files/upload-row';
import { AudienceField, audienceRule } from '../../../shared/form/audience-field';
import { idWhere } from '../../../shared/form/edition';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { ToggleField } from '../../../shared/form/toggle-field';
import { requireText } from '../../../shared/form/require-text';
import type { KeywordTO, TargetAudienceTO } from '../../../records/records';
import { typedText, withMarkup } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import type { VideoTO } from '../records';

/** Publishes a video, or changes what is said about one. Closes with true once that is done. */
@Component({
  selector: 'page-video-form',
  imports: [ui, formUi, AudienceField, KeywordField, ToggleField, TranslatePipe, UploadRow],
  providers: [formDialog],
  templateUrl: './video-form.html',
})
export class VideoFormPage {
  /** Of the video to edit. */
  readonly id = input<number>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly dialog = inject(FormDialog);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly picker = inject(FilePicker);

  protected readonly form = this.dialog.edit({
    value: {
      preTitle: '',
      title: '',
      description: '',
      sendPush: true,
      publicVideo: true,
      wrapperList: [] as readonly TargetAudienceTO[],
      keywordsTO: [] as readonly KeywordTO[],
    },
    rules: (fields) => {
      requireText(fields.preTitle, { message: 'Preencha o campo do Pre-Título', shortest: 3, longest: 100 });
      requireText(fields.title, { message: 'Preencha o campo do Título', shortest: 3, longest: 500 });
      requireText(fields.description, { message: 'Preencha o campo da Descrição', shortest: 3 });
      audienceRule(fields.wrapperList, fields.publicVideo);
    },
    record: {
      id: () => this.id(),
      load: (id) => this.api.get<VideoTO>(path`/video/${id}`),
      read: (video) => ({
        preTitle: video.preTitle ?? '',
        title: video.title ?? '',
        description: typedText(video.description ?? ''),
        sendPush: video.sendPush ?? false,
        publicVideo: video.publicVideo ?? false,
        wrapperList: video.wrapperList ?? [],
        keywordsTO: video.keywordsTO ?? [],
      }),
    },
    send: (video, stored) => {
      const sponsorsTO = stored?.sponsors ?? [];
      return this.api.post<VideoTO>('/video/', {
        ...video,
        id: stored?.id ?? 0,
        description: withMarkup(video.description, stored?.description),
        references: stored?.references ?? [],
        sponsors: sponsorsTO.map(({ id }) => id),
        sponsorsTO,
      });
    },
    arrived: ({ preTitle, title }, since) =>
      this.api
        .get<VideoTO[]>('/video/list', { pageNumber: 0, pagesize: 10 })
        .pipe(
          idWhere(
            (video) =>
              video.title === title &&
              video.preTitle === preTitle &&
              !dayjs(video.creationDateString).isBefore(since),
          ),
        ),
    failure: 'Erro ao Salvar',
  });

  private readonly chosen = signal<Upload<unknown> | undefined>(undefined);
  /** A clip that the device can't convert is as good as none. */
  protected readonly file = computed(() =>
    this.chosen()?.stage() === 'unreadable' ? undefined : this.chosen(),
  );
  protected readonly isSending = signal(false);
  /** Shows how far the file is. */
  private readonly row = viewChild<unknown, ElementRef<HTMLElement>>(UploadRow, { read: ElementRef });
  /** The new video's record waits for its file. */
  private savedId?: number;
  private isLeft = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.isLeft = true;
      this.chosen()?.release();
    });
  }

  protected async choose(source: 'videos' | 'clip'): Promise<void> {
    const file = await this.picker.choose<unknown>({ sources: [source] });
    if (file) this.chosen.set(file);
  }

  protected clearVideoFileName(): void {
    this.chosen()?.cancel();
    this.chosen.set(undefined);
  }

  protected readonly save = async (): Promise<void> => {
    if (this.id()) return void (await this.dialog.save());
    if (!this.dialog.check()) return;
    const file = this.file();
    if (!file) return this.explain('Favor adicionar um arquivo de vídeo.');
    if (this.isSending() || file.isRunning()) return this.explain('Favor aguardar o upload do vídeo.');
    this.isSending.set(true);
    this.row()?.nativeElement.scrollIntoView({ block: 'nearest' });
    await this.publish(file);
    this.isSending.set(false);
  };

  /** Leaves without a video, also where one waits for its file already. What is being sent still arrives. */
  protected readonly cancel = async (): Promise<void> => {
    if (this.savedId && !this.isSending())
      await this.busy.run(this.withdraw(this.savedId), 'Erro ao excluir');
    await this.dialog.close();
  };

  /** The record comes first, then its file; a second try goes on with what is missing. */
  private async publish(file: Upload<unknown>): Promise<void> {
    const saved = await this.dialog.store<VideoTO>();
    const id = saved?.answer?.id;
    if (!id) return;
    this.savedId = id;
    const { ok } = await file.send({
      path: path`/storage/upload/video/${id}`,
      name: 'video.mp4',
      failure: 'Erro ao enviar arquivo',
      patient: true,
    });
    if (!ok) {
      // Nobody is left to try again.
      if (this.isLeft) this.withdraw(id).subscribe({ error: console.error });
      return;
    }
    // The list has stopped waiting for the form.
    if (this.isLeft) this.events.publish('reloadPage');
    await this.dialog.close(true);
    void this.messages.presentSimpleAlert(
      'Vídeo criado com sucesso!',
      'Dentro de alguns instantes seu vídeo estará disponível.',
    );
  }

  private withdraw(id: number) {
    return this.api.send('DELETE', path`/video/${id}`);
  }

  private explain(phrase: string): void {
    void this.messages.presentToast(phrase, 'danger');
  }
}
