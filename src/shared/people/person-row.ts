import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import type { UserTO } from '../../records/records';
import { Presence } from '../../services/presence';
import { ui } from '../ui';
import { Avatar, DEFAULT_USER_PICTURE } from './avatar';
import { PersonNamePipe } from './name-pipes';

/** A person in a list: photo, name, and the lines and controls put inside. */
@Component({
  selector: 'app-person-row',
  imports: [ui, Avatar, PersonNamePipe],
  template: `
    <ion-item [button]="button()" [detail]="false" [lines]="lines()">
      <app-avatar
        slot="start"
        [photo]="user().photoS3"
        [defaultPicture]="defaultPicture()"
        [online]="online()"
      />
      <ion-label class="ion-text-wrap">
        <h3>{{ nameAsSent() ? shownName() : (shownName() | personName) }}</h3>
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
  /** Stands in for a missing photo; an empty text leaves the place empty. */
  readonly defaultPicture = input(DEFAULT_USER_PICTURE);
  readonly lines = input<'inset' | 'none'>('inset');
  /** Where a list shows another of the person's names. */
  readonly name = input<string>();
  /** Keeps the server's capitals: a company's name is not written like a person's. */
  readonly nameAsSent = input(false, { transform: booleanAttribute });
  /** The row leads somewhere: put the `(click)` on this element. */
  readonly button = input(true);

  protected readonly shownName = computed(() => {
    const { name, firstName, lastName } = this.user();
    // Some records have the name in its parts only.
    return this.name() || name || [firstName, lastName].filter(Boolean).join(' ');
  });
  protected readonly online = computed(() => this.presence.onlineIds().has(this.user().id));
}
