import { Component, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../app/navigation';
import { Api } from '../../../services/api';
import { JobLine } from '../../../shared/job-line';
import { LoadFailed } from '../../../shared/load-failed';
import { LoadingSpinner } from '../../../shared/loading-spinner';
import { PersonRow } from '../../../shared/person-row';
import type { UserTO } from '../../../shared/records';
import { ui } from '../../../shared/ui';

/** Who likes a post. */
@Component({
  selector: 'page-nuvra-likers',
  imports: [ui, JobLine, LoadFailed, LoadingSpinner, PersonRow, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button /></ion-buttons>
        <ion-title>{{ 'Quem Curtiu' | translate }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      @if (likers.hasValue()) {
        <div class="card">
          @for (user of likers.value(); track user.id) {
            <app-person-row [user]="user" (click)="openProfile(user)">
              <p><app-job-line [user]="user" /></p>
            </app-person-row>
          }
        </div>
      } @else if (likers.error()) {
        <app-load-failed (retry)="likers.reload()" />
      } @else {
        <app-loading-spinner />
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
    stream: ({ params: nuvraId }) => this.api.get<UserTO[]>('/nuvra/likers', { nuvraId }),
  });

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
