import { Component, computed, inject, signal } from '@angular/core';
import { form, required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { person } from 'ionicons/icons';
import { Navigation } from '../../../app/navigation';
import { Account } from '../../../services/account';
import { Api } from '../../../services/api';
import { Busy } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { LoadFailed } from '../../../shared/load-failed';
import { LoadingShape } from '../../../shared/loading-shape';
import { PersonRow } from '../../../shared/person-row';
import type { UserTO } from '../../../shared/records';
import { RetryNote } from '../../../shared/retry-note';
import { RemoveButton } from '../../../shared/remove-button';
import { ui } from '../../../shared/ui';
import { CategoryPath } from '../category-path';
import { ServiceDeskGateway, troubleOr } from '../gateway';
import { NewFileRows } from '../new-file-rows';
import { NewFiles } from '../new-files';
import type { ServiceDeskCategoryQuestionTO, ServiceDeskCategoryTO } from '../records';

addIcons({ person });

const FOR_ONESELF = 'serviços ao funcionário';

/** Whether the answers are offered or typed, on screen as well as in what is sent. */
const hasChoices = ({ multipleChoice, answers }: ServiceDeskCategoryQuestionTO): boolean =>
  multipleChoice === true && !!answers?.length;

/** The text without its markup; other "<" signs stay. */
const withoutTags = (text: string): string => text.replace(/<[a-z/!?][^>]*>/gi, '');

/** Opens a ticket: down the catalogue of services to a category, then its questions. */
@Component({
  selector: 'page-service-desk-form',
  imports: [
    ui,
    formUi,
    LoadFailed,
    LoadingShape,
    NewFileRows,
    PersonRow,
    RemoveButton,
    RetryNote,
    TranslatePipe,
  ],
  providers: [formDialog],
  templateUrl: './service-desk-form.html',
  styleUrl: './service-desk-form.scss',
})
export class ServiceDeskFormPage {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  protected readonly dialog = inject(FormDialog);

  protected readonly path = new CategoryPath((id) =>
    this.api.get<ServiceDeskCategoryTO[] | null>('/serviceDesk/listCategories', { id }),
  );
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
  protected readonly files = new NewFiles('Escolher na Galeria', 'Insira a descrição do anexo');

  private readonly request = signal({ isForMe: true, description: '', answers: [] as readonly string[] });
  protected readonly form = form(this.request, ({ description }) => {
    required(description);
  });
  protected readonly user = signal<UserTO | undefined>(undefined);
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

  protected choose(level: number, category?: ServiceDeskCategoryTO): void {
    if (!category) return;
    this.path.choose(level, category);
    this.request.update((request) => ({
      ...request,
      isForMe: request.isForMe || this.isForOneself(),
      // They belonged to the former category.
      answers: [],
    }));
  }

  protected answer(question: number, text?: string | null): void {
    const answers = this.form.answers();
    answers.value.update((given) => {
      const changed = this.questions().map((_, i) => given[i] ?? '');
      changed[question] = text ?? '';
      return changed;
    });
    answers.markAsDirty();
  }

  protected async modalSelectUsers(): Promise<void> {
    const user: UserTO | undefined = await this.navigation.openModal('SelectUserPage');
    if (user) this.user.set(user);
  }

  protected addFile(): void {
    void this.dialog.waitFor(this.files.add());
  }

  protected async validateRequest(): Promise<void> {
    const problem = this.problem();
    if (problem) await this.messages.presentSimpleAlert('Atenção!', problem);
    else await this.sendRequest();
  }

  private problem(): string | undefined {
    const { isForMe, description, answers } = this.request();
    if (!isForMe && !this.user()) return 'Selecione o usuário afetado';
    const isMissing = this.questions().some(({ isRequired }, i) => isRequired && !answers[i]);
    return !description || !this.path.leaf() || isMissing
      ? 'Preencha todos os campos obrigatórios'
      : undefined;
  }

  private async sendRequest(): Promise<void> {
    const { isForMe, description, answers } = this.request();
    const affected = isForMe ? this.account.loggedUser() : this.user();
    const created = await this.busy.run(
      this.gateway.create({
        affectedCode: affected?.externalCode ?? '',
        categoryId: this.path.leaf()?.categoryId ?? '',
        description: withoutTags(description),
        answers: this.questions().map((_, i) => answers[i] || null),
      }),
      troubleOr('Erro ao inserir solicitação. Favor tentar novamente.'),
    );
    if (!created.ok) return;
    await this.attachFiles(created.value);
    await this.dialog.close(true);
    void this.messages.presentToast("Solicitação numero '{{number}}' enviada com sucesso.", 'success', {
      number: created.value.number,
    });
  }

  /** The ticket stands already: only its files are tried again. */
  private async attachFiles({ id, number }: { id: string; number: string }): Promise<void> {
    while (!(await this.files.attach(id))) {
      const missing = this.files.described().map(({ description }) => description);
      const isAgain = await this.messages.presentQuestion(
        'Atenção!',
        this.messages.translate('A solicitação {{number}} foi enviada, mas sem estes anexos: {{files}}', {
          number,
          files: missing.join(', '),
        }),
        'Tentar novamente',
        'Continuar sem eles',
      );
      if (!isAgain) return;
    }
  }
}
