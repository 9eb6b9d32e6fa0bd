import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendarOutline, createOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import { Menu } from '../../../services/menu';
import { Permissions } from '../../../services/permissions';
import { Api, path } from '../../../services/server/api';
import { Clock } from '../../../shared/dates/clock';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { AgendaRow } from '../agenda-row';
import type { EventTO } from '../records';

addIcons({ calendarOutline, createOutline });

/** The agenda of the whole company or of a work group. */
@Component({
  selector: 'page-events',
  imports: [
    ui,
    AgendaRow,
    EmptyCard,
    FooterPodsBar,
    ListStatus,
    NgTemplateOutlet,
    PodHeader,
    SegmentHeader,
    TranslatePipe,
  ],
  templateUrl: './events.html',
})
export class Events {
  /** If the group is missing or 0, the page shows the agenda of the whole company. */
  readonly workGroupId = input<number | string>();

  private readonly api = inject(Api);
  private readonly clock = inject(Clock);
  private readonly navigation = inject(Navigation);
  protected readonly menu = inject(Menu);

  protected readonly groupId = computed(() => parseRecordId(this.workGroupId()) || undefined);
  protected readonly range = signal<'today' | 'next'>('today');
  private readonly manager = inject(Permissions).hasPermission('MANAGER_EVENTS');
  /** Only managers can create events for the whole company. In a work group, all members can create events. */
  protected readonly canCreateEvent = computed(() => !!this.groupId() || this.manager());

  private readonly todayEvents = new PagedList<EventTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      // Reading this signal reloads the list when a new day begins.
      this.clock.currentDay();
      return this.groupId() ? undefined : this.api.get('/events/listAll', { today: true });
    },
    { storageKey: () => (this.groupId() ? undefined : 'todayEvents') },
  );
  private readonly upcomingEvents = new PagedList<EventTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      this.clock.currentDay();
      const groupId = this.groupId();
      return this.api.get(groupId ? path`/events/list/group/${groupId}` : '/events/listAll', {
        today: false,
      });
    },
    { storageKey: () => (this.groupId() ? undefined : 'tomorrowEvents') },
  );
  protected readonly displayedEventList = computed(() =>
    this.groupId() || this.range() === 'next' ? this.upcomingEvents : this.todayEvents,
  );
  /** Each row's id includes the item's kind, because items of different kinds may have the same id. */
  protected readonly displayedEventRows = computed(() =>
    this.displayedEventList()
      .rows()
      .map((item) => ({ id: `${item.shortMeetingResourceType}/${item.id}`, item })),
  );

  constructor() {
    const isTodayEmpty = computed(() => this.todayEvents.loadedRows()?.length === 0);
    // If there are no events today, the page opens with the list of upcoming events.
    effect(() => isTodayEmpty() && this.range.set('next'));
  }

  protected doRefresh(refresher?: HTMLIonRefresherElement): void {
    if (!this.groupId())
      this.todayEvents.reload(this.displayedEventList() === this.todayEvents ? refresher : undefined);
    this.upcomingEvents.reload(this.displayedEventList() === this.upcomingEvents ? refresher : undefined);
  }

  protected openEvent(selectedEvent: EventTO): void {
    void this.navigation.push('EventsDetailPage', { selectedEvent });
  }

  protected async openEventForm(): Promise<void> {
    await this.navigation.openModal('EventsFormPage', { workGroupId: this.groupId() ?? 0 });
  }
}
