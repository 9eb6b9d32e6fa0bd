import { HttpError } from './feature.ts';
import type { Person } from './seed/people.ts';

/** The highest id that each list has ever had. */
const lastIds = new WeakMap<object, number>();

/** Returns an id that no row of the list has or had before. */
export function getNextId(rows: readonly { id: number }[]): number {
  const id = Math.max(lastIds.get(rows) ?? 0, ...rows.map(({ id }) => id)) + 1;
  lastIds.set(rows, id);
  return id;
}

/** Returns undefined for an empty list, because the app displays a section for every list that it receives. */
export const omitEmptyList = <Row>(rows: Row[]): Row[] | undefined => (rows.length ? rows : undefined);

/** Stores all content of one kind, such as all polls. People only get content that they have access to. */
export abstract class ContentStore<Content extends { id: number }> {
  abstract readonly all: Content[];
  /** The error message if the content doesn't exist, or the person has no access to it. */
  protected abstract readonly notFoundMessage: string;

  abstract isVisibleTo(content: Content, person: Person): boolean;

  hasContentVisibleTo(id: number, person: Person): boolean {
    return this.all.some((content) => content.id === id && this.isVisibleTo(content, person));
  }

  getContentVisibleTo(id: number, person: Person): Content {
    const content = this.all.find((content) => content.id === id);
    if (!content || !this.isVisibleTo(content, person)) throw new HttpError(404, this.notFoundMessage);
    return content;
  }

  removeContent(content: Content): void {
    this.all.splice(this.all.indexOf(content), 1);
  }
}
