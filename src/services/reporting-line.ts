import { inject, Service } from '@angular/core';
import { catchError, map, type Observable, of, retry, switchMap } from 'rxjs';
import type { ManagerTeamTO } from '../records/manager-team';
import { Api } from './api';

/** Whom the signed-in user leads, and who leads them. */
@Service()
export class ReportingLine {
  private readonly api = inject(Api);

  readonly isUserManager = () => this.ask('/timeCard/isUserManager');
  readonly hasManagerByUserId = () => this.ask('/timeCard/hasManagerByUserId');
  readonly countUsersManaged = () => this.api.get<number>('/timeCard/countUsersManaged');
  /** The id of whoever leads the user; 0 for nobody, and where the server can't say even when it is asked again. */
  readonly myManager = () =>
    this.api.get<{ id?: number } | null>('/timeCard/myManager').pipe(
      retry({ count: 2, delay: 1_000 }),
      map((manager) => manager?.id ?? 0),
      catchError(() => of(0)),
    );
  readonly loadTimeCardManagerTeam = () =>
    this.api.getList<ManagerTeamTO>('/timeCard/loadTimeCardManagerTeam');

  /**
   * Whether the user leads the person: what that one did is then something to decide. Nothing where there is no person,
   * and where the server can't say.
   */
  leads(userId: unknown): Observable<boolean | undefined> {
    if (!userId) return of(undefined);
    return this.isUserManager().pipe(
      switchMap((isManager) => (isManager ? this.loadTimeCardManagerTeam() : of([]))),
      map((teams) => teams.some((team) => team.listManagedUsers?.some((user) => user?.id === userId))),
      catchError(() => of(undefined)),
    );
  }

  /** An odd answer grants nothing. */
  private ask(address: string): Observable<boolean> {
    return this.api.get<unknown>(address).pipe(map((answer) => answer === true));
  }
}
