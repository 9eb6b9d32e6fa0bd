import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { pattern } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Organisation } from '../../../services/organisation';
import { Api } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/rules/require-text';
import { ui } from '../../../shared/ui';
import type { JobOpportunityCreateTO, JobOpportunityTO } from '../records';

/** The form with which managers publish a job. A published job can be closed, but not edited. */
@Component({
  selector: 'page-job-opportunity-form',
  imports: [ui, formUi, TranslatePipe],
  providers: [formDialog],
  template: `
    <app-form-header heading="Publicar" />
    <ion-content>
      <section class="card fields">
        <ion-input [formField]="form.title" label="Vaga" placeholder="Digite..." spellcheck />
        <ion-input [formField]="form.location" label="Localização" placeholder="Digite..." />
        <ion-input [formField]="form.salary" label="Salário" placeholder="Digite..." />
        <ion-textarea
          [formField]="form.description"
          label="Descrição"
          placeholder="Digite..."
          [rows]="6"
          [autoGrow]="true"
        />
        <ion-select [formField]="form.teamId" label="Departamento" [placeholder]="'Opcional' | translate">
          @if (form.teamId().value()) {
            <ion-select-option [value]="null">{{ 'Nenhum' | translate }}</ion-select-option>
          }
          @for (team of teams(); track team.id) {
            <ion-select-option [value]="team.id">{{ team.name }}</ion-select-option>
          }
        </ion-select>
      </section>
    </ion-content>
  `,
})
export class JobOpportunityFormPage {
  private readonly api = inject(Api);

  protected readonly teams = toSignal(inject(Organisation).getCachedTeams());
  protected readonly form = inject(FormDialog).createForm({
    value: { title: '', salary: '', description: '', location: '', teamId: null as number | null },
    rules: (fields) => {
      requireText(fields.title, { message: 'Preencha o assunto', longest: 100 });
      pattern(fields.title, /^[\p{L}\p{M}\s]*$/u, { message: 'Use apenas letras e espaços' });
      requireText(fields.location, { message: 'Preencha o assunto', shortest: 2, longest: 150 });
      requireText(fields.description, { shortest: 2, longest: 150 });
    },
    send: ({ teamId, ...opening }) => {
      const body: JobOpportunityCreateTO = { ...opening, teamId: teamId ?? [] };
      return this.api.send('POST', '/jobOpportunity/', body);
    },
    record: {
      read: ({ team, ...opening }: JobOpportunityTO) => ({ ...opening, teamId: team?.id ?? null }),
      hasUnknownAuthors: true,
    },
    duplicateCheck: () => this.api.getList('/jobOpportunity/manager/list'),
    failureMessage: errorMessageOr('Erro ao publicar vaga'),
  });
}
