import { Component, computed, inject, input } from '@angular/core';
import type { DepartmentTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { OrganisationPicker, type OrganisationPickerOptions } from '../organisation-picker';

/** Dialog in which the user selects a department of their unit. */
@Component({
  selector: 'page-directory-update-department',
  imports: [OrganisationPicker],
  template: '<app-organisation-picker [options]="departmentPickerOptions()" />',
})
export class DirectoryUpdateDepartmentPage {
  readonly companyDepartmentId = input<number>();

  private readonly api = inject(Api);

  protected readonly departmentPickerOptions = computed<OrganisationPickerOptions<DepartmentTO>>(() => {
    const unitId = this.companyDepartmentId();
    return {
      placeholder: 'Digite o departamento...',
      findRows: (text) => this.api.get(path`/department/${unitId ?? ''}/search/all`, { text }),
      getName: ({ name }) => name,
      notFoundText: 'Departamento não encontrado',
      errorMessage: unitId ? undefined : 'Erro ao obter unidade para consulta de departamentos',
    };
  });
}
