import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendarOutline, createOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { parseId } from '../../../records/parse-id';
import { Api, path } from '../../../services/api';
import { Menu } from '../../../services/menu';
import { Permissions } from '../../../services/permissions';
import { Clock } from '../../../shared/dates/clock';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { AgendaRow } from '../agenda-row';
import type { EventTO } from '../records';

addIcons({ calendarOutline, createOutline });

/**
 * The company's agenda, with a list for today and one for later days, or the agenda of a work group in a tab of that
 * group.
 */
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

  protected readonly groupId = computed(() => parseId(this.workGroupId()) || undefined);
  protected readonly range = signal<'today' | 'next'>('today');
  private readonly manager = inject(Permissions).hasPermission('MANAGER_EVENTS');
  /**
   * In the company's agenda only managers can create events. In a group's agenda all members can, and only members can
   * open it.
   */
  protected readonly canCreateEvent = computed(() => !!this.groupId() || this.manager());

  private readonly todayEvents = new PagedList<EventTO>(
    ALL_ROWS,
    () => {
      // Reading the day reloads the list at midnight, even if the page stays open.
      this.clock.currentDay();
      return this.groupId() ? undefined : this.api.get('/events/listAll', { today: true });
    },
    { storageKey: () => (this.groupId() ? undefined : 'todayEvents') },
  );
  private readonly upcomingEvents = new PagedList<EventTO>(
    ALL_ROWS,
    () => {
      this.clock.currentDay();
      const groupId = this.groupId();
      return this.api.get(groupId ? path`/events/list/group/${groupId}` : '/events/listAll', {
        today: false,
      });
    },
    { storageKey: () => (this.groupId() ? undefined : 'tomorrowEvents') },
  );
  protected readonly displayedList = computed(() =>
    this.groupId() || this.range() === 'next' ? this.upcomingEvents : this.todayEvents,
  );
  /** The id of a row includes the item's kind, because items of different kinds may have the same id. */
  protected readonly displayedRows = computed(() =>
    this.displayedList()
      .rows()
      .map((item) => ({ id: `${item.shortMeetingResourceType}/${item.id}`, item })),
  );

  constructor() {
    const isTodayEmpty = computed(() => this.todayEvents.loadedRows()?.length === 0);
    // On a day without events the page opens with the list of upcoming events.
    effect(() => isTodayEmpty() && this.range.set('next'));
  }

  protected doRefresh(refresher?: HTMLIonRefresherElement): void {
    if (!this.groupId())
      this.todayEvents.reload(this.displayedList() === this.todayEvents ? refresher : undefined);
    this.upcomingEvents.reload(this.displayedList() === this.upcomingEvents ? refresher : undefined);
  }

  protected open(selectedEvent: EventTO): void {
    void this.navigation.push('EventsDetailPage', { selectedEvent });
  }

  protected async create(): Promise<void> {
    await this.navigation.openModal('EventsFormPage', { workGroupId: this.groupId() ?? 0 });
  }
}
