import { inject, Service } from '@angular/core';
import { defer, EMPTY, map, mergeMap, type Observable, of, shareReplay, switchMap } from 'rxjs';
import { Account } from '../../services/account';
import { Api } from '../../services/api';
import { isTooLong, LocalError } from '../../services/busy';
import type { DeskId } from './records';

type AddressType =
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

const INCOMPLETE =
  'Algumas URLs de consulta e inserção de dados não estão cadastradas. Favor entrar em contato com o administrador da plataforma.';
const UNKNOWN_USER = 'O seu usuário não tem código no service desk. Fale com o administrador da plataforma.';

/** Why a call to the desk has failed, in words for the user. The desk itself never says: the phrase stands for that. */
export const troubleOr =
  (phrase: string) =>
  (error: unknown): string => {
    if (isTooLong(error)) return 'O texto é longo demais';
    return error instanceof LocalError ? error.message : phrase;
  };

/** The way to the outside service desk: the server calls its addresses for the app. */
@Service()
export class DeskLine {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private addresses?: Observable<ReadonlyMap<string, string>>;

  /** The code by which the desk knows the user. */
  userCode(): Observable<string> {
    return defer(async () => this.account.loggedUser() ?? this.account.getCachedLoggedUserMobile()).pipe(
      map(({ externalCode }) => {
        if (!externalCode) throw new LocalError(UNKNOWN_USER);
        return externalCode;
      }),
    );
  }

  address(type: AddressType): Observable<string> {
    this.addresses ??= this.api.getList<ServiceDeskUrlTO>('/serviceDesk/getUrls').pipe(
      map((entries) => new Map(entries.map(({ type, url }) => [type, url]))),
      // A request that hangs or fails begins anew with the next try.
      shareReplay({ bufferSize: 1, refCount: true }),
    );
    return this.addresses.pipe(
      map((addresses) => {
        const address = addresses.get(type);
        if (address) return address;
        // The company may complete them meanwhile.
        this.addresses = undefined;
        throw new LocalError(INCOMPLETE);
      }),
    );
  }

  /** Ends without rows where the desk says neither which there are nor that there are none. */
  read<Row>(type: AddressType, ...parts: DeskId[]): Observable<Row[]> {
    return this.address(type).pipe(
      switchMap((address) =>
        this.api.get<{ result?: string } | null>('/system/jsonParse', {
          // Typed text must not lead to another address.
          url: address + parts.map(encodeURIComponent).join('/'),
        }),
      ),
      mergeMap((answer) => {
        // The desk writes null for whatever it does not know.
        const rows: unknown = JSON.parse(
          answer?.result || 'null',
          (_key, value: unknown) => value ?? undefined,
        );
        if (rows === undefined) return EMPTY;
        if (!Array.isArray(rows)) throw new Error('The service desk has answered no list');
        return of(rows.filter(Boolean) as Row[]);
      }),
    );
  }

  /** The server reads only the address, not the body. */
  write(type: AddressType, record: object): Observable<string> {
    return this.address(type).pipe(
      switchMap((url) =>
        this.api.send('POST', '/system/jsonParse', {}, { url, json: JSON.stringify(record) }),
      ),
    );
  }
}
