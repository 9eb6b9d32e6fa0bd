import { Component, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../../shared/ui';

const SELECTABLE_YEARS_COUNT = 30;

/** A field in the page header for selecting a year. */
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
      @for (year of selectableYears; track year) {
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

  protected readonly selectableYears = Array.from(
    { length: SELECTABLE_YEARS_COUNT },
    (_, i) => getCurrentYear() - i,
  );
}

export const getCurrentYear = (): number => new Date().getFullYear();

/** Returns a timestamp in the given year, because the server expects a timestamp instead of a year. */
export const getMidYearTimestamp = (year: number): number =>
  year === getCurrentYear() ? Date.now() : Date.UTC(year, 6, 1);
