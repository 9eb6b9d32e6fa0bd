import { randomUUID } from 'node:crypto';
import type { Person } from './seed/people.ts';

/** The signed-in people, by session token. */
export class Sessions {
  private readonly peopleByToken = new Map<string, Person>();

  createSession(person: Person): string {
    const token = randomUUID();
    this.peopleByToken.set(token, person);
    return token;
  }

  findPersonBySessionToken(token: string | undefined): Person | undefined {
    return token === undefined ? undefined : this.peopleByToken.get(token);
  }

  /** Returns whether the person is signed in on any device. */
  isSignedIn(personId: number): boolean {
    return [...this.peopleByToken.values()].some(({ id }) => id === personId);
  }

  signOutEverywhere(personId: number): void {
    for (const [token, { id }] of this.peopleByToken) if (id === personId) this.peopleByToken.delete(token);
  }
}
