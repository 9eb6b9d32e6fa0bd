import { inject, Service } from '@angular/core';
import { catchError, type Observable, of, retry, throwError } from 'rxjs';
import { Busy, isNotFound, isUnreachable } from './busy';
import { Choices } from './choices';
import { Messages } from './messages';

/**
 * For a deletion. What somebody else has deleted is as good as deleted; so is what was deleted without an answer, which
 * a second try finds out.
 */
export const recoverIfDeleted = (deletion: Observable<unknown>): Observable<unknown> =>
  deletion.pipe(
    retry({
      count: 1,
      delay: (error: unknown) => (isUnreachable(error) ? of(true) : throwError(() => error)),
    }),
    catchError((error: unknown) => (isNotFound(error) ? of(undefined) : throwError(() => error))),
  );

/** What the user reads around a deletion. */
export interface DeletionTexts {
  question?: string;
  done?: string;
  failure?: string;
}

/** Deletes content: asks first, and says so when the server refuses. */
@Service()
export class Deletion {
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly messages = inject(Messages);

  /** Answers whether the server has deleted it; nothing if the user changed their mind. */
  async run(
    request: Observable<unknown>,
    { question, done, failure = 'Erro ao excluir' }: DeletionTexts = {},
  ): Promise<boolean | undefined> {
    if (!(await this.choices.confirm('Confirmar Exclusão', question))) return undefined;
    const { ok } = await this.busy.run(request.pipe(recoverIfDeleted), failure);
    if (ok && done) void this.messages.presentToast(done, 'success');
    return ok;
  }
}
