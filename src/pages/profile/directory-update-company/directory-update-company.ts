import { Component, inject } from '@angular/core';
import type { CompanyTO } from '../../../records/records';
import { Api } from '../../../services/server/api';
import { toPlainText } from '../../../shared/text/safe-html';
import { OrganisationPicker, type OrganisationPickerOptions } from '../organisation-picker';

@Component({
  selector: 'page-directory-update-company',
  imports: [OrganisationPicker],
  template: '<app-organisation-picker [options]="companyPickerOptions" />',
})
export class DirectoryUpdateCompanyPage {
  private readonly api = inject(Api);

  protected readonly companyPickerOptions: OrganisationPickerOptions<CompanyTO> = {
    placeholder: 'Nome da empresa...',
    findRows: (text) => this.api.get('/company/search/all', { status: true, text }),
    getName: ({ name }) => name,
    getSecondLine: ({ description = '' }) => toPlainText(description),
    notFoundText: 'Empresa não encontrada',
    creation: {
      buttonText: 'Empresa não cadastrada, clique para cadastrar',
      sendName: (name) => this.api.post('/company/insertByName', null, { name }),
    },
  };
}
