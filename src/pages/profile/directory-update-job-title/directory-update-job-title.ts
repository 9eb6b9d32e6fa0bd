import { Component, inject } from '@angular/core';
import type { JobTitleTO } from '../../../records/records';
import { Api } from '../../../services/server/api';
import { toPlainText } from '../../../shared/text/safe-html';
import { OrganisationPicker, type OrganisationPickerOptions } from '../organisation-picker';

@Component({
  selector: 'page-directory-update-job-title',
  imports: [OrganisationPicker],
  template: '<app-organisation-picker [options]="jobTitlePickerOptions" />',
})
export class DirectoryUpdateJobTitlePage {
  private readonly api = inject(Api);

  protected readonly jobTitlePickerOptions: OrganisationPickerOptions<JobTitleTO> = {
    placeholder: 'Digite o cargo...',
    findRows: (text) => this.api.get('/jobTitle/search/all', { text }),
    getName: ({ name }) => name,
    getSecondLine: ({ description = '' }) => toPlainText(description),
    notFoundText: 'Cargo não encontrado',
    creation: {
      buttonText: 'Cargo não cadastrado, clique para cadastrar',
      sendName: (name) => this.api.post('/jobTitle/insertByName', null, { name }),
    },
  };
}
