import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { Tenant } from '../../services/tenant';
import { JobTitlePipe } from './name-pipes';

/** A person's job title, where users of several companies meet also the company, and elsewhere the team if it is wanted. */
@Component({
  selector: 'app-job-line',
  imports: [JobTitlePipe],
  template: `{{ user()?.jobTitle | jobTitle }}{{ user()?.jobTitle && unit() ? ' - ' : '' }}{{ unit() }}`,
})
export class JobLine {
  readonly user = input<UserTO>();
  readonly withTeam = input(false, { transform: booleanAttribute });

  private readonly tenant = inject(Tenant);
  protected readonly unit = computed(() => {
    if (this.tenant.configuration()?.community) return this.user()?.company;
    return this.withTeam() ? this.user()?.team : undefined;
  });
}
