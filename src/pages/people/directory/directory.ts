import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { peopleOutline } from 'ionicons/icons';
import { map, startWith, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { AppEvents } from '../../../services/app-events';
import { Api } from '../../../services/server/api';
import { retryUntilAcceptedOrRejected } from '../../../services/server/request-retries';
import { Tenant } from '../../../services/tenant';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { InfiniteScrollLoader } from '../../../shared/lists/infinite-scroll-loader';
import { ListStatus } from '../../../shared/lists/list-status';
import { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { DirectoryRow } from '../directory-row';

addIcons({ peopleOutline });

/** All colleagues, with a search that runs while the user types. */
@Component({
  selector: 'page-directory',
  imports: [ui, DirectoryRow, EmptyCard, FooterPodsBar, InfiniteScrollLoader, ListStatus, TranslatePipe],
  templateUrl: './directory.html',
  styleUrl: './directory.scss',
})
export class Directory {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);
  protected readonly tenant = inject(Tenant);

  protected readonly searchQuery = signal('');
  /**
   * True while the list displays search results. The list loads no more people when the user scrolls to the end of the
   * results.
   */
  protected readonly hasSearchText = computed(() => this.searchQuery().trim() !== '');

  protected readonly people = new PagedList<UserTO>(40, (first, pagesize) => {
    const query = { first, pagesize, status: true, company: 0, jobTitle: 0 };
    return this.api.get('/directory/list/generic', first ? query : { ...query, text: this.searchQuery() });
  });

  /**
   * The number of today's birthdays. Loaded again when the user returns to the app, because a new day may have begun.
   */
  protected readonly birthdayCount = toSignal(
    inject(AppEvents)
      .on('doRefresh')
      .pipe(
        startWith(undefined),
        switchMap(() =>
          this.api
            .getList<UserTO>('/directory/listTodayBirthdays')
            .pipe(retryUntilAcceptedOrRejected<UserTO[]>([])),
        ),
        map(({ length }) => length),
      ),
  );

  /** Searches for people. If the search text is empty, the list shows all colleagues again. */
  protected getItems(searchText: string | null | undefined): void {
    this.searchQuery.set(searchText?.trim() ? searchText : '');
  }

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }

  protected openBirthdays(): void {
    void this.navigation.push('DirectoryBirthday');
  }
}
