import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';
import { formatCpf } from '../../../records/cpf';
import { Api, path } from '../../../services/server/api';
import { Detail } from '../../../shared/detail/detail';
import { FactRow } from '../../../shared/fact-row';
import { inPortuguese } from '../../../shared/text/in-portuguese';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import {
  ADDITIONAL_INFORMATION_BOX_NAME,
  amountBoxes,
  formatStatementAmount,
} from '../income-statement-boxes';
import { PayDocument } from '../pay-document';
import type { InformeRendimentoTO, PaycheckTO } from '../records';

type LabelledValue = readonly [label: string, value?: string | number];

interface StatementBox {
  name: string;
  facts: readonly LabelledValue[];
  sums?: readonly LabelledValue[];
}

/** A yearly statement of income, which the user needs for the tax return. */
@Component({
  selector: 'page-paycheck-rendimento',
  imports: [ui, FactRow, PayDocument, SpanHtml, TranslatePipe],
  providers: [inPortuguese],
  host: { lang: 'pt-BR' },
  template: `
    <app-pay-document
      pdfPath="/timeCard/exportInformeRendimento"
      pdfName="Declaracao IR"
      [heading]="incomeStatementHeading()"
      [detail]="detail"
    >
      @if (detail.record(); as statement) {
        @for (box of incomeStatementBoxes(); track box.name) {
          <h2>{{ box.name | translate }}</h2>
          <section class="card">
            @for (fact of box.facts; track fact[0]) {
              <app-fact-row [label]="fact[0]">{{ fact[1] }}</app-fact-row>
            }
            @for (sum of box.sums; track sum[0]) {
              <app-fact-row [label]="sum[0]" isValueAtEnd>{{ sum[1] }}</app-fact-row>
            }
          </section>
        }
        <h2>{{ additionalInfoHeading }}</h2>
        <section class="card more"><spanHTML [code]="statement.campo_7_01" /></section>
      }
    </app-pay-document>
  `,
  styles: `
    h2 {
      margin: 20px 16px 8px;
      font-size: 0.9375rem;
      font-weight: 600;
    }
    .more {
      min-height: 48px;
      padding: 12px 16px;
      white-space: pre-wrap;
    }
  `,
})
export class PaycheckRendimentoPage {
  readonly selectedPaycheck = input<PaycheckTO>();

  private readonly api = inject(Api);

  protected readonly additionalInfoHeading = ADDITIONAL_INFORMATION_BOX_NAME;

  protected readonly detail = new Detail<InformeRendimentoTO>({
    id: () => this.selectedPaycheck()?.id,
    load: (id) =>
      this.api
        .get<InformeRendimentoTO>(path`/timeCard/ir/${id}`)
        .pipe(
          map((statement) =>
            statement?.user?.cpf
              ? { ...statement, user: { ...statement.user, cpf: formatCpf(statement.user.cpf) } }
              : statement,
          ),
        ),
  });

  protected readonly incomeStatementHeading = computed(() => {
    const statement = this.detail.record();
    if (!statement) return this.selectedPaycheck()?.descricao ?? '';
    const { anoExercicio = '', anoComp = '' } = statement;
    return `Exer.: ${anoExercicio}/${anoComp}`;
  });

  protected readonly incomeStatementBoxes = computed((): readonly StatementBox[] => {
    const statement = this.detail.record();
    if (!statement) return [];
    const { company, user } = statement;
    return [
      {
        name: '1. Fonte Pagadora Pessoa ou Pessoa Física Jurídica',
        facts: [
          ['CNPJ', company?.cnpj],
          ['Nome', company?.razaoSocial || company?.name],
        ],
      },
      {
        name: '2. Pessoa Física Beneficiária dos Rendimentos',
        facts: [
          ['CPF', user?.cpf],
          ['Nome', user?.fullName],
          ['Natureza', statement.natureza],
        ],
      },
      ...amountBoxes.map(({ box, name, fields }) => ({
        name,
        facts:
          box === 6
            ? ([
                ['Número do processo', statement.campo_6_01_numero_processo],
                ['Quantidade de meses', statement.campo_6_01_qtd_meses],
                ['Natureza do rendimento', statement.campo_6_01_natureza_rendimento],
              ] as const)
            : [],
        sums: fields.map(
          (label, i) => [label, formatStatementAmount(statement[`campo_${box}_0${i + 1}` as const])] as const,
        ),
      })),
    ];
  });
}
