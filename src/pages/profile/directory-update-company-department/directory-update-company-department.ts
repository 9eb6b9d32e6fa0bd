import { Component, computed, inject, input } from '@angular/core';
import type { CompanyDepartmentTO } from '../../../records/records';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { Tenant } from '../../../services/tenant';
import { OrganisationPicker, type OrganisationPickerOptions } from '../organisation-picker';

/** Dialog in which the user selects a unit of their company. */
@Component({
  selector: 'page-directory-update-company-department',
  imports: [OrganisationPicker],
  template: '<app-organisation-picker [options]="unitPickerOptions()" />',
})
export class DirectoryUpdateCompanyDepartmentPage {
  readonly companyId = input<number>();

  private readonly api = inject(Api);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);

  protected readonly unitPickerOptions = computed<OrganisationPickerOptions<CompanyDepartmentTO>>(() => {
    const companyId = this.companyId();
    return {
      placeholder: 'Digite a unidade...',
      findRows: (text) => this.api.get(path`/company/list/departments/${companyId ?? ''}/search`, { text }),
      getName: ({ departmentName }) => departmentName,
      getSecondLine: ({ erpCode }) =>
        erpCode && this.tenant.configuration()?.erpIntegration
          ? this.messages.translate('Código ERP: {{code}}', { code: erpCode })
          : undefined,
      notFoundText: 'Unidade não encontrada',
      errorMessage: companyId ? undefined : 'Erro ao obter empresa para consulta de unidades',
    };
  });
}
