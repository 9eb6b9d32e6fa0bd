import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { mic, time } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { QrBadgePayload } from '../../../records/badge';
import { Api, path } from '../../../services/api';
import { FactRow } from '../../../shared/fact-row';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { whileVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import { MeetingAuditService } from '../meeting-audit';
import {
  type MeetingAppointmentTO,
  type MeetingConferenceTO,
  type MeetingFreeInviteeTO,
  type MeetingSlotTO,
  presenceOf,
} from '../records';
import { CheckIn, type Outcome, outcome } from '../staff/check-in';
import { ListChoice } from '../staff/choice';
import { FreeGuests, letInFrom } from '../staff/free-guests';
import { ScanBar } from '../staff/scan-bar';
import { StaffRow } from '../staff/staff-row';

addIcons({ mic, time });

const CONFIRMED = 'Confirmação Check-In:';
const CANCELLED = 'Cancelamento Check-In:';

const belongsTo = ({ id }: QrBadgePayload) => {
  const badge = String(id);
  return (user?: { id: number }) => String(user?.id) === badge;
};

/** Check-in at the door of a session, for guests with a seat and for extra guests without one. */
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

  protected readonly slots = new PagedList<MeetingSlotTO>(ALL_ROWS, () =>
    this.api.get('/meeting/host/conference/slot/list'),
  );
  protected readonly slot = new ListChoice(this.slots);
  private readonly hourGroup = computed(() => this.slot.row()?.hourGroup);
  protected readonly sessions = new PagedList<MeetingConferenceTO>(
    ALL_ROWS,
    () => {
      const hourGroup = this.hourGroup();
      if (!this.slot.id()) return undefined;
      return this.api.get(path`/meeting/host/conference/hourGroup/${hourGroup ?? 0}/list`);
    },
    { strict: true },
  );
  protected readonly session = new ListChoice(this.sessions);
  protected readonly checkIn = new CheckIn(this.session.id);
  protected readonly scheduled = new PagedList<MeetingAppointmentTO>(
    ALL_ROWS,
    () => {
      const sessionId = this.session.id();
      return sessionId ? this.api.get(path`/meeting/host/conference/${sessionId}`) : undefined;
    },
    { strict: true },
  );
  protected readonly extras = new PagedList<MeetingFreeInviteeTO>(
    ALL_ROWS,
    () => (this.session.id() ? this.api.get('/meeting/host/invitee/list') : undefined),
    { strict: true },
  );
  protected readonly letIn = letInFrom(this.extras);
  /**
   * While a list is loading, a guest with a seat could be checked in as an extra guest. If only the list of extra
   * guests has failed, guests with a seat can still be checked in.
   */
  protected readonly isReady = computed(
    () => this.scheduled.state() === 'loaded' && this.extras.state() !== 'loading',
  );
  protected readonly presenceOf = presenceOf;
  protected readonly failures = {
    scheduled: () => 'Erro ao carregar lista de convidados. Tente novamente',
    extras: () => 'Erro ao carregar lista de convidados livres. Tente novamente',
  };

  constructor() {
    // Colleagues check guests in on other devices at the same time.
    whileVisible(() => this.scheduled.refresh());
  }

  protected async chooseSlot(event: Event): Promise<void> {
    const slot: MeetingSlotTO | undefined = await this.navigation.openPopover(
      'MeetingHostSlotPopoverPage',
      {},
      event,
    );
    if (!slot || slot.id === this.slot.id()) return;
    // The new hour has other sessions: the choice starts again at the first one.
    this.session.row.set(undefined);
    this.slot.row.set(slot);
  }

  protected async chooseSession(event: Event): Promise<void> {
    const session: MeetingConferenceTO | undefined = await this.navigation.openPopover(
      'MeetingHostConferencePopoverPage',
      { slot: this.slot.row() },
      event,
    );
    if (session) this.session.row.set(session);
  }

  protected scan(): Promise<void> {
    // Scanning a badge cancels the check-in only of guests who were present before the camera was opened. Otherwise a
    // badge that is scanned twice would cancel its own check-in.
    const present = this.scheduled.rows().filter(({ status }) => status === 'COMPLETED');
    const initiallyPresentIds = new Set(present.map(({ id }) => id));
    return this.checkIn.scan(async (badge) => {
      const isBadgeOwner = belongsTo(badge);
      const appointment = this.scheduled
        .rows()
        .find(({ meetingInvitee }) => isBadgeOwner(meetingInvitee?.user));
      if (appointment && presenceOf(appointment)) {
        const result = await this.mark(appointment, !initiallyPresentIds.has(appointment.id));
        if (result.kind === 'info') initiallyPresentIds.delete(appointment.id);
        return result;
      }
      const name = badge.name ?? undefined;
      // Until the guests with a seat have loaded, one of them could be checked in as an extra guest.
      if (this.scheduled.state() !== 'loaded') return outcome('danger', this.failures.scheduled(), name);
      const invitee = !appointment && this.extras.rows().find(({ user }) => isBadgeOwner(user));
      if (invitee) return this.add(invitee);
      if (this.extras.state() !== 'loaded') return outcome('danger', this.failures.extras(), name);
      const refusal = outcome('danger', 'O usuário não faz parte da lista de convidados', name);
      return { ...refusal, heading: 'Usuário não encontrado' };
    });
  }

  protected async mark(appointment: MeetingAppointmentTO, isPresent: boolean): Promise<Outcome> {
    const { id, meetingInvitee } = appointment;
    const name = meetingInvitee?.user?.name;
    const action = isPresent ? 'confirm' : 'cancel';
    const pendingError = this.checkIn.send(
      this.api.send('PUT', path`/meeting/host/conference/presence/${action}/${id}`),
    );
    this.audits.insertMeetingAppointmentConferenceAudit(id, isPresent ? 'ADICIONAR' : 'REMOVER');
    const errorText = await pendingError;
    if (errorText) return outcome('danger', errorText, name);
    const status = isPresent ? 'COMPLETED' : 'PENDING';
    this.scheduled.change((rows) => rows.map((row) => (row.id === id ? { ...row, status } : row)));
    const undo = async (): Promise<Outcome> => {
      const result = await this.mark(appointment, !isPresent);
      // "Desfazer" is offered again only after a failure. Otherwise a double tap would check the guest in again.
      return this.checkIn.show({ ...result, undo: result.kind === 'danger' ? undo : undefined });
    };
    return isPresent ? outcome('success', CONFIRMED, name, undo) : outcome('info', CANCELLED, name, undo);
  }

  protected async add({ id, user }: MeetingFreeInviteeTO): Promise<Outcome> {
    const [sessionId, slotId] = [this.session.id(), this.slot.id()];
    if (!sessionId || !slotId) return outcome('danger', 'Selecione o Conteúdo', user?.name);
    const pendingError = this.checkIn.send(
      this.api.send('PUT', path`/meeting/host/conference/${sessionId}/presence/slot/${slotId}/free/${id}`),
    );
    this.audits.insertMeetingAppointmentConferenceFreeAudit(sessionId, id);
    const errorText = await pendingError;
    if (errorText) return outcome('danger', errorText, user?.name);
    // The list is the same for all sessions. If staff have chosen another one meanwhile, the guest must look absent.
    if (this.session.id() === sessionId) this.letIn.update((ids) => new Set(ids).add(id));
    return outcome('success', CONFIRMED, user?.name);
  }
}
