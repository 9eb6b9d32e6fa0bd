import { booleanAttribute, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { UserTO } from '../../records/records';
import { JobTitlePipe } from '../people/name-pipes';
import { PersonRow } from '../people/person-row';

/** A row with the person who has sent a request, with their staff number and unit. */
@Component({
  selector: 'app-requester-row',
  imports: [JobTitlePipe, PersonRow, TranslatePipe],
  template: `
    <app-person-row [user]="user()" [button]="button()">
      @if (withJob() && user().jobTitle) {
        <p>{{ user().jobTitle | jobTitle }}</p>
      }
      @if (withCompany() && user().company) {
        <p>{{ user().company | jobTitle }}</p>
      }
      @if (user().externalCode) {
        <p>{{ 'Matrícula:' | translate }} {{ user().externalCode }}</p>
      }
      @if (user().companyDepartment) {
        <p>{{ 'Unidade:' | translate }} {{ user().companyDepartment }}</p>
      }
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
    </app-person-row>
  `,
})
export class RequesterRow {
  readonly user = input.required<UserTO>();
  readonly button = input(true);
  readonly withJob = input(false, { transform: booleanAttribute });
  readonly withCompany = input(false, { transform: booleanAttribute });
}
