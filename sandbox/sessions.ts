import { randomUUID } from 'node:crypto';
import type { Person } from './seed/people.ts';

/** The signed-in people, by session token. */
export class Sessions {
  private readonly people = new Map<string, Person>();

  open(person: Person): string {
    const token = randomUUID();
    this.people.set(token, person);
    return token;
  }

  find(token: string | undefined): Person | undefined {
    return token === undefined ? undefined : this.people.get(token);
  }

  /** Returns whether the person is signed in on any device. */
  has(personId: number): boolean {
    return [...this.people.values()].some(({ id }) => id === personId);
  }

  /** Signs the person out on all devices. */
  close(personId: number): void {
    for (const [token, { id }] of this.people) if (id === personId) this.people.delete(token);
  }
}
