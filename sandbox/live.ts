import { PassThrough } from 'node:stream';
import websocket, { type WebSocket } from '@fastify/websocket';
import type { FastifyInstance } from 'fastify';
import type { UserTO } from '../src/shared/records.ts';
import type { Company } from './company.ts';
import { Refusal } from './family.ts';
import type { Notices } from './notices.ts';
import { noticeKinds } from './seed/notices.ts';
import type { Person } from './seed/people.ts';
import type { Sessions } from './sessions.ts';

interface LiveOptions {
  company: Company;
  sessions: Sessions;
  notices: Notices;
}

/** What reaches people without their asking: messages over the websocket, and push notices on their phones. */
export class Live {
  /** Who talks with whom, by conversation. */
  readonly chats = new Map([
    [1, [1, 2]],
    [2, [1, 3]],
    [3, [1, 2, 3]],
  ]);
  /** Whose phone it is, by the phone's push id. */
  readonly devices = new Map<string, number>();

  private readonly company: Company;
  private readonly sessions: Sessions;
  private readonly notices: Notices;
  private readonly sockets = new Map<WebSocket, Person>();
  private readonly phones = new Map<string, PassThrough>();
  private posts = 0;

  constructor({ company, sessions, notices }: LiveOptions) {
    this.company = company;
    this.sessions = sessions;
    this.notices = notices;
  }

  /** People with the app open, but for the one who asks. */
  online(except?: Person): UserTO[] {
    return [...new Set(this.sockets.values())]
      .filter((person) => person !== except)
      .map((person) => this.company.userTO(person));
  }

  /** Sends each of these people the message made for them. */
  send(personIds: readonly number[], message: (person: Person) => object): void {
    for (const [socket, person] of this.sockets) {
      if (personIds.includes(person.id)) socket.send(JSON.stringify(message(person)));
    }
  }

  /** Brings a chat message to all who take part in the conversation, its author too. */
  post(chatId: number, from: Person, content: string): void {
    const id = ++this.posts;
    const createdBy = this.company.userTO(from);
    this.send(this.members(chatId, from), (person) => ({
      type: 'NOTIFICATION',
      chatPost: {
        id,
        chatId: String(chatId),
        content,
        createdBy,
        createdOn: Date.now(),
        myPost: person === from,
        readed: person === from,
      },
    }));
  }

  type(chatId: number, from: Person, typing: boolean): void {
    const others = this.members(chatId, from).filter((id) => id !== from.id);
    const label = `${from.firstName} está digitando…`;
    this.send(others, () => ({ type: 'ONTYPING', chatId: String(chatId), typing: String(typing), label }));
  }

  /** Tells somebody of something: in their notification centre, and on their phones. */
  notify(person: Person, kind: string, options: Parameters<Notices['add']>[2] = {}): void {
    const { resourceId, parentId, createdBy, label } = this.notices.add(person, kind, options);
    const notice = {
      title: this.company.configuration.title,
      body: [createdBy && `${createdBy.firstName} ${createdBy.lastName}`, label.replace(/<[^>]*>/g, '')]
        .filter(Boolean)
        .join(' '),
      additionalData: {
        entityType: kind,
        entityId: String(kind === 'message' ? parentId : resourceId),
        parentId: String(parentId),
      },
    };
    for (const [token, phone] of this.phones) {
      if (this.devices.get(token) === person.id) phone.write(`data: ${JSON.stringify(notice)}\n\n`);
    }
  }

  /** Cuts all connections, as a restart of the server does. */
  drop(): void {
    for (const socket of this.sockets.keys()) socket.terminate();
  }

  async watch(server: FastifyInstance): Promise<void> {
    await server.register(websocket);
    server.get('/websocket/*', { websocket: true }, (socket, { url }) => {
      const person = this.identify(url.slice('/websocket/'.length));
      if (!person) return socket.close(4401);
      this.sockets.set(socket, person);
      this.tellOnline();
      socket.on('message', (data: Buffer) => this.receive(person, data.toString()));
      socket.on('close', () => {
        this.sockets.delete(socket);
        this.tellOnline();
      });
    });

    /** The notices of a browser that plays a phone. */
    server.get<{ Querystring: { deviceToken: string } }>('/sandbox/push', ({ query }, reply) => {
      const phone = new PassThrough();
      phone.write(': open\n\n');
      phone.on('close', () => this.phones.delete(query.deviceToken));
      this.phones.set(query.deviceToken, phone);
      return reply.type('text/event-stream').send(phone);
    });

    // To try things by hand: people are given by their user names.
    server.post<{
      Body: { to: string; kind: string; from?: string; resourceId?: number; parentId?: number };
    }>('/sandbox/notices', ({ body: { to, kind, from, ...ids } }) => {
      if (!Object.hasOwn(noticeKinds, kind))
        throw new Refusal(400, `kind: ${Object.keys(noticeKinds).join(', ')}`);
      this.notify(this.person(to), kind, { ...ids, ...(from && { from: this.person(from) }) });
      return {};
    });
    server.post<{ Body: { chatId: number; from: string; content: string } }>(
      '/sandbox/chat',
      ({ body: { chatId, from, content } }) => {
        this.post(chatId, this.person(from), content);
        return {};
      },
    );
    server.post<{ Body: { chatId: number; from: string; typing: boolean } }>(
      '/sandbox/typing',
      ({ body: { chatId, from, typing } }) => {
        this.type(chatId, this.person(from), typing);
        return {};
      },
    );
  }

  /** The address only claims who connects; somebody without a session is nobody. */
  private identify(record: string): Person | undefined {
    try {
      const { id, email } = JSON.parse(Buffer.from(record, 'base64').toString('latin1')) as UserTO & {
        email?: string;
      };
      const person = this.company.person(id);
      return person?.email === email && this.sessions.has(id) ? person : undefined;
    } catch {
      return undefined;
    }
  }

  /** The only texts that the app sends are typing signals. */
  private receive(person: Person, text: string): void {
    try {
      const { chatId, typing } = JSON.parse(text) as { chatId: unknown; typing: unknown };
      this.type(Number(chatId), person, typing === true);
    } catch {
      // Whatever it was, nobody waits for it.
    }
  }

  private tellOnline(): void {
    for (const [socket, person] of this.sockets)
      socket.send(JSON.stringify({ type: 'ONLINE_USERS', onlineUsers: this.online(person) }));
  }

  private members(chatId: number, person: Person): number[] {
    const members = this.chats.get(chatId);
    if (!members?.includes(person.id)) throw new Refusal(403, 'Você não participa desta conversa');
    return members;
  }

  private person(username: string): Person {
    const person = this.company.people.find((person) => person.username === username);
    if (!person) throw new Refusal(400, `Nobody is called "${username}"`);
    return person;
  }
}
