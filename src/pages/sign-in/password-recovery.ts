import { inject, Service } from '@angular/core';
import { catchError, first, from, map, merge, mergeMap, type Observable, of, scan } from 'rxjs';
import type { ForgotField, UserTO } from '../../records/records';
import { Api, path } from '../../services/server/api';
import { isServerUnreachableError, serverMessageOr } from '../../services/server/server-errors';

/**
 * The data of a password recovery. Each step adds the user's input to this record and sends the whole record to the
 * server.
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

export type UserSearchResult =
  { record: ForgotPasswordTO; byCPF: boolean } | { reason: 'unknown' | 'inactive' | 'unreachable' };

/**
 * For each kind of identity data, true if the company has stored this data about the user. Undefined if the server's
 * check has failed.
 */
export type IdentityDataOnFile = Partial<Record<ForgotField, boolean>>;

const PASSWORD_RECOVERY_API_PATH = '/userdata/forgotPasswordSNS';

const identityDataChecks: Record<ForgotField, string> = {
  DATA_NASCIMENTO: 'hasBirthday',
  CPF: 'hasCPF',
  RG: 'hasRG',
  PRIMEIRO_NOME_MAE: 'hasMotherFirstName',
};

interface SearchResponse {
  byCPF?: boolean;
  record?: ForgotPasswordTO | null;
  error?: unknown;
}

/** Sends the requests for password recovery to the server. */
@Service()
export class PasswordRecovery {
  private readonly api = inject(Api);

  /**
   * Searches for the user by e-mail, CPF (Brazilian tax number) and employee number at the same time. Emits when one
   * search finds the user, or when all searches have ended.
   */
  findUser(emailTaxNumberOrEmployeeNumber: string): Observable<UserSearchResult> {
    const lookUp = (address: string, query = {}): Observable<SearchResponse> =>
      this.api.get<ForgotPasswordTO | null>(address, query).pipe(
        map((record) => ({ record })),
        catchError((error: unknown) => of({ error })),
      );
    const lookUps = [
      lookUp('/directory/getUserByEmail', { email: emailTaxNumberOrEmployeeNumber }),
      lookUp(path`/directory/getUserByCPF/${emailTaxNumberOrEmployeeNumber}`).pipe(
        map((response) => ({ ...response, byCPF: true })),
      ),
      lookUp('/directory/getUserByExternalCode', { externalCode: emailTaxNumberOrEmployeeNumber }),
    ];
    return merge(...lookUps).pipe(
      scan((responses: SearchResponse[], response) => [...responses, response], []),
      first((responses) => responses.length === lookUps.length || responses.some(({ record }) => record)),
      map((responses) => {
        const found = responses.find(({ record }) => record);
        if (found?.record) return { record: found.record, byCPF: !!found.byCPF };
        const errors = responses.map(({ error }) => error);
        if (errors.some((error) => serverMessageOr('')(error) === 'Usuário inativo.'))
          return { reason: 'inactive' };
        return { reason: errors.some(isServerUnreachableError) ? 'unreachable' : 'unknown' };
      }),
    );
  }

  /**
   * Checks which identity data the company has stored about the user. Sends up to `maxParallelRequests` requests at the
   * same time, and emits after each response.
   */
  checkWhichIdentityDataExists(userId: number, maxParallelRequests: number): Observable<IdentityDataOnFile> {
    return from(Object.entries(identityDataChecks) as [ForgotField, string][]).pipe(
      mergeMap(
        ([field, check]) =>
          this.api.get<boolean>(`${PASSWORD_RECOVERY_API_PATH}${path`/${userId}/${check}`}`).pipe(
            map((isOnFile): IdentityDataOnFile => ({ [field]: isOnFile })),
            catchError(() => of<IdentityDataOnFile>({})),
          ),
        maxParallelRequests,
      ),
      scan((known, response) => ({ ...known, ...response })),
    );
  }

  requestRecovery = (record: ForgotPasswordTO) =>
    this.api.post<number>(`${PASSWORD_RECOVERY_API_PATH}/request`, record);
  verifyUserData = (record: ForgotPasswordTO) =>
    this.api.post<boolean | number>(`${PASSWORD_RECOVERY_API_PATH}/verifyUserData`, record);
  updateCellPhone = (record: ForgotPasswordTO) =>
    this.api.put<ForgotPasswordTO | null>(`${PASSWORD_RECOVERY_API_PATH}/updateCellPhone`, record);
  sendVerifyCode = (record: ForgotPasswordTO) =>
    this.api.put<number>(`${PASSWORD_RECOVERY_API_PATH}/sendVerifyCode`, record);
  verifyTokenNumber = (record: ForgotPasswordTO) =>
    this.api.post<boolean>(`${PASSWORD_RECOVERY_API_PATH}/verifyTokenNumber`, record);
  getUser = (requestId: number) =>
    this.api.get<RecoveringUser | null>(
      `${PASSWORD_RECOVERY_API_PATH}${path`/getUserByForgot/${requestId}`}`,
    );
  updatePassword = (id: number, userId: number, newPassword: string) =>
    this.api.send('PUT', `${PASSWORD_RECOVERY_API_PATH}/updatePassword`, { id, userId, newPassword });
}
