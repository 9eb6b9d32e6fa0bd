import { booleanAttribute, Component, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { JobLine } from './job-line';
import { PersonRow } from './person-row';

/**
 * A person with their job title and team. If several companies use the app, the company is displayed instead of the
 * team.
 */
@Component({
  selector: 'app-colleague-row',
  imports: [JobLine, PersonRow],
  template: `
    <app-person-row [user]="user()" [keepsNameCapitals]="keepsNameCapitals()" [button]="button()">
      <p><app-job-line [user]="user()" withTeam /></p>
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
    </app-person-row>
  `,
})
export class ColleagueRow {
  readonly user = input.required<UserTO>();
  readonly keepsNameCapitals = input(false, { transform: booleanAttribute });
  /** Makes the row a button. Put the `(click)` listener on this component. */
  readonly button = input(true);
}
