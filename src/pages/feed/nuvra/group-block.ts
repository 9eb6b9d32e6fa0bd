import { Component, effect, inject, input, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { add, logInOutline, logOutOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { WorkGroupTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Busy } from '../../../services/overlays/busy';
import { Api, path } from '../../../services/server/api';
import { KeywordBadge } from '../../../shared/keyword-badge';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { LocalNumberPipe } from '../../../shared/local-number';
import { Avatar } from '../../../shared/people/avatar';
import { JobLine } from '../../../shared/people/job-line';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import { GroupRecord } from '../../work-groups/group-record';

addIcons({ add, logInOutline, logOutOutline });

/** The name, description and members of a work group, above its feed. Users join or leave the group here. */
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
export class GroupBlock {
  readonly workGroupId = input.required<number>();
  /** The work group. Undefined until the server has returned it. */
  readonly workGroup = model<WorkGroupTO>();

  private readonly api = inject(Api);
  private readonly account = inject(Account);
  private readonly busy = inject(Busy);
  private readonly navigation = inject(Navigation);

  protected readonly detail = new GroupRecord(() => this.workGroupId());

  constructor() {
    effect(() => this.workGroup.set(this.detail.content()));
  }

  protected joinWorkGroup(): void {
    void this.joinOrLeaveGroup('PUT', 'join', 'Erro ao entrar no Grupo');
  }

  protected leaveWorkGroup(): void {
    void this.joinOrLeaveGroup('DELETE', 'leave', 'Erro ao sair do Grupo');
  }

  protected openAddUserDialog(): void {
    void this.navigation.openModal('WorkGroupAddUserPage', { workGroupId: this.workGroupId() });
  }

  protected openGroupCreatorProfile(creatorId: number): void {
    void this.navigation.push('DirectoryDetail', { id: creatorId });
  }

  protected openGroupMembers(workGroup: WorkGroupTO): void {
    void this.navigation.push('WorkGroupUsersListPage', { workGroup });
  }

  private async joinOrLeaveGroup(
    method: 'PUT' | 'DELETE',
    action: 'join' | 'leave',
    errorMessage: string,
  ): Promise<void> {
    const user = this.account.loggedUser();
    if (!user) return;
    const isMember = action === 'join';
    const request = this.api
      .send(method, `/group/workGroup/${action}` + path`/${this.workGroupId()}/${user.id}`)
      .pipe(this.detail.recoverIfRecordShowsChange(({ member }) => !!member === isMember));
    if ((await this.busy.run(request, errorMessage)).ok)
      this.detail.changeRecord((group) => ({ ...group, member: isMember }));
  }
}
