import { inject, Service } from '@angular/core';
import { type Observable, onErrorResumeNext, tap } from 'rxjs';
import { PreferencesStore } from '../platform/device-stores';
import type { TeamTO } from '../records/records';
import { Api } from './server/api';
import { retryUntilAcceptedOrRejected } from './server/request-retries';

/** Loads the company's teams and the country's states, which several forms offer as choices. */
@Service()
export class Organisation {
  private readonly api = inject(Api);
  private readonly store = inject(PreferencesStore);

  getStatesAbbreviation = () => this.api.getList<string>('/system/states/abbreviation');
  getTeams = () => this.api.getList<TeamTO>('/team/list');

  /** Emits the teams that are stored on the device, and then the current teams from the server. */
  getCachedTeams(): Observable<TeamTO[]> {
    return onErrorResumeNext(
      this.store.get<TeamTO[]>('teams'),
      this.getTeams().pipe(
        retryUntilAcceptedOrRejected(),
        tap((teams) => void this.store.set('teams', teams).catch(console.error)),
      ),
    );
  }
}
