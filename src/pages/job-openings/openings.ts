import { inject, Service, signal } from '@angular/core';
import { map, type Observable, switchMap } from 'rxjs';
import { Api } from '../../services/api';
import { Rights } from '../../services/rights';
import type { JobOpportunityTO } from './records';

interface Offer {
  isManager: boolean;
  openings: JobOpportunityTO[];
}

/** The jobs that the user can apply for; managers get all, with their candidates. */
@Service()
export class Openings {
  private readonly api = inject(Api);
  private readonly rights = inject(Rights);

  /** Those for which the user has just applied: the lists may not know of it yet. */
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
