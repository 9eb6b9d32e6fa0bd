import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { alertCircleOutline, checkboxOutline, qrCodeOutline } from 'ionicons/icons';
import { tap } from 'rxjs';
import type { QrBadgePayload } from '../../../records/badge';
import type { UserTO } from '../../../records/records';
import { Api, path } from '../../../services/api';
import { Busy, errorMessageOr } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { FactRow } from '../../../shared/fact-row';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadStatus } from '../../../shared/lists/load-status';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { LogisticTO } from '../records';
import { CheckIn, type Outcome, outcome } from '../staff/check-in';
import { ScanBar } from '../staff/scan-bar';

addIcons({ alertCircleOutline, checkboxOutline, qrCodeOutline });

/** The last guest stays displayed for this long after the camera has closed. */
const GLANCE = 6_000;

const FAILURE = 'Erro ao realizar Check-In. Tente novamente';
/** Error messages of the server, compared word for word. */
const NOT_FOUND = 'Participante não encontrado';
const NOT_LANDED = 'Participante ainda não realizou Check-In no Aeroporto';
const HERE_ALREADY = 'Participante já realizou Check-In no Hotel';

/** Check-in at the conference's hotel: staff scan the guests' badges. */
@Component({
  selector: 'page-logistic-host',
  imports: [ui, EmptyCard, FactRow, JobTitlePipe, LoadStatus, PersonRow, PodHeader, ScanBar],
  template: `
    <app-pod-header page="LogisticHost" heading="Check-In Hotel" />
    <ion-content>
      <app-load-status [of]="logistic" />
      @if (current(); as current) {
        <section class="card">
          <app-fact-row label="Logística atual:">{{ current.title }}</app-fact-row>
        </section>
      }
      @if (guest(); as guest) {
        <section class="card">
          <app-person-row lines="none" [user]="guest" [name]="guest.fullName" [button]="false">
            <p>{{ guest.company | jobTitle }}</p>
          </app-person-row>
        </section>
        <app-empty-card icon="checkbox-outline" heading="Check-In Confirmado !!" />
      } @else if (logistic.hasValue() && !current()) {
        <app-empty-card icon="alert-circle-outline" heading="Nenhuma logística atual" />
      } @else if (current()) {
        <app-empty-card
          icon="qr-code-outline"
          heading="Toque no botão de Scan abaixo e aponte para o QRCode do participante para realizar o check-in"
        />
      }
    </ion-content>
    <app-scan-bar [of]="checkIn" [disabled]="!current()" (scan)="scan()" />
  `,
})
export class LogisticHost {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  protected readonly checkIn = new CheckIn();

  protected readonly logistic = rxResource({
    stream: () => this.api.get<LogisticTO | null>('/logistic/current'),
  });
  /** The travel record of the current conference. A record without an id means that there is no current conference. */
  protected readonly current = computed(() => {
    const logistic = this.logistic.hasValue() ? this.logistic.value() : undefined;
    return logistic?.id ? logistic : undefined;
  });
  /** The guest who was checked in last. */
  protected readonly guest = signal<UserTO | undefined>(undefined);
  private leaving?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.leaving));
  }

  protected async scan(): Promise<void> {
    clearTimeout(this.leaving);
    this.guest.set(undefined);
    await this.checkIn.scan((badge) => this.doCheckInHotel(badge, false));
    this.leaving = setTimeout(() => this.guest.set(undefined), GLANCE);
  }

  private async doCheckInHotel(badge: QrBadgePayload, forceCheckIn: boolean): Promise<Outcome> {
    this.guest.set(undefined);
    const name = badge.name ?? undefined;
    const address = path`/logistic/${this.current()?.id ?? 0}/user/${badge.id}/confirmations/hotel`;
    let isDone = false;
    const errorText = await this.checkIn.send(
      this.api
        .put<boolean | null>(address, null, { forceCheckIn })
        .pipe(tap((done) => (isDone = done === true))),
      errorMessageOr(FAILURE),
    );
    if (errorText === NOT_LANDED && (await this.isForced())) return this.doCheckInHotel(badge, true);
    if (errorText === HERE_ALREADY)
      return outcome('info', 'O participante já realizou Check-In no Hotel', name);
    if (errorText === NOT_FOUND) return { ...outcome('danger', errorText, name), heading: 'Atenção!' };
    if (errorText || !isDone) return outcome('danger', errorText ?? FAILURE, name);
    // Anybody can print a badge, so the displayed name and photo come from the server.
    const response = await this.busy.run(this.api.get<UserTO | null>(path`/directory/${badge.id}`));
    const guest = (response.ok && response.value) || undefined;
    this.guest.set(guest);
    return outcome('success', 'Check-In realizado com sucesso', guest?.fullName ?? name);
  }

  private isForced(): Promise<boolean> {
    return this.messages.presentQuestion(
      'Atenção!',
      'O participante ainda não realizou Check-In no Aeroporto. Deseja efeuar o Check-In no Hotel ?',
      'Sim',
      'Não',
    );
  }
}
