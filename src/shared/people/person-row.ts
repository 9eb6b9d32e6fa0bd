import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { Presence } from '../../services/presence';
import { ui } from '../ui';
import { Avatar, DEFAULT_USER_PICTURE_PATH } from './avatar';
import { PersonNamePipe } from './name-pipes';

/** A row with a person's photo and name. More lines and buttons can be added inside. */
@Component({
  selector: 'app-person-row',
  imports: [ui, Avatar, PersonNamePipe],
  template: `
    <ion-item [button]="button()" [detail]="false" [lines]="lines()">
      <app-avatar
        slot="start"
        [photo]="user().photoS3"
        [defaultPicture]="defaultPicture()"
        [online]="isOnline()"
      />
      <ion-label class="ion-text-wrap">
        <h3>{{ keepsNameCapitals() ? displayedName() : (displayedName() | personName) }}</h3>
        <ng-content />
      </ion-label>
      <ng-content select="[slot=end]" />
    </ion-item>
  `,
  styles: `
    ion-item {
      --min-height: 60px;
    }
  `,
})
export class PersonRow {
  private readonly presence = inject(Presence);

  readonly user = input.required<UserTO>();
  /** The address of the picture to display for people without a photo. If empty, no picture is displayed. */
  readonly defaultPicture = input(DEFAULT_USER_PICTURE_PATH);
  readonly lines = input<'inset' | 'none'>('inset');
  /** The name to display instead of the person's usual name. */
  readonly alternativeName = input<string>();
  /** Displays the name with the capital letters of the server's text. Needed for names of companies. */
  readonly keepsNameCapitals = input(false, { transform: booleanAttribute });
  /** Makes the row a button. Put the `(click)` listener on this component. */
  readonly button = input(true);

  protected readonly displayedName = computed(() => {
    const { name, firstName, lastName } = this.user();
    // Some records contain only the first and the last name.
    return this.alternativeName() || name || [firstName, lastName].filter(Boolean).join(' ');
  });
  protected readonly isOnline = computed(() => this.presence.onlineUserIds().has(this.user().id));
}
