import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { mic, time } from 'ionicons/icons';
import type { Observable } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { QrBadgePayload } from '../../../records/badge';
import { Api, path } from '../../../services/server/api';
import { resendIfResponseWasLost } from '../../../services/server/request-retries';
import { FactRow } from '../../../shared/fact-row';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import { MeetingAuditService } from '../meeting-audit';
import {
  getGuestPresenceText,
  type MeetingAppointmentTO,
  type MeetingConferenceTO,
  type MeetingFreeInviteeTO,
  type MeetingSlotTO,
} from '../records';
import { CheckIn, type CheckInResult, createCheckInResult } from '../staff/check-in';
import { FreeGuests, trackCheckedInGuestIds } from '../staff/free-guests';
import { ListChoice } from '../staff/list-choice';
import { PresenceChanger, type PresenceList } from '../staff/presence-changer';
import { ScanBar } from '../staff/scan-bar';
import { StaffRow } from '../staff/staff-row';

addIcons({ mic, time });

const CHECK_IN_CONFIRMED_TEXT = 'Confirmação Check-In:';

const createBadgeOwnerMatcher = ({ id }: QrBadgePayload) => {
  const badge = String(id);
  return (user?: { id: number }) => String(user?.id) === badge;
};

/** The page on which staff check in guests at the door of a session. Extra guests have no seat. */
@Component({
  selector: 'page-meeting-host-conference',
  imports: [ui, EmptyCard, FactRow, FreeGuests, ListStatus, PodHeader, ScanBar, StaffRow, TranslatePipe],
  templateUrl: './meeting-host-conference.html',
  styles: `
    .none {
      padding: 16px;
      color: var(--muted);
    }
  `,
})
export class MeetingHostConference {
  private readonly api = inject(Api);
  private readonly audits = inject(MeetingAuditService);
  private readonly navigation = inject(Navigation);

  protected readonly slots = new PagedList<MeetingSlotTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/meeting/host/conference/slot/list'),
  );
  protected readonly chosenSlot = new ListChoice(this.slots);
  /** Identifies the sessions that take place at the chosen hour. */
  private readonly chosenHourId = computed(() => this.chosenSlot.row()?.hourGroup);
  protected readonly sessions = new PagedList<MeetingConferenceTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      const hourGroup = this.chosenHourId();
      if (!this.chosenSlot.id()) return undefined;
      return this.api.get(path`/meeting/host/conference/hourGroup/${hourGroup ?? 0}/list`);
    },
    { hidesPreviousRows: true },
  );
  protected readonly chosenSession = new ListChoice(this.sessions);
  protected readonly checkIn = new CheckIn(this.chosenSession.id);
  protected readonly presenceChanger = new PresenceChanger(this.checkIn);
  protected readonly scheduledGuests = new PagedList<MeetingAppointmentTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      const sessionId = this.chosenSession.id();
      return sessionId ? this.loadScheduledGuests(sessionId) : undefined;
    },
    { hidesPreviousRows: true },
  );
  protected readonly extraGuests = new PagedList<MeetingFreeInviteeTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => (this.chosenSession.id() ? this.loadExtraGuests() : undefined),
    { hidesPreviousRows: true },
  );
  protected readonly checkedInExtraIds = trackCheckedInGuestIds(this.extraGuests);
  /**
   * True once both lists of guests have loaded: those with a seat, and extra guests without one. Before that, a guest
   * with a seat could be checked in as an extra guest. If the list of extra guests fails to load, staff can still check
   * in guests.
   */
  protected readonly canStaffCheckInGuests = computed(
    () => this.scheduledGuests.state() === 'loaded' && this.extraGuests.state() !== 'loading',
  );
  protected readonly presenceList: PresenceList<MeetingAppointmentTO> = {
    guests: this.scheduledGuests,
    getName: ({ meetingInvitee }) => meetingInvitee?.user?.name,
    isDone: ({ status }) => status === 'COMPLETED',
    getChangedFields: (isDone) => ({ status: isDone ? 'COMPLETED' : 'PENDING' }),
    createRequest: ({ id }, isDone) =>
      this.api
        .send('PUT', path`/meeting/host/conference/presence/${isDone ? 'confirm' : 'cancel'}/${id}`)
        .pipe(resendIfResponseWasLost()),
    resultTexts: {
      done: CHECK_IN_CONFIRMED_TEXT,
      undone: 'Cancelamento Check-In:',
      failure: 'Erro ao realizar check-in. Tente novamente',
    },
    reportToAuditLog: ({ id }, isDone) =>
      this.audits.insertMeetingAppointmentConferenceAudit(id, isDone ? 'ADICIONAR' : 'REMOVER'),
  };
  protected readonly getPresenceText = getGuestPresenceText;
  protected readonly loadErrorTexts = {
    scheduled: () => 'Erro ao carregar lista de convidados. Tente novamente',
    extras: () => 'Erro ao carregar lista de convidados livres. Tente novamente',
  };

  constructor() {
    // Other staff check guests in on other devices, so the list refreshes regularly.
    repeatWhilePageIsVisible(() => this.scheduledGuests.refresh());
  }

  protected async chooseSessionHour(event: Event): Promise<void> {
    const slot: MeetingSlotTO | undefined = await this.navigation.openPopover(
      'MeetingHostSlotPopoverPage',
      {},
      event,
    );
    if (!slot || slot.id === this.chosenSlot.id()) return;
    // Other sessions take place at the new hour. Without a chosen session, `ListChoice` chooses the first of them.
    this.chosenSession.row.set(undefined);
    this.chosenSlot.row.set(slot);
  }

  protected async chooseSession(event: Event): Promise<void> {
    const session: MeetingConferenceTO | undefined = await this.navigation.openPopover(
      'MeetingHostConferencePopoverPage',
      { slot: this.chosenSlot.row() },
      event,
    );
    if (session) this.chosenSession.row.set(session);
  }

  protected scan(): Promise<void> {
    const [sessionId, slotId] = [this.chosenSession.id(), this.chosenSlot.id()];
    // Scanning the badge of a guest who is already present cancels the check-in. But the camera may scan a new guest's
    // badge twice, and the second scan must not cancel the first. Therefore, only guests who were present before the
    // camera opened can be cancelled, and each of them only once.
    const present = this.scheduledGuests.rows().filter(this.presenceList.isDone);
    const cancellableIds = new Set(present.map(({ id }) => id));
    return this.checkIn.scanBadges(async (badge) => {
      const isBadgeOwner = createBadgeOwnerMatcher(badge);
      const isOwnAppointment = ({ meetingInvitee }: MeetingAppointmentTO) =>
        isBadgeOwner(meetingInvitee?.user);
      const isOwnInvitation = ({ user }: MeetingFreeInviteeTO) => isBadgeOwner(user);
      const name = badge.name ?? undefined;

      const scheduledGuests = this.scheduledGuests.rows();
      const extraGuest = this.extraGuests.rows().find(isOwnInvitation);
      // Until the guests with a seat have loaded, a guest with a seat could be checked in as an extra guest.
      const areSeatsKnown = this.scheduledGuests.state() === 'loaded';
      if (extraGuest && areSeatsKnown && !scheduledGuests.some(isOwnAppointment))
        return this.checkInGuestWithoutSeat(extraGuest, sessionId, slotId);

      const appointment = await this.checkIn.findGuest(
        // Staff at another door may have just cancelled the check-in. So the server's current list decides whether the
        // guest is still present.
        scheduledGuests.filter(({ id }) => !cancellableIds.has(id)),
        this.loadScheduledGuests(sessionId ?? 0),
        isOwnAppointment,
      );
      if (!appointment.ok) return createCheckInResult('danger', this.loadErrorTexts.scheduled(), name);
      if (appointment.value && getGuestPresenceText(appointment.value)) {
        const { id } = appointment.value;
        const mustCancel = cancellableIds.has(id) && this.presenceList.isDone(appointment.value);
        const result = await this.presenceChanger.changePresence(
          this.presenceList,
          appointment.value,
          !mustCancel,
        );
        if (result.kind !== 'danger') cancellableIds.delete(id);
        return result;
      }

      const invitee = await this.checkIn.findGuest(
        this.extraGuests.rows(),
        this.loadExtraGuests(),
        isOwnInvitation,
      );
      if (!invitee.ok) return createCheckInResult('danger', this.loadErrorTexts.extras(), name);
      if (invitee.value && !appointment.value)
        return this.checkInGuestWithoutSeat(invitee.value, sessionId, slotId);
      const refusal = createCheckInResult('danger', 'O usuário não faz parte da lista de convidados', name);
      return { ...refusal, alertTitle: 'Usuário não encontrado' };
    });
  }

  protected async checkInGuestWithoutSeat(
    { id, user }: MeetingFreeInviteeTO,
    sessionId = this.chosenSession.id(),
    slotId = this.chosenSlot.id(),
  ): Promise<CheckInResult> {
    if (!sessionId || !slotId) return createCheckInResult('danger', 'Selecione o Conteúdo', user?.name);
    const pendingError = this.checkIn.sendCheckIn(
      this.api
        .send('PUT', path`/meeting/host/conference/${sessionId}/presence/slot/${slotId}/free/${id}`)
        .pipe(resendIfResponseWasLost()),
    );
    this.audits.insertMeetingAppointmentConferenceFreeAudit(sessionId, id);
    const errorText = await pendingError;
    if (errorText) return createCheckInResult('danger', errorText, user?.name);
    // Staff may have chosen another session in the meantime, whose list must not display the guest as present.
    if (this.chosenSession.id() === sessionId) this.checkedInExtraIds.update((ids) => new Set(ids).add(id));
    return createCheckInResult('success', CHECK_IN_CONFIRMED_TEXT, user?.name);
  }

  private loadScheduledGuests(sessionId: number): Observable<MeetingAppointmentTO[]> {
    return this.api.getList(path`/meeting/host/conference/${sessionId}`);
  }

  private loadExtraGuests(): Observable<MeetingFreeInviteeTO[]> {
    return this.api.getList('/meeting/host/invitee/list');
  }
}
