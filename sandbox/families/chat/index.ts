import Type from 'typebox';
import { type Family, Refusal } from '../../family.ts';
import { Id, Maybe } from '../../schemas.ts';
import { Chats } from './chats.ts';

const NewChat = Type.Object({
  participants: Type.Array(Type.Object({ id: Id }), { minItems: 1 }),
  name: Maybe(Type.String()),
});

const Sent = Type.Object({ chatId: Id, from: Type.String(), content: Type.String() });
const Typing = Type.Object({ chatId: Id, from: Type.String(), typing: Type.Boolean() });

export const family: Family = {
  calls: (api, world) => {
    api.post('/chat/', { schema: { body: NewChat } }, ({ user, body: { participants, name } }) => {
      const members = [...new Set(participants.map(({ id }) => id))];
      if (!members.includes(user.id) || members.some((id) => !world.company.person(id)))
        throw new Refusal(400, 'Participantes inválidos');
      return { id: world.of(Chats).open(members), name };
    });
  },

  // The only messages that the app sends are typing signals.
  hear: ({ chatId, typing }, from, world) => world.of(Chats).type(Number(chatId), from, typing === true),

  tools: (server, world) => {
    server.post('/sandbox/chat', { schema: { body: Sent } }, ({ body: { chatId, from, content } }) => {
      world.of(Chats).post(chatId, world.company.named(from), content);
      return {};
    });
    server.post('/sandbox/typing', { schema: { body: Typing } }, ({ body: { chatId, from, typing } }) => {
      world.of(Chats).type(chatId, world.company.named(from), typing);
      return {};
    });
  },
};
