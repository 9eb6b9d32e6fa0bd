import { Component, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { giftOutline } from 'ionicons/icons';
import { Conversations } from '../../../navigation/conversations';
import type { UserTO } from '../../../records/records';
import { Api } from '../../../services/server/api';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { DirectoryRow } from '../directory-row';

addIcons({ giftOutline });

/** People whose birthday is today. A tap opens a conversation to congratulate them. */
@Component({
  selector: 'app-birthday-list',
  imports: [ui, DirectoryRow, EmptyCard, ListContent],
  template: `
    <app-list-content [list]="people">
      <ion-list class="card">
        <app-directory-row *row="let person of people" [user]="person" (click)="openConversation(person)" />
      </ion-list>
      <app-empty-card icon="gift-outline" heading="Não há aniversariantes hoje" />
    </app-list-content>
  `,
  styles: ':host { display: contents }',
})
export class BirthdayList {
  private readonly api = inject(Api);
  private readonly conversations = inject(Conversations);

  protected readonly people = new PagedList<UserTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/directory/listTodayBirthdays'),
  );

  protected openConversation(person: UserTO): void {
    void this.conversations.startConversation(person, { name: '', isReceiverFirst: true });
  }
}
