import { Component, computed, inject, input } from '@angular/core';
import type { DepartmentTO } from '../../../records/records';
import { Api, path } from '../../../services/api';
import { type Organisation, OrganisationPicker } from '../organisation-picker';

/** Dialog in which the user selects a department of their unit. */
@Component({
  selector: 'page-directory-update-department',
  imports: [OrganisationPicker],
  template: '<app-organisation-picker [kind]="departments()" />',
})
export class DirectoryUpdateDepartmentPage {
  readonly companyDepartmentId = input<number>();

  private readonly api = inject(Api);

  protected readonly departments = computed<Organisation<DepartmentTO>>(() => {
    const unitId = this.companyDepartmentId();
    return {
      placeholder: 'Digite o departamento...',
      find: (text) => this.api.get(path`/department/${unitId ?? ''}/search/all`, { text }),
      name: ({ name }) => name,
      none: 'Departamento não encontrado',
      problem: unitId ? undefined : 'Erro ao obter unidade para consulta de departamentos',
    };
  });
}
