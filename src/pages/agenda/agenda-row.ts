import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Clock } from '../../shared/dates/clock';
import { LocalDatePipe } from '../../shared/dates/local-date';
import { findStatusBadge } from '../../shared/status-badge';
import { ui } from '../../shared/ui';
import { findAgendaItemKind, participationStatuses } from './agenda-item-kinds';
import { getEventStartDayAndMonth, isAllDayOrStartsOn } from './event-period';
import type { EventTO } from './records';

/** A row in a list of agenda items. */
@Component({
  selector: 'app-agenda-row',
  imports: [ui, LocalDatePipe, TranslatePipe],
  template: `
    <ion-item button [detail]="false">
      <ion-label class="ion-text-wrap" [class.striped]="stripeColor()" [style.border-color]="stripeColor()">
        <h2>{{ item().title }}</h2>
        <p>
          @if (item().dayEvent) {
            {{ 'dia inteiro' | translate }}
          } @else {
            {{ item().startDateString | localDate: 'shortTime' }}
            @if (item().endDateString; as end) {
              - {{ end | localDate: 'shortTime' }}
            }
          }
          @if (item().location; as location) {
            <span>: {{ location }}</span>
          }
        </p>
        @if (itemKindLabel(); as label) {
          <p class="kind">
            {{ label | translate }}
            @if (listKind() === 'today' && item().shortMeetingResourceType === 'meetingConnect') {
              -
              @if (participationStatusColor(); as color) {
                <ion-text [color]="color">{{ item().participationStatusString }}</ion-text>
              }
            }
          </p>
        }
      </ion-label>
      @if (displayedStartDayAndMonth(); as day) {
        <div slot="end" class="day">
          <strong>{{ day.day }}</strong>
          {{ day.month }}
        </div>
      }
    </ion-item>
  `,
  styles: `
    ion-item {
      --min-height: 68px;
    }
    ion-label {
      overflow-wrap: anywhere;
    }
    .striped {
      padding-inline-start: 12px;
      border-inline-start: 2px solid;
    }
    p span {
      margin-inline-start: -0.25em;
    }
    .kind {
      font-size: 0.8rem;
      font-weight: 600;
    }
    .day {
      display: grid;
      justify-items: center;
      min-width: 44px;
      color: var(--muted);
      font-size: 0.75rem;
      font-weight: 600;
    }
    strong {
      color: var(--ion-color-primary);
      font-size: 1.5rem;
      line-height: 1.1;
    }
  `,
})
export class AgendaRow {
  readonly item = input.required<EventTO>();
  readonly listKind = input.required<'today' | 'coming' | 'group'>();
  /** True if the row has a stripe in the colour of the item's kind. */
  readonly hasStripe = input(true);

  private readonly clock = inject(Clock);

  protected readonly displayedStartDayAndMonth = computed(() =>
    this.listKind() === 'today' && isAllDayOrStartsOn(this.clock.currentDay(), this.item())
      ? undefined
      : getEventStartDayAndMonth(this.item()),
  );
  protected readonly stripeColor = computed(() =>
    this.hasStripe() ? findAgendaItemKind(this.item())?.color : undefined,
  );
  protected readonly itemKindLabel = computed(() => {
    const listKind = this.listKind();
    return listKind === 'group' ? undefined : findAgendaItemKind(this.item())?.[listKind];
  });
  protected readonly participationStatusColor = computed(
    () => findStatusBadge(this.item().participationStatus, participationStatuses)?.color,
  );
}
