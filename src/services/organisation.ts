import { inject, Service } from '@angular/core';
import { type Observable, onErrorResumeNext, tap } from 'rxjs';
import { NativeStore } from '../platform/store';
import type { CompanyTO, JobTitleTO, TeamTO } from '../records/records';
import { Api } from './api';
import { untilAnswered } from './until-reached';

/** The company's lists that several screens choose from. */
@Service()
export class Organisation {
  private readonly api = inject(Api);
  private readonly store = inject(NativeStore);

  getStates = () => this.api.getList<unknown>('/system/states');
  getStatesAbbreviation = () => this.api.getList<string>('/system/states/abbreviation');

  getCompanies = () => this.api.getList<CompanyTO>('/system/company');
  getTeams = () => this.api.getList<TeamTO>('/team/list');
  getJobTitles = () => this.api.getList<JobTitleTO>('/system/jobtitle');

  getCachedCompanies = () => this.cached('companies', this.getCompanies());
  getCachedTeams = () => this.cached('teams', this.getTeams());
  getCachedJobTitles = () => this.cached('jobTitles', this.getJobTitles());

  /** The device's copy at once, and what the server has now as soon as it comes. */
  private cached<Row>(key: string, asked: Observable<Row[]>): Observable<Row[]> {
    return onErrorResumeNext(
      this.store.get<Row[]>(key),
      asked.pipe(
        untilAnswered(),
        tap((list) => void this.store.set(key, list).catch(console.error)),
      ),
    );
  }
}
