import { inject, Service } from '@angular/core';
import { defer, type Observable, switchMap } from 'rxjs';
import type { ChatTO, UserTO } from '../records/records';
import { Account } from '../services/account';
import { Busy } from '../services/overlays/busy';
import { Api, path } from '../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../services/server/request-retries';
import { Navigation } from './navigation';

/**
 * Keeps only the fields of a user that other members of a conversation may see, without private data of the profile.
 */
const toConversationParticipant = (user: UserTO): UserTO => {
  const { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team } = user;
  return { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team };
};

interface ConversationOptions {
  name?: string | null;
  /** Puts the signed-in user at the end of the list of participants instead of the beginning. */
  isReceiverFirst?: boolean;
  /** The error message if the server rejects the request. */
  errorText?: string;
}

/** The server calls that create, list and leave conversations. */
@Service()
export class Conversations {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly account = inject(Account);
  private readonly navigation = inject(Navigation);

  /** Opens the conversation with this user. The server creates the conversation if there is none yet. */
  async startConversation(user: UserTO, options?: ConversationOptions): Promise<void> {
    const chat = await this.createConversation([user], { errorText: 'Erro ao criar Conversa.', ...options });
    if (chat) await this.navigation.push('MessageDetailPage', { idChat: chat.id });
  }

  /**
   * Creates a conversation while a loading indicator is displayed. Returns undefined if the server rejects the request.
   */
  async createConversation(
    otherMembers: readonly UserTO[],
    options: ConversationOptions = {},
  ): Promise<ChatTO | undefined> {
    const chat = await this.busy.run(
      this.createConversationWithoutIndicator(otherMembers, options),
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
    // If only the server's response was lost, the user has already left, and the server rejects a second attempt. So
    // the list of conversations is checked after every error.
    return this.api
      .send('PUT', path`/chat/${id}/status/EXCLUDED`)
      .pipe(ignoreErrorIfRequestSucceeded(this.loadConversations(), isGone, () => true));
  }

  /** Creates a conversation without a loading indicator. Used by forms, which have their own indicator. */
  createConversationWithoutIndicator(
    otherMembers: readonly UserTO[],
    { name = null, isReceiverFirst = false }: ConversationOptions = {},
  ): Observable<ChatTO> {
    return defer(
      async () => this.account.loggedUser() ?? (await this.account.getCachedLoggedUserMobile()),
    ).pipe(
      switchMap((user) => {
        const [me, receivers] = [
          toConversationParticipant(user),
          otherMembers.map(toConversationParticipant),
        ];
        const participants = isReceiverFirst ? [...receivers, me] : [me, ...receivers];
        return this.api.post<ChatTO>('/chat/', { participants, name });
      }),
    );
  }
}
