import { inject } from '@angular/core';
import { catchError, concatMap, EMPTY, firstValueFrom, map, type Observable, of, switchMap } from 'rxjs';
import { Account } from '../../services/account';
import { Busy, isTooLong, isUnreachable } from '../../services/busy';
import { Messages } from '../../services/messages';
import { recoverIfArrived, withTimeout } from '../../services/request-retries';
import {
  findSentRecord,
  type FoundRecord,
  isRejected,
  type MatchOptions,
  type SentValue,
  toRecordKey,
} from './find-sent-record';
import type { FormOptions } from './form-draft';

/** The longest time that the user waits for a check against duplicates, in milliseconds. */
const CHECK_TIMEOUT_MS = 3000;

export const UNCERTAIN_MESSAGE = 'O servidor não respondeu. O que você enviou pode ter chegado mesmo assim.';
const OUTDATED_MESSAGE = 'O que você enviou já chegou, sem as últimas alterações.';

/**
 * Sends a new record without creating duplicates. If the response is lost, the server may have the record or not.
 *
 * 1. `listExistingKeys` remembers the records in the list before anything is sent.
 * 2. `send` sends the record. If the response is lost, it searches the list: a record that is certainly the new one
 * counts as the response.
 * 3. Otherwise the form stays open. Before the next attempt `findBeforeRetry` searches the list again, and asks the user if an
 * equal record may be the new one.
 * 4. If the record has arrived, but the user has changed the form since, `FormDraft` updates the record. Where records
 * can't be changed, `makeRoomForCorrection` withdraws the old one or asks whether to send a second one.
 *
 * `findSentRecord` decides which record of the list is the new one.
 */
export class DuplicateGuard<Value extends object, Stored extends object, Answer> {
  private readonly account = inject(Account);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);

  constructor(private readonly options: FormOptions<Value, Stored, Answer>) {}

  /** Returns the keys of the records that are in the list already. None of them can be the new one. */
  async listExistingKeys(value: () => Value): Promise<readonly string[] | undefined> {
    // Until the user is known, lists of the user's own records are empty.
    const user = await this.account.getCachedLoggedUserMobile().catch(() => undefined);
    const list = user ? this.options.duplicateCheck(value()) : 'unknown';
    if (typeof list === 'string') return undefined;
    const keys = list.pipe(
      withTimeout(CHECK_TIMEOUT_MS),
      map((rows) => (rows ?? []).map(toRecordKey)),
      catchError(() => of(undefined)),
    );
    return firstValueFrom(keys, { defaultValue: undefined });
  }

  /** Sends the record. If only the response was lost, the record from the list replaces it. */
  send(sent: SentValue<Value>): Observable<Answer> {
    const arrival = this.findCertainRecord(sent).pipe(withTimeout(CHECK_TIMEOUT_MS));
    return this.options
      .send(sent.value)
      .pipe(recoverIfArrived(arrival, (record) => !isRejected(record))) as Observable<Answer>;
  }

  /** True if the record is certainly in its list. */
  async hasArrived(sent: SentValue<Value>): Promise<boolean> {
    return firstValueFrom(
      this.findCertainRecord(sent).pipe(
        map(() => true),
        catchError(() => of(false)),
      ),
      { defaultValue: false },
    );
  }

  /**
   * Returns the record if it has arrived, and false if it can be sent again. Undefined means that it must not be sent
   * now: the server can't be reached, or the user has decided against it.
   */
  async findBeforeRetry(sent: SentValue<Value>): Promise<Stored | false | undefined> {
    const list = this.options.duplicateCheck(sent.value);
    if (list === 'harmless') return false;
    let question = UNCERTAIN_MESSAGE;
    if (list !== 'unknown') {
      const outcome = await this.busy.run(this.findInList(list, sent), (error) =>
        isUnreachable(error) ? this.toFailureMessage(error) : '',
      );
      if (outcome.ok) {
        const { record, isCertain } = outcome.value ?? {};
        if (!record || isCertain) return record ?? false;
        question = 'O servidor já tem o mesmo.';
      } else if (isUnreachable(outcome.error)) return undefined;
    }
    // Duplicates are possible here, so the user decides. Records with `withdraw` need no question: the server rejects a
    // second one itself.
    return this.options.withdraw || (await this.askToSendAgain(question)) ? false : undefined;
  }

  /**
   * Makes room for a corrected record after the old one has arrived. Returns false if the corrected one must not be
   * sent.
   */
  async makeRoomForCorrection(arrival: Stored): Promise<boolean> {
    const { withdraw } = this.options;
    const withdrawal = withdraw?.(arrival);
    if (withdraw && !withdrawal) {
      const message = [OUTDATED_MESSAGE, 'Toque em Cancelar para sair sem salvar'].map((phrase) =>
        this.messages.translate(phrase),
      );
      await this.messages.presentSimpleAlert('Atenção', message.join('\n\n'));
      return false;
    }
    if (!(await this.askToSendAgain(OUTDATED_MESSAGE))) return false;
    return !withdrawal || (await this.busy.run(withdrawal, (error) => this.toFailureMessage(error))).ok;
  }

  /** Returns the message for a failed sending. */
  toFailureMessage(error: unknown): string {
    const { failureMessage = 'Erro ao salvar' } = this.options;
    if (isTooLong(error)) return 'O texto é longo demais';
    return typeof failureMessage === 'string' ? failureMessage : failureMessage(error);
  }

  /** Emits the record if it is certainly the one that was sent. */
  private findCertainRecord(sent: SentValue<Value>): Observable<Stored> {
    const list = this.options.duplicateCheck(sent.value);
    if (typeof list === 'string') return EMPTY;
    return this.findInList(list, sent).pipe(
      concatMap((arrival) => (arrival?.isCertain ? [arrival.record] : [])),
    );
  }

  private findInList(
    list: Observable<readonly object[] | null>,
    sent: SentValue<Value>,
  ): Observable<FoundRecord<Stored> | undefined> {
    const recognition = (this.options.record ?? {}) as MatchOptions<Stored>;
    const userId = this.account.loggedUser()?.id;
    return list.pipe(switchMap((rows) => findSentRecord(rows ?? [], sent, recognition, userId)));
  }

  private askToSendAgain(reason: string): Promise<boolean> {
    return this.messages.presentQuestion('Atenção', reason, 'Enviar de novo', 'Cancelar');
  }
}
