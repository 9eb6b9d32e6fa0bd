import { Component, inject } from '@angular/core';
import type { JobTitleTO } from '../../../records/records';
import { Api } from '../../../services/api';
import { typedText } from '../../../shared/text/safe-html';
import { type Organisation, OrganisationPicker } from '../organisation-picker';

@Component({
  selector: 'page-directory-update-job-title',
  imports: [OrganisationPicker],
  template: '<app-organisation-picker [kind]="jobTitles" />',
})
export class DirectoryUpdateJobTitlePage {
  private readonly api = inject(Api);

  protected readonly jobTitles: Organisation<JobTitleTO> = {
    placeholder: 'Digite o cargo...',
    find: (text) => this.api.get('/jobTitle/search/all', { text }),
    name: ({ name }) => name,
    detail: ({ description = '' }) => typedText(description),
    none: 'Cargo não encontrado',
    create: {
      offer: 'Cargo não cadastrado, clique para cadastrar',
      send: (name) => this.api.post('/jobTitle/insertByName', null, { name }),
    },
  };
}
