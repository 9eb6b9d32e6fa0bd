import { Component, inject, input } from '@angular/core';
import { Navigation } from '../../../app/navigation';
import { PersonRow } from '../../../shared/person-row';
import type { UserTO } from '../../../shared/records';
import { ui } from '../../../shared/ui';

/** A person with points and position; leads to their profile. */
@Component({
  selector: 'app-rank-row',
  imports: [ui, PersonRow],
  template: `
    <app-person-row [user]="user()" (click)="open()">
      <p>{{ score() }} Quenits</p>
      <ion-badge slot="end" color="secondary">{{ rank() }}</ion-badge>
    </app-person-row>
  `,
})
export class RankRow {
  readonly user = input.required<UserTO>();
  readonly score = input.required<number>();
  readonly rank = input.required<number>();
  private readonly navigation = inject(Navigation);

  protected open(): void {
    void this.navigation.push('DirectoryDetail', { selectedUser: this.user() });
  }
}
