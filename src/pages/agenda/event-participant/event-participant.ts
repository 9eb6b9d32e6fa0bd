import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { banOutline, calendarOutline, checkmarkCircle, personOutline, qrCodeOutline } from 'ionicons/icons';
import { firstValueFrom, timeout } from 'rxjs';
import { toSafeWebAddress } from '../../../platform/browser';
import { parseBadgeQrCode, type QrBadgePayload } from '../../../records/badge';
import { MediaFailure } from '../../../services/files/camera';
import { Messages } from '../../../services/overlays/messages';
import { PresenceLog } from '../../../services/presence-log';
import { QrScanner, type ScanReport } from '../../../services/qr-scanner';
import { Api, path } from '../../../services/server/api';
import { resendIfResponseWasLost } from '../../../services/server/request-retries';
import { Clock } from '../../../shared/dates/clock';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { LocalNumberPipe } from '../../../shared/local-number';
import { Avatar } from '../../../shared/people/avatar';
import { ui } from '../../../shared/ui';
import { getEventStartDayAndMonth } from '../event-period';
import type { EventTO } from '../records';

addIcons({ banOutline, calendarOutline, checkmarkCircle, personOutline, qrCodeOutline });

/** If the server doesn't respond within this time, the page shows an error. Staff can then scan the badge again. */
const PRESENCE_CONFIRMATION_TIMEOUT_MS = 15_000;

const GUEST_CONFIRMED_TEXT = 'CONVIDADO CONFIRMADO';
const GUEST_CONFIRMATION_FAILED_TEXT = 'ERRO AO CONFIRMAR CONVIDADO, TENTE NOVAMENTE';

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

  protected readonly events = new PagedList<EventTO>(PAGE_SIZE_FOR_ALL_ROWS, () => {
    // Reading this signal reloads the list when a new day begins.
    this.clock.currentDay();
    return this.api.get('/events/listAll', { today: true });
  });
  protected readonly selectableEvents = computed(() =>
    this.events.rows().map((event) => {
      const { day, month } = getEventStartDayAndMonth(event);
      return { id: event.id, text: `${day}/${month}: ${event.title}` };
    }),
  );
  /** The id of the event whose guests are being confirmed. */
  protected readonly selectedEvent = signal<number | undefined>(undefined);
  /** The last scanned badge. `invited` is undefined until the server has responded. */
  protected readonly lastScannedBadge = signal<{ badge: QrBadgePayload; invited?: boolean } | undefined>(
    undefined,
  );
  protected readonly scannedGuestPhotoUrl = computed(() =>
    toSafeWebAddress(this.lastScannedBadge()?.badge.photoS3 ?? undefined),
  );
  /** The number of guests who were confirmed on this device since the page was opened. */
  protected readonly mycount = signal(0);
  private isBadgeScannerOpen = false;
  protected readonly resultTexts = {
    confirmed: GUEST_CONFIRMED_TEXT,
    failed: GUEST_CONFIRMATION_FAILED_TEXT,
  };

  constructor() {
    const sendLog = () => void this.presenceLog.sendStoredLogEntries();
    inject(DestroyRef).onDestroy(sendLog);
    // If the server could not be reached when the user last left this page, the list of confirmed guests is sent now.
    sendLog();
  }

  protected changeEvent(selectedEventId: number): void {
    void this.presenceLog.sendStoredLogEntries();
    this.lastScannedBadge.set(undefined);
    this.selectedEvent.set(selectedEventId);
  }

  protected async scan(): Promise<void> {
    const eventId = this.selectedEvent();
    if (eventId === undefined || this.isBadgeScannerOpen) return;
    this.isBadgeScannerOpen = true;
    try {
      await this.scanner.scan((badgeText) => this.readBadgeAndConfirmPresence(eventId, badgeText));
    } catch (error) {
      this.lastScannedBadge.set(undefined);
      this.showBadgeScanError(error instanceof MediaFailure ? error.message : undefined);
    } finally {
      this.isBadgeScannerOpen = false;
    }
  }

  private async readBadgeAndConfirmPresence(
    eventId: number,
    badgeText: string,
  ): Promise<ScanReport | undefined> {
    const badge = parseBadgeQrCode(badgeText);
    if (!badge) {
      this.lastScannedBadge.set(undefined);
      this.showBadgeScanError();
      return undefined;
    }
    this.lastScannedBadge.set({ badge });
    const invited = await this.confirmGuestPresence(eventId, badge);
    const kind = invited ? 'success' : 'danger';
    const text = invited ? GUEST_CONFIRMED_TEXT : GUEST_CONFIRMATION_FAILED_TEXT;
    // If staff have chosen another event meanwhile, the page must not display the result below that event. The camera
    // closes. Otherwise, it would open again on phones, and the next guests would be confirmed for the previous event.
    if (this.selectedEvent() !== eventId) {
      void this.messages.presentToast(`${this.messages.translate(text)}: ${badge.name ?? ''}`, kind);
      return undefined;
    }
    this.lastScannedBadge.set({ badge, invited });
    return { kind, text, detail: badge.name ?? undefined };
  }

  private async confirmGuestPresence(eventId: number, badge: QrBadgePayload): Promise<boolean> {
    const address = path`/events/${eventId}/participant/${badge.id}`;
    try {
      await firstValueFrom(
        this.api
          .send('PUT', address, null, { status: 'ACCEPTED' })
          .pipe(resendIfResponseWasLost(), timeout(PRESENCE_CONFIRMATION_TIMEOUT_MS)),
      );
    } catch (error) {
      console.error(error);
      return false;
    }
    this.mycount.update((count) => count + 1);
    void this.presenceLog.logScannedBadge(eventId, badge);
    return true;
  }

  private showBadgeScanError(reason = 'Por favor, tente novamente!'): void {
    void this.messages.presentSimpleAlert('Erro ao ler o QR Code!', reason);
  }
}
