import { inject, Service } from '@angular/core';
import { catchError, first, from, map, merge, mergeMap, type Observable, of, scan } from 'rxjs';
import type { ForgotField, UserTO } from '../../records/records';
import { Api, path } from '../../services/api';
import { isUnreachable, serverMessageOr } from '../../services/busy';

/**
 * The data of one password recovery. The server creates the record, each step adds to it, and every call sends it back
 * whole.
 */
export interface ForgotPasswordTO {
  /** The id of the recovery request. 0 until the server has created it. */
  id: number;
  userId: number;
  hiddenMobilePhone?: string;
  hiddenEmail?: string;
  birthday?: string;
  cpf?: string;
  rg?: string;
  primeiroNomeMae?: string;
  mobilePhone?: string;
  /** True if the code is sent by SMS, false if by e-mail. */
  sendSms?: boolean;
  tokenNumber?: string;
}

export interface RecoveringUser extends UserTO {
  email?: string;
  cpf?: string;
}

export type Finding =
  { record: ForgotPasswordTO; byCPF: boolean } | { reason: 'unknown' | 'inactive' | 'unreachable' };

/** Which identity data of the user the company has on file. A field is missing if its check failed. */
export type Presence = Partial<Record<ForgotField, boolean>>;

export const digits = (text: string): string => text.replace(/\D/g, '');

const BASE = '/userdata/forgotPasswordSNS';

const presenceChecks: Record<ForgotField, string> = {
  DATA_NASCIMENTO: 'hasBirthday',
  CPF: 'hasCPF',
  RG: 'hasRG',
  PRIMEIRO_NOME_MAE: 'hasMotherFirstName',
};

interface LookUp {
  byCPF?: boolean;
  record?: ForgotPasswordTO | null;
  error?: unknown;
}

/** The server calls for password recovery. */
@Service()
export class Recovery {
  private readonly api = inject(Api);

  /**
   * Searches for the user by e-mail, CPF and employee number at the same time. Emits as soon as one search finds the
   * user, or when all have ended.
   */
  find(text: string): Observable<Finding> {
    const lookUp = (address: string, query = {}): Observable<LookUp> =>
      this.api.get<ForgotPasswordTO | null>(address, query).pipe(
        map((record) => ({ record })),
        catchError((error: unknown) => of({ error })),
      );
    const lookUps = [
      lookUp('/directory/getUserByEmail', { email: text }),
      lookUp(path`/directory/getUserByCPF/${text}`).pipe(map((response) => ({ ...response, byCPF: true }))),
      lookUp('/directory/getUserByExternalCode', { externalCode: text }),
    ];
    return merge(...lookUps).pipe(
      scan((responses: LookUp[], response) => [...responses, response], []),
      first((responses) => responses.length === lookUps.length || responses.some(({ record }) => record)),
      map((responses) => {
        const found = responses.find(({ record }) => record);
        if (found?.record) return { record: found.record, byCPF: !!found.byCPF };
        const errors = responses.map(({ error }) => error);
        if (errors.some((error) => serverMessageOr('')(error) === 'Usuário inativo.'))
          return { reason: 'inactive' };
        return { reason: errors.some(isUnreachable) ? 'unreachable' : 'unknown' };
      }),
    );
  }

  /**
   * Checks which identity data the company has on file, with up to `maxRequests` requests at the same time. Emits after
   * each response.
   */
  presence(userId: number, maxRequests: number): Observable<Presence> {
    return from(Object.entries(presenceChecks) as [ForgotField, string][]).pipe(
      mergeMap(
        ([field, check]) =>
          this.api.get<boolean>(`${BASE}${path`/${userId}/${check}`}`).pipe(
            map((isOnFile): Presence => ({ [field]: isOnFile })),
            catchError(() => of<Presence>({})),
          ),
        maxRequests,
      ),
      scan((known, response) => ({ ...known, ...response })),
    );
  }

  request = (record: ForgotPasswordTO) => this.api.post<number>(`${BASE}/request`, record);
  verifyUserData = (record: ForgotPasswordTO) =>
    this.api.post<boolean | number>(`${BASE}/verifyUserData`, record);
  updateCellPhone = (record: ForgotPasswordTO) =>
    this.api.put<ForgotPasswordTO | null>(`${BASE}/updateCellPhone`, record);
  sendVerifyCode = (record: ForgotPasswordTO) => this.api.put<number>(`${BASE}/sendVerifyCode`, record);
  verifyTokenNumber = (record: ForgotPasswordTO) =>
    this.api.post<boolean>(`${BASE}/verifyTokenNumber`, record);
  getUser = (requestId: number) =>
    this.api.get<RecoveringUser | null>(`${BASE}${path`/getUserByForgot/${requestId}`}`);
  updatePassword = (id: number, userId: number, newPassword: string) =>
    this.api.send('PUT', `${BASE}/updatePassword`, { id, userId, newPassword });
}
