import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ui } from '../../../shared/ui';

/** Explains the terms that the vacation pages use. */
@Component({
  selector: 'page-vacations-info',
  imports: [ui, DetailHeader, TranslatePipe],
  template: `
    <app-detail-header heading="Informações" />
    <ion-content>
      @for (term of terms; track term.heading) {
        <article class="card">
          <h2>{{ term.heading | translate }}</h2>
          <p>{{ term.text | translate }}</p>
        </article>
      }
    </ion-content>
  `,
  styles: `
    article {
      padding: 16px;
    }
    h2 {
      margin: 0 0 8px;
      font-size: 1.0625rem;
      font-weight: 650;
    }
    p {
      margin: 0;
      line-height: 1.5;
    }
  `,
})
export class VacationsInfoPage {
  protected readonly terms = [
    {
      heading: 'Período Aquisitivo',
      text: 'O período aquisitivo de férias é o período de 12 (doze) meses a contar da data de admissão do empregado que, uma vez completados, gera o direito ao empregado de gozar os 30 (trinta) dias de férias.',
    },
    {
      heading: 'Período Concessivo',
      text: 'O período concessivo de férias é o prazo que a lei estabelece para que o empregador conceda as férias ao empregado. Este prazo equivale aos 12 (doze) meses subsequentes a contar da data do período aquisitivo completado.',
    },
    {
      heading: 'Abono Pecuniário',
      text: 'Abono pecuniário é o nome que se dá para a famosa “venda de férias”. De acordo com a legislação brasileira, o trabalhador tem direito a vender 10 dos 30 dias de férias que tem direito, ou seja, abono pecuniário.',
    },
  ];
}
