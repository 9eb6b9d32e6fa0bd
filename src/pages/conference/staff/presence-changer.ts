import type { Observable } from 'rxjs';
import type { PagedList } from '../../../shared/lists/paged-list';
import { type CheckIn, type CheckInResult, createCheckInResult } from './check-in';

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

/**
 * Confirms or cancels the presence of a list's guests.
 *
 * A second attempt must never cancel the first. The server may have accepted a change whose response was lost. The list
 * then refreshes, and the guest's button means the opposite while staff still read "Tente novamente". So while an error
 * message is displayed, the failed change is repeated, whatever the list displays. A scan repeats a failed check-in even
 * later, because the camera may cover the message, and the guest is at the door.
 */
export class PresenceChanger {
  /** The last change of each guest if it has failed, by the guest's id. True if the guest's presence was confirmed. */
  private readonly failedChanges = new Map<number, boolean>();
  private lastErrorAt = -REPEAT_FAILED_CHANGE_FOR_MS;

  constructor(private readonly checkIn: CheckIn) {}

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
    const pendingError = this.checkIn.sendCheckIn(request, () => resultTexts.failure);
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
      return this.checkIn.showCheckInResultAfterScan({
        ...result,
        undo: result.kind === 'danger' ? undo : undefined,
      });
    };
    return isDone
      ? createCheckInResult('success', resultTexts.done, name, undo)
      : createCheckInResult('info', resultTexts.undone, name, undo);
  }
}
