import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { FactRow } from '../../../shared/fact-row';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { inPortuguese } from '../../../shared/text/in-portuguese';
import { ui } from '../../../shared/ui';
import type { FeriasReciboTO } from '../records';
import { loadVacationDocument, VacationDocument, type VacationDocumentTexts } from '../vacation-document';

const currencyFormat = new Intl.NumberFormat('pt-BR', { style: 'currency', currency: 'BRL' });

/** The receipt for the vacation pay, which the employee has to confirm. */
@Component({
  selector: 'page-vacations-recibo',
  imports: [ui, FactRow, PersonNamePipe, TranslatePipe, VacationDocument],
  providers: [inPortuguese],
  host: { lang: 'pt-BR' },
  templateUrl: './vacations-recibo.html',
  styleUrl: './vacations-recibo.scss',
})
export class VacationsRecibo {
  readonly feriasDataId = input<number>();

  protected readonly texts: VacationDocumentTexts = {
    kind: 'recibo',
    heading: 'Recibo de Férias',
    agreementText: 'Li e concordo com o recibo de férias',
    alreadyAgreedText: 'Você já leu e concordou com o recibo de férias.',
  };
  protected readonly detail = loadVacationDocument<FeriasReciboTO>('recibo', () => this.feriasDataId());

  protected readonly formatMoney = (amount?: number | null): string =>
    typeof amount === 'number' ? currencyFormat.format(amount) : '';
}
