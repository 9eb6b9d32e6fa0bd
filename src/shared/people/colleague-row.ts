import { Component, computed, inject, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { Tenant } from '../../services/tenant';
import { JobTitlePipe } from './name-pipes';
import { PersonRow } from './person-row';

/** A person with job and team; where users of several companies meet, the company says more. */
@Component({
  selector: 'app-colleague-row',
  imports: [PersonRow, JobTitlePipe],
  template: `
    <app-person-row [user]="user()" [button]="button()">
      <p>{{ user().jobTitle | jobTitle }}{{ user().jobTitle && unit() ? ' - ' : '' }}{{ unit() }}</p>
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
    </app-person-row>
  `,
})
export class ColleagueRow {
  private readonly tenant = inject(Tenant);

  readonly user = input.required<UserTO>();
  /** The row leads somewhere: put the `(click)` on this element. */
  readonly button = input(true);

  protected readonly unit = computed(() =>
    this.tenant.configuration()?.community ? this.user().company : this.user().team,
  );
}
