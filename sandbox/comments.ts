import Type from 'typebox';
import type { BasicOperation, CommentTO } from '../src/records/records.ts';
import type { Company } from './company.ts';
import type { ContentStore } from './content-store.ts';
import { type Api, HttpError } from './feature.ts';
import { toRichText } from './rich-text.ts';
import { getPage, Id, IdParams, PageQuery } from './schemas.ts';
import type { Person } from './seed/people.ts';
import type { World } from './world.ts';

export interface Comment {
  id: number;
  authorId: number;
  /** Plain text, as the user typed it. */
  text: string;
  createdOn: number;
  originalLanguage?: string;
}

let lastId = 0;

/** Comment ids are unique across all features. */
export const createComment = (authorId: number, text: string, createdOn = Date.now()): Comment => ({
  id: ++lastId,
  authorId,
  text,
  createdOn,
});

export function toCommentTO(
  company: Company,
  { id, authorId, text, createdOn, ...rest }: Comment,
): CommentTO {
  const author = company.findPerson(authorId);
  return {
    id,
    comment: toRichText(company, text),
    user: author && company.toUserTO(author),
    createdOn,
    createdOnString: new Date(createdOn).toISOString(),
    translated: rest.originalLanguage !== undefined,
    ...rest,
  };
}

/** The newest comment comes first, as in the app. */
export const toCommentTOs = (company: Company, comments: readonly Comment[]): CommentTO[] =>
  comments.map((comment) => toCommentTO(company, comment)).reverse();

/** Only the author and managers can delete a comment. */
export function removeComment(
  comments: Comment[],
  commentId: number,
  user: Person,
  isManager: boolean,
): void {
  const index = comments.findIndex((comment) => comment.id === commentId);
  if (index < 0) throw new HttpError(404, 'O comentário não existe mais');
  if (!isManager && comments[index].authorId !== user.id) throw new HttpError(403, 'Sem permissão');
  comments.splice(index, 1);
}

export const NewCommentSchema = Type.Object({ id: Id, text: Type.String({ minLength: 1 }) });

/** Some calls name the page size `maxResults`, others `pagesize`. */
const List = Type.Object({ ...PageQuery('first', 'maxResults'), ...PageQuery('first', 'pagesize') });

/**
 * Registers the server calls that list, add and delete the comments of one pod, such as "/news/12/comments" and
 * "/news/comment".
 */
export function registerCommentEndpoints<Content extends { id: number; comments: Comment[] }>(
  api: Api,
  { company }: World,
  pod: string,
  contents: ContentStore<Content>,
  managerPermission: BasicOperation,
  onCommentAdded?: (content: Content, author: Person, text: string) => void,
): void {
  api.get(
    `/${pod}/:id/comments`,
    { schema: { params: IdParams, querystring: List } },
    ({ user, params, query }) =>
      getPage(toCommentTOs(company, contents.getContentVisibleTo(params.id, user).comments), query),
  );

  api.post(`/${pod}/comment`, { schema: { body: NewCommentSchema } }, ({ user, body }) => {
    const content = contents.getContentVisibleTo(body.id, user);
    const comment = createComment(user.id, body.text);
    content.comments.push(comment);
    onCommentAdded?.(content, user, body.text);
    return toCommentTO(company, comment);
  });

  api.delete(`/${pod}/comment/:id`, { schema: { params: IdParams } }, ({ user, params }) => {
    const holder = contents.all.find(({ comments }) => comments.some(({ id }) => id === params.id));
    const comments = holder ? contents.getContentVisibleTo(holder.id, user).comments : [];
    removeComment(comments, params.id, user, company.hasPermission(user, managerPermission));
    return {};
  });
}
