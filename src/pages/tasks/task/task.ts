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
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { Choices } from '../../../services/choices';
import { type Action, ActionMenu } from '../../../shared/headers/action-menu';
import { Avatar } from '../../../shared/people/avatar';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { StatusBadge } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import { whileOnShow } from '../../../shared/while-on-show';
import { wholeId } from '../../../records/whole-id';
import { listStatuses, priorities, type TaskStatus, type TaskTO } from '../records';

addIcons({
  addOutline,
  buildOutline,
  checkmarkCircleOutline,
  ellipsisVertical,
  funnelOutline,
  hammerOutline,
  happyOutline,
});

const PAGE_SIZE = 10;

/** The user's tasks and those they have asked of others, or the tasks of a work group. */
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
  /** Missing and 0 mean the user's own tasks. */
  readonly workGroupId = input<number | string>();

  private readonly api = inject(Api);
  private readonly choices = inject(Choices);
  private readonly navigation = inject(Navigation);

  protected readonly groupId = computed(() => wholeId(this.workGroupId()) || undefined);
  protected readonly range = signal<'forMe' | 'requested'>('forMe');
  private readonly status = signal<TaskStatus>('OPENINPROGRESS');

  protected readonly statuses = listStatuses;
  protected readonly priorities = { HIGH: priorities.HIGH, URGENT: priorities.URGENT };

  private readonly mine = new PagedList<TaskTO>(PAGE_SIZE, (first, pagesize) => {
    const groupId = this.groupId();
    // A group's tasks come in one answer.
    if (groupId) return first ? undefined : this.api.get(path`/task/list/byProjectAndWorkgroup/${groupId}`);
    return this.api.get('/task/list', { first, pagesize, isTask: true, type: 'ALL', status: this.status() });
  });
  private readonly requested = new PagedList<TaskTO>(PAGE_SIZE, (first, pagesize) =>
    this.groupId()
      ? undefined
      : this.api.get('/task/listManager', {
          first,
          pagesize,
          isTask: true,
          type: 'ALL',
          status: this.status(),
        }),
  );
  protected readonly tasks = computed(() => (this.range() === 'forMe' ? this.mine : this.requested));

  protected readonly actions: Action[] = [
    { text: 'Criar Tarefa', icon: 'add-outline', run: () => this.create() },
    { text: 'Filtrar', icon: 'funnel-outline', run: () => this.filter() },
  ];

  constructor() {
    inject(AppEvents).follow('reloadPage', () => this.catchUp());
    whileOnShow(() => this.tasks().catchUp());
  }

  protected open(selectedTask: TaskTO): void {
    void this.navigation.push('TaskDetailPage', { selectedTask });
  }

  private async create(): Promise<void> {
    if (await this.navigation.openModal('TaskFormPage', { workGroupId: this.groupId() })) this.catchUp();
  }

  private async filter(): Promise<void> {
    const status = await this.choices.choose<TaskStatus>([
      { text: 'Abertas / Em Execução', icon: 'hammer-outline', value: 'OPENINPROGRESS' },
      { text: 'Finalizadas', icon: 'checkmark-circle-outline', value: 'FINISHED' },
      { text: 'Encerradas', icon: 'happy-outline', value: 'CLOSED' },
    ]);
    if (status) this.status.set(status);
  }

  private catchUp(): void {
    this.mine.catchUp();
    this.requested.catchUp();
  }
}
