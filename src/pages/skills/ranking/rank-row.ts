import { Component, inject, input } from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { LocalNumberPipe } from '../../../shared/local-number';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { RankUserTO } from '../records';

/** A person with their points and position in a ranking. A tap opens their profile. */
@Component({
  selector: 'app-rank-row',
  imports: [ui, LocalNumberPipe, PersonRow],
  template: `
    @if (rankedUser().user; as user) {
      <app-person-row [user]="user" (click)="openProfile(user)">
        <p>{{ rankedUser().score | localNumber }} Quenits</p>
        <ion-badge slot="end" color="secondary">{{ rankedUser().rank }}</ion-badge>
      </app-person-row>
    }
  `,
})
export class RankRow {
  readonly rankedUser = input.required<RankUserTO>();
  private readonly navigation = inject(Navigation);

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
