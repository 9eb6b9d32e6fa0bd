import { inject, Service, signal } from '@angular/core';
import { map, type Observable, switchMap } from 'rxjs';
import { Api } from '../../services/api';
import { Rights } from '../../services/rights';
import type { JobOpportunityTO } from './records';

interface Offer {
  isManager: boolean;
  openings: JobOpportunityTO[];
}

/** Loads the jobs that the user can apply for. Managers get all jobs, with their applicants. */
@Service()
export class Openings {
  private readonly api = inject(Api);
  private readonly rights = inject(Rights);

  /**
   * The ids of the jobs for which the user has just applied. The server may still return them without the application.
   */
  readonly applied = signal<readonly number[]>([]);

  load(): Observable<Offer> {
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
