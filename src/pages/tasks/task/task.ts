import { Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import {
  addOutline,
  buildOutline,
  checkmarkCircleOutline,
  ellipsisVertical,
  funnelOutline,
  hammerOutline,
  happyOutline,
} from 'ionicons/icons';
import { map, type Observable } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import { Account } from '../../../services/account';
import { Choices } from '../../../services/overlays/choices';
import { Api, path } from '../../../services/server/api';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { ActionMenu, type MenuAction } from '../../../shared/headers/action-menu';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { scrollPageToTop } from '../../../shared/headers/scroll-page-to-top';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { Avatar } from '../../../shared/people/avatar';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { StatusBadge } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import { priorities, statusesInList, type TaskStatus, type TaskTO } from '../records';

addIcons({
  addOutline,
  buildOutline,
  checkmarkCircleOutline,
  ellipsisVertical,
  funnelOutline,
  hammerOutline,
  happyOutline,
});

const TASKS_PER_PAGE = 10;

const statusFilters: { text: string; icon: string; value: TaskStatus }[] = [
  { text: 'Abertas / Em Execução', icon: 'hammer-outline', value: 'OPENINPROGRESS' },
  { text: 'Finalizadas', icon: 'checkmark-circle-outline', value: 'FINISHED' },
  { text: 'Encerradas', icon: 'happy-outline', value: 'CLOSED' },
];

/** Lists the tasks that are assigned to the user and those that the user has created, or the tasks of a work group. */
@Component({
  selector: 'page-task',
  imports: [
    ui,
    ActionMenu,
    Avatar,
    EmptyCard,
    FooterPodsBar,
    ListContent,
    RelativeTimePipe,
    SegmentHeader,
    StatusBadge,
    TranslatePipe,
  ],
  templateUrl: './task.html',
  styleUrl: './task.scss',
})
export class Task {
  /** The id of the work group. Missing or 0 for the user's own tasks. */
  readonly workGroupId = input<number | string>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly choices = inject(Choices);
  private readonly navigation = inject(Navigation);

  protected readonly groupId = computed(() => parseRecordId(this.workGroupId()) || undefined);
  /** The selected list: the tasks that are assigned to the user, or those that the user has created. */
  protected readonly range = signal<'forMe' | 'requested'>('forMe');
  private readonly statusFilter = signal<TaskStatus>('OPENINPROGRESS');

  /** The name of the selected filter. Displayed if no task matches the filter. */
  protected readonly statusFilterText = computed(
    () => statusFilters.find(({ value }) => value === this.statusFilter())?.text ?? '',
  );

  protected readonly statuses = statusesInList;
  protected readonly priorities = { HIGH: priorities.HIGH, URGENT: priorities.URGENT };

  private readonly assignedTasks = new PagedList<TaskTO>(TASKS_PER_PAGE, (first, pagesize) => {
    if (this.groupId()) return first ? undefined : this.loadGroupTasks();
    return this.api.get('/task/list', {
      first,
      pagesize,
      isTask: true,
      type: 'ALL',
      status: this.statusFilter(),
    });
  });
  private readonly requestedTasks = new PagedList<TaskTO>(TASKS_PER_PAGE, (first, pagesize) => {
    if (this.groupId()) return first || this.range() === 'forMe' ? undefined : this.loadGroupTasks(true);
    const query = { first, pagesize, isTask: true, type: 'ALL', status: this.statusFilter() };
    return this.api.get('/task/listManager', query);
  });
  protected readonly displayedTasks = computed(() =>
    this.range() === 'forMe' ? this.assignedTasks : this.requestedTasks,
  );

  protected readonly taskListMenuActions = computed<MenuAction[]>(() => [
    { text: 'Criar Tarefa', icon: 'add-outline', run: () => this.openNewTaskForm() },
    // Tasks of a work group can't be filtered, because the server ignores the filter.
    ...(this.groupId()
      ? []
      : [{ text: 'Filtrar', icon: 'funnel-outline', run: (menu: Element) => this.openStatusFilter(menu) }]),
  ]);

  constructor() {
    repeatWhilePageIsVisible(() => this.displayedTasks().refresh());
  }

  protected openTask(selectedTask: TaskTO): void {
    void this.navigation.push('TaskDetailPage', { selectedTask });
  }

  /**
   * Loads the tasks of the work group. With `onlyRequestedByUser`, returns only the tasks that the signed-in user has
   * requested.
   */
  private loadGroupTasks(onlyRequestedByUser = false): Observable<TaskTO[]> {
    const userId = this.account.loggedUser()?.id;
    return this.api
      .getList<TaskTO>(path`/task/list/byProjectAndWorkgroup/${this.groupId() ?? 0}`)
      .pipe(
        map((tasks) => tasks.filter(({ createdBy }) => !onlyRequestedByUser || createdBy?.id === userId)),
      );
  }

  private async openNewTaskForm(): Promise<void> {
    if (!(await this.navigation.openModal('TaskFormPage', { workGroupId: this.groupId() }))) return;
    if (!this.groupId()) {
      // The list "Solicitei" contains all tasks that the user has created, so the new task appears in this list.
      this.range.set('requested');
      this.statusFilter.set('OPENINPROGRESS');
    }
    this.displayedTasks().reload();
  }

  private async openStatusFilter(menuElement: Element): Promise<void> {
    const status = await this.choices.letUserChoose(statusFilters);
    if (!status) return;
    this.statusFilter.set(status);
    scrollPageToTop(menuElement);
  }
}
