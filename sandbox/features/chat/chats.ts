import type { ChatPostTO, ChatStatus, ChatTO, FileTO } from '../../../src/records/records.ts';
import { HttpError } from '../../feature.ts';
import { toRichText } from '../../rich-text.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { createExampleChats } from './seed.ts';

interface Post {
  id: number;
  authorId: number;
  content: string;
  createdOn: number;
  attachment?: FileTO;
  status?: 'JOIN_LEAVE';
}

interface Chat {
  id: number;
  name?: string;
  logo?: string;
  status: ChatStatus;
  creatorId: number;
  createdOn: number;
  memberIds: number[];
  /**
   * The ids of members who don't have the conversation in their list, because they have deleted it or it is new. The
   * next message adds the conversation to their lists.
   */
  hiddenFrom: Set<number>;
  posts: Post[];
  /** The id of the newest message that each member has read, by the member's id. */
  readUpTo: Map<number, number>;
}

const MINUTE_MS = 60_000;
const mediaKinds = ['image', 'audio', 'video'] as const;
type FileKind = (typeof mediaKinds)[number] | 'document';

const getFileKind = (mimeType: string): FileKind =>
  mediaKinds.find((kind) => mimeType.startsWith(`${kind}/`)) ?? 'document';
const mimeTypesByExtension: Record<string, string> = { jpg: 'image/', wav: 'audio/', mp4: 'video/' };

/** All conversations between the people of the company. */
export class Chats {
  private readonly world: World;
  private readonly chats = new Map<number, Chat>();
  private lastMessageId = 0;

  constructor(world: World) {
    this.world = world;
    for (const { memberIds, name, logo, posts, unread = 0 } of createExampleChats()) {
      const members = memberIds.flatMap((id) => world.company.findPerson(id) ?? []);
      if (members.length < memberIds.length) continue;
      const chat = this.createChat(members, name);
      chat.logo = logo && `/media/${logo}`;
      for (const { authorId, text, file, minutesAgo } of posts) {
        const content = text.replace(
          /\{(\d+)\}/g,
          (_, id) => world.company.findPerson(Number(id))?.firstName ?? '',
        );
        const createdOn = Date.now() - minutesAgo * MINUTE_MS;
        this.storeMessage(chat, {
          authorId,
          content,
          createdOn,
          attachment: file ? this.createExampleAttachment(file) : undefined,
        });
      }
      for (const id of memberIds) chat.readUpTo.set(id, this.lastMessageId);
      chat.readUpTo.set(memberIds[0], this.lastMessageId - unread);
    }
  }

  /** Returns the conversations in the person's list, the one with the latest message first. */
  listChatsOf(person: Person): Chat[] {
    const lastChange = ({ posts, createdOn }: Chat) => posts.at(-1)?.createdOn ?? createdOn;
    return [...this.chats.values()]
      .filter(({ memberIds, hiddenFrom }) => memberIds.includes(person.id) && !hiddenFrom.has(person.id))
      .sort((one, other) => lastChange(other) - lastChange(one));
  }

  getChat(chatId: number, person: Person): Chat {
    const chat = this.chats.get(chatId);
    if (!chat) throw new HttpError(404, 'Esta conversa não existe');
    if (!chat.memberIds.includes(person.id)) throw new HttpError(403, 'Você não participa desta conversa');
    return chat;
  }

  /** Creates a conversation. If two people already have a conversation, returns that one instead. */
  findOrCreateChat(creator: Person, members: Person[], name?: string): Chat {
    const ids = members.map(({ id }) => id);
    const known = [...this.chats.values()].find(
      ({ status, memberIds }) =>
        ids.length <= 2 && status === 'ONE_TO_ONE' && ids.every((id) => memberIds.includes(id)),
    );
    const chat = known ?? this.createChat([creator, ...members.filter((person) => person !== creator)], name);
    chat.hiddenFrom.delete(creator.id);
    if (chat.status === 'MULTICHANNEL') this.sendMembershipMessage(chat, creator, 'criou a conversa');
    else if (!known) for (const id of ids) if (id !== creator.id) chat.hiddenFrom.add(id);
    return chat;
  }

  /**
   * Sends the message to all members of the conversation, including the message's author, who may have the app open on
   * several devices.
   */
  sendChatMessage(chatId: number, from: Person, content: string, attachmentId?: number): ChatPostTO {
    const chat = this.getChat(chatId, from);
    const attachment = attachmentId
      ? this.toAttachment(this.world.files.getOwnFile(attachmentId, from))
      : undefined;
    if (!content.trim() && !attachment) throw new HttpError(400, 'A mensagem está vazia');
    return this.sendMessageToMembers(chat, from, {
      authorId: from.id,
      content,
      createdOn: Date.now(),
      attachment,
    });
  }

  sendTypingSignal(chatId: number, from: Person, typing: boolean): void {
    const others = this.getChat(chatId, from).memberIds.filter((id) => id !== from.id);
    const label = `${from.firstName} está digitando…`;
    this.world.live.sendSocketMessages(others, () => ({
      type: 'ONTYPING',
      chatId: String(chatId),
      typing: String(typing),
      label,
    }));
  }

  markChatAsRead(chat: Chat, person: Person): void {
    chat.readUpTo.set(person.id, chat.posts.at(-1)?.id ?? 0);
    for (const notice of this.world.notices.listVisibleNotices(person))
      if (notice.kind === 'message' && notice.parentId === chat.id) notice.unread = false;
  }

  countUnreadMessages({ posts, readUpTo }: Chat, person: Person): number {
    const last = readUpTo.get(person.id) ?? 0;
    return posts.filter(({ id, authorId }) => id > last && authorId !== person.id).length;
  }

  listReadersOfMessage(postId: number, asker: Person): Person[] {
    const chat = [...this.chats.values()].find(({ posts }) => posts.some(({ id }) => id === postId));
    if (!chat) throw new HttpError(404, 'Esta mensagem não existe');
    const authorId = chat.posts.find(({ id }) => id === postId)?.authorId;
    return this.listMembers(this.getChat(chat.id, asker)).filter(
      ({ id }) => id !== authorId && (chat.readUpTo.get(id) ?? 0) >= postId,
    );
  }

  /**
   * If the conversation is a group, the person leaves it. A conversation between two people only disappears from the
   * person's list, until one of them sends a new message.
   */
  hideOrLeaveChat(chat: Chat, person: Person): void {
    if (chat.status === 'ONE_TO_ONE') {
      chat.hiddenFrom.add(person.id);
      return;
    }
    chat.memberIds = chat.memberIds.filter((id) => id !== person.id);
    this.sendMembershipMessage(chat, person, 'saiu da conversa');
  }

  addMember(chat: Chat, person: Person, addedBy: Person): void {
    if (chat.status !== 'MULTICHANNEL') throw new HttpError(400, 'Esta conversa é só de duas pessoas');
    if (chat.memberIds.includes(person.id)) throw new HttpError(400, 'Já participa da conversa');
    chat.memberIds.push(person.id);
    // Messages from before the member joined don't count as unread.
    chat.readUpTo.set(person.id, chat.posts.at(-1)?.id ?? 0);
    this.sendMembershipMessage(chat, addedBy, `adicionou ${person.firstName} ${person.lastName}`);
  }

  /** Converts the record of a stored file to the attachment of a message. */
  toAttachment(file: Pick<FileTO, 'id' | 'name' | 'description' | 'mimeType' | 'secureS3Url'>): FileTO {
    const kind = getFileKind(file.mimeType ?? '');
    return {
      ...file,
      mimeType: kind,
      mimeTypeIcon: `/media/chat/${kind}.svg`,
      s3FileName: file.secureS3Url,
    };
  }

  listMembers = ({ memberIds }: Chat): Person[] =>
    memberIds.flatMap((id) => this.world.company.findPerson(id) ?? []);

  /** Returns the conversation as the person sees it. If it has two members, it is named after the other one. */
  toChatTO(chat: Chat, person: Person): ChatTO {
    const { company } = this.world;
    const isGroup = chat.status === 'MULTICHANNEL';
    const partner = this.listMembers(chat).find(({ id }) =>
      isGroup ? id === chat.creatorId : id !== person.id,
    );
    return {
      id: chat.id,
      name: isGroup ? chat.name : partner?.name,
      logo: chat.logo && company.toAbsoluteUrl(chat.logo),
      status: chat.status,
      createdBy: partner && company.toUserTO(partner),
    };
  }

  toChatPostTO({ readUpTo, id: chatId }: Chat, post: Post, person: Person): ChatPostTO {
    const { company } = this.world;
    const { id, authorId, content, createdOn, attachment, status } = post;
    const author = company.findPerson(authorId) ?? person;
    return {
      id,
      chatId,
      content: toRichText(company, content),
      createdBy: company.toUserTO(author),
      createdOn,
      myPost: author === person,
      readed: author === person || (readUpTo.get(person.id) ?? 0) >= id,
      status,
      attachment: attachment ? company.toFileWithAbsoluteUrls(attachment) : {},
    };
  }

  private createChat(members: Person[], name?: string): Chat {
    const chat: Chat = {
      id: this.chats.size + 1,
      name,
      status: name ? 'MULTICHANNEL' : 'ONE_TO_ONE',
      creatorId: members[0].id,
      createdOn: Date.now(),
      memberIds: members.map(({ id }) => id),
      hiddenFrom: new Set(),
      posts: [],
      readUpTo: new Map(),
    };
    this.chats.set(chat.id, chat);
    return chat;
  }

  private storeMessage(chat: Chat, post: Omit<Post, 'id'>): Post {
    const added = { id: ++this.lastMessageId, ...post };
    chat.posts.push(added);
    return added;
  }

  private sendMembershipMessage(chat: Chat, person: Person, action: string): void {
    const content = `${person.firstName} ${person.lastName} ${action}`;
    this.sendMessageToMembers(chat, person, {
      authorId: person.id,
      content,
      createdOn: Date.now(),
      status: 'JOIN_LEAVE',
    });
  }

  private sendMessageToMembers(chat: Chat, from: Person, draft: Omit<Post, 'id'>): ChatPostTO {
    const { company, live } = this.world;
    const post = this.storeMessage(chat, draft);
    chat.hiddenFrom.clear();
    live.sendSocketMessages(chat.memberIds, (person) => {
      const { createdOn, myPost, readed, ...fields } = this.toChatPostTO(chat, post, person);
      // Over the websocket, the company's server sends most values as strings.
      const texts = { chatId: String(chat.id), createdOn: String(createdOn) };
      const flags = { myPost: String(myPost), readed: String(readed) };
      return { type: 'NOTIFICATION', chatPost: { ...fields, ...texts, ...flags } };
    });
    const online = new Set(live.listOnlineUsers().map(({ id }) => id));
    for (const person of this.listMembers(chat)) {
      if (person !== from && !online.has(person.id))
        live.sendNotification(person, 'message', {
          // The text of a membership message already names the person.
          ...(post.status ? { from: undefined, label: toRichText(company, post.content) } : { from }),
          resourceId: post.id,
          parentId: chat.id,
        });
    }
    return this.toChatPostTO(chat, post, from);
  }

  private createExampleAttachment(path: string): FileTO {
    const [name, ending] = [path.split('/').at(-1), path.split('.').at(-1) ?? ''];
    return this.toAttachment({
      id: 1_000_000 + this.lastMessageId,
      name,
      description: ending === 'mp4' ? `/media/${path.replace('.mp4', '.jpg')}` : undefined,
      mimeType: mimeTypesByExtension[ending],
      secureS3Url: `/media/${path}`,
    });
  }
}
