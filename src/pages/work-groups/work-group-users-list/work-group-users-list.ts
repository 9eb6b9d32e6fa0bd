import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { add, trash } from 'ionicons/icons';
import { defer, firstValueFrom } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO, WorkGroupTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { Busy } from '../../../services/busy';
import { Choices } from '../../../services/choices';
import { orGone } from '../../../services/deletion';
import { Messages } from '../../../services/messages';
import { orArrived } from '../../../services/until-reached';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { ColleagueRow } from '../../../shared/people/colleague-row';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { ui } from '../../../shared/ui';

addIcons({ add, trash });

/** Who belongs to a group. Every member may add and remove others. */
@Component({
  selector: 'page-work-group-users-list',
  imports: [ui, ColleagueRow, DetailHeader, LoadingSpinner, PersonNamePipe, TranslatePipe],
  templateUrl: './work-group-users-list.html',
})
export class WorkGroupUsersListPage {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly events = inject(AppEvents);
  private readonly account = inject(Account);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  readonly workGroup = input.required<WorkGroupTO>();

  protected readonly group = linkedSignal(() => this.workGroup());
  protected readonly searching = signal(false);
  private readonly latest = defer(() => this.api.get<WorkGroupTO>(path`/group/workGroup/${this.group().id}`));

  protected async openUserSearch(): Promise<void> {
    await this.navigation.openModal('WorkGroupAddUserPage', { workGroupId: this.group().id });
    this.searching.set(true);
    if (!(await this.getWorkGroup())) void this.messages.presentToast('Não foi possível carregar', 'danger');
    this.searching.set(false);
  }

  protected async confirmRemoveUser(user: UserTO): Promise<void> {
    const question = `Tem certeza que deseja remover o usuário ${user.name} ?`;
    if (await this.choices.confirm('Confirmar', question)) await this.removeUserToGroup(user);
  }

  private async removeUserToGroup({ id, name }: UserTO): Promise<void> {
    const isRemoved = ({ users }: WorkGroupTO) => users?.every((user) => user.id !== id);
    const request = this.api
      .send('DELETE', path`/group/${this.group().id}/user/${id}`)
      .pipe(orArrived(this.latest, isRemoved), orGone);
    const { ok } = await this.busy.run(request, 'Erro ao remover usuário');
    if (ok) {
      this.group.update((group) => ({
        ...group,
        member: group.member && id !== this.account.loggedUser()?.id,
        users: group.users?.filter((user) => user.id !== id),
      }));
      void this.messages.presentToast('O membro "{{name}}" foi removido', 'info', { name: name ?? '' });
    } else {
      // Somebody else may have removed the user. The rows stay: the next try must not meet whoever has moved up.
      await this.getWorkGroup({ users: this.group().users });
    }
    this.events.publish('reloadWorkgroup');
  }

  /** Reads the group again, but for what is `kept`; a failure keeps the members on show. */
  private async getWorkGroup(kept?: Partial<WorkGroupTO>): Promise<boolean> {
    try {
      this.group.set({ ...(await firstValueFrom(this.latest)), ...kept });
      return true;
    } catch (error) {
      console.error(error);
      return false;
    }
  }
}
