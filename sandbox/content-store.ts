import { HttpError } from './feature.ts';
import type { Person } from './seed/people.ts';

export const nextId = (rows: readonly { id: number }[]): number =>
  Math.max(0, ...rows.map(({ id }) => id)) + 1;

/** The app shows a section for each list that comes, also for an empty one. */
export const orUndefined = <Row>(rows: Row[]): Row[] | undefined => (rows.length ? rows : undefined);

/** What a pod keeps, each person finding what they may see. */
export abstract class ContentStore<Content extends { id: number }> {
  abstract readonly all: Content[];
  /** The answer when there is nothing with an id for the person. */
  protected abstract readonly notFoundMessage: string;

  abstract isVisible(content: Content, person: Person): boolean;

  has(id: number, person: Person): boolean {
    return this.all.some((content) => content.id === id && this.isVisible(content, person));
  }

  find(id: number, person: Person): Content {
    const content = this.all.find((content) => content.id === id);
    if (!content || !this.isVisible(content, person)) throw new HttpError(404, this.notFoundMessage);
    return content;
  }

  remove(content: Content): void {
    this.all.splice(this.all.indexOf(content), 1);
  }
}
