import { inject } from '@angular/core';
import { catchError, concatMap, EMPTY, firstValueFrom, map, type Observable, of, switchMap } from 'rxjs';
import { Account } from '../../services/account';
import { Busy, isTooLong, isUnreachable } from '../../services/busy';
import { Messages } from '../../services/messages';
import { recoverIfArrived, withTimeout } from '../../services/until-reached';
import { type Arrival, findArrival, isRejected, keyOf, type Recognition, type Sent } from './arrival';
import type { Editable } from './edition';

/** What is only asked in case an answer gets lost must not hold anybody up for longer, in milliseconds. */
const PATIENCE = 3000;

export const UNCERTAIN = 'O servidor não respondeu. O que você enviou pode ter chegado mesmo assim.';
const OUTDATED = 'O que você enviou já chegou, sem as últimas alterações.';

/** Brings something new to the server once: where an answer got lost, it is looked for in its list. */
export class SingleSending<Value extends object, Stored extends object, Answer> {
  private readonly account = inject(Account);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);

  constructor(private readonly options: Editable<Value, Stored, Answer>) {}

  /** What is there before it is sent: it can't be what has arrived. */
  async listBefore(value: () => Value): Promise<readonly string[] | undefined> {
    // Before it is known who asks, the user's own lists are empty.
    const user = await this.account.getCachedLoggedUserMobile().catch(() => undefined);
    const list = user ? this.options.arrived(value()) : 'unknown';
    if (typeof list === 'string') return undefined;
    const keys = list.pipe(
      withTimeout(PATIENCE),
      map((rows) => (rows ?? []).map(keyOf)),
      catchError(() => of(undefined)),
    );
    return firstValueFrom(keys, { defaultValue: undefined });
  }

  /** Where only the answer got lost, it stands in its list already. */
  send(sent: Sent<Value>): Observable<Answer> {
    const arrival = this.look(sent).pipe(withTimeout(PATIENCE));
    return this.options
      .send(sent.value)
      .pipe(recoverIfArrived(arrival, (record) => !isRejected(record))) as Observable<Answer>;
  }

  /** Whether what was sent without an answer is certainly there. */
  async hasArrived(sent: Sent<Value>): Promise<boolean> {
    return firstValueFrom(
      this.look(sent).pipe(
        map(() => true),
        catchError(() => of(false)),
      ),
      { defaultValue: false },
    );
  }

  /** What was sent, where it has arrived, or false; nothing if that is not known, and it should not be sent again. */
  async lookFor(sent: Sent<Value>): Promise<Stored | false | undefined> {
    const list = this.options.arrived(sent.value);
    if (list === 'harmless') return false;
    let doubt = UNCERTAIN;
    if (list !== 'unknown') {
      const answer = await this.busy.run(this.find(list, sent), (error) =>
        isUnreachable(error) ? this.explain(error) : '',
      );
      if (answer.ok) {
        const { record, isSure } = answer.value ?? {};
        if (!record || isSure) return record ?? false;
        doubt = 'O servidor já tem o mesmo.';
      } else if (isUnreachable(answer.error)) return undefined;
    }
    // Nobody can tell, or nobody tells this user. Of what the server takes only once, it refuses a second one by itself.
    return this.options.withdraw || (await this.askToRepeat(doubt)) ? false : undefined;
  }

  /** Whether what has arrived without the last changes leaves room for another one. */
  async giveWay(arrival: Stored): Promise<boolean> {
    const { withdraw } = this.options;
    const withdrawal = withdraw?.(arrival);
    if (withdraw && !withdrawal) {
      const message = [OUTDATED, 'Toque em Cancelar para sair sem salvar'].map((phrase) =>
        this.messages.translate(phrase),
      );
      await this.messages.presentSimpleAlert('Atenção', message.join('\n\n'));
      return false;
    }
    if (!(await this.askToRepeat(OUTDATED))) return false;
    return !withdrawal || (await this.busy.run(withdrawal, (error) => this.explain(error))).ok;
  }

  /** Why it is not saved. */
  explain(error: unknown): string {
    const { failure = 'Erro ao salvar' } = this.options;
    if (isTooLong(error)) return 'O texto é longo demais';
    return typeof failure === 'string' ? failure : failure(error);
  }

  /** What was sent, where its list certainly has it. */
  private look(sent: Sent<Value>): Observable<Stored> {
    const list = this.options.arrived(sent.value);
    if (typeof list === 'string') return EMPTY;
    return this.find(list, sent).pipe(concatMap((arrival) => (arrival?.isSure ? [arrival.record] : [])));
  }

  private find(
    list: Observable<readonly object[] | null>,
    sent: Sent<Value>,
  ): Observable<Arrival<Stored> | undefined> {
    const recognition = (this.options.record ?? {}) as Recognition<Stored>;
    const userId = this.account.loggedUser()?.id;
    return list.pipe(switchMap((rows) => findArrival(rows ?? [], sent, recognition, userId)));
  }

  private askToRepeat(reason: string): Promise<boolean> {
    return this.messages.presentQuestion('Atenção', reason, 'Enviar de novo', 'Cancelar');
  }
}
