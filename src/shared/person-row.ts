import { Component, input } from '@angular/core';
import { Avatar } from './avatar';
import { PersonNamePipe } from './name-pipes';
import type { UserTO } from './records';
import { ui } from './ui';

/** A person in a list: photo, name, and the lines and controls put inside. */
@Component({
  selector: 'app-person-row',
  imports: [ui, Avatar, PersonNamePipe],
  template: `
    <ion-item [button]="button()" [detail]="false" lines="inset">
      <app-avatar slot="start" [photo]="user().photoS3" />
      <ion-label class="ion-text-wrap">
        <h3>{{ user().name | personName }}</h3>
        <ng-content />
      </ion-label>
      <ng-content select="[slot=end]" />
    </ion-item>
  `,
  styles: 'h3 { font-weight: 600 }',
})
export class PersonRow {
  readonly user = input.required<UserTO>();
  /** The row leads somewhere: put the `(click)` on this element. */
  readonly button = input(true);
}
