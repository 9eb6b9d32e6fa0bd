import { Component, computed, type ElementRef, inject, input, viewChild } from '@angular/core';
import { readonly, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { cameraOutline, imageOutline, linkOutline, videocamOutline } from 'ionicons/icons';
import { map, type Observable } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Account } from '../../../services/account';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Permissions } from '../../../services/permissions';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { RecordFile } from '../../../shared/form/saving/record-file';
import { Mentions } from '../../../shared/message-bar/mentions';
import { Avatar } from '../../../shared/people/avatar';
import { RemoveButton } from '../../../shared/remove-button';
import { ui } from '../../../shared/ui';
import type { NuvraLinkTO, NuvraTO } from '../records';

addIcons({ cameraOutline, imageOutline, linkOutline, videocamOutline });

const COMPANY_UTC_OFFSET = '-03:00';

interface PostFormValue {
  text: string;
  link: NuvraLinkTO | null;
  /** The time until which the post stays at the top of the feed, in the company's time zone. */
  onTopUntil: string;
}

const createEmptyPost = (): PostFormValue => ({ text: '', link: null, onTopUntil: dayjs().format() });

/** The form for a new post, which may contain a link, a photo or a video. Returns `true` once the post is published. */
@Component({
  selector: 'page-nuvra-form',
  imports: [ui, formUi, Avatar, DateField, Mentions, RemoveButton, TranslatePipe],
  providers: [formDialog],
  templateUrl: './nuvra-form.html',
  styleUrl: './nuvra-form.scss',
})
export class NuvraFormPage {
  /**
   * The id of the work group for which the post is published. If it is missing or 0, the post is for the whole company.
   */
  readonly workGroupId = input<number>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly navigation = inject(Navigation);
  private readonly messages = inject(Messages);
  private readonly rights = inject(Permissions);
  protected readonly dialog = inject(FormDialog);
  private readonly textArea = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  protected readonly loggedUser = inject(Account).loggedUser;

  protected readonly manager = this.rights.hasPermission('MANAGER_NUVRA');
  protected readonly form = this.dialog.createForm({
    value: createEmptyPost(),
    rules: (fields) => {
      readonly(fields.text, () => this.isPostReadOnly());
      validate(fields, () => (this.canSharePost() ? undefined : { kind: 'required' }));
    },
    parentId: () => this.workGroupId(),
    send: (post) => this.sendPost(post),
    record: {
      read: ({ text, nuvraLinkTO }: NuvraTO) => ({
        text,
        link: this.media() ? undefined : (nuvraLinkTO ?? null),
      }),
    },
    duplicateCheck: () => {
      const groupId = this.workGroupId();
      return this.api
        .getList<NuvraTO>(groupId ? path`/nuvra/timeline/workGroup/${groupId}` : '/nuvra/timeline', {
          pageNumber: 0,
          pageSize: 20,
        })
        .pipe(
          map((posts) =>
            // The photo or video is uploaded after the post has been saved, so the new post doesn't have one yet.
            posts.filter(({ myNuvra, nuvraType = '' }) => myNuvra && !['photo', 'video'].includes(nuvraType)),
          ),
        );
    },
    failureMessage: errorMessageOr('Erro ao publicar'),
  });
  private readonly formValue = this.form().value;
  /** The photo or video of the post. */
  protected readonly file = new RecordFile((id) => ({
    path: path`/storage/upload/nuvraMedia/${id}`,
    failure: 'Erro ao enviar arquivo',
  }));
  protected readonly media = this.file.upload;
  protected readonly nuvraType = computed(() => this.media()?.kind ?? (this.formValue().link ? 'link' : ''));

  /**
   * True if the server has saved the post, but not yet its photo or video. The text can't be edited then, because a
   * changed text would be published as a second post.
   */
  protected readonly isPostReadOnly = computed(
    () => this.file.isSendingFile() || !!this.file.idOfRecordAwaitingFile(),
  );

  private readonly mustUserWaitForUpload = computed(
    () => this.file.isSendingFile() || this.file.isChoosingFile() || this.media()?.stage() === 'converting',
  );
  protected readonly canSharePost = computed(
    () => !this.mustUserWaitForUpload() && !!(this.nuvraType() || this.formValue().text.trim()),
  );
  protected readonly uploadStatusText = computed(() => {
    if (this.media()?.stage() === 'converting') return 'Compactando Vídeo';
    if (this.file.isSendingFile()) return 'Enviando o Arquivo';
    return this.file.idOfRecordAwaitingFile()
      ? 'O arquivo não foi enviado. Compartilhe para tentar de novo.'
      : 'Pronto para enviar';
  });

  protected readonly attachmentChoices = [
    {
      text: 'Abrir Galeria',
      icon: 'image-outline',
      choose: () => this.file.chooseFile({ sources: ['gallery'], videos: 'converted' }),
    },
    {
      text: 'Tirar Foto',
      icon: 'camera-outline',
      choose: () => this.file.chooseFile({ sources: ['camera'] }),
    },
    {
      text: 'Gravar Vídeo',
      icon: 'videocam-outline',
      choose: () => this.file.chooseFile({ sources: ['clip'], noVideoError: 'Erro ao enviar arquivo' }),
    },
    { text: 'Inserir Link', icon: 'link-outline', choose: () => this.insertLink() },
  ];

  protected readonly share = async (): Promise<void> => {
    if (this.mustUserWaitForUpload()) return void this.dialog.showFormMessage('Aguarde o envio do arquivo');
    if (!this.canSharePost()) return;
    const media = this.media();
    if (!media) return void (await this.dialog.save());
    if (!(await this.file.sendRecordAndFile())) return;
    await this.dialog.close(true);
    if (media.kind === 'video')
      void this.messages.presentSimpleAlert(
        'Envio Completo!',
        'Seu vídeo será processado. Aguarde alguns segundos para visualizar.',
      );
  };

  /** Closes the form. If the post has been saved but its photo or video is missing, the post is deleted. */
  protected readonly cancel = async (): Promise<void> => {
    const id = this.file.idOfRecordAwaitingFile();
    if (!id) return this.dialog.close();
    this.media()?.cancel();
    const outcome = await this.busy.run(this.api.send('DELETE', path`/nuvra/id/${id}`), 'Erro ao excluir');
    await this.dialog.close(outcome.ok ? undefined : true);
  };

  private async insertLink(): Promise<void> {
    const link: NuvraLinkTO | undefined = await this.navigation.openModal('NuvraParseLinkPage');
    if (link) {
      this.form.link().value.set(link);
      this.form().markAsDirty();
    }
    this.textArea().nativeElement.focus();
  }

  private sendPost({ link, onTopUntil, ...post }: PostFormValue): Observable<NuvraTO | string> {
    // A post with a photo or a link needs no text.
    const text = post.text || undefined;
    const commonFields = {
      // Despite its name, `creationDate` is the time until which the post stays at the top of the feed.
      creationDate:
        this.manager() && onTopUntil ? dayjs(onTopUntil.slice(0, 19) + COMPANY_UTC_OFFSET).format() : null,
      workGroupId: this.workGroupId() || 0,
    };
    if (this.media())
      return this.api.post<NuvraTO>('/nuvra/createTextPost', {
        text,
        fileType: 'image/video',
        ...commonFields,
      });
    if (!link) return this.api.send('POST', '/nuvra/createTextPost', { id: 0, text, ...commonFields });
    const { id, internal, title, imageUrl, url, description, thumbName, imageOrientation } = link;
    const preview = { id, internal, title, imageUrl, url, description, thumbName, imageOrientation };
    return this.api.send('POST', '/nuvra/createLinkPost', { ...preview, message: text, ...commonFields });
  }
}
