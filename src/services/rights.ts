import { inject, Service, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map, type Observable } from 'rxjs';
import type { BasicOperation } from '../records/records';
import { Api } from './api';
import { retryUntilAnswered } from './until-reached';

/** What the signed-in user may do beyond what everybody may. */
@Service()
export class Rights {
  private readonly api = inject(Api);

  /** Whether the user may use a manager's functions: only the server's clear "true" grants them. */
  getBasicOperation(code: BasicOperation): Observable<boolean> {
    return this.api
      .getText('/userdata/permission/manager', { basicOperation: code })
      .pipe(map((answer) => answer.trim() === 'true'));
  }

  /** The same for a screen to show: nothing until the server has answered. Call it where the screen is set up. */
  has(code: BasicOperation): Signal<boolean | undefined> {
    return toSignal(this.getBasicOperation(code).pipe(retryUntilAnswered(false)));
  }
}
