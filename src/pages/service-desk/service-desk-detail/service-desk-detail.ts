import { afterNextRender, Component, computed, inject, input, linkedSignal, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { attach, documentOutline } from 'ionicons/icons';
import { defaultIfEmpty, type Observable } from 'rxjs';
import { FileOpener } from '../../../navigation/file-opener';
import { Account } from '../../../services/account';
import { Busy } from '../../../services/overlays/busy';
import { Choices } from '../../../services/overlays/choices';
import { Messages } from '../../../services/overlays/messages';
import { Reasons } from '../../../services/reasons';
import { FactRow } from '../../../shared/fact-row';
import { UploadRows } from '../../../shared/files/upload-rows';
import { FormDialog } from '../../../shared/form/form-dialog';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import type { RowList } from '../../../shared/lists/virtual-rows';
import { MessageBar } from '../../../shared/message-bar/message-bar';
import { MessageBarDraft } from '../../../shared/message-bar/message-bar-draft';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { onRefresh, repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { StatusBadge } from '../../../shared/status-badge';
import { removeAccentsAndCase } from '../../../shared/type-ahead';
import { ui } from '../../../shared/ui';
import type { NewTicketFile, Ticket, TicketComment } from '../records';
import { serviceDeskErrorOr } from '../service-desk-client';
import { ServiceDeskGateway } from '../service-desk-gateway';
import {
  getTaskProgress,
  getTicketProgress,
  listPossibleStatusChanges,
  type StatusAction,
  taskSteps,
  ticketStatuses,
  ticketSteps,
} from '../statuses';
import { StepBar } from '../step-bar';
import { ATTACH_FILE_FAILED_TEXT, TicketFileUploads } from '../ticket-file-uploads';

addIcons({ attach, documentOutline });

/** A ticket of the service desk: one of the user's own tickets, or a ticket that waits for the user's approval. */
@Component({
  selector: 'page-service-desk-detail',
  imports: [
    ui,
    DialogHeader,
    FactRow,
    ListStatus,
    MessageBar,
    StatusBadge,
    StepBar,
    TranslatePipe,
    UploadRows,
  ],
  providers: [FormDialog],
  templateUrl: './service-desk-detail.html',
  styleUrl: './service-desk-detail.scss',
})
export class ServiceDeskDetailPage {
  /** The ticket from the list in which the user has opened this page. */
  readonly selectedService = input.required<Ticket>();
  /** The ticket with its current status. It is refreshed while the page is visible. */
  protected readonly ticket = linkedSignal(() => this.selectedService());

  private readonly account = inject(Account);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  private readonly reasons = inject(Reasons);
  protected readonly fileOpener = inject(FileOpener);
  protected readonly dialog = inject(FormDialog);

  protected readonly comments = this.createTicketList((ticket) => this.gateway.listComments(ticket));
  protected readonly attachments = this.createTicketList((ticket) => this.gateway.listFiles(ticket));
  protected readonly questions = this.createTicketList((ticket) => this.gateway.listQuestions(ticket));
  protected readonly tasks = this.createTicketList((ticket) => this.gateway.listTasks(ticket));
  protected readonly fileUploads = new TicketFileUploads({
    ticketId: () => this.selectedService().id,
    galleryText: 'Abrir Galeria',
    missingDescriptionError: 'Insira uma descrição válida',
    addDescribedFile: (file, isRetry) => this.attachFileToTicket(file, isRetry),
  });

  protected readonly possibleStatusChanges = computed(() => listPossibleStatusChanges(this.ticket()));
  protected readonly ticketProgress = computed(() => getTicketProgress(this.ticket()));
  protected readonly getTaskProgress = getTaskProgress;
  protected readonly statuses = ticketStatuses;
  protected readonly taskSteps = taskSteps;
  protected readonly ticketSteps = ticketSteps;
  protected readonly toCommentsError = serviceDeskErrorOr(
    'O sistema de service desk apresentou um erro para listar os comentários. Deseja tentar novamente?',
  );
  protected readonly toFilesError = serviceDeskErrorOr(
    'O sistema de service desk apresentou um erro para listar os anexos. Deseja tentar novamente?',
  );

  protected readonly commentDraft = new MessageBarDraft({
    draftKey: () => `serviceDesk ${this.selectedService().id}`,
    getConversation: this.comments.loadedRows,
    loadConversation: () => this.gateway.listComments(this.ticket()).pipe(defaultIfEmpty([])),
    getMessages: (comments) =>
      comments.map(({ author, text }) => ({ text, isOwn: this.isUsersName(author) })),
    addMessage: (comments, text) => [
      ...comments,
      { author: new PersonNamePipe().transform(this.account.loggedUser()?.name ?? ''), text, date: '' },
    ],
    changeConversation: (change) => this.comments.changeRows(change),
    send: (text) => this.gateway.addComment(this.ticket(), text),
    toErrorText: serviceDeskErrorOr('Erro ao inserir comentário. Favor tentar novamente.'),
  });

  /** The comments, including those that are being sent. */
  protected readonly displayedComments: RowList<TicketComment> = {
    rows: computed(() => this.commentDraft.addPendingMessages(this.comments.rows())),
    key: (comment) => this.comments.key(comment),
  };

  constructor() {
    // The list in which the user has opened this page may show an old status.
    afterNextRender(() => this.refreshTicket());
    onRefresh(() => this.refreshTicket());
    repeatWhilePageIsVisible(() => {
      this.comments.refresh();
      this.attachments.refresh();
      this.tasks.refresh();
      this.refreshTicket();
    });
  }

  /**
   * Creates a list of the ticket's comments, files, questions or tasks. If `load` emits nothing, the list keeps its
   * rows.
   */
  private createTicketList<Row>(load: (ticket: Ticket) => Observable<Row[]>): PagedList<Row> {
    const list: PagedList<Row> = new PagedList<Row>(PAGE_SIZE_FOR_ALL_ROWS, () =>
      load(this.selectedService()).pipe(defaultIfEmpty([...untracked(list.rows)])),
    );
    return list;
  }

  protected reload(refresher: HTMLIonRefresherElement): void {
    this.refreshTicket();
    this.comments.reload(refresher);
    this.attachments.reload();
    this.tasks.reload();
    this.questions.reload();
  }

  private refreshTicket(): void {
    this.gateway.reloadTicket(this.ticket()).subscribe({
      // After an approval or refusal, the service desk no longer returns the ticket. The page then displays no status
      // and offers no actions.
      next: (ticket) => this.ticket.update((before) => ticket ?? { ...before, status: '' }),
      error: console.error,
    });
  }

  protected closePageUnlessUploading(): void {
    if (this.dialog.isSavingBlocked()) void this.messages.presentToast('Aguarde o envio do arquivo', 'info');
    else void this.dialog.close();
  }

  protected async changeStatus(): Promise<void> {
    // Remembers the current ticket, because a refresh could change its status while the user chooses.
    const ticket = this.ticket();
    const action = await this.choices.letUserChoose<StatusAction>(
      this.possibleStatusChanges().map((action) => ({ text: action.text, value: action })),
      'Selecione o Status',
    );
    if (!action) return;
    const messageText = this.commentDraft.text().trim().replaceAll('\n', ' ');
    let sentComment = '';
    const previousComments = this.comments.loadedRows();
    const send = (comment: string) =>
      this.gateway.changeTicketStatus(
        ticket,
        action.newStatusCode,
        (sentComment = comment),
        previousComments,
      );
    const failure = serviceDeskErrorOr('Erro ao alterar Status. Favor tentar novamente.');
    const changed = action.commentPlaceholder
      ? await this.reasons.askForReasonAndSend({
          draftKey: `ticket ${action.newStatusCode} ${ticket.id}`,
          header: 'Comentário',
          placeholder: action.commentPlaceholder,
          // The comment begins with the text from the message field, because this page closes after the status change.
          value: messageText,
          confirmText: 'Enviar',
          send,
          failure,
        })
      : await this.busy.run(send(''), failure);
    if (!changed?.ok) return;
    // If another person has changed the status first, the server has not saved the comment. The message field then
    // displays the comment, so that the user can send it again.
    const remainingText = sentComment.includes(messageText) ? '' : this.commentDraft.text();
    this.commentDraft.writeText([changed.value ? '' : sentComment, remainingText].filter(Boolean).join('\n'));
    if (changed.value || !sentComment) await this.dialog.close();
    else this.refreshTicket();
    if (changed.value) void this.messages.presentToast('Status alterado com sucesso.', 'success');
    else void this.messages.presentToast('O status do chamado já tinha mudado.', 'info');
  }

  protected async doComment(text: string): Promise<void> {
    if (!(await this.commentDraft.send(text))) return;
    this.tasks.reload();
    // If an earlier comment has failed, its text is in the message field again. A success message would cover the error.
    if (!this.commentDraft.text())
      void this.messages.presentToast('Comentário adicionado com sucesso.', 'success');
  }

  /** The service desk may write the user's name differently, so only the first name is compared. */
  private isUsersName(name: string): boolean {
    const [firstName] = removeAccentsAndCase(this.account.loggedUser()?.name).split(' ');
    return removeAccentsAndCase(name).includes(firstName);
  }

  private async attachFileToTicket(file: NewTicketFile, isRetry: boolean): Promise<boolean> {
    const { ok } = await this.busy.run(
      this.gateway.attachFile(this.selectedService().id, file, isRetry),
      ATTACH_FILE_FAILED_TEXT,
    );
    if (!ok) return false;
    this.attachments.reload();
    void this.messages.presentToast('Anexo inserido com sucesso.', 'success');
    return true;
  }
}
