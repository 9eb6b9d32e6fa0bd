import { Component, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { thumbsUpOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Api } from '../../../services/server/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadStatus } from '../../../shared/lists/load-status';
import { JobLine } from '../../../shared/people/job-line';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';

addIcons({ thumbsUpOutline });

/** The people who like a post. */
@Component({
  selector: 'page-nuvra-likers',
  imports: [ui, DetailHeader, EmptyCard, JobLine, LoadStatus, PersonRow],
  template: `
    <app-detail-header heading="Quem Curtiu" />
    <ion-content>
      @if (likers.hasValue() && !likers.value().length) {
        <app-empty-card icon="thumbs-up-outline" heading="Ninguém curtiu ainda" />
      } @else if (likers.hasValue()) {
        <div class="card">
          <app-person-row
            *row="let user of likers.value(); height: 64"
            [user]="user"
            (click)="openProfile(user)"
          >
            <p><app-job-line [user]="user" /></p>
          </app-person-row>
        </div>
      } @else {
        <app-load-status [resource]="likers" />
      }
    </ion-content>
  `,
})
export class NuvraLikers {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  readonly id = input.required<number>();

  protected readonly likers = rxResource({
    params: () => this.id(),
    stream: ({ params: nuvraId }) => this.api.getList<UserTO>('/nuvra/likers', { nuvraId }),
  });

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
