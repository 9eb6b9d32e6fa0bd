import { inject, Service, signal } from '@angular/core';
import { map, type Observable, switchMap } from 'rxjs';
import { Permissions } from '../../services/permissions';
import { Api } from '../../services/server/api';
import type { JobOpportunityTO } from './records';

interface OpeningsAndRole {
  isManager: boolean;
  openings: JobOpportunityTO[];
}

/** Loads the jobs that the user can apply for. For managers, loads all jobs with the applicants. */
@Service()
export class JobOpenings {
  private readonly api = inject(Api);
  private readonly rights = inject(Permissions);

  /**
   * The ids of the jobs for which the user has just applied. The server may return stale data without the applications.
   */
  readonly justAppliedJobIds = signal<readonly number[]>([]);

  loadJobOpenings(): Observable<OpeningsAndRole> {
    return this.rights
      .getBasicOperation('MANAGER_JOB_OPPORTUNITY')
      .pipe(
        switchMap((isManager) =>
          this.api
            .getList<JobOpportunityTO>(`/jobOpportunity${isManager ? '/manager' : ''}/list`)
            .pipe(map((openings) => ({ isManager, openings }))),
        ),
      );
  }
}
