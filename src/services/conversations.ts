import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Navigation } from '../app/navigation';
import type { UserTO } from '../shared/records';
import { Api } from './api';
import { Busy } from './busy';
import { MenuServiceProvider } from './menu';

/** Whoever is shown may come with a whole profile; a conversation needs only what everybody may see. */
const participant = (user: UserTO): UserTO => {
  const { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team } = user;
  return { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team };
};

@Service()
export class Conversations {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly menu = inject(MenuServiceProvider);
  private readonly navigation = inject(Navigation);

  /** Opens a new conversation between the signed-in user and the given one. */
  async startConversation(user: UserTO, name: string | null = null): Promise<void> {
    const chat = await this.busy.run(this.create(user, name), 'Erro ao criar Conversa.');
    if (chat.ok) await this.navigation.push('MessageDetailPage', { idChat: chat.value.id });
  }

  private async create(user: UserTO, name: string | null): Promise<{ id: number }> {
    const loggedUser = this.menu.loggedUser() ?? (await this.menu.getCachedLoggedUserMobile());
    return firstValueFrom(
      this.api.post('/chat/', { participants: [participant(loggedUser), participant(user)], name }),
    );
  }
}
