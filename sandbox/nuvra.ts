import type { HeadlineTO, NuvraLinkTO } from '../src/pages/feed/records.ts';
import { commentTO, newComment, removeComment } from './comments.ts';
import { type Family, page, Refusal } from './family.ts';
import { richText } from './rich-text.ts';
import { headlines, previews } from './seed/links.ts';
import type { Person } from './seed/people.ts';

interface Paging {
  Querystring: { pageNumber?: string; pageSize?: string };
}

interface NewPostBody {
  text?: string;
  /** The post waits for a photo or a video. */
  fileType?: string;
  creationDate?: string | null;
  workGroupId?: number | null;
}

type NewLinkBody = Omit<NewPostBody, 'text' | 'fileType'> & NuvraLinkTO & { message?: string };

const isManager = ({ administrator, operations }: Person) =>
  administrator || operations.includes('MANAGER_NUVRA');

export const nuvra: Family = (api, { company, live, posts, search }) => {
  search.add('nuvra', (user) =>
    posts.visibleTo(user).map((post) => {
      const { id, text, thumbName524x394, thumbName } = posts.nuvraTO(post, user);
      return { resourceType: 'nuvra', id, title: text ?? '', imageBanner: thumbName524x394 ?? thumbName };
    }),
  );

  const list = (user: Person, { pageNumber, pageSize }: Paging['Querystring'], filter = {}) => {
    const wanted = Object.entries(filter);
    const rows = posts
      .visibleTo(user)
      .filter((post) => wanted.every(([key, value]) => post[key as keyof typeof post] === value));
    return page(rows, pageNumber, pageSize).map((post) => posts.nuvraTO(post, user));
  };

  /** What both kinds of new post have in common, with the rights that they need. */
  const draft = (user: Person, { creationDate, workGroupId }: NewPostBody) => {
    const groupId = workGroupId || undefined;
    if (groupId !== undefined && !company.group(groupId)?.memberIds.has(user.id))
      throw new Refusal(403, 'Você não faz parte do grupo');
    const onTopUntil = isManager(user) && creationDate ? Date.parse(creationDate) : undefined;
    return { authorId: user.id, groupId, onTopUntil };
  };

  api.get<Paging>('/nuvra/timeline', ({ user, query }) => list(user, query));

  api.get<Paging & { Params: { id: string } }>('/nuvra/timeline/workGroup/:id', ({ user, query, params }) => {
    if (!company.group(Number(params.id))?.memberIds.has(user.id))
      throw new Refusal(403, 'Você não faz parte do grupo');
    return list(user, query, { groupId: Number(params.id) });
  });

  api.get<Paging & { Params: { id: string } }>('/nuvra/timeline/user/:id', ({ user, query, params }) =>
    list(user, query, { authorId: Number(params.id) }),
  );

  api.get<{ Querystring: { pageSize?: string } }>('/nuvra/nuvraLastUpdates', ({ query }) =>
    page(headlines, 0, query.pageSize).map((headline): HeadlineTO => ({
      ...headline,
      imageBanner: company.origin + headline.imageBanner,
    })),
  );

  api.get<{ Querystring: { nuvraId: string; like: string } }>('/nuvra/like', ({ user, query }, reply) => {
    const { likedBy } = posts.find(query.nuvraId, user);
    if (query.like === 'true') likedBy.add(user.id);
    else likedBy.delete(user.id);
    return reply.header('cache-control', 'no-store').send({});
  });

  api.get<{ Querystring: { nuvraId: string } }>('/nuvra/likers', ({ user, query }) =>
    [...posts.find(query.nuvraId, user).likedBy].flatMap((id) => {
      const person = company.person(id);
      return person ? [company.userTO(person)] : [];
    }),
  );

  api.get<{ Querystring: { nuvraId: string } }>('/nuvra/comments', ({ user, query }) =>
    posts
      .find(query.nuvraId, user)
      .comments.map((comment) => commentTO(company, comment))
      .reverse(),
  );

  api.post<{ Body: { id?: number; text?: string } | null }>('/nuvra/comment', ({ user, body }) => {
    const { id, authorId, comments } = posts.find(body?.id, user);
    if (!body?.text) throw new Refusal(400, 'O comentário está vazio');
    const comment = newComment(user.id, body.text);
    comments.push(comment);
    const author = company.person(authorId);
    if (author && author !== user && posts.has(id, author)) {
      const label = `comentou a sua publicação: <b>“${richText(company, body.text)}”</b>`;
      live.notify(author, 'nuvra', { from: user, resourceId: id, label });
    }
    return commentTO(company, comment);
  });

  api.delete<{ Params: { id: string } }>('/nuvra/comment/:id', ({ user, params }) => {
    const id = Number(params.id);
    const comments = posts
      .visibleTo(user)
      .map(({ comments }) => comments)
      .find((comments) => comments.some((comment) => comment.id === id));
    removeComment(comments ?? [], id, user, isManager(user));
    return {};
  });

  api.get<{ Querystring: { link?: string } }>('/nuvra/parseLink', ({ query }): NuvraLinkTO => {
    const typed = query.link?.trim() ?? '';
    const url = URL.parse(/^[\w-]+(\.[\w-]+)+(\/|$)/.test(typed) ? `https://${typed}` : typed);
    if (!url || !/^https?:$/.test(url.protocol)) throw new Refusal(400, 'Endereço inválido');
    // Never fetched: whoever types an address must not make the server call it.
    const preview = previews.find(({ address }) => url.href.includes(address))?.preview;
    const internal = url.origin === company.origin;
    return {
      id: 0,
      internal,
      url: internal ? `/${url.hash.replace(/^#?\//, '').replace('/detalhe', '')}` : url.href,
      title: url.hostname,
      description: '',
      ...preview,
      ...(preview?.thumbName && {
        imageUrl: company.origin + preview.thumbName,
        thumbName: company.origin + preview.thumbName,
      }),
    };
  });

  api.post<{ Body: NewPostBody | null }>('/nuvra/createTextPost', ({ user, body }) => {
    const { text = '', fileType, ...rest } = body ?? {};
    if (!text.trim() && !fileType) throw new Refusal(400, 'A publicação está vazia');
    const { id } = posts.add({ ...draft(user, rest), text });
    return { id };
  });

  api.post<{ Body: NewLinkBody | null }>('/nuvra/createLinkPost', ({ user, body }) => {
    const { message = '', url = '', title, description, thumbName } = body ?? {};
    const internal = /^\/[a-zA-Z]+(\/\d+)?$/.test(url);
    if (!internal && !/^https?:$/.test(URL.parse(url)?.protocol ?? ''))
      throw new Refusal(400, 'Endereço inválido');
    const link = { internal, url, title, description, thumbName: thumbName || undefined };
    const { id } = posts.add({ ...draft(user, body ?? {}), text: message, link });
    return { id };
  });

  api.get<{ Params: { id: string } }>('/nuvra/:id', ({ user, params }) =>
    posts.nuvraTO(posts.find(params.id, user), user),
  );

  api.delete<{ Params: { id: string } }>('/nuvra/id/:id', ({ user, params }) => {
    const post = posts.find(params.id, user);
    if (post.authorId !== user.id && !isManager(user)) throw new Refusal(403, 'Sem permissão');
    posts.remove(post);
    return {};
  });
};
