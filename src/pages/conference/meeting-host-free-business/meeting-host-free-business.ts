import { Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { briefcase, peopleOutline, time } from 'ionicons/icons';
import { defer, EMPTY, merge, type Observable, of, switchMap, tap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Drafts } from '../../../services/drafts';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { resendIfResponseWasLost } from '../../../services/server/request-retries';
import { errorMessageOr, isServerUnreachableError } from '../../../services/server/server-errors';
import { FactRow } from '../../../shared/fact-row';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import { MeetingAuditService } from '../meeting-audit';
import type { MeetingFreeInviteeTO, MeetingSponsorTO } from '../records';
import { CheckIn, type CheckInResult, createCheckInResult } from '../staff/check-in';
import { FreeGuests, trackCheckedInGuestIds } from '../staff/free-guests';
import { ListChoice } from '../staff/list-choice';
import { ScanBar } from '../staff/scan-bar';

addIcons({ briefcase, peopleOutline, time });

/** The server sends exactly this text when it rejects a visit. */
const OUTSIDE_VISITING_HOURS_TEXT = 'Você está fora da faixa de horário permitida';
const CHECK_IN_FAILED_TEXT = 'Erro ao realizar check-in. Tente novamente';
const VISIT_MAY_BE_COUNTED_TEXT = 'O servidor não respondeu. A presença pode ter sido contada.';

/** The page on which staff check in guests who visit a sponsor without an appointment. */
@Component({
  selector: 'page-meeting-host-free-business',
  imports: [ui, EmptyCard, FactRow, FreeGuests, ListContent, ListStatus, PodHeader, ScanBar, TranslatePipe],
  template: `
    <app-pod-header page="MeetingHostFreeBusiness" heading="Visitas de negócios">
      @if (chosenSponsor.id() && !isOutsideVisitingHours()) {
        <ion-button
          [attr.aria-label]="'Selecione o Patrocinador' | translate"
          (click)="chooseSponsor($event)"
        >
          <ion-icon slot="icon-only" name="briefcase" />
        </ion-button>
      }
    </app-pod-header>
    <app-list-content [list]="invitees" (ionRefresh)="checkIn.remindStaffToChooseSponsorAndHour(invitees)">
      <app-list-status [list]="sponsors">
        <app-empty-card icon="briefcase" heading="Não há Patrocinadores disponíveis" />
      </app-list-status>
      @if (chosenSponsor.id() && !isOutsideVisitingHours()) {
        <section class="card">
          <app-fact-row label="Patrocinador:">{{ chosenSponsor.row()?.user?.name }}</app-fact-row>
        </section>
        <ion-list-header>{{ 'Participantes' | translate }}</ion-list-header>
      }
      <app-free-guests
        [list]="invitees"
        [checkedInIds]="checkedInIds()"
        (checkInTapped)="checkIn.showCheckInResultAfterTap(checkInGuestAtSponsor($event))"
      />
      @if (isOutsideVisitingHours()) {
        <app-empty-card icon="time" [heading]="outsideVisitingHoursText" />
      } @else {
        <app-empty-card icon="people-outline" heading="Não há participantes" />
      }
    </app-list-content>
    <app-scan-bar [checkIn]="checkIn" [disabled]="!canStaffCheckInGuests()" (scanTapped)="scan()" />
  `,
})
export class MeetingHostFreeBusiness {
  private readonly api = inject(Api);
  private readonly audits = inject(MeetingAuditService);
  private readonly drafts = inject(Drafts);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  protected readonly outsideVisitingHoursText = OUTSIDE_VISITING_HOURS_TEXT;
  /** Sponsors receive guests without an appointment only at certain hours. */
  protected readonly isOutsideVisitingHours = signal(false);
  protected readonly sponsors = new PagedList<MeetingSponsorTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/meeting/host/appointment/sponsor/list'),
  );
  protected readonly chosenSponsor = new ListChoice(this.sponsors);
  protected readonly checkIn = new CheckIn(this.chosenSponsor.id);
  protected readonly invitees = new PagedList<MeetingFreeInviteeTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      if (!this.chosenSponsor.id()) return undefined;
      return this.api.get<boolean | null>('/meeting/admin/free/appointment/check/list').pipe(
        tap((isClosed) => this.isOutsideVisitingHours.set(isClosed === true)),
        switchMap((isClosed) => (isClosed ? of([]) : this.loadInvitees())),
      );
    },
    { hidesPreviousRows: true },
  );
  protected readonly checkedInIds = trackCheckedInGuestIds(this.invitees);
  /** True if the guests have loaded. If only a refresh has failed, the displayed guests can still be checked in. */
  protected readonly canStaffCheckInGuests = computed(() => {
    const { state, rows } = this.invitees;
    return (
      !this.isOutsideVisitingHours() && (state() === 'loaded' || (state() === 'failed' && rows().length > 0))
    );
  });

  constructor() {
    repeatWhilePageIsVisible(() => this.invitees.refresh());
  }

  protected async chooseSponsor(event: Event): Promise<void> {
    const sponsor: MeetingSponsorTO | undefined = await this.navigation.openPopover(
      'MeetingHostSponsorPopoverPage',
      {},
      event,
    );
    if (sponsor) this.chosenSponsor.row.set(sponsor);
  }

  protected scan(): Promise<void> {
    const sponsorId = this.chosenSponsor.id();
    return this.checkIn.scanBadges(async ({ id, name }) => {
      const invitee = await this.checkIn.findGuest(
        this.invitees.rows(),
        this.loadInvitees(),
        ({ user }) => String(user?.id) === String(id),
      );
      if (!invitee.ok) return createCheckInResult('danger', CHECK_IN_FAILED_TEXT, name ?? undefined);
      if (invitee.value) return this.checkInGuestAtSponsor(invitee.value, sponsorId);
      const reason = 'O usuário não faz parte da lista de visita de negócios';
      return {
        ...createCheckInResult('danger', reason, name ?? undefined),
        alertTitle: 'Usuário não encontrado',
      };
    });
  }

  protected async checkInGuestAtSponsor(
    { id, user }: MeetingFreeInviteeTO,
    sponsorId = this.chosenSponsor.id(),
  ): Promise<CheckInResult> {
    if (!sponsorId) return createCheckInResult('danger', 'Selecione o Patrocinador', user?.name);
    // The server may have counted a visit although its response was lost. The server can't tell whether it has, so the
    // device remembers the visit, and staff decide whether to count the visit again.
    const visitWithoutResponse = `visit without response ${sponsorId} ${id}`;
    if (this.drafts.readDraft(visitWithoutResponse) && !(await this.askToCountVisitAgain()))
      return createCheckInResult('danger', VISIT_MAY_BE_COUNTED_TEXT, user?.name);
    let isAllowed = false;
    const check = this.api
      .getText(path`/meeting/admin/free/appointment/check/three/${id}`)
      .pipe(resendIfResponseWasLost());
    const visit = defer(() => {
      isAllowed = true;
      // Stored before sending, because staff may reload the page before the server responds.
      this.drafts.writeDraft(visitWithoutResponse, VISIT_MAY_BE_COUNTED_TEXT);
      // Not sent again if the response was lost, because the server counts each request as a visit.
      return this.api.send('PUT', path`/meeting/host/appointment/${sponsorId}/presence/slot/0/free/${id}`);
    });
    const report = defer(() => {
      this.audits.insertMeetingAppointmentSponsorFreeAudit(sponsorId, id);
      return EMPTY;
    });
    // One loading indicator covers both requests. Between two indicators, a second tap would count a second visit.
    const countedVisit = check.pipe(switchMap(() => merge(visit, report)));
    const errorText = await this.checkIn.sendCheckIn(countedVisit, (error) => {
      if (!isAllowed) return errorMessageOr(CHECK_IN_FAILED_TEXT)(error);
      return isServerUnreachableError(error) ? VISIT_MAY_BE_COUNTED_TEXT : CHECK_IN_FAILED_TEXT;
    });
    if (errorText === OUTSIDE_VISITING_HOURS_TEXT) this.invitees.reload();
    if (errorText && !isAllowed)
      return { ...createCheckInResult('danger', errorText, user?.name), alertTitle: 'Atenção' };
    if (errorText !== VISIT_MAY_BE_COUNTED_TEXT) this.drafts.writeDraft(visitWithoutResponse, '');
    if (errorText) return createCheckInResult('danger', errorText, user?.name);
    // Staff may have chosen another sponsor in the meantime, whose list must not display the guest as present.
    if (this.chosenSponsor.id() === sponsorId) this.checkedInIds.update((ids) => new Set(ids).add(id));
    return createCheckInResult('success', 'Presença em Reunião de negócios para:', user?.name);
  }

  private askToCountVisitAgain(): Promise<boolean> {
    return this.messages.presentQuestion(
      'Atenção',
      'A presença pode ter sido contada. Deseja contar mais uma vez?',
      'Sim',
      'Não',
    );
  }

  private loadInvitees(): Observable<MeetingFreeInviteeTO[]> {
    return this.api.getList('/meeting/host/invitee/list');
  }
}
