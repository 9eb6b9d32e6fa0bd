import { inject, Service } from '@angular/core';
import { type Observable, onErrorResumeNext, tap } from 'rxjs';
import { PreferencesStore } from '../platform/device-stores';
import type { TeamTO } from '../records/records';
import { Api } from './api';
import { retryUntilAnswered } from './request-retries';

/** The company's teams and states, which several pages offer as choices. */
@Service()
export class Organisation {
  private readonly api = inject(Api);
  private readonly store = inject(PreferencesStore);

  getStatesAbbreviation = () => this.api.getList<string>('/system/states/abbreviation');
  getTeams = () => this.api.getList<TeamTO>('/team/list');

  /** Emits the teams stored on the device at once, and then the server's current ones. */
  getCachedTeams(): Observable<TeamTO[]> {
    return onErrorResumeNext(
      this.store.get<TeamTO[]>('teams'),
      this.getTeams().pipe(
        retryUntilAnswered(),
        tap((teams) => void this.store.set('teams', teams).catch(console.error)),
      ),
    );
  }
}
