import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { alertCircleOutline, checkboxOutline, qrCodeOutline } from 'ionicons/icons';
import { catchError, defer, of, tap, throwError } from 'rxjs';
import type { QrBadgePayload } from '../../../records/badge';
import type { UserTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { resendIfResponseWasLost } from '../../../services/server/request-retries';
import { errorMessageOr, serverMessageOr } from '../../../services/server/server-errors';
import { FactRow } from '../../../shared/fact-row';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadStatus } from '../../../shared/lists/load-status';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { LogisticTO } from '../records';
import { CheckIn, type CheckInResult, createCheckInResult } from '../staff/check-in';
import { ScanBar } from '../staff/scan-bar';

addIcons({ alertCircleOutline, checkboxOutline, qrCodeOutline });

/** After the camera has closed, the last checked-in guest is displayed for this long. */
const SHOW_CHECKED_IN_GUEST_FOR_MS = 6_000;

const HOTEL_CHECK_IN_FAILED_TEXT = 'Erro ao realizar Check-In. Tente novamente';
/** The server sends exactly these error messages. */
const GUEST_NOT_FOUND_ERROR = 'Participante não encontrado';
const NO_AIRPORT_CHECK_IN_ERROR = 'Participante ainda não realizou Check-In no Aeroporto';
const ALREADY_CHECKED_IN_AT_HOTEL_ERROR = 'Participante já realizou Check-In no Hotel';

/** The page on which conference staff check in guests at the hotel by scanning their badges. */
@Component({
  selector: 'page-logistic-host',
  imports: [ui, EmptyCard, FactRow, JobTitlePipe, LoadStatus, PersonRow, PodHeader, ScanBar],
  template: `
    <app-pod-header page="LogisticHost" heading="Check-In Hotel" />
    <ion-content>
      <app-load-status [resource]="logisticResource" />
      @if (currentLogistic(); as current) {
        <section class="card">
          <app-fact-row label="Logística atual:">{{ current.title }}</app-fact-row>
        </section>
      }
      @if (lastCheckedInGuest(); as guest) {
        <section class="card">
          <app-person-row lines="none" [user]="guest" [alternativeName]="guest.fullName" [button]="false">
            <p>{{ guest.company | jobTitle }}</p>
          </app-person-row>
        </section>
        <app-empty-card icon="checkbox-outline" heading="Check-In Confirmado !!" />
      } @else if (logisticResource.hasValue() && !currentLogistic()) {
        <app-empty-card icon="alert-circle-outline" heading="Nenhuma logística atual" />
      } @else if (currentLogistic()) {
        <app-empty-card
          icon="qr-code-outline"
          heading="Toque no botão de Scan abaixo e aponte para o QRCode do participante para realizar o check-in"
        />
      }
    </ion-content>
    <app-scan-bar [checkIn]="checkIn" [disabled]="!currentLogistic()" (scanTapped)="scan()" />
  `,
})
export class LogisticHost {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  protected readonly checkIn = new CheckIn();

  protected readonly logisticResource = rxResource({
    stream: () => this.api.get<LogisticTO | null>('/logistic/current'),
  });
  /** The travel record of the current conference. Undefined if there is no conference now. */
  protected readonly currentLogistic = computed(() => {
    const logistic = this.logisticResource.hasValue() ? this.logisticResource.value() : undefined;
    return logistic?.id ? logistic : undefined;
  });
  protected readonly lastCheckedInGuest = signal<UserTO | undefined>(undefined);
  private guestDisplayTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.guestDisplayTimer));
  }

  protected async scan(): Promise<void> {
    clearTimeout(this.guestDisplayTimer);
    this.lastCheckedInGuest.set(undefined);
    await this.checkIn.scanBadges((badge) => this.doCheckInHotel(badge, false));
    this.guestDisplayTimer = setTimeout(
      () => this.lastCheckedInGuest.set(undefined),
      SHOW_CHECKED_IN_GUEST_FOR_MS,
    );
  }

  private async doCheckInHotel(badge: QrBadgePayload, forceCheckIn: boolean): Promise<CheckInResult> {
    this.lastCheckedInGuest.set(undefined);
    const name = badge.name ?? undefined;
    const address = path`/logistic/${this.currentLogistic()?.id ?? 0}/user/${badge.id}/confirmations/hotel`;
    let isDone = false;
    let attemptCount = 0;
    const errorText = await this.checkIn.sendCheckIn(
      defer(() => {
        attemptCount++;
        return this.api.put<boolean | null>(address, null, { forceCheckIn });
      }).pipe(
        resendIfResponseWasLost(),
        // If the first response was lost, the server has accepted the first attempt and rejects the second.
        catchError((error: unknown) =>
          attemptCount > 1 && serverMessageOr('')(error) === ALREADY_CHECKED_IN_AT_HOTEL_ERROR
            ? of(true)
            : throwError(() => error),
        ),
        tap((done) => (isDone = done === true)),
      ),
      errorMessageOr(HOTEL_CHECK_IN_FAILED_TEXT),
    );
    if (errorText === NO_AIRPORT_CHECK_IN_ERROR && (await this.askToSkipAirportCheckIn()))
      return this.doCheckInHotel(badge, true);
    if (errorText === ALREADY_CHECKED_IN_AT_HOTEL_ERROR)
      return createCheckInResult('info', 'O participante já realizou Check-In no Hotel', name);
    if (errorText === GUEST_NOT_FOUND_ERROR)
      return { ...createCheckInResult('danger', errorText, name), alertTitle: 'Atenção!' };
    if (errorText || !isDone)
      return createCheckInResult('danger', errorText ?? HOTEL_CHECK_IN_FAILED_TEXT, name);
    // Badges can be forged, so the displayed name and photo come from the server.
    const response = await this.busy.run(this.api.get<UserTO | null>(path`/directory/${badge.id}`));
    const guest = (response.ok && response.value) || undefined;
    this.lastCheckedInGuest.set(guest);
    return createCheckInResult('success', 'Check-In realizado com sucesso', guest?.fullName ?? name);
  }

  private askToSkipAirportCheckIn(): Promise<boolean> {
    return this.messages.presentQuestion(
      'Atenção!',
      'O participante ainda não realizou Check-In no Aeroporto. Deseja efeuar o Check-In no Hotel ?',
      'Sim',
      'Não',
    );
  }
}
