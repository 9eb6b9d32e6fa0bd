import { inject, Service } from '@angular/core';
import { map, type Observable, of } from 'rxjs';
import { Account } from '../../services/account';
import { Api } from '../../services/server/api';
import type { ErpRequestItemTO } from './records';

/** The server's lists of requests: changes to personal data, requests such as a new badge, and benefits. */
export type ErpListType = 'USER_PROFILE' | 'USER_REQUESTS' | 'USER_BENEFITS';

/** Loads the user's requests to HR, newest first. */
@Service()
export class RequestLists {
  private readonly account = inject(Account);
  private readonly api = inject(Api);

  /** Loads the requests of a list, but only those whose type passes the filter. */
  loadByType(
    listType: ErpListType,
    hasWantedType: (kind: string) => boolean,
  ): Observable<ErpRequestItemTO[]> {
    return (this.loadRequestList(listType) ?? of([])).pipe(
      map((requests) => requests.filter(({ tipoString }) => hasWantedType(tipoString))),
    );
  }

  /** Withdraws a request unless HR has processed it already. */
  withdrawUndecidedRequest(
    path: string,
    { id, status }: { id?: number; status?: string },
  ): Observable<unknown> {
    return status === 'REQUESTED' ? this.api.send('POST', `${path}/delete`, { id, status }) : of('');
  }

  /** Returns undefined until the user's id is known. */
  loadRequestList(listType: ErpListType): Observable<ErpRequestItemTO[]> | undefined {
    const userId = this.account.loggedUser()?.id;
    if (!userId) return undefined;
    return this.api
      .get<{ data?: { list?: ErpRequestItemTO[] } } | null>('/erp/users/list', { userId, listType })
      .pipe(map((response) => response?.data?.list ?? []));
  }
}
