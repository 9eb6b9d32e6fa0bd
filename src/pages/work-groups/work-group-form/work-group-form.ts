import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, map, merge, of, skip, Subject, switchMap, tap, timer } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO, WorkGroupTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Api } from '../../../services/server/api';
import { isServerUnreachableError } from '../../../services/server/server-errors';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/rules/require-text';
import { ColleagueRow } from '../../../shared/people/colleague-row';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { RemoveButton } from '../../../shared/remove-button';
import { ui } from '../../../shared/ui';

const GROUP_NAME_CHECK_DELAY_MS = 600;

const emptyGroup = {
  name: '',
  description: '',
  groupActive: true,
  locked: false,
  users: [] as UserTO[],
  keywords: [],
};

/** The form in which users create a work group and choose its first members. */
@Component({
  selector: 'page-work-group-form',
  imports: [ui, formUi, ColleagueRow, PersonNamePipe, RemoveButton, TranslatePipe],
  providers: [formDialog],
  templateUrl: './work-group-form.html',
})
export class WorkGroupForm {
  private readonly api = inject(Api);
  private readonly account = inject(Account);
  private readonly dialog = inject(FormDialog);
  private readonly navigation = inject(Navigation);

  protected readonly isGroupNameTaken = signal(false);
  /** The last group name that the server has refused to save. */
  private readonly rejectedGroupName = signal('');
  protected readonly form = this.dialog.createForm({
    value: emptyGroup,
    loadInitialValue: async () => {
      const user = await this.account.getCachedLoggedUserMobile().catch(() => undefined);
      return user && { ...emptyGroup, users: [user] };
    },
    rules: (fields) => {
      requireText(fields.name, { message: 'Preencha o campo do Título', longest: 100 });
      validate(fields.name, ({ value }) =>
        this.isGroupNameTaken() &&
        (!this.dialog.draft?.mayFormHaveReachedServer() || this.rejectedGroupName() === value())
          ? { kind: 'taken', message: 'Já existe um grupo com esse nome' }
          : undefined,
      );
      requireText(fields.description, { message: 'Preencha o campo da Descrição', longest: 500 });
      validate(fields.users, ({ value }) => (value().length ? undefined : { kind: 'required' }));
    },
    send: (group) =>
      this.api.send('POST', '/group/workgroup/', group).pipe(
        tap({
          error: (error) => {
            // If the server has rejected the group, another group may have the same name, so the name is checked again.
            if (isServerUnreachableError(error)) return;
            this.rejectedGroupName.set(group.name);
            this.groupNameRejected.next();
          },
        }),
      ),
    record: { read: ({ name, description }: WorkGroupTO) => ({ name, description }) },
    duplicateCheck: () =>
      this.api
        .get<{ data: WorkGroupTO[] }>('/group/workGroup/list', { start: 0, length: 10, type: 'MEMBER' })
        .pipe(map(({ data }) => data)),
  });
  private readonly formValue = this.form().value;
  protected readonly selectedMembers = computed(() => this.formValue().users);

  private readonly groupNameRejected = new Subject<void>();

  constructor() {
    merge(
      toObservable(computed(() => this.formValue().name)).pipe(
        skip(1),
        map(() => GROUP_NAME_CHECK_DELAY_MS),
      ),
      this.groupNameRejected.pipe(map(() => 0)),
    )
      .pipe(
        switchMap((delay) => timer(delay).pipe(switchMap(() => this.checkGroupName()))),
        takeUntilDestroyed(),
      )
      .subscribe((isFree) => this.isGroupNameTaken.set(!isFree));
  }

  protected removeUser(memberIndex: number): void {
    this.changeSelectedMembers((users) => users.filter((_, i) => i !== memberIndex));
    this.form.users().markAsDirty();
  }

  protected async openUserSearch(): Promise<void> {
    const selectedUser: UserTO | true | undefined = await this.navigation.openModal('WorkGroupAddUserPage');
    if (typeof selectedUser !== 'object') return;
    this.changeSelectedMembers((users) =>
      users.some(({ id }) => id === selectedUser.id) ? users : [...users, selectedUser],
    );
    this.form.users().markAsDirty();
  }

  private changeSelectedMembers(change: (users: UserTO[]) => UserTO[]): void {
    this.formValue.update((group) => ({ ...group, users: change(group.users) }));
  }

  /** Emits true if the name is free or could not be checked. */
  private checkGroupName() {
    return this.api
      .get<boolean>('/group/checkName', { name: this.formValue().name })
      .pipe(catchError(() => of(true)));
  }
}
