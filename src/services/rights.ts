import { inject, Service } from '@angular/core';
import { map, type Observable } from 'rxjs';
import type { BasicOperation } from '../shared/records';
import { Api } from './api';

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
}
