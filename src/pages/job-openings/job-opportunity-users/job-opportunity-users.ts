import { Component, inject, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { peopleOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ColleagueRow } from '../../../shared/people/colleague-row';
import { ui } from '../../../shared/ui';

addIcons({ peopleOutline });

/** The applicants for a job. */
@Component({
  selector: 'page-job-opportunity-users',
  imports: [ui, ColleagueRow, DetailHeader, EmptyCard],
  template: `
    <app-detail-header heading="Candidatos" />
    <ion-content>
      <ion-list class="card">
        @for (user of items(); track user.id) {
          <app-colleague-row [user]="user" (click)="openApplicantProfile(user)" />
        }
      </ion-list>
      @if (!items().length) {
        <app-empty-card icon="people-outline" heading="Nenhum Registro" />
      }
    </ion-content>
  `,
})
export class JobOpportunityUsersPage {
  readonly items = input<readonly UserTO[]>([]);

  private readonly navigation = inject(Navigation);

  protected openApplicantProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
