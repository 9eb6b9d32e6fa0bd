import { Component, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { JobTitlePipe } from '../../shared/people/name-pipes';
import { PersonRow } from '../../shared/people/person-row';

/** A colleague with company, unit, department and job title. */
@Component({
  selector: 'app-directory-row',
  imports: [PersonRow, JobTitlePipe],
  template: `
    <app-person-row [user]="user()" [alternativeName]="displayName()">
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
      container-type: inline-size;
    }
    /* In a wide row, the company and unit are in a second column beside the name. */
    @container (min-width: 560px) {
      :host ::ng-deep ion-item ion-label.ion-text-wrap {
        display: grid;
        grid-template-columns: repeat(2, minmax(0, 1fr));
        column-gap: 16px;
        align-items: baseline;
      }
      p:last-child {
        grid-area: 2 / 1;
      }
    }
  `,
})
export class DirectoryRow {
  readonly user = input.required<UserTO>();
  /** The name to display instead of the person's usual name. */
  readonly displayName = input<string>();
}
