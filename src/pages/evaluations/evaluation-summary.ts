import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../navigation/navigation';
import type { UserTO } from '../../records/records';
import { RelativeTimePipe } from '../../shared/dates/relative-time';
import { PersonRow } from '../../shared/people/person-row';
import { ui } from '../../shared/ui';
import type { AdfControlTO } from './records';

/** The title of an evaluation, and a row with the evaluated person. Child elements appear at the end of the row. */
@Component({
  selector: 'app-evaluation-summary',
  imports: [ui, PersonRow, RelativeTimePipe, TranslatePipe],
  template: `
    <section class="card">
      <header>
        <h2>{{ evaluation().adf?.title }}</h2>
        <p>
          <span>{{ evaluation().adfType?.title }}</span>
          <time>{{ evaluation().updatedOn | relativeTime }}</time>
        </p>
      </header>
      @if (evaluation().evaluated; as person) {
        @if (heading(); as heading) {
          <h3>{{ heading | translate }}</h3>
        }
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
      overflow-wrap: anywhere;
    }
    h2 {
      margin: 0;
      font-size: 1.125rem;
      font-weight: 650;
    }
    h3 {
      margin: 4px 16px 0;
      color: var(--muted);
      font-size: 0.875rem;
    }
    header p {
      display: flex;
      justify-content: space-between;
      gap: 16px;
      margin: 4px 0 0;
      color: var(--muted);
      font-size: 0.875rem;
    }
    time {
      flex: none;
    }
  `,
})
export class EvaluationSummary {
  readonly evaluation = input.required<AdfControlTO>();
  /** The heading above the evaluated person. */
  readonly heading = input<string>();

  private readonly navigation = inject(Navigation);

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
