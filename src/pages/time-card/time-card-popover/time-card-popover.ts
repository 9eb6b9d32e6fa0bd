import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import { ui } from '../../../shared/ui';
import type { TimeCardMonthTO } from '../records';

/** The list of months that have a time card. Closes when the user selects a month, and returns the month. */
@Component({
  selector: 'page-time-card-popover',
  imports: [ui, TranslatePipe],
  template: `
    <ion-list>
      <ion-list-header>{{ 'Selecione o período' | translate }}</ion-list-header>
      @for (month of availableMonths(); track month.date) {
        <ion-item button [detail]="false" (click)="navigation.close(month)">
          <ion-label>{{ month.monthYearString }}</ion-label>
        </ion-item>
      }
    </ion-list>
  `,
})
export class TimeCardPopover {
  readonly availableMonths = input<readonly TimeCardMonthTO[]>([]);

  protected readonly navigation = inject(Navigation);
}
