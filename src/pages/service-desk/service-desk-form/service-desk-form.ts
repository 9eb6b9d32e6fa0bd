import {
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  type Signal,
  signal,
  untracked,
} from '@angular/core';
import type { AlertInput } from '@ionic/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { documentOutline, person } from 'ionicons/icons';
import { FileOpener } from '../../../navigation/file-opener';
import { Navigation } from '../../../navigation/navigation';
import { fileKind } from '../../../records/file-kind';
import type { UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Busy } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { UploadRows } from '../../../shared/files/upload-rows';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/require-text';
import { showMissing } from '../../../shared/form/wrong-field';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { RetryNote } from '../../../shared/lists/retry-note';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { RemoveButton } from '../../../shared/remove-button';
import { ui } from '../../../shared/ui';
import { CATEGORIES, CategoryPath } from '../category-path';
import { troubleOr } from '../desk-line';
import { ServiceDeskGateway } from '../gateway';
import { NewFiles } from '../new-files';
import type { NewTicketFile, ServiceDeskCategoryQuestionTO, ServiceDeskCategoryTO, Ticket } from '../records';

addIcons({ documentOutline, person });

interface CreatedTicket {
  id: string;
  number: string;
}

const noAnswers: Readonly<Record<number, readonly string[]>> = {};

const FOR_ONESELF = 'serviços ao funcionário';

/** Whether the user chooses from given answers instead of typing one. */
const hasChoices = ({ multipleChoice, answers }: ServiceDeskCategoryQuestionTO): boolean =>
  multipleChoice === true && !!answers?.length;

/** Removes HTML tags. A "<" that doesn't begin a tag stays in the text. */
const withoutTags = (text: string): string => text.replace(/<[a-z/!?][^>]*>/gi, '');

/** The form for a new ticket. The user chooses a category from the service catalogue and answers its questions. */
@Component({
  selector: 'page-service-desk-form',
  imports: [
    ui,
    formUi,
    LoadFailed,
    LoadingSpinner,
    PersonNamePipe,
    PersonRow,
    RemoveButton,
    RetryNote,
    TranslatePipe,
    UploadRows,
  ],
  providers: [formDialog],
  templateUrl: './service-desk-form.html',
  styleUrl: './service-desk-form.scss',
  host: { '(document:ionAlertWillPresent)': 'letTakeBack($event)', '[class.tried]': 'isTried()' },
})
export class ServiceDeskFormPage {
  private readonly account = inject(Account);
  private readonly busy = inject(Busy);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly dialog = inject(FormDialog);
  protected readonly opener = inject(FileOpener);
  protected readonly isPicture = ({ name }: NewTicketFile) => fileKind({ name }) === 'image';

  protected readonly path = new CategoryPath((id) => this.gateway.categories(id));
  protected readonly pathFailure = computed(() => troubleOr('Não foi possível carregar')(this.path.error()));
  protected readonly steps = [
    {
      heading: 'Passo 1: Selecione um grupo de serviços',
      label: 'Serviço',
      hint: 'Selecione um grupo de serviços',
    },
    {
      heading: 'Passo 2: Selecione um serviço/opção',
      label: 'Serviço/opção',
      hint: 'Selecione um serviço/opção',
    },
    {
      heading: 'Passo 3: Selecione uma categoria de serviço',
      label: 'Categoria 1',
      hint: 'Selecione a Categoria 1',
    },
    { label: 'Categoria 2', hint: 'Selecione a Categoria 2' },
    { label: 'Categoria 3', hint: 'Selecione a Categoria 3' },
  ];
  protected readonly form = this.dialog.edit({
    value: {
      isForMe: true,
      user: null as UserTO | null,
      description: '',
      /** The ids of the chosen group, service and categories, from the top level down. */
      chosen: [] as readonly number[],
      /** The answers, by the id of the category that asks the questions. */
      answers: noAnswers,
      files: [] as readonly NewTicketFile[],
    },
    rules: ({ description }) => {
      requireText(description);
    },
    send: ({ description }) =>
      this.gateway.create({
        affectedCode: this.affected()?.externalCode ?? '',
        categoryId: this.path.leaf()?.categoryId ?? '',
        description: withoutTags(description),
        answers: this.questions().map((_, i) => this.answers()[i] || null),
      }),
    record: { read: ({ description }: Ticket) => ({ description }) },
    // A ticket for another person may be missing from the user's list, so the list can't tell whether it was created.
    arrived: ({ isForMe }) => (isForMe ? this.gateway.list({ number: '0', code: 'T' }) : 'unknown'),
    failure: troubleOr('Erro ao inserir solicitação. Favor tentar novamente.'),
  });
  private readonly request = this.form().value;
  /** True once the user has tried to send the form. From then on, missing answers are marked. */
  protected readonly isTried = signal(false);
  protected readonly newFiles = new NewFiles({
    galleryText: 'Escolher na Galeria',
    missing: 'Insira a descrição do anexo',
    take: (file) => {
      this.form.files().value.update((files) => [...files, file]);
      this.form.files().markAsDirty();
      return true;
    },
  });
  private readonly affected: Signal<UserTO | null | undefined> = computed(() =>
    this.request().isForMe ? this.account.loggedUser() : this.request().user,
  );
  protected readonly answers: Signal<readonly string[]> = computed(
    () => this.request().answers[this.path.leaf()?.id ?? 0] ?? [],
  );
  protected readonly isForOneself = computed(
    () => !!this.path.levels()[1]?.chosen?.name.toLowerCase().includes(FOR_ONESELF),
  );
  protected readonly questions = computed(() =>
    (this.path.leaf()?.questions ?? []).map((question, i) => ({
      ...question,
      number: i + 1,
      hasChoices: hasChoices(question),
      isRequired: String(question.order) === '1',
    })),
  );

  constructor() {
    const restoring = effect(() => {
      if (!this.dialog.isReady()) return;
      restoring.destroy();
      untracked(() => {
        this.path.follow(this.request().chosen);
        // The ticket was created, but the app was closed before all files were attached. Attach the remaining files.
        if (this.dialog.edition?.answer) void this.dialog.press(this.save);
      });
    });
  }

  /** Ionic's selection dialog can't deselect an option. Here a tap on the chosen group or service deselects it. */
  protected letTakeBack({ target }: Event): void {
    const alert = target as HTMLIonAlertElement;
    const level = this.path
      .levels()
      .findIndex(({ chosen }) => alert.inputs?.some(({ checked, value }) => checked && value === chosen));
    if (level < 0 || level >= CATEGORIES) return;
    const { chosen } = this.path.levels()[level];
    let isSelected = true;
    const handler = (tapped: AlertInput) => {
      isSelected = tapped.value === chosen && !isSelected;
      if (tapped.value === chosen) tapped.checked = isSelected;
    };
    alert.inputs = alert.inputs.map((input) => ({ ...input, handler }));
  }

  /** Without a category, the choice at this level is cleared. */
  protected choose(level: number, category?: ServiceDeskCategoryTO): void {
    const isOtherService = level < CATEGORIES && !!this.path.levels()[level].chosen;
    this.path.choose(level, category);
    this.form().markAsDirty();
    this.request.update((request) => ({
      ...request,
      isForMe: request.isForMe || this.isForOneself(),
      chosen: this.path.levels().flatMap(({ chosen }) => chosen?.id ?? []),
      description: isOtherService ? '' : request.description,
    }));
  }

  protected answer(question: number, text?: string | null): void {
    const category = this.path.leaf()?.id ?? 0;
    const changed = this.questions().map((_, i) => this.answers()[i] ?? '');
    changed[question] = text ?? '';
    this.form.answers().value.update((answers) => ({ ...answers, [category]: changed }));
    this.form.answers().markAsDirty();
  }

  protected async chooseUser(): Promise<void> {
    const user: UserTO | undefined = await this.navigation.openModal('SelectUserPage');
    if (user) this.form.user().controlValue.set(user);
  }

  protected remove(removed: NewTicketFile): void {
    this.form.files().value.update((files) => files.filter((file) => file !== removed));
  }

  protected readonly save = async (): Promise<void> => {
    const isRetry = !!this.dialog.edition?.answer;
    const problem = !isRetry && this.problem();
    if (problem) {
      this.isTried.set(true);
      await this.messages.presentSimpleAlert('Atenção!', problem);
      showMissing(this.host);
      return;
    }
    const created = await this.dialog.saveOnly<CreatedTicket>();
    if (!created?.answer) return;
    await this.attachFiles(created.answer, isRetry);
    await this.dialog.close(true);
    void this.messages.presentToast("Solicitação numero '{{number}}' enviada com sucesso.", 'success', {
      number: created.answer.number,
    });
  };

  private problem(): string | undefined {
    const { description } = this.request();
    const affected = this.affected();
    if (!affected) return 'Selecione o usuário afetado';
    if (!affected.externalCode) return 'Este usuário não tem código no service desk';
    const isMissing = this.questions().some(({ isRequired }, i) => isRequired && !this.answers()[i]);
    return !description || !this.path.leaf() || isMissing
      ? 'Preencha todos os campos obrigatórios'
      : undefined;
  }

  /**
   * Attaches the files to the ticket that was just created. If some fail, the user can retry them or continue without
   * them.
   */
  private async attachFiles({ id, number }: CreatedTicket, isRetry: boolean): Promise<void> {
    for (; ; isRetry = true) {
      for (const file of this.request().files)
        if ((await this.busy.run(this.gateway.attach(id, file, isRetry))).ok) {
          this.remove(file);
          this.dialog.edition?.settle();
        }
      const missing = this.request().files;
      if (!missing.length) return;
      const shouldRetry = await this.messages.presentQuestion(
        'Atenção!',
        this.messages.translate('A solicitação {{number}} foi enviada, mas sem estes anexos: {{files}}', {
          number,
          files: missing.map(({ description }) => description).join(', '),
        }),
        'Tentar novamente',
        'Continuar sem eles',
      );
      if (!shouldRetry) return;
    }
  }
}
