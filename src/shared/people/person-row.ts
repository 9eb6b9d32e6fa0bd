import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { Presence } from '../../services/presence';
import { ui } from '../ui';
import { Avatar, DEFAULT_USER_PICTURE } from './avatar';
import { PersonNamePipe } from './name-pipes';

/** A person in a list with photo and name. Further lines and buttons can be projected into the row. */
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
  /** Displayed if there is no photo. With an empty text, the space stays empty. */
  readonly defaultPicture = input(DEFAULT_USER_PICTURE);
  readonly lines = input<'inset' | 'none'>('inset');
  /** The name to display, if not the person's usual one. */
  readonly alternativeName = input<string>();
  /**
   * Keeps the capital letters of the server's text. Names of companies need that, because they are not capitalised like
   * names of people.
   */
  readonly keepsNameCapitals = input(false, { transform: booleanAttribute });
  /** Makes the row a button. Put the `(click)` listener on this component. */
  readonly button = input(true);

  protected readonly displayedName = computed(() => {
    const { name, firstName, lastName } = this.user();
    // Some records contain only the first and the last name.
    return this.alternativeName() || name || [firstName, lastName].filter(Boolean).join(' ');
  });
  protected readonly isOnline = computed(() => this.presence.onlineIds().has(this.user().id));
}
