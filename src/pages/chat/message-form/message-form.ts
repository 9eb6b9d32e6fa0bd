import { Component, inject } from '@angular/core';
import { applyWhen, FormRoot, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Conversations } from '../../../navigation/conversations';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Messages } from '../../../services/overlays/messages';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/rules/require-text';
import { ColleagueRow } from '../../../shared/people/colleague-row';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { RemoveButton } from '../../../shared/remove-button';
import { ui } from '../../../shared/ui';
import { MAX_GROUP_NAME_LENGTH } from '../records';

/** The form for a new conversation with one colleague or with a group. */
@Component({
  selector: 'page-message-form',
  imports: [ui, formUi, ColleagueRow, FormRoot, PersonNamePipe, RemoveButton, TranslatePipe],
  providers: [formDialog],
  templateUrl: './message-form.html',
})
export class MessageForm {
  private readonly conversations = inject(Conversations);
  protected readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  protected readonly form = this.dialog.createForm({
    /** The first participant is the user, who can't be removed. */
    value: { participants: [] as UserTO[], name: '' },
    rules: (fields) => {
      validate(fields.participants, ({ value }) => (value().length < 2 ? { kind: 'required' } : undefined));
      applyWhen(
        fields,
        ({ value }) => value().participants.length > 2,
        ({ name }) => {
          requireText(name, { message: 'Preencha o nome', shortest: 3, longest: MAX_GROUP_NAME_LENGTH });
        },
      );
    },
    send: ({ participants, name }) =>
      this.conversations.createConversationWithoutIndicator(participants.slice(1), { name }),
    duplicateCheck: () => this.conversations.loadConversations(),
    failureMessage: 'Erro ao criar Conversa',
  });
  protected readonly formValue = this.form().value;

  constructor() {
    inject(Account)
      .getCachedLoggedUserMobile()
      .then((user) =>
        this.changeParticipants((participants) => [user, ...participants.filter(({ id }) => id !== user.id)]),
      )
      .catch(console.error);
  }

  protected async presentAddUsersModal(): Promise<void> {
    const user: UserTO | undefined = await this.navigation.openModal('MessageAddMember');
    if (!user) return;
    if (this.formValue().participants.some(({ id }) => String(id) === String(user.id)))
      void this.messages.presentToast('O usuário já faz parte da lista', 'danger');
    else this.changeParticipantsAndShowErrors((participants) => [...participants, user]);
  }

  protected removeUser(participantIndex: number): void {
    this.changeParticipantsAndShowErrors((participants) =>
      participants.filter((_, i) => i !== participantIndex),
    );
  }

  protected readonly save = async (): Promise<void> => {
    const saved = await this.dialog.saveWithoutClosing();
    if (saved) await this.dialog.close(saved.answer);
  };

  private changeParticipantsAndShowErrors(change: (participants: UserTO[]) => UserTO[]): void {
    this.changeParticipants(change);
    this.form.participants().markAsDirty();
    // If the group has no name, the form then shows the error at once.
    this.form.name().markAsDirty();
  }

  private changeParticipants(change: (participants: UserTO[]) => UserTO[]): void {
    this.formValue.update((chat) => ({ ...chat, participants: change(chat.participants) }));
  }
}
