import { Component, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { calendar, schoolOutline, time } from 'ionicons/icons';
import { Api, path } from '../../../services/server/api';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadStatus } from '../../../shared/lists/load-status';
import { PresenceIcon } from '../../../shared/presence-icon';
import { ui } from '../../../shared/ui';
import type { TrainingGroupTO } from '../records';

addIcons({ calendar, schoolOutline, time });

/** A person's conference appointments. An icon shows whether the person attended. */
@Component({
  selector: 'app-trainings-segment',
  imports: [ui, EmptyCard, LoadStatus, PresenceIcon],
  template: `
    <app-load-status [resource]="trainingGroups" />
    @if (trainingGroups.hasValue() && !trainingGroups.isLoading()) {
      @for (group of trainingGroups.value(); track $index) {
        <ion-list class="card">
          <ion-list-header><ion-icon name="calendar" /> {{ group.title }}</ion-list-header>
          @for (appointment of group.listInviteeAppointments; track $index) {
            <ion-item lines="inset">
              <app-presence-icon slot="start" [status]="appointment.status" />
              <ion-label class="ion-text-wrap">
                {{ appointment.title }}
                <p><ion-icon name="time" /> {{ appointment.meetingSlots?.labelDateFull }}</p>
              </ion-label>
            </ion-item>
          }
        </ion-list>
      } @empty {
        <app-empty-card icon="school-outline" heading="O usuário não possui treinamento" />
      }
    }
  `,
  styles: `
    ion-icon {
      vertical-align: -2px;
    }
  `,
})
export class TrainingsSegment {
  readonly userId = input.required<number>();

  private readonly api = inject(Api);

  protected readonly trainingGroups = rxResource({
    params: () => this.userId(),
    stream: ({ params: id }) =>
      this.api.withoutRefresh.post<TrainingGroupTO[]>(
        path`/meeting/userDetails/allCompletedAppointments/${id}`,
      ),
  });

  reload(): void {
    this.trainingGroups.reload();
  }
}
