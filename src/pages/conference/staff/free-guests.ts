import { Component, input, output } from '@angular/core';
import type { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { MeetingFreeInviteeTO } from '../records';
import { StaffRow } from './staff-row';

/** Those who come without a seat or an appointment; once let in, nobody sends them out again. */
@Component({
  selector: 'app-free-guests',
  imports: [ui, StaffRow],
  template: `
    <ion-list class="card">
      <ng-container *row="let guest of list()">
        @if (guest.user; as user) {
          @let isPresent = guest.status === 'COMPLETED';
          <app-staff-row
            [user]="user"
            [done]="isPresent"
            [caption]="isPresent ? 'Presente' : ''"
            [canUndo]="false"
            [disabled]="disabled()"
            (toggled)="came.emit(guest)"
          />
        }
      </ng-container>
    </ion-list>
  `,
})
export class FreeGuests {
  readonly list = input.required<PagedList<MeetingFreeInviteeTO>>();
  readonly disabled = input(false);
  readonly came = output<MeetingFreeInviteeTO>();
}
