import { inject, linkedSignal } from '@angular/core';
import type { Observable } from 'rxjs';
import { type QrBadgePayload, readBadge } from '../../../records/badge';
import { Busy } from '../../../services/busy';
import { MediaFailure } from '../../../services/camera';
import { Messages } from '../../../services/messages';
import { QrScanner, type ScanReport } from '../../../services/qr-scanner';
import type { PagedList } from '../../../shared/lists/paged-list';

/** The result of a check-in, displayed as a message and in the camera view. */
export interface CheckInResult extends ScanReport {
  /** Title of an alert that staff must confirm. Without a title, no alert is displayed. */
  alertTitle?: string;
}

export const createResult = (
  kind: CheckInResult['kind'],
  text: string,
  detail?: string,
  undo?: () => Promise<CheckInResult>,
): CheckInResult => ({ kind, text, detail, undo });

const CHECK_IN_FAILED_TEXT = 'Erro ao realizar check-in. Tente novamente';
const BADGE_UNREADABLE_TEXT = 'Erro ao ler o QR Code. Por favor, tente novamente!';

/**
 * Checks guests in, by a tap in a list or by scanning one badge after another.
 *
 * Changes are sent one at a time, behind the loading indicator. The result of a scan becomes `latest`, which the scan
 * bar displays until the next check-in, or until staff choose another place, such as another session.
 *
 * While the camera is open, it may scan the same badge many times. A check-in that can be undone is sent each time: the
 * page decides what a second scan means. Any other check-in is sent only once, and its result is displayed again.
 */
export class CheckIn {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly scanner = inject(QrScanner);

  private isScanning = false;
  /** The result of the last scan at this place. */
  readonly lastScanResult = linkedSignal<unknown, CheckInResult | undefined>({
    source: () => this.placeId?.(),
    computation: () => undefined,
  });

  constructor(private readonly placeId?: () => number | undefined) {}

  /**
   * Sends a change behind the loading indicator. Phones need the indicator after each badge, as their scanner has
   * closed by then. Returns an error message, or undefined once the server has accepted the change.
   */
  async sendChange(
    request: Observable<unknown>,
    failure: (error: unknown) => string = () => CHECK_IN_FAILED_TEXT,
  ): Promise<string | undefined> {
    const response = await this.busy.run(request);
    if (response.ok) return undefined;
    console.error(response.error);
    return failure(response.error);
  }

  /** Until staff have chosen a sponsor and an hour, a pull loads nothing. */
  explainPullWithoutChoice(list: PagedList<unknown>): void {
    if (list.state() === 'idle')
      void this.messages.presentToast('Selecione o patrocinador e o horário', 'danger');
  }

  async showTapResult(pendingResult: Promise<CheckInResult>): Promise<void> {
    // The displayed result of the last scan may be about the same guest, and out of date now.
    this.lastScanResult.set(undefined);
    const { kind, text, detail = '', alertTitle } = await pendingResult;
    if (alertTitle) return this.messages.presentSimpleAlert(alertTitle, text);
    const phrase = this.messages.translate(text);
    void this.messages.presentToast(kind === 'danger' ? text : `${phrase} ${detail}`, kind);
  }

  /** Passes each scanned badge to `checkInBadge` until the user closes the camera. */
  async scanBadges(checkInBadge: (badge: QrBadgePayload) => Promise<CheckInResult>): Promise<void> {
    // On phones, the last check-in may still be pending after the user has dismissed the indicator: it is displayed
    // again.
    if (this.isScanning) return this.busy.showIndicatorAgain();
    this.isScanning = true;
    this.lastScanResult.set(undefined);
    // The results of check-ins that can't be undone, by the id of the badge.
    const finalResults = new Map<string, CheckInResult>();
    try {
      await this.scanner.scan(async (text) => {
        const badge = readBadge(text);
        if (!badge) return this.showScanResult(createResult('danger', BADGE_UNREADABLE_TEXT));
        const id = String(badge.id);
        const result = await this.showScanResult(finalResults.get(id) ?? checkInBadge(badge));
        if (result.kind === 'success' && !result.undo) finalResults.set(id, result);
        if (result.alertTitle) await this.messages.presentSimpleAlert(result.alertTitle, result.text);
        return result;
      });
    } catch (error) {
      const reason = error instanceof MediaFailure ? error.message : BADGE_UNREADABLE_TEXT;
      void this.messages.presentToast(reason, 'danger');
    } finally {
      this.isScanning = false;
    }
  }

  /** Displays the result of a scan, or of undoing a check-in, in the scan bar. */
  async showScanResult(pendingResult: CheckInResult | Promise<CheckInResult>): Promise<CheckInResult> {
    const result = await pendingResult;
    this.lastScanResult.set(result);
    return result;
  }
}
