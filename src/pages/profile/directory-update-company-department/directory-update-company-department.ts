import { Component, computed, inject, input } from '@angular/core';
import type { CompanyDepartmentTO } from '../../../records/records';
import { Api, path } from '../../../services/api';
import { Messages } from '../../../services/messages';
import { Tenant } from '../../../services/tenant';
import { type Organisation, OrganisationPicker } from '../organisation-picker';

/** Dialog in which the user selects a unit of their company. */
@Component({
  selector: 'page-directory-update-company-department',
  imports: [OrganisationPicker],
  template: '<app-organisation-picker [kind]="units()" />',
})
export class DirectoryUpdateCompanyDepartmentPage {
  readonly companyId = input<number>();

  private readonly api = inject(Api);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);

  protected readonly units = computed<Organisation<CompanyDepartmentTO>>(() => {
    const companyId = this.companyId();
    return {
      placeholder: 'Digite a unidade...',
      find: (text) => this.api.get(path`/company/list/departments/${companyId ?? ''}/search`, { text }),
      name: ({ departmentName }) => departmentName,
      detail: ({ erpCode }) =>
        erpCode && this.tenant.configuration()?.erpIntegration
          ? this.messages.translate('Código ERP: {{code}}', { code: erpCode })
          : undefined,
      none: 'Unidade não encontrada',
      problem: companyId ? undefined : 'Erro ao obter empresa para consulta de unidades',
    };
  });
}
