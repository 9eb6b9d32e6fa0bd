import { Component, effect, inject, input, signal, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Busy } from '../../services/overlays/busy';
import { Api } from '../../services/server/api';

interface ErpTipoPlanosTO {
  userId?: number;
  planoSaudeUnimed?: boolean;
}

/** A notice for employees with a UNIMED health plan: adding a dependent to the plan requires a paper form. */
@Component({
  selector: 'app-health-plan-notice',
  imports: [TranslatePipe],
  template: `
    @if (isJoiningPlan() && healthPlan()?.planoSaudeUnimed) {
      <p role="note">
        <strong>{{ 'Atenção:' | translate }}</strong>
        {{
          'Para plano de Saúde UNIMED, você deverá dirigir-se ao CSC local e preencher o formulário de adesão para que seu processo de inclusão do plano de saude do dependente tenha andamento.'
            | translate
        }}
      </p>
    }
  `,
  styles: `
    p {
      margin: 0;
      padding: 12px 16px;
      color: var(--ion-color-danger);
    }
  `,
})
export class HealthPlanNotice {
  /** True if the dependent is to be added to the employee's health plan. */
  readonly isJoiningPlan = input(true);

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  protected readonly healthPlan = signal<ErpTipoPlanosTO | null>(null);

  constructor() {
    effect(() => {
      if (this.isJoiningPlan()) void untracked(() => this.loadHealthPlan());
    });
  }

  /** Loads the user's health plan, unless it has already been loaded. */
  private async loadHealthPlan(): Promise<void> {
    if (this.healthPlan()?.userId) return;
    const outcome = await this.busy.run(
      this.api.get<ErpTipoPlanosTO | null>('/erp/users/dependentes/tipoPlanos'),
      'Erro ao carregar dados do Plano de Saúde do usuário',
    );
    if (outcome.ok) this.healthPlan.set(outcome.value);
  }
}
