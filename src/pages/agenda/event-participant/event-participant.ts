import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { banOutline, calendarOutline, checkmarkCircle, personOutline, qrCodeOutline } from 'ionicons/icons';
import { firstValueFrom, timeout } from 'rxjs';
import { toWebAddress } from '../../../platform/browser';
import { type QrBadgePayload, readBadge } from '../../../records/badge';
import { Api, path } from '../../../services/api';
import { MediaFailure } from '../../../services/camera';
import { Messages } from '../../../services/messages';
import { PresenceLog } from '../../../services/presence-log';
import { QrScanner, type ScanReport } from '../../../services/qr-scanner';
import { Clock } from '../../../shared/dates/clock';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { LocalNumberPipe } from '../../../shared/local-number';
import { Avatar } from '../../../shared/people/avatar';
import { ui } from '../../../shared/ui';
import { getStartDayAndMonth } from '../event-period';
import type { EventTO } from '../records';

addIcons({ banOutline, calendarOutline, checkmarkCircle, personOutline, qrCodeOutline });

/** If the server doesn't respond within this time, the page shows an error. Staff can then scan the badge again. */
const PRESENCE_CONFIRMATION_TIMEOUT_MS = 15_000;

const PRESENCE_CONFIRMED_TEXT = 'CONVIDADO CONFIRMADO';
const PRESENCE_NOT_CONFIRMED_TEXT = 'ERRO AO CONFIRMAR CONVIDADO, TENTE NOVAMENTE';

/** Staff at the entrance of an event scan the guests' badges on this page to confirm their presence. */
@Component({
  selector: 'page-event-participant',
  imports: [ui, Avatar, EmptyCard, ListStatus, LocalNumberPipe, PodHeader, TranslatePipe],
  templateUrl: './event-participant.html',
  styleUrl: './event-participant.scss',
})
export class EventParticipant {
  private readonly api = inject(Api);
  private readonly clock = inject(Clock);
  private readonly presenceLog = inject(PresenceLog);
  private readonly messages = inject(Messages);
  private readonly scanner = inject(QrScanner);

  protected readonly events = new PagedList<EventTO>(ALL_ROWS, () => {
    // Reading this signal reloads the list when a new day begins.
    this.clock.currentDay();
    return this.api.get('/events/listAll', { today: true });
  });
  protected readonly eventChoices = computed(() =>
    this.events.rows().map((event) => {
      const { day, month } = getStartDayAndMonth(event);
      return { id: event.id, text: `${day}/${month}: ${event.title}` };
    }),
  );
  protected readonly selectedEvent = signal<number | undefined>(undefined);
  /** The last scanned badge. `invited` is undefined until the server has responded. */
  protected readonly lastScannedBadge = signal<{ badge: QrBadgePayload; invited?: boolean } | undefined>(
    undefined,
  );
  protected readonly guestPhoto = computed(() =>
    toWebAddress(this.lastScannedBadge()?.badge.photoS3 ?? undefined),
  );
  protected readonly mycount = signal(0);
  private isScanning = false;
  protected readonly resultTexts = {
    confirmed: PRESENCE_CONFIRMED_TEXT,
    failed: PRESENCE_NOT_CONFIRMED_TEXT,
  };

  constructor() {
    const sendLog = () => void this.presenceLog.sendEntries();
    inject(DestroyRef).onDestroy(sendLog);
    // If the server could not be reached when the user last left this page, the list of confirmed guests is sent now.
    sendLog();
  }

  protected changeEvent(selectedEventId: number): void {
    void this.presenceLog.sendEntries();
    this.lastScannedBadge.set(undefined);
    this.selectedEvent.set(selectedEventId);
  }

  protected async scan(): Promise<void> {
    const eventId = this.selectedEvent();
    if (eventId === undefined || this.isScanning) return;
    this.isScanning = true;
    try {
      await this.scanner.scan((badgeText) => this.confirmPresenceByBadge(eventId, badgeText));
    } catch (error) {
      this.lastScannedBadge.set(undefined);
      this.showScanError(error instanceof MediaFailure ? error.message : undefined);
    } finally {
      this.isScanning = false;
    }
  }

  private async confirmPresenceByBadge(eventId: number, badgeText: string): Promise<ScanReport | undefined> {
    const badge = readBadge(badgeText);
    if (!badge) {
      this.lastScannedBadge.set(undefined);
      this.showScanError();
      return undefined;
    }
    this.lastScannedBadge.set({ badge });
    const invited = await this.confirmPresence(eventId, badge);
    this.lastScannedBadge.set({ badge, invited });
    const detail = badge.name ?? undefined;
    return invited
      ? { kind: 'success', text: PRESENCE_CONFIRMED_TEXT, detail }
      : { kind: 'danger', text: PRESENCE_NOT_CONFIRMED_TEXT, detail };
  }

  private async confirmPresence(eventId: number, badge: QrBadgePayload): Promise<boolean> {
    const address = path`/events/${eventId}/participant/${badge.id}`;
    try {
      await firstValueFrom(
        this.api
          .send('PUT', address, null, { status: 'ACCEPTED' })
          .pipe(timeout(PRESENCE_CONFIRMATION_TIMEOUT_MS)),
      );
    } catch (error) {
      console.error(error);
      return false;
    }
    this.mycount.update((count) => count + 1);
    void this.presenceLog.addBadge(eventId, badge);
    return true;
  }

  private showScanError(reason = 'Por favor, tente novamente!'): void {
    void this.messages.presentSimpleAlert('Erro ao ler o QR Code!', reason);
  }
}
