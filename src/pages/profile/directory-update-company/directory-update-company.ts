import { Component, inject } from '@angular/core';
import type { CompanyTO } from '../../../records/records';
import { Api } from '../../../services/api';
import { typedText } from '../../../shared/text/safe-html';
import { type Organisation, OrganisationPicker } from '../organisation-picker';

@Component({
  selector: 'page-directory-update-company',
  imports: [OrganisationPicker],
  template: '<app-organisation-picker [kind]="companies" />',
})
export class DirectoryUpdateCompanyPage {
  private readonly api = inject(Api);

  protected readonly companies: Organisation<CompanyTO> = {
    placeholder: 'Nome da empresa...',
    find: (text) => this.api.get('/company/search/all', { status: true, text }),
    name: ({ name }) => name,
    detail: ({ description = '' }) => typedText(description),
    none: 'Empresa não encontrada',
    create: {
      offer: 'Empresa não cadastrada, clique para cadastrar',
      send: (name) => this.api.post('/company/insertByName', null, { name }),
    },
  };
}
