import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { hidden, pattern, required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { helpCircle, informationCircle, personCircle } from 'ionicons/icons';
import { catchError, forkJoin, map, switchMap, tap, throwError } from 'rxjs';
import type { CompanyDepartmentTO, DepartmentTO } from '../../../records/records';
import type { FilePickerOptions } from '../../../services/files/file-picker';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr, LocalError } from '../../../services/server/server-errors';
import { FileField } from '../../../shared/files/file-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/rules/require-text';
import { ToggleField } from '../../../shared/form/toggle-field';
import { LoadStatus } from '../../../shared/lists/load-status';
import { RetryNote } from '../../../shared/lists/retry-note';
import { ui } from '../../../shared/ui';
import {
  classifications,
  COMPLAINT_REPORT_TYPE,
  type ContactUsConfigurationTO,
  type ContactUsCreateTO,
  type ContactUsTO,
  type ContactUsTypeItem,
} from '../records';

addIcons({ helpCircle, informationCircle, personCircle });

/** Report numbers have more digits than this. Until the user has typed them, the form doesn't search for the report. */
const MAX_DIGITS_BEFORE_REPORT_SEARCH = 8;

const createEmptyReport = (): ContactUsCreateTO => ({
  subject: '',
  textMessage: '',
  type: '',
  classification: '',
  occurredOn: dayjs().format(),
  anonymous: false,
  related: false,
  relatedProtocol: '',
  departmentId: '',
  companyDepartmentId: '',
  files: [],
});

/** The form for sending a report to the company, with or without the author's name. */
@Component({
  selector: 'page-contact-us-form',
  imports: [ui, formUi, FileField, LoadStatus, RetryNote, ToggleField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './contact-us-form.html',
  styleUrl: './contact-us-form.scss',
})
export class ContactUsFormPage {
  private readonly api = inject(Api);

  protected readonly form = inject(FormDialog).createForm({
    value: createEmptyReport(),
    rules: (fields) => {
      requireText(fields.subject, { message: 'Preencha o assunto' });
      requireText(fields.textMessage, { message: 'Preencha o campo da Descrição' });
      required(fields.type, { message: 'Preencha o tipo da manifestação' });
      hidden(fields.classification, ({ valueOf }) => valueOf(fields.type) !== COMPLAINT_REPORT_TYPE);
      required(fields.classification, { message: 'Preencha a classificação' });
      hidden(fields.relatedProtocol, ({ valueOf }) => !valueOf(fields.related));
      required(fields.relatedProtocol);
      pattern(fields.relatedProtocol, /^\d*$/, { message: 'Protocolo Inválido' });
      required(fields.companyDepartmentId, { message: 'Escolha a unidade' });
      required(fields.departmentId, {
        message: 'Escolha o departamento',
        when: () => this.mustChooseDepartment(),
      });
    },
    send: (report) => {
      const { type, classification, related, relatedProtocol } = report;
      const sendReport = this.api.send('POST', '/contactUs/', {
        ...report,
        classification: type === COMPLAINT_REPORT_TYPE ? classification : '',
        relatedProtocol: related ? relatedProtocol : '',
      });
      if (!related) return sendReport;
      return this.checkReportNumberExists(relatedProtocol).pipe(
        catchError((error: unknown) => throwError(() => new LocalError(errorMessageOr('Erro')(error)))),
        switchMap((exists) =>
          exists ? sendReport : throwError(() => new LocalError('O protocolo não é válido')),
        ),
      );
    },
    record: {
      load: (id) => this.api.get<ContactUsTO>(path`/contactUs/${id}`),
      // When the form searches for duplicates, it compares these fields with the sent report. The server gives files
      // new names, so they can't be compared.
      read: ({ subject, textMessage, type, companyDepartmentTO, departmentTO }) => ({
        subject,
        textMessage,
        type,
        companyDepartmentId: companyDepartmentTO?.id,
        departmentId: departmentTO?.id,
      }),
    },
    // The user's list may leave out anonymous reports, so the form can't search the list for duplicates.
    duplicateCheck: ({ anonymous }) =>
      anonymous
        ? 'unknown'
        : this.api
            .get<{ data?: { list?: ContactUsTO[] } }>('/contactUs/listMyRequests', { first: 0, length: 10 })
            .pipe(map(({ data }) => data?.list ?? [])),
    failureMessage: errorMessageOr('Erro'),
  });
  private readonly formValue = this.form().value;
  protected readonly isComplaint = computed(() => this.formValue().type === COMPLAINT_REPORT_TYPE);

  protected readonly formChoices = rxResource({
    stream: () =>
      forkJoin({
        texts: this.api.getList<ContactUsConfigurationTO>('/contactUs/configuration/list'),
        types: this.api
          .get<ContactUsConfigurationTO>('/contactUs/configuration/CONTACTUSTYPE')
          .pipe(map(({ text = '' }) => JSON.parse(text) as ContactUsTypeItem[])),
        units: this.api
          .get<{ data: { list: CompanyDepartmentTO[] } }>('/company/list/departments')
          .pipe(map(({ data }) => data.list)),
      }).pipe(
        tap(({ types, units }) =>
          this.formValue.update((report) => ({
            ...report,
            type: report.type || (types[0]?.itemValue ?? ''),
            companyDepartmentId: report.companyDepartmentId || (units[0]?.id ?? ''),
          })),
        ),
      ),
  });
  protected readonly departments = rxResource({
    params: () => this.formValue().companyDepartmentId || undefined,
    stream: ({ params: companyDeparmentId }) =>
      this.api.getList<DepartmentTO>('/department/list', { concatusform: true, companyDeparmentId }),
  });
  private readonly mustChooseDepartment = computed(
    () => !this.departments.hasValue() || this.departments.value().length > 0,
  );

  protected readonly classifications = classifications.filter(({ formLabel }) => formLabel);
  protected readonly evidenceOptions: FilePickerOptions = {
    sources: ['camera', 'clip', 'gallery'],
    heading: 'Selecione',
    videos: 'clean',
    galleryQuality: 60,
    noVideoError: 'Erro ao gravar o vídeo',
  };
  protected readonly fieldLabelsAndHints = computed(() => {
    const { type } = this.formValue();
    const texts = this.formChoices.hasValue() ? this.formChoices.value().texts : [];
    const description = texts.find((entry) => entry.type === type)?.text || 'Digite a descrição...';
    return this.isComplaint()
      ? {
          subject: 'Denunciado(a)',
          subjectHint: 'Nome e sobrenome, cargo e área',
          department: 'Dep. Denunciado',
          description,
        }
      : {
          subject: 'Título',
          subjectHint: 'Digite o assunto da manifestação...',
          department: 'Departamento',
          description,
        };
  });

  /** While the user types the number of a related report, checks whether a report with this number exists. */
  private readonly relatedReportNumberCheck = rxResource({
    params: () => {
      const { related, relatedProtocol } = this.formValue();
      const isComplete =
        related && relatedProtocol.length > MAX_DIGITS_BEFORE_REPORT_SEARCH && /^\d+$/.test(relatedProtocol);
      return isComplete ? relatedProtocol : undefined;
    },
    stream: ({ params: reportNumber }) => this.checkReportNumberExists(reportNumber),
  });
  protected readonly isRelatedReportNotFound = computed(
    () => this.relatedReportNumberCheck.hasValue() && !this.relatedReportNumberCheck.value(),
  );

  /** Each type of report has its own classifications, so changing the type clears the classification. */
  protected clearClassification(): void {
    this.formValue.update((report) => ({ ...report, classification: '' }));
  }

  /** Each unit has its own departments, so changing the unit clears the department. */
  protected clearDepartment(): void {
    this.formValue.update((report) => ({ ...report, departmentId: '' }));
  }

  private checkReportNumberExists(reportNumber: string) {
    return this.api
      .getText(path`/contactUs/existProtocol/${reportNumber}`)
      .pipe(map((response) => response.trim() === 'true'));
  }
}
