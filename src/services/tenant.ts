import { inject, Service } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import type { ConfigurationTO } from '../records/records';
import { Api } from './server/api';
import { StoredSignal } from './stored-signal';

/** The configuration of the company that uses the app. */
@Service()
export class Tenant {
  private readonly api = inject(Api);
  private readonly storedConfiguration = new StoredSignal<ConfigurationTO | undefined>(
    'configuration',
    undefined,
  );

  readonly configuration = this.storedConfiguration.value.asReadonly();

  getServerConfiguration(): Observable<ConfigurationTO> {
    return this.api
      .getOrFailIfMissing<ConfigurationTO>('/system/configuration')
      .pipe(tap((configuration) => this.storedConfiguration.value.set(configuration)));
  }

  getCachedConfiguration = () => this.storedConfiguration.restoreFromDevice();
  storeConfiguration = (configuration: ConfigurationTO) =>
    this.storedConfiguration.setAndStoreOnDevice(configuration);
}
