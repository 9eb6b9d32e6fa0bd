import { Component, inject, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { pricetag } from 'ionicons/icons';
import { Navigation } from '../../navigation/navigation';
import type { KeywordTO } from '../../records/records';
import { KeywordBadge } from '../keyword-badge';
import { ui } from '../ui';
import { FormFieldControl } from './field-control';

addIcons({ pricetag });

type Keywords = readonly KeywordTO[];
type ChooseKeywords = (own: KeywordTO[]) => Promise<unknown>;

/** A form field for the keywords of a record. */
@Component({
  selector: 'app-keyword-field',
  imports: [ui, KeywordBadge, TranslatePipe],
  template: `
    <ion-list-header>{{ heading() | translate }}</ion-list-header>
    <section class="card">
      <ion-item lines="none">
        <ion-icon slot="start" name="pricetag" color="primary" aria-hidden="true" />
        <ion-label>{{ label() | translate }}</ion-label>
        <ion-button slot="end" size="default" fill="outline" [disabled]="disabled()" (click)="openTags()">
          {{ 'Adicionar' | translate }}
          <span class="visually-hidden">{{ label() | translate }}</span>
        </ion-button>
      </ion-item>
      @if (value().length) {
        <div class="badges">
          @for (keyword of value(); track keyword.id) {
            <app-keyword-badge [keyword]="keyword" />
          }
        </div>
      } @else if (hint()) {
        <p>{{ hint() | translate }}</p>
      }
    </section>
  `,
  styles: `
    .badges {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      padding: 4px 16px 16px;
    }
    p {
      margin: 0;
      padding: 4px 16px 16px;
      color: var(--muted);
    }
  `,
})
export class KeywordField extends FormFieldControl implements FormValueControl<Keywords> {
  readonly value = model<Keywords>([]);
  readonly heading = input('Hashtags de Conteúdo');
  readonly label = input('Tags');
  /** The text that is displayed while no keywords are chosen. */
  readonly hint = input('');

  /** Opens a dialog in which the user chooses keywords. The dialog changes the given array itself. */
  readonly chooseKeywords = input<ChooseKeywords>((currentKeywords) =>
    this.navigation.openModal('SelectTags', { currentKeywords }),
  );

  private readonly navigation = inject(Navigation);

  protected async openTags(): Promise<void> {
    const own = [...this.value()];
    await this.chooseKeywords()(own);
    this.value.set(own);
  }
}
