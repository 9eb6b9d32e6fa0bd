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

/** How staff confirm and cancel the presence of a list's guests, for example at the door of a session. */
export interface PresenceList<Guest> {
  guests: PagedList<Guest>;
  getName: (guest: Guest) => string | undefined;
  /** True if staff have confirmed the guest's presence. On the check-out tab: true if they have checked the guest out. */
  isDone: (guest: Guest) => boolean;
  /** Returns the fields of the guest that change when staff confirm or cancel. */
  getChangedFields: (isDone: boolean) => Partial<Guest>;
  /**
   * Creates the request that confirms or cancels. `isSecondAttempt` is true after an error: the server may already have
   * accepted the first attempt, which the second must not reverse.
   */
  createRequest: (guest: Guest, isDone: boolean, isSecondAttempt: boolean) => Observable<unknown>;
  resultTexts: { done: string; undone: string; failure: string };
  /** Reports the change to the server's audit log. */
  reportToAuditLog?: (guest: Guest, isDone: boolean) => void;
}

/** An error message is displayed for this long. Meanwhile, a tap on the same guest repeats the failed change. */
const REPEAT_FAILED_CHANGE_FOR_MS = 6_000;

const CHECK_IN_FAILED_TEXT = 'Erro ao realizar check-in. Tente novamente';
const BADGE_UNREADABLE_TEXT = 'Erro ao ler o QR Code. Por favor, tente novamente!';

/**
 * Checks in guests when conference staff tap a row or scan a badge.
 *
 * A second attempt must never cancel the first. The server may have accepted a change whose response was lost. The list
 * then refreshes, and the guest's button means the opposite while staff still read "Tente novamente". So while an error
 * message is displayed, the failed change is repeated, whatever the list displays. A scan repeats a failed check-in even
 * later, because the camera may cover the message, and the guest is at the door.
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
  /** The last change of each guest if it has failed, by the guest's id. True if the guest's presence was confirmed. */
  private readonly failedChanges = new Map<number, boolean>();
  private lastErrorAt = -REPEAT_FAILED_CHANGE_FOR_MS;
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
   * Confirms or cancels a guest's presence. After a scan, `scannedIsDone` says which. If the last change of the guest has
   * failed, repeats it instead.
   */
  async changePresence<Guest extends { id: number }>(
    list: PresenceList<Guest>,
    guest: Guest,
    scannedIsDone?: boolean,
  ): Promise<CheckInResult> {
    const { id } = guest;
    const failedChange = this.failedChanges.get(id);
    const mustRepeat =
      (scannedIsDone !== undefined && failedChange === true) ||
      performance.now() < this.lastErrorAt + REPEAT_FAILED_CHANGE_FOR_MS;
    const isDone = (mustRepeat ? failedChange : undefined) ?? scannedIsDone ?? !list.isDone(guest);
    const { resultTexts } = list;
    const name = list.getName(guest);
    const request = list.createRequest(guest, isDone, failedChange !== undefined);
    const pendingError = this.sendCheckIn(request, () => resultTexts.failure);
    list.reportToAuditLog?.(guest, isDone);
    const errorText = await pendingError;
    if (errorText) {
      this.failedChanges.set(id, isDone);
      this.lastErrorAt = performance.now();
      return createCheckInResult('danger', errorText, name);
    }
    this.failedChanges.delete(id);
    list.guests.changeRows((rows) =>
      rows.map((row) => (row.id === id ? { ...row, ...list.getChangedFields(isDone) } : row)),
    );
    const undo = async (): Promise<CheckInResult> => {
      const result = await this.changePresence(list, guest, !isDone);
      // After "Desfazer" (undo) has succeeded, the button disappears. If the result had such a button, too, the second
      // tap of a double tap would reverse the first.
      return this.showCheckInResultAfterScan({
        ...result,
        undo: result.kind === 'danger' ? undo : undefined,
      });
    };
    return isDone
      ? createCheckInResult('success', resultTexts.done, name, undo)
      : createCheckInResult('info', resultTexts.undone, name, undo);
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
    if (this.isScanningBadges) return this.busy.reopenLoadingIndicator();
    this.isScanningBadges = true;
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
