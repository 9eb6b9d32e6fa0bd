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
import { person } from 'ionicons/icons';
import { FileOpener } from '../../../navigation/file-opener';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { FileThumbnail } from '../../../shared/files/file-thumbnail';
import { UploadRows } from '../../../shared/files/upload-rows';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { focusFirstInvalidField } from '../../../shared/form/invalid-field';
import { requireText } from '../../../shared/form/rules/require-text';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { RetryNote } from '../../../shared/lists/retry-note';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { RemoveButton } from '../../../shared/remove-button';
import { ui } from '../../../shared/ui';
import { CategoryPath, FIRST_CATEGORY_LEVEL } from '../category-path';
import type { NewTicketFile, ServiceDeskCategoryQuestionTO, ServiceDeskCategoryTO, Ticket } from '../records';
import { serviceDeskErrorOr } from '../service-desk-client';
import { ServiceDeskGateway } from '../service-desk-gateway';
import { TicketFileUploads } from '../ticket-file-uploads';

addIcons({ person });

interface CreatedTicket {
  id: string;
  number: string;
}

const noAnswersByCategory: Readonly<Record<number, readonly string[]>> = {};

const EMPLOYEE_SERVICES_CATEGORY_NAME = 'serviços ao funcionário';

/** True if the user chooses one of the given answers, false if the user types the answer. */
const isMultipleChoiceQuestion = ({ multipleChoice, answers }: ServiceDeskCategoryQuestionTO): boolean =>
  multipleChoice === true && !!answers?.length;

/** Removes HTML tags. A "<" that doesn't begin a tag stays in the text, and so does "<ana@example.com>". */
const removeHtmlTags = (text: string): string =>
  text.replace(/<(?![^\s<>/"'=]+@[^\s<>/"'=]+>)[a-z/!?][^>]*>/gi, '');

/** The form for a new ticket. The user chooses a category from the service catalogue and answers its questions. */
@Component({
  selector: 'page-service-desk-form',
  imports: [
    ui,
    formUi,
    FileThumbnail,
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
  host: {
    '(document:ionAlertWillPresent)': 'allowOptionDeselection($event)',
    '[class.tried]': 'hasTriedToSend()',
  },
})
export class ServiceDeskFormPage {
  private readonly account = inject(Account);
  private readonly busy = inject(Busy);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly dialog = inject(FormDialog);
  protected readonly fileOpener = inject(FileOpener);

  protected readonly categoryPath = new CategoryPath((id) => this.gateway.listSubcategories(id));
  protected readonly catalogueErrorText = computed(() =>
    serviceDeskErrorOr('Não foi possível carregar')(this.categoryPath.categoryLoadingError()),
  );
  protected readonly catalogueLevelTexts = [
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
  protected readonly form = this.dialog.createForm({
    value: {
      isForMe: true,
      user: null as UserTO | null,
      description: '',
      /** The ids of the chosen group, service and categories, from the top level down. */
      chosen: [] as readonly number[],
      /** The answers to the category's questions, by the id of the category. */
      answers: noAnswersByCategory,
      files: [] as readonly NewTicketFile[],
    },
    rules: ({ description }) => {
      requireText(description);
    },
    send: ({ description }) =>
      this.gateway.createTicket({
        affectedUserCode: this.affectedUser()?.externalCode ?? '',
        categoryId: this.categoryPath.ticketCategory()?.categoryId ?? '',
        description: removeHtmlTags(description),
        answers: this.questions().map((_, i) => this.answers()[i] || null),
      }),
    record: { read: ({ description }: Ticket) => ({ description }) },
    hasMoreToSend: ({ files }) => files.length > 0,
    // The user's list may not contain tickets for other people, so it can't show whether the ticket was created.
    duplicateCheck: ({ isForMe }) =>
      isForMe ? this.gateway.listTickets({ ticketNumber: '0', statusCode: 'T' }) : 'unknown',
    failureMessage: serviceDeskErrorOr('Erro ao inserir solicitação. Favor tentar novamente.'),
  });
  private readonly formValue = this.form().value;
  /** True once the user has tried to send the form. The form then marks missing answers. */
  protected readonly hasTriedToSend = signal(false);
  protected readonly fileUploads = new TicketFileUploads({
    galleryText: 'Escolher na Galeria',
    missingDescriptionError: 'Insira a descrição do anexo',
    addDescribedFile: (file) => {
      this.form.files().value.update((files) => [...files, file]);
      this.form.files().markAsDirty();
      return true;
    },
  });
  private readonly affectedUser: Signal<UserTO | null | undefined> = computed(() =>
    this.formValue().isForMe ? this.account.loggedUser() : this.formValue().user,
  );
  protected readonly answers: Signal<readonly string[]> = computed(
    () => this.formValue().answers[this.categoryPath.ticketCategory()?.id ?? 0] ?? [],
  );
  protected readonly canRequestOnlyForSelf = computed(
    () =>
      !!this.categoryPath
        .catalogueLevels()[1]
        ?.chosenOption?.name.toLowerCase()
        .includes(EMPLOYEE_SERVICES_CATEGORY_NAME),
  );
  protected readonly questions = computed(() =>
    (this.categoryPath.ticketCategory()?.questions ?? []).map((question, i) => ({
      ...question,
      number: i + 1,
      hasChoices: isMultipleChoiceQuestion(question),
      isRequired: String(question.order) === '1',
    })),
  );

  constructor() {
    const restoring = effect(() => {
      if (!this.dialog.isFormLoaded()) return;
      restoring.destroy();
      untracked(() => {
        this.categoryPath.restoreChosenCategories(this.formValue().chosen);
        // If the app was closed before all files of a new ticket were attached, the remaining files are attached now.
        if (this.dialog.draft?.response) void this.dialog.runButtonActionOnce(this.save);
      });
    });
  }

  /**
   * In Ionic's selection dialog, the user can't deselect an option. With this handler, tapping the selected group or
   * service deselects it.
   */
  protected allowOptionDeselection({ target }: Event): void {
    const alert = target as HTMLIonAlertElement;
    const level = this.categoryPath
      .catalogueLevels()
      .findIndex(({ chosenOption }) =>
        alert.inputs?.some(({ checked, value }) => checked && value === chosenOption),
      );
    if (level < 0 || level >= FIRST_CATEGORY_LEVEL) return;
    const { chosenOption: chosen } = this.categoryPath.catalogueLevels()[level];
    let isSelected = true;
    const handler = (tapped: AlertInput) => {
      isSelected = tapped.value === chosen && !isSelected;
      if (tapped.value === chosen) tapped.checked = isSelected;
    };
    alert.inputs = alert.inputs.map((input) => ({ ...input, handler }));
  }

  /** Clears the choice at this level if `category` is missing. */
  protected chooseCatalogueOption(level: number, category?: ServiceDeskCategoryTO): void {
    const isOtherService =
      level < FIRST_CATEGORY_LEVEL && !!this.categoryPath.catalogueLevels()[level].chosenOption;
    this.categoryPath.chooseCategoryAtLevel(level, category);
    this.form().markAsDirty();
    this.formValue.update((request) => ({
      ...request,
      isForMe: request.isForMe || this.canRequestOnlyForSelf(),
      chosen: this.categoryPath.catalogueLevels().flatMap(({ chosenOption }) => chosenOption?.id ?? []),
      description: isOtherService ? '' : request.description,
    }));
  }

  protected setAnswer(questionIndex: number, text?: string | null): void {
    const category = this.categoryPath.ticketCategory()?.id ?? 0;
    const changed = this.questions().map((_, i) => this.answers()[i] ?? '');
    changed[questionIndex] = text ?? '';
    this.form.answers().value.update((answers) => ({ ...answers, [category]: changed }));
    this.form.answers().markAsDirty();
  }

  protected async chooseAffectedUser(): Promise<void> {
    const user: UserTO | undefined = await this.navigation.openModal('SelectUserPage');
    if (user) this.form.user().controlValue.set(user);
  }

  protected removeFile(removed: NewTicketFile): void {
    this.form.files().value.update((files) => files.filter((file) => file !== removed));
  }

  protected readonly save = async (): Promise<void> => {
    const isRetry = !!this.dialog.draft?.response;
    const problem = !isRetry && this.findFirstInputError();
    if (problem) {
      this.hasTriedToSend.set(true);
      await this.messages.presentSimpleAlert('Atenção!', problem);
      focusFirstInvalidField(this.host);
      return;
    }
    const created = await this.dialog.saveWithoutClosing<CreatedTicket>();
    if (!created?.answer) return;
    await this.attachFilesToCreatedTicket(created.answer, isRetry);
    await this.dialog.close(true);
    void this.messages.presentToast("Solicitação numero '{{number}}' enviada com sucesso.", 'success', {
      number: created.answer.number,
    });
  };

  private findFirstInputError(): string | undefined {
    const { description } = this.formValue();
    const affected = this.affectedUser();
    if (!affected) return 'Selecione o usuário afetado';
    if (!affected.externalCode) return 'Este usuário não tem código no service desk';
    const isMissing = this.questions().some(({ isRequired }, i) => isRequired && !this.answers()[i]);
    return !description || !this.categoryPath.ticketCategory() || isMissing
      ? 'Preencha todos os campos obrigatórios'
      : undefined;
  }

  /**
   * Attaches the files to the new ticket. If a file can't be attached, the user can try again or continue without the
   * file.
   */
  private async attachFilesToCreatedTicket({ id, number }: CreatedTicket, isRetry: boolean): Promise<void> {
    for (; ; isRetry = true) {
      for (const file of this.formValue().files)
        if ((await this.busy.run(this.gateway.attachFile(id, file, isRetry))).ok) {
          this.removeFile(file);
          this.dialog.draft?.markCurrentValueAsSaved();
        }
      const missing = this.formValue().files;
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
