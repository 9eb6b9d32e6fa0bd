import { inject, Service } from '@angular/core';
import { defer, type Observable, switchMap } from 'rxjs';
import type { ChatTO, UserTO } from '../records/records';
import { Account } from '../services/account';
import { Api, path } from '../services/api';
import { Busy } from '../services/busy';
import { recoverIfArrived } from '../services/request-retries';
import { Navigation } from './navigation';

/** Reduces a user to the fields that all members of a conversation may see. The record may be a whole profile. */
const toParticipant = (user: UserTO): UserTO => {
  const { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team } = user;
  return { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team };
};

interface ConversationOptions {
  name?: string | null;
  /** Puts the signed-in user at the end of the list of participants instead of the beginning. */
  isReceiverFirst?: boolean;
  /** The error that is displayed if the server rejects the request. */
  errorText?: string;
}

/** The server calls that create, list and leave conversations. */
@Service()
export class Conversations {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly account = inject(Account);
  private readonly navigation = inject(Navigation);

  /** Creates or finds the conversation between the signed-in user and another one, and opens its page. */
  async startConversation(user: UserTO, options?: ConversationOptions): Promise<void> {
    const chat = await this.createConversation([user], { errorText: 'Erro ao criar Conversa.', ...options });
    if (chat) await this.navigation.push('MessageDetailPage', { idChat: chat.id });
  }

  /** Creates a conversation behind a loading indicator. Returns undefined if the server has rejected it. */
  async createConversation(
    others: readonly UserTO[],
    options: ConversationOptions = {},
  ): Promise<ChatTO | undefined> {
    const chat = await this.busy.run(
      this.requestConversation(others, options),
      options.errorText ?? 'Erro ao criar Conversa',
    );
    return chat.ok ? chat.value : undefined;
  }

  /** Loads the user's conversations, the one with the latest message first. */
  loadConversations(): Observable<ChatTO[]> {
    return this.api.getList<ChatTO>('/chat/list', { pageNumber: 0, pageSize: 1_000 });
  }

  /** Removes a conversation from the user's list. If it is a group, the user leaves it. */
  leaveConversation(id: number): Observable<unknown> {
    const isGone = (chats: ChatTO[]) => chats.every((chat) => Number(chat.id) !== id);
    // After a lost response, a second attempt is rejected because the user has already left. So every error is checked.
    return this.api
      .send('PUT', path`/chat/${id}/status/EXCLUDED`)
      .pipe(recoverIfArrived(this.loadConversations(), isGone, () => true));
  }

  /** Creates a conversation without a loading indicator. Forms have their own. */
  requestConversation(
    others: readonly UserTO[],
    { name = null, isReceiverFirst = false }: ConversationOptions = {},
  ): Observable<ChatTO> {
    return defer(
      async () => this.account.loggedUser() ?? (await this.account.getCachedLoggedUserMobile()),
    ).pipe(
      switchMap((user) => {
        const [me, receivers] = [toParticipant(user), others.map(toParticipant)];
        const participants = isReceiverFirst ? [...receivers, me] : [me, ...receivers];
        return this.api.post<ChatTO>('/chat/', { participants, name });
      }),
    );
  }
}
