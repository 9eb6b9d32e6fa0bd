import { inject, Service } from '@angular/core';
import { catchError, type Observable, of, retry, throwError } from 'rxjs';
import { Busy } from './overlays/busy';
import { Choices } from './overlays/choices';
import { Messages } from './overlays/messages';
import { isNotFoundError, isServerUnreachableError } from './server/server-errors';

/**
 * Repeats a deletion once if the server's response was lost. The error "not found" counts as success, because the
 * record has already been deleted.
 */
export const retryDeletionIfResponseWasLost = (deletion: Observable<unknown>): Observable<unknown> =>
  deletion.pipe(
    retry({
      count: 1,
      delay: (error: unknown) => (isServerUnreachableError(error) ? of(true) : throwError(() => error)),
    }),
    catchError((error: unknown) => (isNotFoundError(error) ? of(undefined) : throwError(() => error))),
  );

export interface DeletionTexts {
  question?: string;
  successMessage?: string;
  errorMessage?: string;
}

/** Asks for confirmation, deletes a record, and shows an error message if the deletion fails. */
@Service()
export class Deletion {
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly messages = inject(Messages);

  /** Returns whether the record was deleted, or undefined if the user has cancelled. */
  async confirmAndDelete(
    request: Observable<unknown>,
    { question, successMessage, errorMessage = 'Erro ao excluir' }: DeletionTexts = {},
  ): Promise<boolean | undefined> {
    if (!(await this.choices.confirmDeletion('Confirmar Exclusão', question))) return undefined;
    const { ok } = await this.busy.run(request.pipe(retryDeletionIfResponseWasLost), errorMessage);
    if (ok && successMessage) void this.messages.presentToast(successMessage, 'success');
    return ok;
  }
}
