import { Component, input, linkedSignal, output, type WritableSignal } from '@angular/core';
import type { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { MeetingFreeInviteeTO } from '../records';
import { StaffRow } from './staff-row';

/**
 * Remembers which guests staff have checked in since the list was loaded, because the server's list doesn't contain
 * their presence.
 */
export const trackCheckedInGuestIds = (
  list: PagedList<MeetingFreeInviteeTO>,
): WritableSignal<ReadonlySet<number>> =>
  linkedSignal<unknown, ReadonlySet<number>>({ source: list.state, computation: () => new Set() });

/**
 * Staff of a conference check in guests on this list who come without a reservation: without a seat at the session, or
 * without an appointment with the sponsor. Their check-in can't be undone.
 */
@Component({
  selector: 'app-free-guests',
  imports: [ui, StaffRow],
  template: `
    <ion-list class="card">
      <ng-container *row="let guest of list(); let index = index">
        @if (guest.user; as user) {
          @let isPresent = guest.status === 'COMPLETED' || checkedInIds().has(guest.id);
          <app-staff-row
            [user]="user"
            [index]="index"
            [isPresent]="isPresent"
            [presenceText]="isPresent ? 'Presente' : emptyLine"
            [canCancel]="false"
            [disabled]="disabled()"
            (presenceToggled)="checkInTapped.emit(guest)"
          />
        }
      </ng-container>
    </ion-list>
  `,
})
export class FreeGuests {
  readonly list = input.required<PagedList<MeetingFreeInviteeTO>>();
  readonly checkedInIds = input.required<ReadonlySet<number>>();
  readonly disabled = input(false);
  readonly checkInTapped = output<MeetingFreeInviteeTO>();

  /** Keeps the height of a row the same. Otherwise, a check-in would move the buttons of the guests below. */
  protected readonly emptyLine = '\u00a0';
}
