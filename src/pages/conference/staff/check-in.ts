import { inject, linkedSignal } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { parseBadgeQrCode, type QrBadgePayload } from '../../../records/badge';
import { MediaFailure } from '../../../services/files/camera';
import { Busy, type Outcome } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { QrScanner, type ScanReport } from '../../../services/qr-scanner';
import { resendIfResponseWasLost } from '../../../services/server/request-retries';
import type { PagedList } from '../../../shared/lists/paged-list';

/** The result of a check-in. It is displayed as a message, or in the camera view after a scan. */
export interface CheckInResult extends ScanReport {
  /** The title of a dialog that staff must confirm. Without a title, no dialog is displayed. */
  alertTitle?: string;
}

export const createCheckInResult = (
  kind: CheckInResult['kind'],
  text: string,
  detail?: string,
  undo?: () => Promise<CheckInResult>,
): CheckInResult => ({ kind, text, detail, undo });

const CHECK_IN_FAILED_TEXT = 'Erro ao realizar check-in. Tente novamente';
const BADGE_UNREADABLE_TEXT = 'Erro ao ler o QR Code. Por favor, tente novamente!';

/**
 * Checks in guests when conference staff tap a row or scan a badge.
 *
 * The result of the last scan is displayed until the next check-in, or until staff choose another session or sponsor.
 *
 * The camera may scan the same badge several times. If a check-in can be undone, the page decides for each scan whether
 * to undo it. All other check-ins are sent only once, and later scans display the first result again.
 */
export class CheckIn {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly scanner = inject(QrScanner);

  private isScanningBadges = false;
  private scanStartTime = 0;
  /** The result of the last scan. It is cleared when staff choose another session or sponsor. */
  readonly lastScanResult = linkedSignal<unknown, CheckInResult | undefined>({
    source: () => this.placeId?.(),
    computation: () => undefined,
  });

  constructor(private readonly placeId?: () => number | undefined) {}

  /**
   * Sends a check-in to the server and shows a loading indicator. Returns an error message, or undefined if the server
   * has accepted the check-in.
   */
  async sendCheckIn(
    request: Observable<unknown>,
    failure: (error: unknown) => string = () => CHECK_IN_FAILED_TEXT,
  ): Promise<string | undefined> {
    const response = await this.busy.run(request);
    if (response.ok) return undefined;
    console.error(response.error);
    return failure(response.error);
  }

  /**
   * Finds a guest in the displayed list. If the guest is missing there, searches the server's current list, because the
   * guest may have been invited after the list was loaded.
   */
  async findGuest<Guest>(
    displayedGuests: readonly Guest[],
    currentGuests: Observable<Guest[]>,
    isWanted: (guest: Guest) => boolean,
  ): Promise<Outcome<Guest | undefined>> {
    const displayed = displayedGuests.find(isWanted);
    if (displayed) return { ok: true, value: displayed };
    return this.busy.run(
      currentGuests.pipe(
        resendIfResponseWasLost(),
        map((guests) => guests.find(isWanted)),
      ),
    );
  }

  /** If staff pull down the list before they have chosen a sponsor and an hour, asks them to choose both. */
  remindStaffToChooseSponsorAndHour(guestList: PagedList<unknown>): void {
    if (guestList.state() === 'idle')
      void this.messages.presentToast('Selecione o patrocinador e o horário', 'danger');
  }

  async showCheckInResultAfterTap(pendingResult: Promise<CheckInResult>): Promise<void> {
    // Hides the result of the last scan, which may be out of date after this tap.
    this.lastScanResult.set(undefined);
    await this.showCheckInResultAsMessage(await pendingResult);
  }

  /** Opens the camera and passes each scanned badge to `checkInBadge` until the camera is closed. */
  async scanBadges(checkInBadge: (badge: QrBadgePayload) => Promise<CheckInResult>): Promise<void> {
    // On phones, the camera is closed while a check-in is pending. If staff then close the loading indicator and tap
    // "Scan" again, the indicator is displayed again instead of a second camera.
    if (this.isScanningBadges) return this.busy.reopenLoadingIndicator(this.scanStartTime);
    this.isScanningBadges = true;
    this.scanStartTime = performance.now();
    this.lastScanResult.set(undefined);
    const placeId = this.placeId?.();
    // The results of check-ins that can't be undone, by the badge's id.
    const finalResults = new Map<string, CheckInResult>();
    try {
      await this.scanner.scan(async (text) => {
        const badge = parseBadgeQrCode(text);
        if (!badge)
          return this.showCheckInResultAfterScan(createCheckInResult('danger', BADGE_UNREADABLE_TEXT));
        const id = String(badge.id);
        const result = await this.showCheckInResultAfterScan(finalResults.get(id) ?? checkInBadge(badge));
        if (result.kind === 'success' && !result.undo) finalResults.set(id, result);
        // On phones, the camera would open again after a success, although staff have chosen another session or sponsor.
        if (this.placeId?.() !== placeId) return undefined;
        if (result.alertTitle) await this.messages.presentSimpleAlert(result.alertTitle, result.text);
        return result;
      });
    } catch (error) {
      const reason = error instanceof MediaFailure ? error.message : BADGE_UNREADABLE_TEXT;
      void this.messages.presentToast(reason, 'danger');
    } finally {
      this.isScanningBadges = false;
    }
  }

  /**
   * Displays the result of a scan in the page's footer, or as a message if staff have chosen another session or sponsor
   * meanwhile. The result of "Desfazer" (undo) is displayed there, too.
   */
  async showCheckInResultAfterScan(
    pendingResult: CheckInResult | Promise<CheckInResult>,
  ): Promise<CheckInResult> {
    const placeId = this.placeId?.();
    const result = await pendingResult;
    if (this.placeId?.() === placeId) this.lastScanResult.set(result);
    else void this.showCheckInResultAsMessage(result);
    return result;
  }

  private async showCheckInResultAsMessage(result: CheckInResult): Promise<void> {
    const { kind, text, detail = '', alertTitle } = result;
    if (alertTitle) return this.messages.presentSimpleAlert(alertTitle, text);
    const phrase = this.messages.translate(text);
    void this.messages.presentToast(kind === 'danger' ? text : `${phrase} ${detail}`, kind);
  }
}
