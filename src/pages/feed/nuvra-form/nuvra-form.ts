import {
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { cameraOutline, imageOutline, linkOutline, videocamOutline } from 'ionicons/icons';
import { type Observable } from 'rxjs';
import { Navigation } from '../../../app/navigation';
import { Api, path } from '../../../services/api';
import { Busy, reasonOr } from '../../../services/busy';
import { Account } from '../../../services/account';
import { Drafts } from '../../../services/drafts';
import { Messages } from '../../../services/messages';
import { type FileChoice, FilePicker } from '../../../services/file-picker';
import { Rights } from '../../../services/rights';
import type { Upload } from '../../../services/uploader';
import { Avatar } from '../../../shared/avatar';
import { DateField } from '../../../shared/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { FormHeader } from '../../../shared/form/form-header';
import { Mentions } from '../../../shared/message-bar/mentions';
import { ui } from '../../../shared/ui';
import type { NuvraLinkTO, NuvraTO } from '../records';

addIcons({ cameraOutline, imageOutline, linkOutline, videocamOutline });

const COMPANY_ZONE = '-03:00';
const refusal = reasonOr('Erro ao publicar');

/** Writes a post: a text, a link with its preview, a photo or a video. Closes with true once there is a new post. */
@Component({
  selector: 'page-nuvra-form',
  imports: [ui, Avatar, DateField, FormHeader, Mentions, TranslatePipe],
  providers: [formDialog],
  templateUrl: './nuvra-form.html',
  styleUrl: './nuvra-form.scss',
})
export class NuvraFormPage {
  /** The group whose feed the post goes to; none or 0 for everybody's. */
  readonly workGroupId = input<number>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly navigation = inject(Navigation);
  private readonly messages = inject(Messages);
  private readonly rights = inject(Rights);
  private readonly dialog = inject(FormDialog);
  private readonly drafts = inject(Drafts);
  private readonly picker = inject(FilePicker);
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  protected readonly loggedUser = inject(Account).loggedUser;

  private readonly draft = computed(() => `nuvra/${this.workGroupId() || 0}`);
  protected readonly nuvraText = computed(() => this.drafts.read(this.draft()));
  protected readonly nuvraLink = signal<NuvraLinkTO | undefined>(undefined);
  private readonly chosen = signal<Upload<unknown> | undefined>(undefined);
  /** The photo or video of the post; a clip that can't be read is as good as none. */
  protected readonly media = computed(() =>
    this.chosen()?.stage() === 'unreadable' ? undefined : this.chosen(),
  );
  protected readonly nuvraType = computed(() => this.media()?.kind ?? (this.nuvraLink() ? 'link' : ''));
  /** A file is being chosen. */
  protected readonly choosing = signal(false);
  protected readonly uploading = signal(false);
  /** The post of a photo or video whose file is still missing: it is sent again, the post is not. */
  protected readonly post = signal<NuvraTO | undefined>(undefined);

  protected readonly manager = this.rights.has('MANAGER_NUVRA');
  /** Until when the post stays at the top, as a clock in the company's zone shows it. */
  protected readonly creationDate = signal(dayjs().format());

  private readonly waiting = computed(
    () => this.uploading() || this.choosing() || this.media()?.stage() === 'converting',
  );
  protected readonly canShare = computed(
    () => !this.waiting() && !!(this.nuvraType() || this.nuvraText().trim()),
  );
  private readonly state = {
    dirty: computed(() => !!(this.nuvraType() || this.nuvraText())),
    invalid: computed(() => !this.canShare()),
    errorSummary: signal([]),
  };
  protected readonly form = () => this.state;
  protected readonly status = computed(() => {
    if (this.media()?.stage() === 'converting') return 'Compactando Vídeo';
    if (this.uploading()) return 'Enviando o Arquivo';
    return this.post() ? 'O arquivo não foi enviado. Compartilhe para tentar de novo.' : 'Pronto para enviar';
  });

  protected readonly choices = [
    {
      text: 'Abrir Galeria',
      icon: 'image-outline',
      choose: () => this.choose({ sources: ['gallery'], videos: 'converted' }),
    },
    { text: 'Tirar Foto', icon: 'camera-outline', choose: () => this.choose({ sources: ['camera'] }) },
    {
      text: 'Gravar Vídeo',
      icon: 'videocam-outline',
      choose: () => this.choose({ sources: ['clip'], noClip: 'Erro ao enviar arquivo' }),
    },
    { text: 'Inserir Link', icon: 'link-outline', choose: () => this.insertLink() },
  ];

  constructor() {
    inject(DestroyRef).onDestroy(() => this.chosen()?.release());
  }

  protected write(text: string): void {
    this.drafts.write(this.draft(), text);
  }

  protected async saveNuvra(): Promise<void> {
    if (this.waiting()) {
      void this.messages.presentToast('Aguarde o envio do arquivo', 'danger');
      return;
    }
    if (!this.canShare()) return;
    this.uploading.set(true);
    const link = this.nuvraLink();
    const media = this.media();
    if (media) await this.saveNuvraMidia(media);
    else if (link) await this.saveNuvraLink(link);
    else await this.saveNuvraText();
    this.uploading.set(false);
  }

  /** Leaves without a post, also where one waits for its file already. */
  protected readonly cancel = async (): Promise<void> => {
    const post = this.post();
    this.write('');
    if (!post) return this.dialog.close();
    this.media()?.cancel();
    const deleted = await this.busy.run(
      this.api.send('DELETE', path`/nuvra/id/${post.id}`),
      'Erro ao excluir',
    );
    await this.dialog.close(deleted.ok ? undefined : true);
  };

  private async choose(choice: FileChoice): Promise<void> {
    this.choosing.set(true);
    const chosen = await this.picker.choose(choice);
    this.choosing.set(false);
    if (chosen) this.chosen.set(chosen);
  }

  private async insertLink(): Promise<void> {
    const link: NuvraLinkTO | undefined = await this.navigation.openModal('NuvraParseLinkPage');
    if (link) this.nuvraLink.set(link);
    this.field().nativeElement.focus();
  }

  private saveNuvraText(): Promise<void> {
    const post = { id: 0, text: this.nuvraText(), ...this.place() };
    return this.publish(this.api.send('POST', '/nuvra/createTextPost', post));
  }

  private saveNuvraLink(link: NuvraLinkTO): Promise<void> {
    const { id, internal, title, imageUrl, url, description, thumbName, imageOrientation } = link;
    const preview = { id, internal, title, imageUrl, url, description, thumbName, imageOrientation };
    const post = { ...preview, message: this.nuvraText(), ...this.place() };
    return this.publish(this.api.send('POST', '/nuvra/createLinkPost', post));
  }

  /** The post comes first, then its file; a second try goes on with what is missing. */
  private async saveNuvraMidia(media: Upload<unknown>): Promise<void> {
    const post = this.post() ?? (await this.createNuvraMidia());
    if (!post) return;
    const sent = await media.send({
      path: path`/storage/upload/nuvraMedia/${post.id}`,
      failure: 'Erro ao enviar arquivo',
    });
    if (!sent.ok) return;
    this.write('');
    await this.dialog.close(true);
    if (media.kind === 'video')
      void this.messages.presentSimpleAlert(
        'Envio Completo!',
        'Seu vídeo será processado. Aguarde alguns segundos para visualizar.',
      );
  }

  private async createNuvraMidia(): Promise<NuvraTO | undefined> {
    const post = { text: this.nuvraText(), fileType: 'image/video', ...this.place() };
    const created = await this.busy.run(this.api.post<NuvraTO>('/nuvra/createTextPost', post), refusal);
    if (created.ok) this.post.set(created.value);
    return this.post();
  }

  private async publish(request: Observable<unknown>): Promise<void> {
    if (await this.dialog.send(request, refusal)) this.write('');
  }

  /** Where the post goes, and how long a manager keeps it at the top. */
  private place(): { creationDate: string | null; workGroupId: number } {
    return {
      creationDate: this.manager() ? dayjs(this.creationDate().slice(0, 19) + COMPANY_ZONE).format() : null,
      workGroupId: this.workGroupId() || 0,
    };
  }
}
