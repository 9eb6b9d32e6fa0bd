import { Component, inject, input } from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import type { UserTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../../../services/server/request-retries';
import { UserSearchPicker } from '../../../shared/people/user-search-picker';

/**
 * A dialog in which the user chooses a colleague. If `chatId` belongs to an existing conversation, the dialog adds the
 * colleague to the conversation. In any case, the dialog returns the colleague to the page that has opened it.
 */
@Component({
  selector: 'page-message-add-member',
  imports: [UserSearchPicker],
  template: `
    <app-user-search-picker
      [pageSize]="200"
      (selectUser)="selectUser($event)"
      (closed)="navigation.close()"
    />
  `,
})
export class MessageAddMember {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  protected readonly navigation = inject(Navigation);

  /** Undefined or 0 if the conversation has not been created yet. */
  readonly chatId = input<number | string>();

  protected async selectUser(user: UserTO): Promise<void> {
    const chatId = parseRecordId(this.chatId());
    if (chatId) {
      const { id } = user;
      const members = this.api.getList<UserTO>(path`/chat/${chatId}/listMembers`);
      const request = this.api
        .send('POST', path`/chat/${chatId}/addUser/${id}`, { id })
        .pipe(ignoreErrorIfRequestSucceeded(members, (people) => people.some((person) => person.id === id)));
      if (!(await this.busy.run(request, 'Erro ao adicionar participante')).ok) return;
      void this.messages.presentToast('Participante adicionado com sucesso', 'success');
    }
    await this.navigation.close(user);
  }
}
