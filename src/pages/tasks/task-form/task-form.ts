import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { form, required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { map, type Observable, of, switchMap } from 'rxjs';
import { Api, path } from '../../../services/api';
import { reasonOr } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { DateField } from '../../../shared/date-field';
import { momentOf, today } from '../../../shared/day';
import { FileField } from '../../../shared/file-field/file-field';
import { FormDialog, formDialog, showErrors } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { PeopleField } from '../../../shared/form/people-field';
import { requireText } from '../../../shared/form/require-text';
import type { FileTO, UserTO } from '../../../shared/records';
import { typedText } from '../../../shared/safe-html';
import { ui } from '../../../shared/ui';
import { wholeId } from '../../../shared/whole-id';
import { priorities, type TaskTO } from '../records';

/** Asks a colleague to do something, or changes what was asked. */
@Component({
  selector: 'page-task-form',
  imports: [ui, formUi, DateField, FileField, PeopleField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './task-form.html',
})
export class TaskFormPage implements OnInit {
  /** The task to edit; none or 0 for a new one. */
  readonly id = input<number>();
  readonly workGroupId = input<number>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);

  protected readonly priorities = Object.values(priorities).map(({ text }) => text);
  protected readonly today = today();
  private readonly openedAt = Date.now();
  /** The task as it came: markup that nobody has touched goes back with the description. */
  private loaded = { html: '', text: '', files: [] as readonly FileTO[] };

  private readonly task = signal({
    title: '',
    description: '',
    limitDate: momentOf(this.openedAt),
    priorityString: 'Normal',
    assignedTo: [] as readonly UserTO[],
    viewers: [] as readonly UserTO[],
    attachedDocs: [] as readonly FileTO[],
  });
  protected readonly form = form(this.task, (fields) => {
    requireText(fields.title, { message: 'Preencha o campo do Título', longest: 100 });
    requireText(fields.description, { message: 'Preencha o campo da Descrição', longest: 500 });
    required(fields.limitDate);
    required(fields.priorityString);
    // Only the mark: with nobody in it the list counts as filled.
    required(fields.assignedTo);
  });

  ngOnInit(): void {
    if (this.taskId()) void this.load();
  }

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const { title, description, limitDate, priorityString, assignedTo, viewers } = this.task();
    if (Date.parse(limitDate) <= this.openedAt)
      return this.messages.presentToast('O prazo deve ser maior que a data atual.', 'danger');
    if (!assignedTo.length) return this.messages.presentToast('O campo Responsável é obrigatório.', 'danger');
    const request = this.files().pipe(
      switchMap((attachedDocs) =>
        this.api.send('POST', '/task/', {
          id: this.taskId() ?? 0,
          title,
          priorityString,
          limitDate,
          serviceTask: true,
          description: description === this.loaded.text ? this.loaded.html : description,
          assignedTo: assignedTo[0],
          viewers,
          attachedDocs,
          workgroupId: wholeId(this.workGroupId()) || undefined,
        }),
      ),
    );
    await this.dialog.send(request, reasonOr('Error'));
  }

  /** The form's files, and those that others have attached since it was opened: what it sends replaces them all. */
  private files(): Observable<readonly FileTO[]> {
    const [id, { attachedDocs }] = [this.taskId(), this.task()];
    if (!id) return of(attachedDocs);
    const known = new Set(this.loaded.files.map((file) => file.id));
    const added = ({ attachments }: TaskTO) => (attachments ?? []).filter((file) => !known.has(file.id));
    return this.api
      .get<TaskTO>(path`/task/manager/${id}`)
      .pipe(map((task) => [...attachedDocs, ...added(task)]));
  }

  private taskId(): number | undefined {
    return wholeId(this.id()) || undefined;
  }

  private async load(): Promise<void> {
    const task = await this.dialog.load(this.api.get<TaskTO>(path`/task/manager/${this.taskId() ?? 0}`));
    if (!task) return;
    const { title, priorityString, limitDate, assignedTo, viewers } = task;
    const html = task.description ?? '';
    this.loaded = { html, text: typedText(html), files: task.attachments ?? [] };
    this.task.set({
      title: title ?? '',
      description: this.loaded.text,
      limitDate: momentOf(limitDate),
      priorityString: priorityString ?? '',
      assignedTo: assignedTo ? [assignedTo] : [],
      viewers: viewers ?? [],
      attachedDocs: this.loaded.files,
    });
    // It may come from elsewhere, where other rules hold.
    showErrors(this.form);
  }
}
