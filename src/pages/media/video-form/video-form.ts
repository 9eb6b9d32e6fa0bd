import {
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  type OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { form } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { Busy } from '../../../services/busy';
import { FilePicker } from '../../../services/file-picker';
import { Messages } from '../../../services/messages';
import type { Upload } from '../../../services/uploader';
import { UploadRow } from '../../../shared/file-field/upload-row';
import { AudienceField, audienceRule } from '../../../shared/form/audience-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { ToggleField } from '../../../shared/form/toggle-field';
import { requireText } from '../../../shared/form/require-text';
import type { KeywordTO, TargetAudienceTO } from '../../../shared/records';
import { typedText } from '../../../shared/safe-html';
import { ui } from '../../../shared/ui';
import type { VideoTO } from '../records';

/** Publishes a video, or changes what is said about one. Closes with true once that is done. */
@Component({
  selector: 'page-video-form',
  imports: [ui, formUi, AudienceField, KeywordField, ToggleField, TranslatePipe, UploadRow],
  providers: [formDialog],
  templateUrl: './video-form.html',
})
export class VideoFormPage implements OnInit {
  /** Of the video to edit. */
  readonly id = input<number>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly dialog = inject(FormDialog);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly picker = inject(FilePicker);

  private readonly video = signal({
    preTitle: '',
    title: '',
    description: '',
    sendPush: true,
    publicVideo: true,
    wrapperList: [] as readonly TargetAudienceTO[],
    keywordsTO: [] as readonly KeywordTO[],
  });
  protected readonly form = form(this.video, (fields) => {
    requireText(fields.preTitle, { message: 'Preencha o campo do Pre-Título', shortest: 3, longest: 100 });
    requireText(fields.title, { message: 'Preencha o campo do Título', shortest: 3, longest: 500 });
    requireText(fields.description, { message: 'Preencha o campo da Descrição', shortest: 3 });
    audienceRule(fields.wrapperList, fields.publicVideo);
  });
  /** The video as it was before it was edited. */
  private former?: VideoTO;

  private readonly chosen = signal<Upload<unknown> | undefined>(undefined);
  /** A clip that the device can't convert is as good as none. */
  protected readonly file = computed(() =>
    this.chosen()?.stage() === 'unreadable' ? undefined : this.chosen(),
  );
  protected readonly isSending = signal(false);
  /** Shows how far the file is. */
  private readonly row = viewChild<unknown, ElementRef<HTMLElement>>(UploadRow, { read: ElementRef });
  /** The new video's record, which waits for its file. */
  private saved?: { id: number; texts: string };
  private isLeft = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.isLeft = true;
      this.chosen()?.release();
    });
  }

  ngOnInit(): void {
    const id = this.id();
    if (id) void this.load(id);
  }

  protected async choose(source: 'videos' | 'clip'): Promise<void> {
    const file = await this.picker.choose<unknown>({ sources: [source] });
    if (file) this.chosen.set(file);
  }

  protected clearVideoFileName(): void {
    this.chosen()?.cancel();
    this.chosen.set(undefined);
  }

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const id = this.id();
    if (id) {
      await this.dialog.send(this.api.send('POST', '/video/', this.record(id)), 'Erro ao Salvar');
      return;
    }
    const file = this.file();
    if (!file) return this.explain('Favor adicionar um arquivo de vídeo.');
    if (this.isSending() || file.isRunning()) return this.explain('Favor aguardar o upload do vídeo.');
    this.isSending.set(true);
    this.row()?.nativeElement.scrollIntoView({ block: 'nearest' });
    await this.publish(file);
    this.isSending.set(false);
  }

  /** Leaves without a video, also where one waits for its file already. What is being sent still arrives. */
  protected readonly cancel = async (): Promise<void> => {
    if (this.saved && !this.isSending()) await this.busy.run(this.withdraw(this.saved.id), 'Erro ao excluir');
    await this.dialog.close();
  };

  private async load(id: number): Promise<void> {
    const video = await this.dialog.load(this.api.get<VideoTO>(path`/video/${id}`));
    if (!video) return;
    this.former = video;
    this.video.set({
      preTitle: video.preTitle ?? '',
      title: video.title ?? '',
      description: typedText(video.description ?? ''),
      sendPush: video.sendPush ?? false,
      publicVideo: video.publicVideo ?? false,
      wrapperList: video.wrapperList ?? [],
      keywordsTO: video.keywordsTO ?? [],
    });
  }

  /** The record comes first, then its file; a second try goes on with what is missing. */
  private async publish(file: Upload<unknown>): Promise<void> {
    const id = await this.saveRecord();
    if (!id) return;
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

  private async saveRecord(): Promise<number | undefined> {
    const texts = JSON.stringify(this.video());
    if (this.saved?.texts === texts) return this.saved.id;
    const record = this.record(this.saved?.id ?? 0);
    const answer = await this.busy.run(this.api.post<VideoTO>('/video/', record), 'Erro ao Salvar');
    if (!answer.ok) return undefined;
    this.saved = { id: this.saved?.id ?? answer.value.id, texts };
    return this.saved.id;
  }

  private record(id: number) {
    const { preTitle, title, description, sendPush, publicVideo, wrapperList, keywordsTO } = this.video();
    const html = this.former?.description;
    const sponsorsTO = this.former?.sponsors ?? [];
    return {
      id,
      preTitle,
      title,
      // Only who changes the text loses its markup.
      description: html && description === typedText(html) ? html : description,
      sendPush,
      publicVideo,
      keywordsTO,
      references: this.former?.references ?? [],
      sponsors: sponsorsTO.map((sponsor) => sponsor.id),
      sponsorsTO,
      wrapperList,
    };
  }

  private withdraw(id: number) {
    return this.api.send('DELETE', path`/video/${id}`);
  }

  private explain(phrase: string): void {
    void this.messages.presentToast(phrase, 'danger');
  }
}
