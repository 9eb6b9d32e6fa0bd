import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { form, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { trash } from 'ionicons/icons';
import { catchError, map, merge, of, skip, Subject, switchMap, timer } from 'rxjs';
import { Navigation } from '../../../app/navigation';
import { Api } from '../../../services/api';
import { Account } from '../../../services/account';
import { ColleagueRow } from '../../../shared/colleague-row';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/require-text';
import type { UserTO } from '../../../shared/records';
import { ui } from '../../../shared/ui';

addIcons({ trash });

const NAME_PAUSE = 600;

/** Creates a work group with its first members. */
@Component({
  selector: 'page-work-group-form',
  imports: [ui, formUi, ColleagueRow, TranslatePipe],
  providers: [formDialog],
  templateUrl: './work-group-form.html',
  styleUrl: './work-group-form.scss',
})
export class WorkGroupForm {
  private readonly api = inject(Api);
  private readonly account = inject(Account);
  private readonly dialog = inject(FormDialog);
  private readonly navigation = inject(Navigation);

  private readonly group = signal({
    name: '',
    description: '',
    groupActive: true,
    locked: false,
    users: [] as UserTO[],
    keywords: [],
  });
  protected readonly isTaken = signal(false);
  protected readonly form = form(this.group, (fields) => {
    requireText(fields.name, { message: 'Preencha o campo do Título', longest: 100 });
    validate(fields.name, () =>
      this.isTaken() ? { kind: 'taken', message: 'Já existe um grupo com esse nome' } : undefined,
    );
    requireText(fields.description, { message: 'Preencha o campo da Descrição', longest: 500 });
    validate(fields.users, ({ value }) => (value().length ? undefined : { kind: 'required' }));
  });
  protected readonly users = computed(() => this.group().users);

  private readonly refusals = new Subject<void>();

  constructor() {
    void this.addLoggedUser();
    merge(
      toObservable(computed(() => this.group().name)).pipe(
        skip(1),
        map(() => NAME_PAUSE),
      ),
      // A refused group may have lost its name to another one meanwhile.
      this.refusals.pipe(map(() => 0)),
    )
      .pipe(
        switchMap((pause) => timer(pause).pipe(switchMap(() => this.checkGroupName()))),
        takeUntilDestroyed(),
      )
      .subscribe((isFree) => this.isTaken.set(!isFree));
  }

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    if (!(await this.dialog.send(this.api.send('POST', '/group/workgroup/', this.group()))))
      this.refusals.next();
  }

  protected removeUser(position: number): void {
    this.changeUsers((users) => users.filter((_, i) => i !== position));
  }

  protected async presentAddUsersToWorkGroupModal(): Promise<void> {
    const picked: UserTO | true | undefined = await this.navigation.openModal('WorkGroupAddUserPage');
    if (typeof picked === 'object') this.addUser(picked);
  }

  private async addLoggedUser(): Promise<void> {
    const user = await this.account.getCachedLoggedUserMobile().catch(() => undefined);
    if (user) this.addUser(user);
  }

  private addUser(user: UserTO): void {
    this.changeUsers((users) => (users.some(({ id }) => id === user.id) ? users : [...users, user]));
  }

  private changeUsers(change: (users: UserTO[]) => UserTO[]): void {
    this.group.update((group) => ({ ...group, users: change(group.users) }));
  }

  /** Whether the name is free; one that could not be checked counts as free. */
  private checkGroupName() {
    return this.api
      .get<boolean>('/group/checkName', { name: this.group().name })
      .pipe(catchError(() => of(true)));
  }
}
