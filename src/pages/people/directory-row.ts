import { Component, input } from '@angular/core';
import { JobTitlePipe } from '../../shared/people/name-pipes';
import { PersonRow } from '../../shared/people/person-row';
import type { UserTO } from '../../records/records';

/** A colleague with their place in the company: company, unit and department, job title. */
@Component({
  selector: 'app-directory-row',
  imports: [PersonRow, JobTitlePipe],
  template: `
    <app-person-row [user]="user()" [name]="name()">
      <p>{{ user().company | jobTitle }}</p>
      <p>
        {{ user().companyDepartment | jobTitle }}{{ user().companyDepartment ? ' - ' : ''
        }}{{ user().department | jobTitle }}
      </p>
      <p>{{ user().jobTitle | jobTitle }}</p>
    </app-person-row>
  `,
  styles: `
    :host {
      display: block;
    }
    p {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class DirectoryRow {
  readonly user = input.required<UserTO>();
  /** Where a list shows another of the person's names. */
  readonly name = input<string>();
}
