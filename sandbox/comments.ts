import type { CommentTO } from '../src/shared/records.ts';
import type { Company } from './company.ts';
import { Refusal } from './family.ts';
import { richText } from './rich-text.ts';
import type { Person } from './seed/people.ts';

export interface Comment {
  id: number;
  authorId: number;
  /** As it was typed. */
  text: string;
  createdOn: number;
  originalLanguage?: string;
}

let lastId = 0;

/** A comment on any content, under an id that no other comment has. */
export const newComment = (authorId: number, text: string, createdOn = Date.now()): Comment => ({
  id: ++lastId,
  authorId,
  text,
  createdOn,
});

export function commentTO(company: Company, { id, authorId, text, createdOn, ...rest }: Comment): CommentTO {
  const author = company.person(authorId);
  return {
    id,
    comment: richText(company, text),
    user: author && company.userTO(author),
    createdOn,
    createdOnString: new Date(createdOn).toISOString(),
    translated: rest.originalLanguage !== undefined,
    ...rest,
  };
}

/** Takes a comment away for its author or a manager. */
export function removeComment(comments: Comment[], id: number, user: Person, isManager: boolean): void {
  const index = comments.findIndex((comment) => comment.id === id);
  if (index < 0) throw new Refusal(404, 'O comentário não existe mais');
  if (!isManager && comments[index].authorId !== user.id) throw new Refusal(403, 'Sem permissão');
  comments.splice(index, 1);
}
