import Type from 'typebox';
import { type Feature, HttpError } from '../../feature.ts';
import { Id, IdParams, Nullable } from '../../schemas.ts';
import { Chats } from './chats.ts';

const NewChat = Type.Object({
  participants: Type.Array(Type.Object({ id: Id }), { minItems: 1 }),
  name: Nullable(Type.String({ maxLength: 100 })),
});
const NewPost = Type.Object({
  chatId: Id,
  content: Type.String(),
  attachment: Nullable(Type.Object({ id: Type.Optional(Id) })),
});
const PageQuery = Type.Object({
  first: Type.Integer({ minimum: 0 }),
  pageSize: Type.Integer({ minimum: 1 }),
});

const SandboxPost = Type.Object({ chatId: Id, from: Type.String(), content: Type.String() });
const SandboxTyping = Type.Object({ chatId: Id, from: Type.String(), typing: Type.Boolean() });

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files, live } = world;
    const chats = world.get(Chats);
    /** The addresses of uploaded group pictures, by file name. The call "updateLogo" receives only the file name. */
    const logoAddresses = new Map<string, string>();

    api.get('/chat/list', ({ user }) =>
      chats.listChatsOf(user).map((chat) => {
        const last = chat.posts.at(-1);
        return {
          ...chats.toChatTO(chat, user),
          lastPost: last ? chats.toChatPostTO(chat, last, user) : null,
          unreadedPosts: chats.countUnreadMessages(chat, user),
        };
      }),
    );

    api.get('/chat/getOnlineUsers', ({ user }) => live.listOnlineUsers(user));

    api.post('/chat/', { schema: { body: NewChat } }, ({ user, body: { participants, name } }) => {
      const ids = [...new Set(participants.map(({ id }) => id))];
      const members = ids.flatMap((id) => company.findPerson(id) ?? []);
      if (!members.includes(user) || members.length < Math.max(2, ids.length))
        throw new HttpError(400, 'Participantes inválidos');
      if (members.length > 2 && (name ?? '').length < 3)
        throw new HttpError(400, 'O grupo precisa de um nome');
      return chats.toChatTO(
        chats.findOrCreateChat(user, members, members.length > 2 ? (name ?? '') : undefined),
        user,
      );
    });

    api.get(
      '/chat/:id',
      { schema: { params: IdParams, querystring: PageQuery } },
      ({ user, params, query }) => {
        const chat = chats.getChat(params.id, user);
        const end = Math.max(0, chat.posts.length - query.first);
        const posts = chat.posts.slice(Math.max(0, end - query.pageSize), end);
        return {
          ...chats.toChatTO(chat, user),
          participants: chats.listMembers(chat).map((person) => company.toUserTO(person)),
          posts: posts.map((post) => chats.toChatPostTO(chat, post, user)),
        };
      },
    );

    api.put('/chat/:id/post/setAsViewed', { schema: { params: IdParams } }, ({ user, params }) => {
      chats.markChatAsRead(chats.getChat(params.id, user), user);
      return {};
    });

    api.get('/chat/:id/isUserConnected', { schema: { params: IdParams } }, ({ params }, reply) =>
      reply.type('application/json').send(String(live.listOnlineUsers().some(({ id }) => id === params.id))),
    );

    api.post('/chat/post', { schema: { body: NewPost } }, ({ user, body }) =>
      chats.sendChatMessage(body.chatId, user, body.content, body.attachment?.id),
    );

    api.put('/chat/:id/status/EXCLUDED', { schema: { params: IdParams } }, ({ user, params }) => {
      chats.hideOrLeaveChat(chats.getChat(params.id, user), user);
      return {};
    });

    api.get('/chat/:id/listMembers', { schema: { params: IdParams } }, ({ user, params }) => {
      const online = new Set(live.listOnlineUsers().map(({ id }) => id));
      return chats
        .listMembers(chats.getChat(params.id, user))
        .map((person) => ({ ...company.toUserTO(person), online: online.has(person.id) }));
    });

    api.get('/chat/post/:id/usersViews', { schema: { params: IdParams } }, ({ user, params }) =>
      chats.listReadersOfMessage(params.id, user).map((person) => company.toUserTO(person)),
    );

    api.put(
      '/chat/:id/updateName',
      {
        schema: {
          params: IdParams,
          querystring: Type.Object({ name: Type.String({ minLength: 1, maxLength: 100 }) }),
        },
      },
      ({ user, params, query }) => {
        chats.getChat(params.id, user).name = query.name;
        return {};
      },
    );

    api.put(
      '/chat/:id/updateLogo',
      { schema: { params: IdParams, querystring: Type.Object({ logo: Type.String() }) } },
      ({ user, params, query }) => {
        const logo = logoAddresses.get(query.logo);
        if (!logo) throw new HttpError(400, 'Imagem desconhecida');
        chats.getChat(params.id, user).logo = logo;
        return {};
      },
    );

    api.post(
      '/chat/:id/addUser/:userId',
      { schema: { params: Type.Object({ id: Id, userId: Id }) } },
      ({ user, params }) => {
        const person = company.findPerson(params.userId);
        if (!person?.active) throw new HttpError(400, 'Colaborador desconhecido');
        chats.addMember(chats.getChat(params.id, user), person, user);
        return {};
      },
    );

    api.post('/storage/uploadChatAttachment', async (request) =>
      company.toFileWithAbsoluteUrls(chats.toAttachment(await files.receiveUpload(request))),
    );

    api.post('/storage/upload/chat', async (request) => {
      const file = await files.receiveUpload(request, /^image\//);
      // The app uploads nearly all pictures under the same name, so each gets the unique name of its stored file.
      const name = file.s3FileName;
      logoAddresses.set(name, file.secureS3Url);
      return { ...file, name };
    });
  },

  pods: [
    {
      group: 'Social',
      position: 2,
      podType: 'message',
      podTypeForMobile: 'Message',
      title: 'Mensagens',
      icon: 'fa-comment-dots',
      favorite: true,
      countUnread: (user, world) => {
        const chats = world.get(Chats);
        return chats.listChatsOf(user).reduce((sum, chat) => sum + chats.countUnreadMessages(chat, user), 0);
      },
    },
  ],

  notices: {
    message: {
      findExample: (person, world, from) => {
        const chats = world.get(Chats);
        for (const chat of chats.listChatsOf(person)) {
          const last = [...chat.posts]
            .reverse()
            .find(({ authorId }) => (from ? authorId === from.id : authorId !== person.id));
          if (last)
            return { from: world.company.findPerson(last.authorId), resourceId: last.id, parentId: chat.id };
        }
        return undefined;
      },
    },
  },

  // Over the websocket, the app sends only typing signals.
  onSocketMessage: ({ chatId, typing }, from, world) =>
    world.get(Chats).sendTypingSignal(Number(chatId), from, typing === true),

  tools: (server, world) => {
    server.post('/sandbox/chat', { schema: { body: SandboxPost } }, ({ body: { chatId, from, content } }) =>
      world.get(Chats).sendChatMessage(chatId, world.company.getPersonByUsername(from), content),
    );
    server.post(
      '/sandbox/typing',
      { schema: { body: SandboxTyping } },
      ({ body: { chatId, from, typing } }) => {
        world.get(Chats).sendTypingSignal(chatId, world.company.getPersonByUsername(from), typing);
        return {};
      },
    );
  },
};
