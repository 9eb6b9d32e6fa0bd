import { Component, inject, input, viewChild } from '@angular/core';
import { map, type Observable, of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../../../services/server/request-retries';
import { UserSearchPicker } from '../../../shared/people/user-search-picker';

/**
 * Dialog in which the user searches for people and adds them to a work group. While a new group is being created, the
 * dialog returns the selected person to the form.
 */
@Component({
  selector: 'page-work-group-add-user',
  imports: [UserSearchPicker],
  template: `
    <app-user-search-picker (selectUser)="selectUser($event)" (closed)="navigation.close(true)" />
  `,
})
export class WorkGroupAddUserPage {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  protected readonly navigation = inject(Navigation);

  readonly workGroupId = input<number>();

  private readonly userSearchPicker = viewChild.required(UserSearchPicker);

  protected async selectUser(user: UserTO): Promise<void> {
    const groupId = this.workGroupId();
    if (!groupId) return this.navigation.close(user);
    const added = await this.busy.run(this.addUserToGroup(groupId, user), 'Erro ao adicionar usuário');
    if (!added.ok) return;
    if (!added.value) return this.messages.presentToast('O usuário já faz parte do grupo', 'danger');
    this.userSearchPicker().clearSearch();
    await this.messages.presentToast('O membro "{{name}}" foi adicionado', 'success', {
      name: user.name ?? '',
    });
  }

  /** Emits false if the person is already a member. */
  private addUserToGroup(groupId: number, { id }: UserTO): Observable<boolean> {
    const membershipRequest = this.api.get<boolean>(path`/group/${groupId}/isMember/${id}`);
    const addRequest = this.api
      .send('PUT', path`/group/${groupId}/user/${id}`)
      .pipe(ignoreErrorIfRequestSucceeded(membershipRequest, (isMember) => isMember));
    return membershipRequest.pipe(
      switchMap((isMember) => (isMember ? of(false) : addRequest.pipe(map(() => true)))),
    );
  }
}
