import { HttpErrorResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { catchError, concatMap, EMPTY, firstValueFrom, map, type Observable, of, switchMap, tap } from 'rxjs';
import { Account } from '../../../services/account';
import { AppEvents } from '../../../services/app-events';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import {
  failIfServerIsSilentFor,
  ignoreErrorIfRequestSucceeded,
  searchForSentChange,
} from '../../../services/server/request-retries';
import { isRequestTooLargeError, isServerUnreachableError } from '../../../services/server/server-errors';
import {
  findSentRecord,
  type FoundRecord,
  isRecordRejected,
  type MatchOptions,
  type SentValue,
  toRecordKey,
} from './find-sent-record';
import type { FormOptions } from './form-options';

/** How long the user waits at most while the form searches for duplicates. */
const DUPLICATE_CHECK_TIMEOUT_MS = 3000;

export const RECORD_MAY_BE_SAVED_TEXT =
  'O servidor não respondeu. O que você enviou pode ter chegado mesmo assim.';
export const SAVED_WITHOUT_LATEST_CHANGES_TEXT = 'O que você enviou já chegou, sem as últimas alterações.';

/**
 * Sends a new record without creating duplicates. If the server's response is lost, the record may already be saved.
 *
 * 1. Before sending, `listKeysOfExistingRecords` remembers which records the server's list contains.
 * 2. `sendNewRecord` sends the record. If the response is lost, it searches the list for the new record, until the server
 *    no longer returns stale data. Meanwhile the user sees the loading indicator.
 * 3. If the record is not found, the form stays open. When the user tries again, `findSentRecordBeforeRetry` searches
 *    the list once more. If the found record may be an older one with the same content, the user decides.
 * 4. If the user has edited the form in the meantime, `FormDraft` updates the saved record. Some records can't be
 *    changed. `withdrawSavedRecordIfUserAgrees` then withdraws the old record, or asks whether to send a second one.
 */
export class DuplicateGuard<Value extends object, Stored extends object, Answer> {
  private readonly account = inject(Account);
  private readonly busy = inject(Busy);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);

  /**
   * True if the app could search the server's list after sending a new record had failed. If false, the record may be
   * saved, and the error message must say so.
   */
  wasServerListSearched = false;

  constructor(private readonly options: FormOptions<Value, Stored, Answer>) {}

  /** Returns the keys of the records that the server's list contains before the new record is sent. */
  async listKeysOfExistingRecords(value: () => Value): Promise<readonly string[] | undefined> {
    // Some lists contain only the user's own records. They are empty until the user's id is known.
    const user = await this.account.getCachedLoggedUserMobile().catch(() => undefined);
    const list = user ? this.options.duplicateCheck(value()) : 'unknown';
    if (typeof list === 'string') return undefined;
    const keys = list.pipe(
      failIfServerIsSilentFor(DUPLICATE_CHECK_TIMEOUT_MS),
      map((rows) => (rows ?? []).map(toRecordKey)),
      catchError(() => of(undefined)),
    );
    return firstValueFrom(keys, { defaultValue: undefined });
  }

  /**
   * Sends the record. If the response is lost but the server's list contains the record, the record is returned as the
   * response.
   */
  sendNewRecord(sent: SentValue<Value>): Observable<Answer> {
    const request = this.options.send(sent.value);
    if (!this.hasServerList(sent)) return request;
    const arrival = this.findSentRecordInServerList(sent).pipe(
      failIfServerIsSilentFor(DUPLICATE_CHECK_TIMEOUT_MS),
      tap({
        subscribe: () => (this.wasServerListSearched = false),
        complete: () => (this.wasServerListSearched = true),
      }),
    );
    return request.pipe(
      ignoreErrorIfRequestSucceeded(arrival, (record) => !isRecordRejected(record)),
    ) as Observable<Answer>;
  }

  /** Also returns false if the search fails, or if the found record may be an older one with the same content. */
  async isSentRecordInServerList(
    sent: SentValue<Value>,
    isExpected: (record: Stored) => boolean = () => true,
  ): Promise<boolean> {
    if (!this.hasServerList(sent)) return false;
    return firstValueFrom(
      searchForSentChange(
        this.findSentRecordInServerList(sent),
        () => true,
        this.events.staleDataPeriodEnd,
      ).pipe(
        map(isExpected),
        catchError(() => of(false)),
      ),
      { defaultValue: false },
    );
  }

  /**
   * Call this method before sending a record again. Returns the record if the server already has it, and false if it
   * can be sent again. Returns undefined if the server can't be reached or the user has cancelled.
   */
  async findSentRecordBeforeRetry(sent: SentValue<Value>): Promise<Stored | false | undefined> {
    const list = this.options.duplicateCheck(sent.value);
    if (list === 'harmless') return false;
    let question = RECORD_MAY_BE_SAVED_TEXT;
    if (list !== 'unknown') {
      const search = searchForSentChange(
        this.searchListForSentRecord(list, sent),
        (found) => found?.isCertain,
        this.events.staleDataPeriodEnd,
      );
      const outcome = await this.busy.run(search, (error) =>
        isServerUnreachableError(error) ? RECORD_MAY_BE_SAVED_TEXT : '',
      );
      if (outcome.ok) {
        const { record, isCertain } = outcome.value ?? {};
        if (!record || isCertain) return record ?? false;
        question = 'O servidor já tem o mesmo.';
      } else if (isServerUnreachableError(outcome.error)) return undefined;
    }
    // The record may already be saved, so the user decides whether to send it again. For forms with a `withdraw`
    // function, the server rejects duplicates, so no question is needed.
    return this.options.withdraw || (await this.askWhetherToSendAgain(question)) ? false : undefined;
  }

  /**
   * Call this method if the server has saved a record that the user has edited since. Asks the user whether to send the
   * edited record, too. If the form has a `withdraw` function, the saved record is withdrawn first. Returns true if the
   * edited record can be sent.
   */
  async withdrawSavedRecordIfUserAgrees(oldRecord: Stored): Promise<boolean> {
    const { withdraw } = this.options;
    const withdrawal = withdraw?.(oldRecord);
    if (withdraw && !withdrawal) {
      const message = [SAVED_WITHOUT_LATEST_CHANGES_TEXT, 'Toque em Cancelar para sair sem salvar'].map(
        (phrase) => this.messages.translate(phrase),
      );
      await this.messages.presentSimpleAlert('Atenção', message.join('\n\n'));
      return false;
    }
    if (!(await this.askWhetherToSendAgain(SAVED_WITHOUT_LATEST_CHANGES_TEXT))) return false;
    return !withdrawal || (await this.busy.run(withdrawal, (error) => this.toSendingErrorText(error))).ok;
  }

  toSendingErrorText(error: unknown): string {
    const { failureMessage = 'Erro ao salvar' } = this.options;
    if (isRequestTooLargeError(error)) return 'O texto é longo demais';
    return typeof failureMessage === 'string' ? failureMessage : failureMessage(error);
  }

  private hasServerList({ value }: SentValue<Value>): boolean {
    return typeof this.options.duplicateCheck(value) !== 'string';
  }

  /** Emits nothing if the found record may be an older one with the same content. */
  private findSentRecordInServerList(sent: SentValue<Value>): Observable<Stored> {
    const list = this.options.duplicateCheck(sent.value);
    if (typeof list === 'string') return EMPTY;
    return this.searchListForSentRecord(list, sent).pipe(
      concatMap((arrival) => (arrival?.isCertain ? [arrival.record] : [])),
    );
  }

  private searchListForSentRecord(
    list: Observable<readonly object[] | null>,
    sent: SentValue<Value>,
  ): Observable<FoundRecord<Stored> | undefined> {
    const recognition = (this.options.record ?? {}) as MatchOptions<Stored>;
    const userId = this.account.loggedUser()?.id;
    return list.pipe(
      switchMap((rows) => findSentRecord(rows ?? [], sent, recognition, userId)),
      // Logs programming errors, for example in the function that converts a record to the form's fields. Without the
      // log, the record would only seem to be missing from the server's list.
      tap({ error: (error) => error instanceof HttpErrorResponse || console.error(error) }),
    );
  }

  private askWhetherToSendAgain(reason: string): Promise<boolean> {
    return this.messages.presentQuestion('Atenção', reason, 'Enviar de novo', 'Cancelar');
  }
}
