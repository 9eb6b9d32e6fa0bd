import { inject, Service } from '@angular/core';
import { map, type Observable, of } from 'rxjs';
import { Account } from '../../services/account';
import { Api } from '../../services/api';
import type { ErpRequestItemTO } from './records';

/** Changes of the user's records, requests such as a badge, and benefits. */
export type ErpListType = 'USER_PROFILE' | 'USER_REQUESTS' | 'USER_BENEFITS';

/** What the user has asked HR for, the newest first. */
@Service()
export class RequestLists {
  private readonly account = inject(Account);
  private readonly api = inject(Api);

  /** Those of one kind, by the words of the server. */
  ofKind(listType: ErpListType, isMeant: (kind: string) => boolean): Observable<ErpRequestItemTO[]> {
    return (this.get(listType) ?? of([])).pipe(
      map((requests) => requests.filter(({ tipoString }) => isMeant(tipoString))),
    );
  }

  /** Takes a request back that HR has not looked at; any other stays, and may stand in the way of a new one. */
  withdraw(path: string, { id, status }: { id?: number; status?: string }): Observable<unknown> {
    return status === 'REQUESTED' ? this.api.send('POST', `${path}/delete`, { id, status }) : of('');
  }

  /** Nothing until it is known who asks. */
  get(listType: ErpListType): Observable<ErpRequestItemTO[]> | undefined {
    const userId = this.account.loggedUser()?.id;
    if (!userId) return undefined;
    return this.api
      .get<{ data?: { list?: ErpRequestItemTO[] } } | null>('/erp/users/list', { userId, listType })
      .pipe(map((answer) => answer?.data?.list ?? []));
  }
}
