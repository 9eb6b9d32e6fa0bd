import { Component, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../../shared/ui';

const PAST_YEARS = 30;

/**
 * The choice of a year in a header. What a `resource` or a `PagedList` loads for `year()` follows the latest choice,
 * whichever answer comes last.
 */
@Component({
  selector: 'app-year-picker',
  imports: [ui, TranslatePipe],
  template: `
    <ion-select
      interface="popover"
      [attr.aria-label]="'Ano' | translate"
      [value]="year()"
      (ionChange)="year.set($event.detail.value)"
    >
      @for (year of years; track year) {
        <ion-select-option [value]="year">{{ year }}</ion-select-option>
      }
    </ion-select>
  `,
  styles: `
    ion-select {
      --highlight-height: 0;
      min-height: 44px;
      padding-inline: 8px;
      font-weight: 600;
    }
  `,
})
export class YearPicker {
  readonly year = model.required<number>();

  protected readonly years = Array.from({ length: PAST_YEARS }, (_, i) => thisYear() - i);
}

export const thisYear = (): number => new Date().getFullYear();

/** A moment of the year that lies in it in every time zone. */
export const momentIn = (year: number): number => (year === thisYear() ? Date.now() : Date.UTC(year, 6, 1));
