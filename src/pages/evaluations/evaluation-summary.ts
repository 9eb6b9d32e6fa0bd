import { Component, inject, input } from '@angular/core';
import { Navigation } from '../../navigation/navigation';
import type { UserTO } from '../../records/records';
import { RelativeTimePipe } from '../../shared/dates/relative-time';
import { PersonRow } from '../../shared/people/person-row';
import { ui } from '../../shared/ui';
import type { AdfControlTO } from './records';

/** Which evaluation it is, and of whom; what is put inside stands at the end of the person's row. */
@Component({
  selector: 'app-evaluation-summary',
  imports: [ui, PersonRow, RelativeTimePipe],
  template: `
    <section class="card">
      <header>
        <h2>{{ of().adf?.title }}</h2>
        <p>
          <span>{{ of().adfType?.title }}</span>
          <time>{{ of().updatedOn | relativeTime }}</time>
        </p>
      </header>
      @if (of().evaluated; as person) {
        <app-person-row [user]="person" (click)="openProfile(person)">
          <p>{{ person.team }}</p>
          <ng-content ngProjectAs="[slot=end]" />
        </app-person-row>
      }
    </section>
  `,
  styles: `
    header {
      padding: 16px 16px 8px;
    }
    h2 {
      margin: 0;
      font-size: 1.125rem;
      font-weight: 650;
    }
    header p {
      display: flex;
      justify-content: space-between;
      gap: 16px;
      margin: 4px 0 0;
      color: var(--muted);
      font-size: 0.875rem;
    }
  `,
})
export class EvaluationSummary {
  readonly of = input.required<AdfControlTO>();

  private readonly navigation = inject(Navigation);

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
