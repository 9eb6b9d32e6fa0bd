import { inject, Service } from '@angular/core';
import { defer, EMPTY, map, mergeMap, type Observable, of, shareReplay, switchMap } from 'rxjs';
import { Account } from '../../services/account';
import { Api } from '../../services/server/api';
import { isRequestTooLargeError, LocalError } from '../../services/server/server-errors';
import type { ServiceDeskId } from './records';

type ServiceDeskAddressType =
  | 'SERVICE_DESK_GENERAL_LIST_FILTER'
  | 'SERVICE_DESK_PENDING_SOLICITATION'
  | 'SERVICE_DESK_LIST_COMMENTS'
  | 'SERVICE_DESK_INSERT_COMMENT'
  | 'SERVICE_DESK_LIST_ATTACHMENT'
  | 'SERVICE_DESK_INSERT_ATTACHMENT'
  | 'SERVICE_DESK_APPROVE_SOLICITATION'
  | 'SERVICE_DESK_CHANGE_STATUS'
  | 'SERVICE_DESK_LIST_TASKS'
  | 'SERVICE_DESK_PENDING_SOLICITATION_QUESTIONS'
  | 'SERVICE_DESK_INSERT_REQUEST'
  | 'SERVICE_DESK_INSERT_RESEARCH';

interface ServiceDeskUrlTO {
  type: string;
  url: string;
}

const SERVICE_DESK_ADDRESS_MISSING_TEXT =
  'Algumas URLs de consulta e inserção de dados não estão cadastradas. Favor entrar em contato com o administrador da plataforma.';
const SERVICE_DESK_USER_CODE_MISSING_TEXT =
  'O seu usuário não tem código no service desk. Fale com o administrador da plataforma.';

/**
 * Returns a function that converts the error of a service desk call to a text for the user. The text is `phrase`,
 * unless the app knows the reason for the error.
 */
export const serviceDeskErrorOr =
  (phrase: string) =>
  (error: unknown): string => {
    if (isRequestTooLargeError(error)) return 'O texto é longo demais';
    return error instanceof LocalError ? error.message : phrase;
  };

/**
 * Calls the company's external service desk. The app has no direct access: the server forwards each call to an address
 * that the company has configured.
 */
@Service()
export class ServiceDeskClient {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private addressesByType?: Observable<ReadonlyMap<string, string>>;

  getServiceDeskUserCode(): Observable<string> {
    return defer(async () => this.account.loggedUser() ?? this.account.getCachedLoggedUserMobile()).pipe(
      map(({ externalCode }) => {
        if (!externalCode) throw new LocalError(SERVICE_DESK_USER_CODE_MISSING_TEXT);
        return externalCode;
      }),
    );
  }

  getServiceDeskAddress(type: ServiceDeskAddressType): Observable<string> {
    this.addressesByType ??= this.api.getList<ServiceDeskUrlTO>('/serviceDesk/getUrls').pipe(
      map((entries) => new Map(entries.map(({ type, url }) => [type, url]))),
      // A failed or cancelled request is not cached, so the next call sends the request again.
      shareReplay({ bufferSize: 1, refCount: true }),
    );
    return this.addressesByType.pipe(
      map((addresses) => {
        const address = addresses.get(type);
        if (address) return address;
        // An administrator may add the missing address, so the next call loads the addresses again.
        this.addressesByType = undefined;
        throw new LocalError(SERVICE_DESK_ADDRESS_MISSING_TEXT);
      }),
    );
  }

  /**
   * Loads a list from the service desk. Completes without a value if the service desk returns null, because null
   * doesn't mean that the list is empty.
   */
  loadServiceDeskList<Row>(type: ServiceDeskAddressType, ...parts: ServiceDeskId[]): Observable<Row[]> {
    return this.getServiceDeskAddress(type).pipe(
      switchMap((address) =>
        this.api.get<{ result?: string } | null>('/system/jsonParse', {
          // Without encoding, a search text could change the address that the server calls.
          url: address + parts.map(encodeURIComponent).join('/'),
        }),
      ),
      mergeMap((response) => {
        // The service desk returns null for unknown values. The app expects undefined.
        const rows: unknown = JSON.parse(
          response?.result || 'null',
          (_key, value: unknown) => value ?? undefined,
        );
        if (rows === undefined) return EMPTY;
        if (!Array.isArray(rows)) throw new Error('The service desk has answered no list');
        return of(rows.filter(Boolean) as Row[]);
      }),
    );
  }

  /** The server ignores the body of this request, so the record is sent as a query parameter. */
  sendRecordToServiceDesk(type: ServiceDeskAddressType, record: object): Observable<string> {
    return this.getServiceDeskAddress(type).pipe(
      switchMap((url) =>
        this.api.send('POST', '/system/jsonParse', {}, { url, json: JSON.stringify(record) }),
      ),
    );
  }
}
