import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { briefcase, peopleOutline, time } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/server/api';
import { resendIfResponseWasLost } from '../../../services/server/request-retries';
import { FactRow } from '../../../shared/fact-row';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import type { MeetingAppointmentTO, MeetingSlotTO, MeetingSponsorTO } from '../records';
import { CheckIn } from './check-in';
import { PresenceChanger, type PresenceList } from './presence-changer';
import { SponsorDesk } from './sponsor-desk';
import { StaffRow } from './staff-row';

addIcons({ briefcase, peopleOutline, time });

/** The texts and server calls in which the check-in tab and the check-out tab differ. */
export interface DeskTab extends Pick<
  PresenceList<MeetingAppointmentTO>,
  'isDone' | 'getChangedFields' | 'resultTexts' | 'reportToAuditLog'
> {
  heading: string;
  emptyText: string;
  /** The last part of the server's path for loading the guests. */
  listPathEnd: '' | '/checkout';
  /** The part of the server's path for checking a guest in or out. */
  changePathPart: 'presence' | 'checkout';
  /** The text about the guest's presence, such as "Presente". Empty if staff can't change the presence. */
  getStateText: (appointment: MeetingAppointmentTO) => string;
}

/** The list of guests who meet a sponsor at the chosen hour. Staff check the guests in or out. */
@Component({
  selector: 'app-desk-list',
  imports: [ui, EmptyCard, FactRow, ListContent, ListStatus, PodHeader, StaffRow, TranslatePipe],
  template: `
    <app-pod-header page="MeetingHostAppointment" heading="Presença Reuniões">
      <ion-button [attr.aria-label]="'Selecione o Patrocinador' | translate" (click)="chooseSponsor($event)">
        <ion-icon slot="icon-only" name="briefcase" />
      </ion-button>
      @if (desk.chosenSponsor.row(); as sponsor) {
        <ion-button
          [attr.aria-label]="'Selecione o Horário' | translate"
          (click)="chooseMeetingHour(sponsor, $event)"
        >
          <ion-icon slot="icon-only" name="time" />
        </ion-button>
      }
    </app-pod-header>
    <app-list-content
      [list]="appointments"
      (ionRefresh)="checkIn.remindStaffToChooseSponsorAndHour(appointments)"
    >
      @if (desk.chosenSponsor.row(); as sponsor) {
        <section class="card">
          <app-fact-row label="Patrocinador:">{{ sponsor.user?.name }}</app-fact-row>
          @if (desk.slots.state() !== 'failed') {
            <app-fact-row label="Horário:">{{ desk.chosenSlot.row()?.labelDateFull }}</app-fact-row>
          }
        </section>
      }
      <app-list-status [list]="desk.sponsors">
        <app-empty-card icon="briefcase" heading="Não há Patrocinadores disponíveis" />
      </app-list-status>
      <app-list-status [list]="desk.slots">
        <app-empty-card icon="time" heading="Não há Horários disponíveis" />
      </app-list-status>
      @if (desk.chosenSlot.id()) {
        <ion-list-header>{{ tab().heading | translate }}</ion-list-header>
      }
      <ion-list class="card">
        <ng-container *row="let appointment of appointments; let index = index">
          @if (appointment.meetingInvitee?.user; as user) {
            @let caption = tab().getStateText(appointment);
            <app-staff-row
              [user]="user"
              [index]="index"
              [isPresent]="tab().isDone(appointment)"
              [presenceText]="caption"
              [canConfirm]="!!caption"
              [disabled]="desk.isPreloadingCheckOutTab()"
              (presenceToggled)="
                checkIn.showCheckInResultAfterTap(presenceChanger.changePresence(presenceList(), appointment))
              "
            />
          }
        </ng-container>
      </ion-list>
      <app-empty-card icon="people-outline" [heading]="tab().emptyText" />
    </app-list-content>
  `,
  styles: ':host { display: contents }',
})
export class DeskList {
  readonly tab = input.required<DeskTab>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);
  protected readonly checkIn = new CheckIn();
  protected readonly presenceChanger = new PresenceChanger(this.checkIn);
  protected readonly desk = inject(SponsorDesk);

  protected readonly appointments = new PagedList<MeetingAppointmentTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      const [sponsorId, slotId] = [this.desk.chosenSponsor.id(), this.desk.chosenSlot.id()];
      if (!sponsorId || !slotId) return undefined;
      const address = path`/meeting/host/appointment/sponsor/${sponsorId}/slot/${slotId}`;
      return this.api.get(address + this.tab().listPathEnd);
    },
    { hidesPreviousRows: true },
  );

  protected readonly presenceList = computed((): PresenceList<MeetingAppointmentTO> => {
    const { changePathPart, ...texts } = this.tab();
    return {
      ...texts,
      guests: this.appointments,
      getName: ({ meetingInvitee }) => meetingInvitee?.user?.name,
      createRequest: ({ meetingInvitee: invitee, meetingSponsor: sponsor }, isDone) => {
        const changePath = `/meeting/host/appointment/${changePathPart}/${isDone ? 'confirm' : 'cancel'}`;
        const guestPath = path`/invitee/${invitee?.id ?? 0}/sponsor/${sponsor?.id ?? 0}`;
        return this.api.send('PUT', changePath + guestPath).pipe(resendIfResponseWasLost());
      },
    };
  });

  constructor() {
    // Other staff check guests in on other devices, so the list refreshes regularly.
    repeatWhilePageIsVisible(() => this.appointments.refresh());
  }

  protected async chooseSponsor(event: Event): Promise<void> {
    const sponsor: MeetingSponsorTO | undefined = await this.navigation.openPopover(
      'MeetingHostSponsorPopoverPage',
      {},
      event,
    );
    if (sponsor) this.desk.chooseSponsor(sponsor);
  }

  protected async chooseMeetingHour({ id }: MeetingSponsorTO, event: Event): Promise<void> {
    const slot: MeetingSlotTO | undefined = await this.navigation.openPopover(
      'MeetingHostSlotPopoverPage',
      { sponsorId: id },
      event,
    );
    if (slot) this.desk.chosenSlot.row.set(slot);
  }
}
