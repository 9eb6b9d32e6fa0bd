import { inject, linkedSignal } from '@angular/core';
import type { Observable } from 'rxjs';
import { type QrBadgePayload, readBadge } from '../../../records/badge';
import { Busy } from '../../../services/busy';
import { MediaFailure } from '../../../services/camera';
import { Messages } from '../../../services/messages';
import { QrScanner, type ScanReport } from '../../../services/qr-scanner';
import type { PagedList } from '../../../shared/lists/paged-list';

/** What came of a change, as messages and the camera's view tell it. */
export interface Outcome extends ScanReport {
  /** The title of an alert that staff have to confirm. Without a title, a tap leads to a toast. */
  heading?: string;
}

export const outcome = (
  kind: Outcome['kind'],
  text: string,
  detail?: string,
  undo?: () => Promise<Outcome>,
): Outcome => ({ kind, text, detail, undo });

const FAILURE = 'Erro ao realizar check-in. Tente novamente';
const UNREADABLE = 'Erro ao ler o QR Code. Por favor, tente novamente!';

/** How staff let people in `at` a place: by a tap in a list, or badge after badge before the camera. */
export class CheckIn {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly scanner = inject(QrScanner);

  private isScanning = false;
  /** The latest badge there, and what came of it. */
  readonly latest = linkedSignal<unknown, Outcome | undefined>({
    source: () => this.placeId?.(),
    computation: () => undefined,
  });

  constructor(private readonly placeId?: () => number | undefined) {}

  /**
   * Sends a change behind the blocking indicator, which phones need after each badge: their scanner has closed by then.
   * Returns the message for a failure, or nothing once the server has accepted the change.
   */
  async send(
    request: Observable<unknown>,
    failure: (error: unknown) => string = () => FAILURE,
  ): Promise<string | undefined> {
    const answer = await this.busy.run(request);
    if (answer.ok) return undefined;
    console.error(answer.error);
    return failure(answer.error);
  }

  /** The list stays empty, and a pull loads nothing, until a sponsor and an hour are chosen. */
  explainPull(list: PagedList<unknown>): void {
    if (list.state() === 'idle')
      void this.messages.presentToast('Selecione o patrocinador e o horário', 'danger');
  }

  async tap(change: Promise<Outcome>): Promise<void> {
    // What came of a badge before may no longer hold.
    this.latest.set(undefined);
    const { kind, text, detail = '', heading } = await change;
    if (heading) return this.messages.presentSimpleAlert(heading, text);
    const phrase = this.messages.translate(text);
    void this.messages.presentToast(kind === 'danger' ? text : `${phrase} ${detail}`, kind);
  }

  /** Until the camera is closed. */
  async scan(take: (badge: QrBadgePayload) => Promise<Outcome>): Promise<void> {
    // On phones, the server may still not have responded to the last badge: the indicator then shows again.
    if (this.isScanning) return this.busy.resume();
    this.isScanning = true;
    this.latest.set(undefined);
    // What can't be taken back is done once, however often the badge is shown.
    const done = new Map<string, Outcome>();
    try {
      await this.scanner.scan(async (text) => {
        const badge = readBadge(text);
        if (!badge) return this.show(outcome('danger', UNREADABLE));
        const id = String(badge.id);
        const told = await this.show(done.get(id) ?? take(badge));
        if (told.kind === 'success' && !told.undo) done.set(id, told);
        if (told.heading) await this.messages.presentSimpleAlert(told.heading, told.text);
        return told;
      });
    } catch (error) {
      const reason = error instanceof MediaFailure ? error.message : UNREADABLE;
      void this.messages.presentToast(reason, 'danger');
    } finally {
      this.isScanning = false;
    }
  }

  /** For what came of a badge, and of taking it back. */
  async show(change: Outcome | Promise<Outcome>): Promise<Outcome> {
    const told = await change;
    this.latest.set(told);
    return told;
  }
}
