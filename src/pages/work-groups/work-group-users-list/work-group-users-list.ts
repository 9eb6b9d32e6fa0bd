import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { add, trash } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO, WorkGroupTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { retryDeletionIfResponseWasLost } from '../../../services/deletion';
import { Busy } from '../../../services/overlays/busy';
import { Choices } from '../../../services/overlays/choices';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ColleagueRow } from '../../../shared/people/colleague-row';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { ui } from '../../../shared/ui';
import { GroupRecord } from '../group-record';

addIcons({ add, trash });

/** The members of a work group. Each member can add and remove people. */
@Component({
  selector: 'page-work-group-users-list',
  imports: [ui, ColleagueRow, DetailHeader, PersonNamePipe, TranslatePipe],
  templateUrl: './work-group-users-list.html',
})
export class WorkGroupUsersListPage {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly account = inject(Account);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  readonly workGroup = input.required<WorkGroupTO>();

  private readonly detail = new GroupRecord(
    () => this.workGroup().id,
    () => this.workGroup(),
  );
  protected readonly group = this.detail.content;

  protected openUserSearch(): void {
    void this.navigation.openModal('WorkGroupAddUserPage', { workGroupId: this.workGroup().id });
  }

  protected async confirmRemoveUser(user: UserTO): Promise<void> {
    const question = `Tem certeza que deseja remover o usuário ${user.name} ?`;
    if (await this.choices.confirmDeletion('Confirmar', question)) await this.removeUserToGroup(user);
  }

  /** Removes the user from the group. */
  private async removeUserToGroup({ id, name }: UserTO): Promise<void> {
    const isRemoved = ({ users }: WorkGroupTO) => users?.every((user) => user.id !== id);
    const request = this.api
      .send('DELETE', path`/group/${this.workGroup().id}/user/${id}`)
      .pipe(this.detail.recoverIfRecordShowsChange(isRemoved), retryDeletionIfResponseWasLost);
    const { ok } = await this.busy.run(request, 'Erro ao remover usuário');
    if (!ok) {
      // Another member may have changed the group, so it is loaded again. The previous list of members stays visible
      // until the next refresh. If the list became shorter at once, a second tap at the same place would remove the
      // wrong person.
      const users = this.group()?.users;
      await firstValueFrom(this.detail.loadLatestVersionOfRecord()).catch(console.error);
      return this.detail.changeRecord((group) => ({ ...group, users }));
    }
    this.detail.changeRecord((group) => ({
      ...group,
      member: group.member && id !== this.account.loggedUser()?.id,
      users: group.users?.filter((user) => user.id !== id),
    }));
    void this.messages.presentToast('O membro "{{name}}" foi removido', 'info', { name: name ?? '' });
  }
}
