import { Component, inject, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../navigation/navigation';
import type { UserTO } from '../../records/records';
import { ColleagueRow } from '../people/colleague-row';
import { PersonNamePipe } from '../people/name-pipes';
import { RemoveButton } from '../remove-button';
import { ui } from '../ui';
import { FormFieldControl } from './field-control';

/** A form field for choosing one or several colleagues. */
@Component({
  selector: 'app-people-field',
  imports: [ui, ColleagueRow, PersonNamePipe, RemoveButton, TranslatePipe],
  template: `
    <ion-list-header>
      <ion-label [class.required]="required()">{{ heading() | translate }}</ion-label>
      @if (!disabled()) {
        <ion-button fill="outline" (click)="choosePerson()">
          {{ (maxPeople() === 1 ? 'Selecionar' : 'Adicionar') | translate }}
          <span class="visually-hidden">{{ heading() | translate }}</span>
        </ion-button>
      }
    </ion-list-header>
    <ion-list class="card">
      @for (user of value(); track $index) {
        <app-colleague-row [user]="user" [button]="false">
          @if (!disabled()) {
            <app-remove-button
              slot="end"
              [itemName]="user.name | personName"
              (click)="removePerson($index)"
            />
          }
        </app-colleague-row>
      } @empty {
        <ion-item lines="none">
          <ion-label class="ion-text-wrap" color="medium">{{ hint() | translate }}</ion-label>
        </ion-item>
      }
    </ion-list>
    @if (displayedErrorText(); as text) {
      <p role="alert">{{ text }}</p>
    }
  `,
  styles: `
    p {
      margin: 0 16px;
      color: var(--ion-color-danger);
      font-size: 0.875rem;
    }
  `,
})
export class PeopleField extends FormFieldControl implements FormValueControl<readonly UserTO[]> {
  readonly value = model<readonly UserTO[]>([]);
  readonly heading = input.required<string>();
  /** The text that is displayed while no colleagues are chosen. */
  readonly hint = input('');
  readonly maxPeople = input(Infinity);

  private readonly navigation = inject(Navigation);

  protected async choosePerson(): Promise<void> {
    const user: UserTO | undefined = await this.navigation.openModal('SelectUserPage');
    if (!user || this.value().some(({ id }) => id === user.id)) return;
    this.value.update((users) => (this.maxPeople() === 1 ? [user] : [...users, user]));
  }

  protected removePerson(position: number): void {
    this.value.update((users) => users.filter((_, i) => i !== position));
  }
}
