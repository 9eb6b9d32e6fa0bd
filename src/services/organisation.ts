import { inject, Service } from '@angular/core';
import { NativeStore } from '../platform/store';
import type { CompanyTO, JobTitleTO, TeamTO } from '../records/records';
import { Api } from './api';

/** The company's small lists that several screens choose from. */
@Service()
export class Organisation {
  private readonly api = inject(Api);
  private readonly store = inject(NativeStore);

  getStates = () => this.api.getList<unknown>('/system/states');
  getStatesAbbreviation = () => this.api.getList<string>('/system/states/abbreviation');

  getCompanies = () => this.api.getList<CompanyTO>('/system/company');
  getTeams = () => this.api.getList<TeamTO>('/team/list');
  getJobTitles = () => this.api.getList<JobTitleTO>('/system/jobtitle');

  storeCompanies = (companies: CompanyTO[]) => this.keep('companies', companies);
  storeTeams = (teams: TeamTO[]) => this.keep('teams', teams);
  storeJobTitles = (jobTitles: JobTitleTO[]) => this.keep('jobTitles', jobTitles);

  getCachedCompanies = () => this.store.get<CompanyTO[]>('companies');
  getCachedTeams = () => this.store.get<TeamTO[]>('teams');
  getCachedJobTitles = () => this.store.get<JobTitleTO[]>('jobTitles');

  private keep(key: string, list: unknown[]): void {
    void this.store.set(key, list).catch(console.error);
  }
}
