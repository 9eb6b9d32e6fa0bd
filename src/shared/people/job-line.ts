import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { Tenant } from '../../services/tenant';
import { JobTitlePipe } from './name-pipes';

/**
 * A person's job title, followed by the team if `withTeam` is set. If several companies use the app, the company is
 * displayed instead of the team.
 */
@Component({
  selector: 'app-job-line',
  imports: [JobTitlePipe],
  template: `{{ user()?.jobTitle | jobTitle }}{{ user()?.jobTitle && companyOrTeamName() ? ' - ' : ''
    }}{{ companyOrTeamName() }}`,
})
export class JobLine {
  readonly user = input<UserTO>();
  readonly withTeam = input(false, { transform: booleanAttribute });

  private readonly tenant = inject(Tenant);
  protected readonly companyOrTeamName = computed(() => {
    if (this.tenant.configuration()?.community) return this.user()?.company;
    return this.withTeam() ? this.user()?.team : undefined;
  });
}
