import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { alertCircle, timeOutline } from 'ionicons/icons';
import { Tenant } from '../../services/tenant';
import { EmptyCard } from '../../shared/lists/empty-card';
import { ListContent } from '../../shared/lists/list-content';
import { ui } from '../../shared/ui';
import { isSet, type PunchCard } from './punch-card';

addIcons({ alertCircle, timeOutline });

/** The days of a time card, as the content of a screen. Where something is missing, a tap asks for it. */
@Component({
  selector: 'app-punch-grid',
  imports: [ui, EmptyCard, ListContent, TranslatePipe],
  templateUrl: './punch-grid.html',
  styleUrl: './punch-grid.scss',
})
export class PunchGrid {
  readonly card = input.required<PunchCard>();

  private readonly configuration = inject(Tenant).configuration;
  private readonly canAsk = computed(() => !!this.configuration()?.abonoControlInTimecard);

  protected readonly rows = computed(() =>
    this.card()
      .days.rows()
      .map((day) => {
        const losses = [day.falta, day.atraso].filter(isSet);
        const [date, weekday = ''] = day.oficialDateStringMobile.split(/ (.*)/);
        return {
          day,
          date,
          weekday,
          losses,
          extra: isSet(day.extra) ? day.extra : undefined,
          lacksEntry: this.canAsk() && !day.clockIn1 && !!day.clockOut1,
          lacksExit: this.canAsk() && !!day.clockIn1 && !day.clockOut1,
          // Some time may have been allowed already.
          canAskAbono: this.canAsk() && day.abono === '00:00' && losses.length > 0,
        };
      }),
  );
}
