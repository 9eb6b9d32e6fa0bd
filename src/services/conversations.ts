import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Navigation } from '../app/navigation';
import type { UserTO } from '../shared/records';
import { Api } from './api';
import { Busy } from './busy';
import { Account } from './account';

/** Whoever is shown may come with a whole profile; a conversation needs only what everybody may see. */
const participant = (user: UserTO): UserTO => {
  const { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team } = user;
  return { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team };
};

interface ConversationOptions {
  name?: string | null;
  /** Lists the receiver before the signed-in user. */
  isReceiverFirst?: boolean;
}

@Service()
export class Conversations {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly account = inject(Account);
  private readonly navigation = inject(Navigation);

  /** Opens a new conversation between the signed-in user and the given one. */
  async startConversation(user: UserTO, options: ConversationOptions = {}): Promise<void> {
    const chat = await this.busy.run(this.create(user, options), 'Erro ao criar Conversa.');
    if (chat.ok) await this.navigation.push('MessageDetailPage', { idChat: chat.value.id });
  }

  private async create(
    user: UserTO,
    { name = null, isReceiverFirst = false }: ConversationOptions,
  ): Promise<{ id: number }> {
    const loggedUser = this.account.loggedUser() ?? (await this.account.getCachedLoggedUserMobile());
    const participants = [participant(loggedUser), participant(user)];
    if (isReceiverFirst) participants.reverse();
    return firstValueFrom(this.api.post('/chat/', { participants, name }));
  }
}
