import { inject, Service } from '@angular/core';
import { catchError, type Observable, of, throwError } from 'rxjs';
import { Busy, isMissing } from './busy';
import { Choices } from './choices';
import { Messages } from './messages';

/** What somebody else has deleted is as good as deleted. */
export const orGone = catchError((error: unknown) =>
  isMissing(error) ? of(undefined) : throwError(() => error),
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
    const { ok } = await this.busy.run(request.pipe(orGone), failure);
    if (ok && done) void this.messages.presentToast(done, 'success');
    return ok;
  }
}
