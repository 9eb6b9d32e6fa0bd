import { Component, computed, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { calendar, checkbox, document, home, list, megaphone, peopleOutline } from 'ionicons/icons';
import { catchError, EMPTY, exhaustMap, filter, of, switchMap, timer } from 'rxjs';
import { parseRecordId } from '../../../records/parse-id';
import type { WorkGroupTO } from '../../../records/records';
import { AppEvents, STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../../../services/app-events';
import { Api, path } from '../../../services/server/api';
import { retryUntilAcceptedOrRejected } from '../../../services/server/request-retries';
import { isNotFoundError } from '../../../services/server/server-errors';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { type Tab, Tabs } from '../../../shared/headers/tabs';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ui } from '../../../shared/ui';

addIcons({ calendar, checkbox, document, home, list, megaphone, peopleOutline });

/** Users who are not members can open only the first tab. */
const groupTabs: Tab[] = [
  { page: 'Nuvra', title: 'Home', icon: 'home' },
  { page: 'News', title: 'Notícias', icon: 'megaphone' },
  { page: 'Events', title: 'Agenda', icon: 'calendar' },
  // The id 0 opens the group's root folder.
  { page: 'CmsDetail', title: 'Arquivos', icon: 'document', params: { id: 0 } },
  { page: 'Poll', title: 'Enquetes', icon: 'checkbox' },
  { page: 'Task', title: 'Tarefas', icon: 'list' },
];

/** A work group. Its tabs display the group's posts, news, events, files, polls and tasks. */
@Component({
  selector: 'page-work-group-detail',
  imports: [ui, DetailHeader, EmptyCard, Tabs],
  templateUrl: './work-group-detail.html',
})
export class WorkGroupDetail {
  private readonly api = inject(Api);
  private readonly events = inject(AppEvents);

  readonly id = input.required<number>();

  private readonly isMember = signal(false);
  /** The name begins as a space, so that the heading keeps its height while the group loads. */
  protected readonly groupName = signal(' ');
  protected readonly isGroupMissing = signal(false);
  protected readonly displayedTabs = computed(() =>
    groupTabs.map((tab, i): Tab => ({
      ...tab,
      params: { ...tab.params, workGroupId: this.id() },
      disabled: i > 0 && !this.isMember(),
    })),
  );

  constructor() {
    // The page in the first tab loads the group and publishes the event `loadedGroup`.
    this.events.listenUntilPageIsDestroyed('loadedGroup', ({ id, group }) => {
      if (id !== parseRecordId(this.id())) return;
      this.isMember.set(group?.member === true);
      this.groupName.set(group?.name || ' ');
      if (!group) this.isGroupMissing.set(true);
    });
    // If the server refuses access, the user may have been removed from the group, or the server may have returned
    // stale data. To find out, the group is loaded again after some seconds.
    this.events
      .on('forbidden')
      .pipe(
        filter(() => this.isMember()),
        exhaustMap(() =>
          timer(STALE_DATA_PERIOD_AFTER_CHANGE_MS).pipe(
            switchMap(() => this.api.get<WorkGroupTO | null>(path`/group/workGroup/${this.id()}`)),
            retryUntilAcceptedOrRejected(),
            catchError((error: unknown) => (isNotFoundError(error) ? of(null) : EMPTY)),
          ),
        ),
        takeUntilDestroyed(),
      )
      .subscribe((group) => {
        if (group?.member) return;
        this.events.publish('loadedGroup', { id: this.id(), group });
        this.events.publish('dataChanged');
      });
  }
}
