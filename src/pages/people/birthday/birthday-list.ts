import { Component, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { giftOutline } from 'ionicons/icons';
import { Conversations } from '../../../navigation/conversations';
import type { UserTO } from '../../../records/records';
import { Api } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadStatus } from '../../../shared/lists/load-status';
import { ui } from '../../../shared/ui';
import { DirectoryRow } from '../directory-row';

addIcons({ giftOutline });

/** Whose birthday it is today; a tap begins a conversation to congratulate them. */
@Component({
  selector: 'app-birthday-list',
  imports: [ui, DirectoryRow, EmptyCard, LoadStatus],
  template: `
    @if (people.hasValue()) {
      <ion-list class="card">
        @for (person of people.value(); track person.id) {
          <app-directory-row [user]="person" (click)="send(person)" />
        }
      </ion-list>
      @if (!people.value().length) {
        <app-empty-card icon="gift-outline" heading="Não há aniversariantes hoje" />
      }
    } @else {
      <app-load-status [of]="people" />
    }
  `,
})
export class BirthdayList {
  private readonly api = inject(Api);
  private readonly conversations = inject(Conversations);

  protected readonly people = rxResource({
    stream: () => this.api.getList<UserTO>('/directory/listTodayBirthdays'),
  });

  constructor() {
    // The app may have slept since yesterday.
    inject(AppEvents).follow('doRefresh', () => this.people.reload());
  }

  protected send(person: UserTO): void {
    void this.conversations.startConversation(person, { name: '', isReceiverFirst: true });
  }
}
