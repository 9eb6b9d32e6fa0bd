import { Component, computed, DestroyRef, inject, input, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom, of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { removeDuplicateRows } from '../../../records/unique-by-id';
import { Account } from '../../../services/account';
import { AppEvents } from '../../../services/app-events';
import { FilePicker } from '../../../services/files/file-picker';
import { type Upload, UploadList } from '../../../services/files/uploader';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { ignoreErrorIfRequestSucceeded, searchForSentChange } from '../../../services/server/request-retries';
import { errorMessageOr } from '../../../services/server/server-errors';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { CommentThread, createServerCallsForComments } from '../../../shared/comment-thread/comment-thread';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { FactRow } from '../../../shared/fact-row';
import { FileRow } from '../../../shared/files/file-row';
import { UploadRows } from '../../../shared/files/upload-rows';
import {
  ActionMenu,
  createDeleteAction,
  createEditAction,
  type MenuAction,
} from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { Avatar } from '../../../shared/people/avatar';
import { ColleagueRow } from '../../../shared/people/colleague-row';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { StatusBadge } from '../../../shared/status-badge';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { priorities, statusesInDetail, type TaskStatus, type TaskTO } from '../records';
import { listAllowedStatusChanges, type TaskStatusChange } from '../workflow';

/** For each status, the text before the date in the task's history. */
const historyTexts: Partial<Record<TaskStatus, string>> = {
  OPEN: 'Abriu em',
  INPROGRESS: 'Iniciou em',
  FINISHED: 'Concluiu em',
  CLOSED: 'Encerrou em',
};

/** A task, with the buttons that change its status. */
@Component({
  selector: 'page-task-detail',
  imports: [
    ui,
    ActionMenu,
    Avatar,
    ColleagueRow,
    CommentBar,
    CommentThread,
    LocalDatePipe,
    DetailHeader,
    DetailStatus,
    FactRow,
    FileRow,
    PersonNamePipe,
    PersonRow,
    RelativeTimePipe,
    SpanHtml,
    StatusBadge,
    TranslatePipe,
    UploadRows,
  ],
  templateUrl: './task-detail.html',
  styleUrl: './task-detail.scss',
})
export class TaskDetailPage {
  readonly id = input<number | string>();
  /**
   * The task from another page, displayed until the complete task has loaded. If set, its id is used instead of `id`.
   */
  readonly selectedTask = input<TaskTO>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly filePicker = inject(FilePicker);

  protected readonly commentSource = createServerCallsForComments('task');
  protected readonly priorities = priorities;
  protected readonly statuses = statusesInDetail;
  protected readonly historyTexts = historyTexts;
  protected readonly commentThread = viewChild(CommentThread);

  protected readonly detail = new Detail<TaskTO>({
    id: () => this.selectedTask()?.id ?? this.id(),
    initialRecord: () => this.selectedTask(),
    load: (id) => this.api.get(path`/task/${id}`),
    managerRight: 'MANAGER_SERVICE_CATEGORY',
  });
  protected readonly allowedStatusChanges = computed(() => {
    const task = this.detail.record();
    return task ? listAllowedStatusChanges(task, this.account.loggedUser()?.id) : [];
  });
  protected readonly taskMenuActions = computed<MenuAction[]>(() => {
    const task = this.detail.record();
    if (!task?.createdBy || task.createdBy.id !== this.account.loggedUser()?.id) return [];
    return [
      createEditAction(() => this.openTaskEditForm(task)),
      createDeleteAction(() => this.detail.delete(this.api.send('DELETE', path`/task/${task.id}`))),
    ];
  });

  protected readonly attachmentUploads: UploadList = new UploadList((upload) =>
    this.uploadAndAttachToTask(upload),
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.attachmentUploads.cancelUploadsUnlessSending());
    repeatWhilePageIsVisible(() => this.detail.refresh());
  }

  protected async changeStatus({ id, status }: TaskTO, step: TaskStatusChange): Promise<void> {
    // The call `assignChangeStatus` moves a task to its next status. If the user has already started the task on
    // another device, a second "Iniciar" would finish the task. So the current status is checked first.
    const request = this.api
      .get<TaskTO>(path`/task/${id}`)
      .pipe(
        switchMap((latestTask) =>
          latestTask.status === status
            ? this.api
                .put<TaskTO>(`/task/${step.serverCall}${path`/${id}`}`)
                .pipe(this.detail.recoverIfRecordShowsChange((task) => task.status !== status))
            : of(undefined),
        ),
      );
    const outcome = await this.busy.run(request, errorMessageOr('Não foi possível alterar a tarefa'));
    const updatedTask = outcome.ok ? outcome.value : undefined;
    if (outcome.ok && !updatedTask) void this.messages.presentToast('A tarefa já mudou de status', 'danger');
    if (!updatedTask) return this.detail.reload();
    this.detail.changeRecord(() => updatedTask);
    this.events.publish('updateNotificationCount');
  }

  protected async addAttachments(): Promise<void> {
    await this.attachmentUploads.addAndStartUpload(
      await this.filePicker.chooseFileToUpload({ sources: ['gallery'], videos: 'as they are' }),
    );
  }

  protected openProfile(selectedUser: UserTO | undefined): void {
    if (selectedUser) void this.navigation.push('DirectoryDetail', { selectedUser });
  }

  private async openTaskEditForm({ id }: TaskTO): Promise<void> {
    await this.navigation.openModal('TaskFormPage', { id });
  }

  /**
   * Uploads a file, then adds the file to the task with a second call. A retry doesn't repeat a call that has
   * succeeded.
   */
  private async uploadAndAttachToTask(upload: Upload): Promise<boolean> {
    const task = this.detail.record();
    const uploaded = await upload.send({ path: '/storage/uploadFile', failure: 'Error' });
    if (!task || !uploaded.ok) return false;
    const { value: file } = uploaded;
    const isAttached = (task: TaskTO | null) => task?.attachments?.some(({ id }) => id === file.id);
    try {
      const query = { fileId: file.id ?? 0 };
      const latestTask = upload.isRetried
        ? await firstValueFrom(
            searchForSentChange(
              this.detail.loadLatestVersionOfRecord(),
              isAttached,
              this.events.staleDataPeriodEnd,
            ),
          )
        : task;
      if (!this.attachmentUploads.all().includes(upload)) return false;
      upload.markUploadAsNotCancellable();
      const request = this.api.send('PUT', path`/task/addFile/${task.id}`, null, query);
      if (!isAttached(latestTask))
        await firstValueFrom(
          request.pipe(ignoreErrorIfRequestSucceeded(this.detail.loadLatestVersionOfRecord(), isAttached)),
        );
    } catch {
      void this.messages.presentToast('Error.', 'danger');
      return false;
    }
    this.detail.changeRecord((task) => ({
      ...task,
      attachments: removeDuplicateRows([...(task.attachments ?? []), file]),
    }));
    return true;
  }
}
