import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { banOutline, calendarOutline, checkmarkCircle, personOutline, qrCodeOutline } from 'ionicons/icons';
import { firstValueFrom, timeout } from 'rxjs';
import { webAddress } from '../../../platform/browser';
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
import { dayBlock } from '../period';
import type { EventTO } from '../records';

addIcons({ banOutline, calendarOutline, checkmarkCircle, personOutline, qrCodeOutline });

/**
 * Without a response after this time the confirmation counts as failed, so that the queue at the entrance doesn't wait
 * for a lost network. The badge can be scanned again.
 */
const PATIENCE = 15_000;

const CONFIRMED = 'CONVIDADO CONFIRMADO';
const FAILED = 'ERRO AO CONFIRMAR CONVIDADO, TENTE NOVAMENTE';

/** For the staff at the entrance of an event: scanning a guest's badge confirms that the guest is present. */
@Component({
  selector: 'page-event-participant',
  imports: [ui, Avatar, EmptyCard, ListStatus, LocalNumberPipe, PodHeader, TranslatePipe],
  templateUrl: './event-participant.html',
  styleUrl: './event-participant.scss',
})
export class EventParticipant {
  private readonly api = inject(Api);
  private readonly clock = inject(Clock);
  private readonly log = inject(PresenceLog);
  private readonly messages = inject(Messages);
  private readonly scanner = inject(QrScanner);

  protected readonly events = new PagedList<EventTO>(ALL_ROWS, () => {
    // Reading the day reloads the list at midnight, even if the page stays open.
    this.clock.day();
    return this.api.get('/events/listAll', { today: true });
  });
  protected readonly choices = computed(() =>
    this.events.rows().map((event) => {
      const { day, month } = dayBlock(event);
      return { id: event.id, text: `${day}/${month}: ${event.title}` };
    }),
  );
  protected readonly selectedEvent = signal<number | undefined>(undefined);
  /** The badge that was scanned last. `invited` is undefined until the server has responded. */
  protected readonly shown = signal<{ badge: QrBadgePayload; invited?: boolean } | undefined>(undefined);
  protected readonly photo = computed(() => webAddress(this.shown()?.badge.photoS3 ?? undefined));
  protected readonly mycount = signal(0);
  private isScanning = false;
  protected readonly texts = { confirmed: CONFIRMED, failed: FAILED };

  constructor() {
    const sendLog = () => void this.log.send();
    inject(DestroyRef).onDestroy(sendLog);
    // Sends confirmed guests from an earlier visit to the page, if the server could not be reached then.
    sendLog();
  }

  protected changeEvent(id: number): void {
    void this.log.send();
    this.shown.set(undefined);
    this.selectedEvent.set(id);
  }

  protected async scan(): Promise<void> {
    const eventId = this.selectedEvent();
    if (eventId === undefined || this.isScanning) return;
    this.isScanning = true;
    try {
      await this.scanner.scan((badgeText) => this.take(eventId, badgeText));
    } catch (error) {
      this.shown.set(undefined);
      this.warn(error instanceof MediaFailure ? error.message : undefined);
    } finally {
      this.isScanning = false;
    }
  }

  private async take(eventId: number, badgeText: string): Promise<ScanReport | undefined> {
    const badge = readBadge(badgeText);
    if (!badge) {
      this.shown.set(undefined);
      this.warn();
      return undefined;
    }
    this.shown.set({ badge });
    const invited = await this.confirm(eventId, badge);
    this.shown.set({ badge, invited });
    const detail = badge.name ?? undefined;
    return invited ? { kind: 'success', text: CONFIRMED, detail } : { kind: 'danger', text: FAILED, detail };
  }

  private async confirm(eventId: number, badge: QrBadgePayload): Promise<boolean> {
    const address = path`/events/${eventId}/participant/${badge.id}`;
    try {
      await firstValueFrom(
        this.api.send('PUT', address, null, { status: 'ACCEPTED' }).pipe(timeout(PATIENCE)),
      );
    } catch (error) {
      console.error(error);
      return false;
    }
    this.mycount.update((count) => count + 1);
    void this.log.add(eventId, badge);
    return true;
  }

  private warn(reason = 'Por favor, tente novamente!'): void {
    void this.messages.presentSimpleAlert('Erro ao ler o QR Code!', reason);
  }
}
