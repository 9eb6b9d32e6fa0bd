import { inject, Service, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map, type Observable } from 'rxjs';
import type { BasicOperation } from '../records/records';
import { Api } from './server/api';
import { retryUntilAcceptedOrRejected } from './server/request-retries';

/** The signed-in user's permissions for the functions of managers. */
@Service()
export class Permissions {
  private readonly api = inject(Api);

  /** Whether the user has the permission. Only the response "true" grants it. */
  getBasicOperation(permission: BasicOperation): Observable<boolean> {
    return this.api
      .getText('/userdata/permission/manager', { basicOperation: permission })
      .pipe(map((response) => response.trim() === 'true'));
  }

  /**
   * The permission as a signal, which is undefined until the server has responded. Must be called in an injection
   * context.
   */
  hasPermission(permission: BasicOperation): Signal<boolean | undefined> {
    return toSignal(this.getBasicOperation(permission).pipe(retryUntilAcceptedOrRejected(false)));
  }
}
