import { Component, inject, input } from '@angular/core';
import { map } from 'rxjs';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/rules/require-text';
import { ui } from '../../../shared/ui';
import type { ContactUsTO } from '../records';

/**
 * The form with which a manager closes a report. The manager writes a final reply to the author, the measures taken and
 * a conclusion.
 */
@Component({
  selector: 'page-contact-us-close-modal',
  imports: [ui, formUi],
  providers: [formDialog],
  template: `
    <app-form-header heading="Publicar" saveLabel="Encerrar manifestação" />
    <ion-content>
      @if (selectedContactUs()?.status === 'INPROGRESS') {
        <section class="card fields">
          <ion-textarea
            [formField]="form.response"
            label="Resposta ao Manifestante"
            placeholder="Digite a resposta final que informa para o usuário qual o resultado final de sua manifestação..."
            [rows]="4"
            [autoGrow]="true"
          />
          <ion-textarea
            [formField]="form.treatment"
            label="Tratativa"
            placeholder="Digite a tratativa do caso"
            [rows]="3"
            [autoGrow]="true"
          />
          <ion-textarea
            [formField]="form.conclusion"
            label="Conclusão"
            placeholder="Digite a conclusão do caso"
            [rows]="3"
            [autoGrow]="true"
          />
        </section>
      }
    </ion-content>
  `,
})
export class ContactUsCloseModalPage {
  readonly selectedContactUs = input<ContactUsTO>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);

  protected readonly form = this.dialog.createForm({
    value: { response: '', treatment: '', conclusion: '' },
    rules: (fields) => {
      requireText(fields.response);
      requireText(fields.treatment);
      requireText(fields.conclusion);
    },
    parentId: () => this.getReportId(),
    send: (texts) =>
      this.api.send('PUT', path`/contactUs/insert/responseContact/${this.getReportId()}`, texts),
    duplicateCheck: () =>
      this.api
        .get<ContactUsTO>(path`/contactUs/${this.getReportId()}`)
        .pipe(map(({ response = '', treatment, conclusion }) => [{ response, treatment, conclusion }])),
    failureMessage: errorMessageOr('Erro ao salvar'),
  });

  private getReportId(): number {
    return this.selectedContactUs()?.id ?? 0;
  }
}
