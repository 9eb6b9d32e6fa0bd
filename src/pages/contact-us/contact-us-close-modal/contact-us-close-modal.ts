import { Component, inject, input, signal } from '@angular/core';
import { form } from '@angular/forms/signals';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { reasonOr } from '../../../services/busy';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/require-text';
import { ui } from '../../../shared/ui';
import type { ContactUsTO } from '../records';

/** Closes a report with what came of it. */
@Component({
  selector: 'page-contact-us-close-modal',
  imports: [ui, formUi],
  providers: [formDialog],
  template: `
    <app-form-header heading="Publicar" action="Encerrar" [form]="form" (save)="saveResponse()" />
    <ion-content>
      @if (selectedContactUs()?.status === 'INPROGRESS') {
        <section class="card fields">
          <ion-textarea
            [formField]="form.response"
            label="Resposta ao Manifestante"
            placeholder="Digite a resposta final que informa para o usuário qual o resultado final de sua manifestação..."
            [rows]="3"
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
  private readonly events = inject(AppEvents);

  private readonly texts = signal({ response: '', treatment: '', conclusion: '' });
  protected readonly form = form(this.texts, (fields) => {
    requireText(fields.response);
    requireText(fields.treatment);
    requireText(fields.conclusion);
  });

  constructor() {
    this.dialog.keep(this.texts, () => `contactUs response ${this.selectedContactUs()?.id}`);
  }

  protected async saveResponse(): Promise<void> {
    const id = this.selectedContactUs()?.id;
    if (!id || !this.dialog.check(this.form)) return;
    const request = this.api.send('PUT', path`/contactUs/insert/responseContact/${id}`, this.texts());
    if (await this.dialog.send(request, reasonOr('Erro ao salvar'))) this.events.publish('reloadPage');
  }
}
