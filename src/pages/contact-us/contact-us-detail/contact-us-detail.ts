import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Drafts } from '../../../services/drafts';
import { Busy } from '../../../services/overlays/busy';
import { ReadMarks } from '../../../services/read-marks';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { FactRow } from '../../../shared/fact-row';
import { FileRow } from '../../../shared/files/file-row';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { RetryNote } from '../../../shared/lists/retry-note';
import { MessageBar } from '../../../shared/message-bar/message-bar';
import { MessageBarDraft } from '../../../shared/message-bar/message-bar-draft';
import { Avatar } from '../../../shared/people/avatar';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { matchesTypedText } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import {
  COMPLAINT_REPORT_TYPE,
  type ContactUsQuestionTO,
  type ContactUsTO,
  getClassification,
  reportStatuses,
} from '../records';
import { ReportText } from './report-text';

/** The details of a report. Managers ask questions, and the author of the report answers. */
@Component({
  selector: 'page-contact-us-detail',
  imports: [
    ui,
    Avatar,
    DetailHeader,
    DetailStatus,
    FactRow,
    FileRow,
    JobTitlePipe,
    LocalDatePipe,
    MessageBar,
    PersonRow,
    ReportText,
    RetryNote,
    TranslatePipe,
  ],
  templateUrl: './contact-us-detail.html',
  styleUrl: './contact-us-detail.scss',
})
export class ContactUsDetail {
  readonly id = input<number | string>();
  /** The report from the list. It is displayed until the details have loaded. */
  readonly selectedContactUs = input<ContactUsTO>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly readMarks = inject(ReadMarks);
  private readonly drafts = inject(Drafts);
  protected readonly navigation = inject(Navigation);

  private wasReportMarkedAsRead = false;
  protected readonly detail = new Detail<ContactUsTO>({
    id: () => this.id() || this.selectedContactUs()?.id,
    initialRecord: () => this.selectedContactUs(),
    load: (id) => this.api.get(path`/contactUs/${id}`),
    managerRight: 'MANAGER_CONTACTUS',
    onLoaded: (report) => {
      // If the server's response to the first reply was lost, the reply may be saved although its draft still exists.
      // The draft is deleted if the report contains the same text.
      if (report.info && matchesTypedText(report.info, this.draftOfFirstReply()))
        this.storeDraftOfFirstReply('');
    },
  });

  protected readonly isComplaint = computed(() => this.detail.content()?.type === COMPLAINT_REPORT_TYPE);
  protected readonly classification = computed(() =>
    getClassification(this.detail.content()?.classification),
  );
  protected readonly reportStatusColor = computed(() => {
    const { status } = this.detail.content() ?? {};
    return status && reportStatuses[status]?.color;
  });

  private readonly draftKeyOfFirstReply = computed(() => `contactUs info ${this.detail.id()}`);
  /** The text that a manager is writing as the first reply to the report's author. */
  protected readonly draftOfFirstReply = computed(() => this.drafts.readDraft(this.draftKeyOfFirstReply()));
  /** The text in the message bar: a manager's next question, or the answer of the employee who has sent the report. */
  protected readonly questionOrAnswerDraft = new MessageBarDraft({
    draftKey: () => `contactUs thread ${this.detail.id()}`,
    getConversation: () => this.detail.record(),
    loadConversation: () => this.api.get<ContactUsTO>(path`/contactUs/${this.detail.id() ?? 0}`),
    getMessages: ({ contactUsQuestions = [] }) =>
      contactUsQuestions.map(({ question, answer }) => ({
        text: this.detail.isManager() ? question : answer,
        isOwn: true,
      })),
    addMessage: (report, text) => this.addQuestionOrAnswer(report, text),
    changeConversation: (change) => this.detail.changeRecord(change),
    send: (text) => this.api.send('POST', '/contactUs/questions/', this.createQuestionOrAnswerRecord(text)),
  });
  /** The report, including the question or answer that is being sent. */
  protected readonly displayedReport = computed(() => {
    const report = this.detail.content();
    return report && this.questionOrAnswerDraft.addPendingMessages(report);
  });
  /** True if the user can write now. Managers ask questions, and the employee who has sent the report answers them. */
  protected readonly isUsersTurnToWrite = computed(() => {
    const report = this.detail.record() && this.displayedReport();
    if (!report || !this.detail.isUserRoleKnown() || report.status === 'CLOSED') return false;
    const isWaiting = !!report.contactUsQuestions && report.hasPendingQuestions === true;
    return this.detail.isManager() !== isWaiting;
  });
  /**
   * Drafts that can no longer be sent, for example because the report has been closed. They are displayed until the
   * user deletes them.
   */
  protected readonly unsendableDrafts = computed(() => {
    const report = this.detail.record();
    if (!report || !this.detail.isUserRoleKnown()) return '';
    return [
      report.status !== 'OPEN' && this.draftOfFirstReply(),
      !this.isUsersTurnToWrite() && this.questionOrAnswerDraft.text(),
    ]
      .filter(Boolean)
      .join('\n\n');
  });

  constructor() {
    repeatWhilePageIsVisible(() => this.detail.refresh());
    // Also after a refresh, because the other side may write while the page is open.
    effect(() => {
      const report = this.detail.record();
      if (report) untracked(() => this.markReportAsRead(report));
    });
  }

  protected storeDraftOfFirstReply(text?: string | null): void {
    this.drafts.writeDraft(this.draftKeyOfFirstReply(), text ?? '');
  }

  protected discardUnsendableDrafts(): void {
    this.storeDraftOfFirstReply('');
    if (!this.isUsersTurnToWrite()) this.questionOrAnswerDraft.writeText('');
  }

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }

  protected async sendFirstReply({ id }: ContactUsTO): Promise<void> {
    const request = this.api.send('PUT', path`/contactUs/insert/isRead/${id}`, null, {
      info: this.draftOfFirstReply(),
    });
    const { ok } = await this.busy.run(request, errorMessageOr('Erro ao salvar'));
    if (!ok) return this.detail.reload();
    this.storeDraftOfFirstReply('');
    await this.navigation.goBack();
  }

  protected async closeReport(selectedContactUs: ContactUsTO): Promise<void> {
    const isClosed = await this.navigation.openModal('ContactUsCloseModalPage', { selectedContactUs });
    // Another manager may have closed the report while the dialog was open.
    if (!isClosed) this.detail.refresh();
  }

  /** Returns the request body for a manager's question or for the author's answer. */
  private createQuestionOrAnswerRecord(text: string) {
    const { id: idContactUs, lastOpenContactUsQuestion } = this.detail.record() ?? {};
    return this.detail.isManager()
      ? { question: text, idContactUs }
      : { id: lastOpenContactUsQuestion?.id, answer: text, idContactUs };
  }

  /** True while the question or its answer is being sent. */
  protected isBeingSent(question: ContactUsQuestionTO): boolean {
    return !this.detail.content()?.contactUsQuestions?.includes(question);
  }

  /** Adds a manager's question or the author's answer to the displayed report. */
  private addQuestionOrAnswer(report: ContactUsTO, text: string): ContactUsTO {
    const { contactUsQuestions = [], lastOpenContactUsQuestion } = report;
    const isManager = this.detail.isManager();
    return {
      ...report,
      contactUsQuestions: isManager
        ? [...contactUsQuestions, { id: 0, question: text, questionedOn: Date.now() }]
        : contactUsQuestions.map((question) =>
            question.id === lastOpenContactUsQuestion?.id
              ? { ...question, answer: text, answeredOn: Date.now() }
              : question,
          ),
      // Hides the message bar until the other side has written.
      hasPendingQuestions: isManager,
    };
  }

  protected async doComment(text: string): Promise<void> {
    if (!this.detail.isManager() && !this.detail.record()?.lastOpenContactUsQuestion) return;
    if (!(await this.questionOrAnswerDraft.send(text))) this.detail.reload();
  }

  /** Opens the earlier report to which the author has referred by its number. */
  protected async showRelatedProtocol(reportNumber: string): Promise<void> {
    if (!/^\d+$/.test(reportNumber)) return;
    const outcome = await this.busy.run(
      this.api.get<ContactUsTO | null>(path`/contactUs/protocol/${reportNumber}`),
      errorMessageOr('Erro ao carregar dados'),
    );
    if (outcome.ok && outcome.value?.id)
      await this.navigation.push('ContactUsDetail', { id: outcome.value.id });
  }

  private markReportAsRead({ id, isReaded }: ContactUsTO): void {
    if (isReaded) return;
    if (!this.wasReportMarkedAsRead) this.readMarks.lowerUnreadCountOfMenuEntry('contactus');
    this.wasReportMarkedAsRead = true;
    this.readMarks.markNotificationsAboutRecordAsRead('CONTACT_US', id);
  }
}
