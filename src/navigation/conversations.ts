import { inject, Service } from '@angular/core';
import { defer, type Observable, switchMap } from 'rxjs';
import type { ChatTO, UserTO } from '../records/records';
import { Account } from '../services/account';
import { Api, path } from '../services/api';
import { Busy } from '../services/busy';
import { recoverIfArrived } from '../services/until-reached';
import { Navigation } from './navigation';

/** Whoever is shown may come with a whole profile; a conversation needs only what everybody may see. */
const participant = (user: UserTO): UserTO => {
  const { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team } = user;
  return { id, name, fullName, photoS3, jobTitle, company, companyDepartment, department, team };
};

interface ConversationOptions {
  name?: string | null;
  /** Lists the receivers before the signed-in user. */
  isReceiverFirst?: boolean;
  /** What the user is told when the server refuses. */
  failure?: string;
}

/** The one place where conversations begin and end. */
@Service()
export class Conversations {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly account = inject(Account);
  private readonly navigation = inject(Navigation);

  /** Opens the conversation between the signed-in user and the given one. */
  async startConversation(user: UserTO, options?: ConversationOptions): Promise<void> {
    const chat = await this.create([user], { failure: 'Erro ao criar Conversa.', ...options });
    if (chat) await this.navigation.push('MessageDetailPage', { idChat: chat.id });
  }

  /** The conversation of the signed-in user with the others; nothing when the server refuses. */
  async create(others: readonly UserTO[], options: ConversationOptions = {}): Promise<ChatTO | undefined> {
    const chat = await this.busy.run(
      this.request(others, options),
      options.failure ?? 'Erro ao criar Conversa',
    );
    return chat.ok ? chat.value : undefined;
  }

  /** All that the user takes part in, the liveliest first. */
  list(): Observable<ChatTO[]> {
    return this.api.getList<ChatTO>('/chat/list', { pageNumber: 0, pageSize: 1_000 });
  }

  /** Takes a conversation off the user's list; a group is left. */
  exclude(id: number): Observable<unknown> {
    const isGone = (chats: ChatTO[]) => chats.every((chat) => Number(chat.id) !== id);
    // Whoever is out already is refused.
    return this.api
      .send('PUT', path`/chat/${id}/status/EXCLUDED`)
      .pipe(recoverIfArrived(this.list(), isGone, () => true));
  }

  /** For a form, which waits for the answer itself. */
  request(
    others: readonly UserTO[],
    { name = null, isReceiverFirst = false }: ConversationOptions = {},
  ): Observable<ChatTO> {
    return defer(
      async () => this.account.loggedUser() ?? (await this.account.getCachedLoggedUserMobile()),
    ).pipe(
      switchMap((user) => {
        const [me, receivers] = [participant(user), others.map(participant)];
        const participants = isReceiverFirst ? [...receivers, me] : [me, ...receivers];
        return this.api.post<ChatTO>('/chat/', { participants, name });
      }),
    );
  }
}
