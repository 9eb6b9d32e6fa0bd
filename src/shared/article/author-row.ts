import { Component, inject, input } from '@angular/core';
import { Navigation } from '../../navigation/navigation';
import type { UserTO } from '../../records/records';
import { LocalDatePipe } from '../dates/local-date';
import { Avatar } from '../people/avatar';
import { ui } from '../ui';

/** A row with the author and the date of an article. Tapping the row opens the author's profile. */
@Component({
  selector: 'app-author-row',
  imports: [ui, Avatar, LocalDatePipe],
  template: `
    <ion-item lines="none" [button]="!!user()" [detail]="false" (click)="openAuthorProfile()">
      <app-avatar slot="start" [photo]="user()?.photoS3" />
      <ion-label class="ion-text-wrap">
        <h3>{{ user()?.name }}</h3>
        <p>{{ date() | localDate }}</p>
      </ion-label>
      <div slot="end"><ng-content /></div>
    </ion-item>
  `,
})
export class AuthorRow {
  readonly user = input<UserTO>();
  readonly date = input<string | number>();
  private readonly navigation = inject(Navigation);

  protected openAuthorProfile(): void {
    const selectedUser = this.user();
    if (selectedUser) void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
