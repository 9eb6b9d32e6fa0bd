import { Component, inject, input } from '@angular/core';
import { required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { getToday, toDateFieldValue } from '../../../records/day';
import { parseRecordId } from '../../../records/parse-id';
import type { FileTO, UserTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { FileField } from '../../../shared/files/file-field';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { PeopleField } from '../../../shared/form/people-field';
import { requireText } from '../../../shared/form/rules/require-text';
import { keepHtmlIfTextUnchanged, toPlainText } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import { priorities, type TaskTO } from '../records';

/** The form in which users create or edit a task. */
@Component({
  selector: 'page-task-form',
  imports: [ui, formUi, DateField, FileField, PeopleField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './task-form.html',
})
export class TaskFormPage {
  /** The task to edit. Missing or 0 for a new task. */
  readonly id = input<number>();
  readonly workGroupId = input<number>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);

  protected readonly priorityNames = Object.values(priorities).map(({ text }) => text);
  protected readonly today = getToday();
  private readonly openedAt = Date.now();

  protected readonly form = this.dialog.createForm({
    value: {
      title: '',
      description: '',
      limitDate: toDateFieldValue(this.openedAt),
      priorityString: 'Normal',
      assignedTo: [] as readonly UserTO[],
      viewers: [] as readonly UserTO[],
      attachedDocs: [] as readonly FileTO[],
    },
    rules: (fields) => {
      requireText(fields.title, { message: 'Preencha o campo do Título', longest: 100 });
      requireText(fields.description, { message: 'Preencha o campo da Descrição', longest: 500 });
      required(fields.limitDate);
      required(fields.priorityString);
      // `required` only displays an asterisk beside the field's heading. It accepts an empty list, so `save` checks
      // that the user has chosen a person.
      required(fields.assignedTo);
    },
    parentId: () => this.workGroupId(),
    record: {
      id: () => this.id(),
      load: (id) => this.api.get<TaskTO>(path`/task/manager/${id}`),
      read: (task) => ({
        title: task.title ?? '',
        description: toPlainText(task.description ?? ''),
        limitDate: toDateFieldValue(task.limitDate),
        priorityString: task.priorityString ?? '',
        assignedTo: task.assignedTo ? [task.assignedTo] : [],
        viewers: task.viewers ?? [],
        attachedDocs: task.attachments ?? [],
      }),
    },
    send: (task, stored) =>
      this.api.send('POST', '/task/', {
        ...task,
        id: stored?.id ?? 0,
        serviceTask: true,
        description: keepHtmlIfTextUnchanged(task.description, stored?.description),
        assignedTo: task.assignedTo[0],
        workgroupId: parseRecordId(this.workGroupId()) || undefined,
      }),
    duplicateCheck: () =>
      this.api.getList('/task/listManager', {
        first: 0,
        pagesize: 100,
        isTask: true,
        type: 'ALL',
        status: 'OPENINPROGRESS',
      }),
    failureMessage: errorMessageOr('Error'),
  });

  protected readonly save = async (): Promise<void> => {
    if (!this.dialog.validateBeforeSaving()) return;
    const { limitDate, assignedTo } = this.form().value();
    if (Date.parse(limitDate) <= this.openedAt)
      this.dialog.showFormMessage('O prazo deve ser maior que a data atual.');
    else if (!assignedTo.length) this.dialog.showFormMessage('O campo Responsável é obrigatório.');
    else await this.dialog.save();
  };
}
