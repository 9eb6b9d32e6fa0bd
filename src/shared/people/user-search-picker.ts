import { booleanAttribute, Component, inject, input, output, viewChild } from '@angular/core';
import { addIcons } from 'ionicons';
import { peopleOutline } from 'ionicons/icons';
import type { UserTO } from '../../records/records';
import { Api } from '../../services/server/api';
import { EmptyCard } from '../lists/empty-card';
import { SearchList } from '../lists/search-list';
import { ui } from '../ui';
import { ColleagueRow } from './colleague-row';
import { JobTitlePipe } from './name-pipes';
import { PersonRow } from './person-row';
import { SearchPicker } from './search-picker';

addIcons({ peopleOutline });

/** A dialog to search for a colleague by name: `<app-user-search-picker (selectUser)=… (closed)=… />`. */
@Component({
  selector: 'app-user-search-picker',
  imports: [ui, ColleagueRow, EmptyCard, JobTitlePipe, PersonRow, SearchPicker],
  template: `
    <app-search-picker [list]="users" placeholder="Selecione o Usuário..." (closed)="closed.emit()">
      @if (users.rows().length) {
        <ion-list>
          <ng-container *row="let user of users">
            @if (showsCompany()) {
              <app-person-row [user]="user" (click)="selectUser.emit(user)">
                @for (
                  line of [user.company, user.companyDepartment, user.jobTitle | jobTitle];
                  track $index
                ) {
                  @if (line) {
                    <p>{{ line }}</p>
                  }
                }
              </app-person-row>
            } @else {
              <app-colleague-row [user]="user" (click)="selectUser.emit(user)" />
            }
          </ng-container>
        </ion-list>
      } @else if (users.hasSearchFoundNothing()) {
        <app-empty-card icon="people-outline" heading="Nenhum colaborador encontrado" />
      }
    </app-search-picker>
  `,
  styles: ':host { display: contents }',
})
export class UserSearchPicker {
  private readonly api = inject(Api);

  /** Displays the company, department and job title of each person, instead of job title and team. */
  readonly showsCompany = input(false, { transform: booleanAttribute });
  readonly pageSize = input(100);
  readonly selectUser = output<UserTO>();
  readonly closed = output();

  private readonly searchPicker = viewChild.required(SearchPicker);

  protected readonly users = new SearchList((text) =>
    this.api.getList<UserTO>('/directory/list/generic', {
      first: 0,
      pagesize: this.pageSize(),
      text,
      status: true,
      company: 0,
      jobTitle: 0,
    }),
  );

  /** Empties the search field and the results, so that the user can search for another person. */
  clearSearch(): void {
    this.users.clearTextAndResults();
    this.searchPicker().focusSearchField();
  }
}
