import { PassThrough } from 'node:stream';
import websocket, { type WebSocket } from '@fastify/websocket';
import Type from 'typebox';
import type { UserTO } from '../src/records/records.ts';
import { type Api, HttpError } from './feature.ts';
import type { Notices } from './notices.ts';
import { noticeKinds } from './seed/notices.ts';
import type { Person } from './seed/people.ts';
import type { World } from './world.ts';

const PhoneQuery = Type.Object({ deviceToken: Type.String() });
const NoticeToSend = Type.Object({
  to: Type.String(),
  kind: Type.String(),
  from: Type.Optional(Type.String()),
  resourceId: Type.Optional(Type.Integer()),
  parentId: Type.Optional(Type.Integer()),
});

/** Sends websocket messages to the app, and push notifications to phones. */
export class LiveConnections {
  readonly userIdsByPushToken = new Map<string, number>();

  private readonly world: World;
  private readonly sockets = new Map<WebSocket, Person>();
  private readonly pushStreams = new Map<string, PassThrough>();

  constructor(world: World) {
    this.world = world;
  }

  /** The people who have the app open, without the person who asks. */
  listOnlineUsers(except?: Person): UserTO[] {
    return [...new Set(this.sockets.values())]
      .filter((person) => person !== except)
      .map((person) => this.world.company.toUserTO(person));
  }

  /** Sends a websocket message to several people. `message` creates it for each of them. */
  sendSocketMessages(personIds: readonly number[], createMessage: (person: Person) => object): void {
    for (const [socket, person] of this.sockets) {
      if (personIds.includes(person.id)) this.sendToSocket(socket, createMessage(person));
    }
  }

  /** Adds a notification to the person's notification centre and pushes it to their phones. */
  sendNotification(person: Person, kind: string, options: Parameters<Notices['add']>[2] = {}): void {
    const { resourceId, parentId, createdBy, label } = this.world.notices.add(person, kind, options);
    if (noticeKinds[kind].onlyListed) return;
    const notice = {
      title: this.world.company.configuration.title,
      body: [createdBy && `${createdBy.firstName} ${createdBy.lastName}`, label.replace(/<[^>]*>/g, '')]
        .filter(Boolean)
        .join(' '),
      additionalData: {
        entityType: kind,
        entityId: String(kind === 'message' ? parentId : resourceId),
        parentId: String(parentId),
      },
    };
    for (const [token, phone] of this.pushStreams) {
      if (this.userIdsByPushToken.get(token) === person.id)
        phone.write(`data: ${JSON.stringify(notice)}\n\n`);
    }
  }

  /** Closes all connections, as a server does when it restarts. */
  closeAllSockets(): void {
    for (const socket of this.sockets.keys()) socket.terminate();
  }

  async registerSocketEndpoints(server: Api): Promise<void> {
    await server.register(websocket);
    // A busy browser can take long to close its connection, and the server would wait for it.
    server.addHook('preClose', (done) => {
      this.closeAllSockets();
      done();
    });
    server.get('/websocket/*', { websocket: true }, (socket, { url }) => {
      const person = this.findSignedInUser(url.slice('/websocket/'.length));
      if (!person) return socket.close(4401);
      this.sockets.set(socket, person);
      this.broadcastOnlineUsers();
      socket.on('message', (data: Buffer) => this.receiveSocketMessage(person, data.toString()));
      socket.on('close', () => {
        this.sockets.delete(socket);
        this.broadcastOnlineUsers();
      });
    });

    /** Sends push notifications to a browser that behaves like a phone (`?platform=android`). */
    server.get('/sandbox/push', { schema: { querystring: PhoneQuery } }, ({ query }, reply) => {
      const phone = new PassThrough();
      phone.write(': open\n\n');
      phone.on('close', () => this.pushStreams.delete(query.deviceToken));
      this.pushStreams.set(query.deviceToken, phone);
      return reply.type('text/event-stream').send(phone);
    });

    // Lets developers send a notification by hand. People are named by their user names.
    server.post(
      '/sandbox/notices',
      { schema: { body: NoticeToSend } },
      ({ body: { to, kind, from, ...ids } }) => {
        if (!Object.hasOwn(noticeKinds, kind))
          throw new HttpError(400, `kind: ${Object.keys(noticeKinds).join(', ')}`);
        this.sendNotification(this.world.company.getPersonByUsername(to), kind, {
          ...ids,
          ...(from && { from: this.world.company.getPersonByUsername(from) }),
        });
        return {};
      },
    );
  }

  /**
   * The app sends the user's record in the address of the websocket. The record could be forged, so the user must also
   * be signed in.
   */
  private findSignedInUser(userRecord: string): Person | undefined {
    try {
      const { id, email } = JSON.parse(Buffer.from(userRecord, 'base64').toString('latin1')) as UserTO & {
        email?: string;
      };
      const person = this.world.company.findPerson(id);
      return person?.email === email && this.world.sessions.isSignedIn(id) ? person : undefined;
    } catch {
      return undefined;
    }
  }

  private receiveSocketMessage(person: Person, text: string): void {
    try {
      const message = JSON.parse(text) as Record<string, unknown>;
      for (const { onSocketMessage } of this.world.features) onSocketMessage?.(message, person, this.world);
    } catch {
      // Invalid messages are ignored.
    }
  }

  private broadcastOnlineUsers(): void {
    for (const [socket, person] of this.sockets)
      this.sendToSocket(socket, { type: 'ONLINE_USERS', onlineUsers: this.listOnlineUsers(person) });
  }

  private sendToSocket(socket: WebSocket, message: object): void {
    socket.send(this.world.responses.toJsonWithSignedUrls(message) ?? '');
  }
}
