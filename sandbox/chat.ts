import type { UserTO } from '../src/shared/records.ts';
import { type Family, Refusal } from './family.ts';

export const chat: Family = (api, { company, live }) => {
  api.post<{ Body: { participants?: UserTO[]; name?: string | null } | null }>('/chat/', ({ user, body }) => {
    const members = [...new Set(body?.participants?.map(({ id }) => id))];
    if (!members.includes(user.id) || members.some((id) => !company.person(id)))
      throw new Refusal(400, 'Participantes inválidos');
    const id = Math.max(0, ...live.chats.keys()) + 1;
    live.chats.set(id, members);
    return { id, name: body?.name };
  });
};
