import { inject, Service } from '@angular/core';
import { catchError, map, type Observable, of, retry, switchMap } from 'rxjs';
import type { ManagerTeamTO } from '../records/manager-team';
import { Api } from './server/api';

/** The signed-in user's manager, and the people whom the user manages. */
@Service()
export class ReportingLine {
  private readonly api = inject(Api);

  readonly isUserManager = () => this.getBooleanFromServer('/timeCard/isUserManager');
  readonly hasManagerByUserId = () => this.getBooleanFromServer('/timeCard/hasManagerByUserId');
  readonly countUsersManaged = () => this.api.get<number>('/timeCard/countUsersManaged');
  /** The id of the user's manager. Returns 0 if there is no manager, or if the server fails three times. */
  readonly getManagerId = () =>
    this.api.get<{ id?: number } | null>('/timeCard/myManager').pipe(
      retry({ count: 2, delay: 1_000 }),
      map((manager) => manager?.id ?? 0),
      catchError(() => of(0)),
    );
  readonly loadTimeCardManagerTeam = () =>
    this.api.getList<ManagerTeamTO>('/timeCard/loadTimeCardManagerTeam');

  /**
   * Whether the signed-in user manages this person, and may therefore decide on the person's requests. Emits undefined
   * without a `userId` or if the server fails.
   */
  isSignedInUserManagerOf(userId: unknown): Observable<boolean | undefined> {
    if (!userId) return of(undefined);
    return this.isUserManager().pipe(
      switchMap((isManager) => (isManager ? this.loadTimeCardManagerTeam() : of([]))),
      map((teams) => teams.some((team) => team.listManagedUsers?.some((user) => user?.id === userId))),
      catchError(() => of(undefined)),
    );
  }

  private getBooleanFromServer(callPath: string): Observable<boolean> {
    return this.api.get<unknown>(callPath).pipe(map((response) => response === true));
  }
}
