import { Component, DestroyRef, inject, input, model, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { add, logInOutline, logOutOutline } from 'ionicons/icons';
import { catchError, EMPTY, of, startWith, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { WorkGroupTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/api';
import { AppEvents, BEHIND } from '../../../services/app-events';
import { isMissing } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { orArrived } from '../../../services/until-reached';
import { KeywordBadge } from '../../../shared/keyword-badge';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { LocalNumberPipe } from '../../../shared/local-number';
import { Avatar } from '../../../shared/people/avatar';
import { JobLine } from '../../../shared/people/job-line';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';

addIcons({ add, logInOutline, logOutOutline });

/** What a group is and who belongs to it, above its feed; here people join and leave. */
@Component({
  selector: 'app-group-block',
  imports: [
    ui,
    Avatar,
    JobLine,
    KeywordBadge,
    LoadFailed,
    LoadingSpinner,
    LocalNumberPipe,
    PersonRow,
    TranslatePipe,
  ],
  templateUrl: './group-block.html',
  styleUrl: './group-block.scss',
})
export class GroupBlock implements OnInit {
  readonly workGroupId = input.required<number>();
  /** Known once the server has told. */
  readonly workGroup = model<WorkGroupTO>();

  private readonly api = inject(Api);
  private readonly destroyRef = inject(DestroyRef);
  private readonly events = inject(AppEvents);
  private readonly account = inject(Account);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  protected readonly hasFailed = signal(false);
  protected readonly isBusy = signal(false);

  ngOnInit(): void {
    this.events
      .on('reloadWorkgroup')
      .pipe(
        startWith(undefined),
        switchMap(() =>
          this.api.get<WorkGroupTO | null>(path`/group/workGroup/${this.workGroupId()}`).pipe(
            catchError((error: unknown) => {
              this.hasFailed.set(true);
              return isMissing(error) ? of(null) : EMPTY;
            }),
          ),
        ),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((group) => this.show(group));
  }

  protected reload(): void {
    this.hasFailed.set(false);
    this.events.publish('reloadWorkgroup');
  }

  protected joinWorkGroup(): void {
    this.changeMembership('PUT', 'join', 'Erro ao entrar no Grupo');
  }

  protected leaveWorkGroup(): void {
    this.changeMembership('DELETE', 'leave', 'Erro ao sair do Grupo');
  }

  /** It tells of everybody who was added. */
  protected openUserSearch(): void {
    void this.navigation.openModal('WorkGroupAddUserPage', { workGroupId: this.workGroupId() });
  }

  protected openCreator(id: number): void {
    void this.navigation.push('DirectoryDetail', { id });
  }

  protected openMembers(workGroup: WorkGroupTO): void {
    void this.navigation.push('WorkGroupUsersListPage', { workGroup });
  }

  private show(group: WorkGroupTO | null): void {
    this.workGroup.set(group ?? undefined);
    // The screen around it shows its name, and opens the other tabs to members.
    this.events.publish('loadedGroup', { id: this.workGroupId(), group });
  }

  private changeMembership(method: 'PUT' | 'DELETE', step: 'join' | 'leave', failure: string): void {
    const user = this.account.loggedUser();
    if (!user || this.isBusy()) return;
    this.isBusy.set(true);
    const call = `/group/workGroup/${step}` + path`/${this.workGroupId()}/${user.id}`;
    const isMember = step === 'join';
    const now = this.api.get<WorkGroupTO>(path`/group/workGroup/${this.workGroupId()}`);
    const request = this.api.send(method, call).pipe(orArrived(now, ({ member }) => member === isMember));
    request.subscribe({
      next: () => {
        this.isBusy.set(false);
        const group = this.workGroup();
        if (group) this.show({ ...group, member: isMember });
        // The server may be a moment behind.
        setTimeout(() => this.events.publish('reloadWorkgroup'), BEHIND);
      },
      error: () => {
        this.isBusy.set(false);
        void this.messages.presentToast(failure, 'danger');
        // Somebody else may have changed the group meanwhile.
        this.events.publish('reloadWorkgroup');
      },
    });
  }
}
