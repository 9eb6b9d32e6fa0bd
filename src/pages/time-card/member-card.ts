import { booleanAttribute, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { UserTO } from '../../records/records';
import { RequesterRow } from '../../shared/requests/requester-row';
import { ui } from '../../shared/ui';

/** Shows the team member for whom a manager fills in the form. */
@Component({
  selector: 'app-member-card',
  imports: [ui, RequesterRow, TranslatePipe],
  template: `
    <ion-list-header>{{ heading() | translate }}</ion-list-header>
    <ion-list class="card">
      <app-requester-row [user]="user()" [button]="false" withJob [withCompany]="withCompany()" />
    </ion-list>
  `,
})
export class MemberCard {
  readonly heading = input.required<string>();
  readonly user = input.required<UserTO>();
  readonly withCompany = input(false, { transform: booleanAttribute });
}
