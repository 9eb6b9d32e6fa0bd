import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PersonRow } from './person-row';
import type { UserTO } from '../../records/records';

/** Who asks for something, as those who decide know them: by staff number and unit. */
@Component({
  selector: 'app-requester-row',
  imports: [PersonRow, TranslatePipe],
  template: `
    <app-person-row [user]="user()" [button]="button()">
      <p>{{ 'Matrícula:' | translate }} {{ user().externalCode }}</p>
      <p>{{ 'Unidade:' | translate }} {{ user().companyDepartment }}</p>
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
    </app-person-row>
  `,
})
export class RequesterRow {
  readonly user = input.required<UserTO>();
  readonly button = input(true);
}
