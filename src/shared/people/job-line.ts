import { Component, computed, inject, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { Tenant } from '../../services/tenant';
import { JobTitlePipe } from './name-pipes';

/** A person's job title; where users of several companies meet, also the company. */
@Component({
  selector: 'app-job-line',
  imports: [JobTitlePipe],
  template: '{{ user()?.jobTitle | jobTitle }}{{ company() }}',
})
export class JobLine {
  readonly user = input<UserTO>();

  private readonly tenant = inject(Tenant);
  protected readonly company = computed(() => {
    const company = this.tenant.configuration()?.community && this.user()?.company;
    return company ? ` - ${company}` : '';
  });
}
