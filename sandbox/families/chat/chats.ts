import { Refusal } from '../../family.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';

/** The conversations of the company's people. */
export class Chats {
  private readonly world: World;
  /** Who talks with whom, by conversation. */
  private readonly members = new Map([
    [1, [1, 2]],
    [2, [1, 3]],
    [3, [1, 2, 3]],
  ]);
  private posts = 0;

  constructor(world: World) {
    this.world = world;
  }

  open(members: number[]): number {
    const id = Math.max(0, ...this.members.keys()) + 1;
    this.members.set(id, members);
    return id;
  }

  /** Brings a message to all who take part in the conversation, its author too. */
  post(chatId: number, from: Person, content: string): void {
    const id = ++this.posts;
    const createdBy = this.world.company.userTO(from);
    this.world.live.send(this.membersFor(chatId, from), (person) => ({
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
    const others = this.membersFor(chatId, from).filter((id) => id !== from.id);
    const label = `${from.firstName} está digitando…`;
    this.world.live.send(others, () => ({
      type: 'ONTYPING',
      chatId: String(chatId),
      typing: String(typing),
      label,
    }));
  }

  private membersFor(chatId: number, person: Person): number[] {
    const members = this.members.get(chatId);
    if (!members?.includes(person.id)) throw new Refusal(403, 'Você não participa desta conversa');
    return members;
  }
}
