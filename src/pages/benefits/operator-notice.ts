import { Component, effect, inject, input, signal, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Api } from '../../services/api';
import { Busy } from '../../services/busy';

interface ErpTipoPlanosTO {
  userId?: number;
  planoSaudeUnimed?: boolean;
}

/** Tells those whose health plan is with UNIMED that a dependent joins it on paper. */
@Component({
  selector: 'app-operator-notice',
  imports: [TranslatePipe],
  template: `
    @if (wanted() && plans()?.planoSaudeUnimed) {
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
export class OperatorNotice {
  /** The dependent shall join the health plan. */
  readonly wanted = input(true);

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  protected readonly plans = signal<ErpTipoPlanosTO | null>(null);

  constructor() {
    effect(() => {
      if (this.wanted()) void untracked(() => this.load());
    });
  }

  /** Only an answer that names the user is final. */
  private async load(): Promise<void> {
    if (this.plans()?.userId) return;
    const answer = await this.busy.run(
      this.api.get<ErpTipoPlanosTO | null>('/erp/users/dependentes/tipoPlanos'),
      'Erro ao carregar dados do Plano de Saúde do usuário',
    );
    if (answer.ok) this.plans.set(answer.value);
  }
}
