import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendarOutline, chevronDown } from 'ionicons/icons';
import { ui } from '../../shared/ui';
import type { PunchCard } from './punch-card';

addIcons({ calendarOutline, chevronDown });

/** The buttons in the header of a time card: select another month, and show the working hours. */
@Component({
  selector: 'app-punch-card-buttons',
  imports: [ui, TranslatePipe],
  template: `
    @if (card().selectedMonth()) {
      <ion-button
        [attr.aria-label]="'Selecione o período' | translate"
        (click)="card().presentPopover($event)"
      >
        <ion-icon slot="icon-only" name="chevron-down" />
      </ion-button>
    }
    <ion-button [attr.aria-label]="'Grade de Horário' | translate" (click)="card().showGradeHorario()">
      <ion-icon slot="icon-only" name="calendar-outline" />
    </ion-button>
  `,
  styles: ':host { display: contents }',
})
export class PunchCardButtons {
  readonly card = input.required<PunchCard>();
}
