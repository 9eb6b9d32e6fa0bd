import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Api, path } from '../../../services/server/api';
import { Detail } from '../../../shared/detail/detail';
import { FactRow } from '../../../shared/fact-row';
import { inPortuguese } from '../../../shared/text/in-portuguese';
import { ui } from '../../../shared/ui';
import { PayDocument } from '../pay-document';
import type { PaycheckTO } from '../records';

/** A monthly payslip. */
@Component({
  selector: 'page-paycheck-details',
  imports: [ui, FactRow, PayDocument, TranslatePipe],
  providers: [inPortuguese],
  host: { lang: 'pt-BR' },
  templateUrl: './paycheck-details.html',
  styleUrl: './paycheck-details.scss',
})
export class PaycheckDetailsPage {
  readonly selectedPaycheck = input<PaycheckTO>();

  private readonly api = inject(Api);

  protected readonly detail = new Detail<PaycheckTO>({
    id: () => this.selectedPaycheck()?.id,
    load: (id) => this.api.get(path`/timeCard/getPaycheckById/${id}`),
  });

  /** A payroll number of only zeros means that the employee has no payroll number. */
  protected readonly payrollAndRegistrationNumbers = computed(() => {
    const { chapaString = '', matricula } = this.detail.record() ?? {};
    return [/^\s*0*\s*$/.test(chapaString ?? '') ? '' : chapaString, matricula].filter(Boolean);
  });

  protected readonly payslipSummaryRows = computed((): [label: string, value?: string, color?: string][] => {
    const slip = this.detail.record();
    return [
      ['Vencimentos', slip?.totalProventosString, 'secondary'],
      ['Total de Descontos', slip?.totalDescontosString, 'danger'],
      ['Valor Líquido', slip?.totalLiquidoString, 'primary'],
      ['Sal. Base', slip?.salarioString],
      ['Sal. Contr. I.N.S.S', slip?.baseInssString],
      ['Base Calc. FGTS', slip?.baseFgtsString],
      ['FGTS do Mês', slip?.fgtsMesString],
      ['Base Calc. IRRF', slip?.baseIrrfString],
      ['Faixa IRRF'],
    ];
  });
}
