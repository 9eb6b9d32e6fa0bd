import Type from 'typebox';
import type { HeadlineTO, NuvraLinkTO } from '../../../src/pages/feed/records.ts';
import { createComment, NewComment, removeComment, toCommentTO, toCommentTOs } from '../../comments.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { findMentions, richText } from '../../rich-text.ts';
import { ById, Id, Maybe, Moment, page, Part } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { headlines, previews } from './links.ts';
import { type Post, Posts } from './posts.ts';

const List = Type.Object(Part('pageNumber', 'pageSize'));
const OfPost = Type.Object({ nuvraId: Id });
const Like = Type.Object({ nuvraId: Id, like: Type.Boolean() });

const Draft = {
  creationDate: Maybe(Moment),
  workGroupId: Maybe(Type.Integer()),
};
const NewPost = Type.Object({
  ...Draft,
  text: Maybe(Type.String()),
  /** Set if the user uploads a photo or video for the post next. */
  fileType: Maybe(Type.String()),
});
const NewLink = Type.Object({
  ...Draft,
  message: Maybe(Type.String()),
  url: Type.String(),
  title: Maybe(Type.String()),
  description: Maybe(Type.String()),
  thumbName: Maybe(Type.String()),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files, live } = world;
    const posts = world.get(Posts);
    const isManager = (user: Person) => company.isManager(user, 'MANAGER_NUVRA');

    const list = (user: Person, query: Type.Static<typeof List>, filter = {}) => {
      const wanted = Object.entries(filter);
      const rows = posts
        .visibleTo(user)
        .filter((post) => wanted.every(([key, value]) => post[key as keyof typeof post] === value));
      return page(rows, query).map((post) => posts.nuvraTO(post, user));
    };

    /** Checks permissions, and returns the fields that text posts and link posts share. */
    const draft = (
      user: Person,
      { creationDate, workGroupId }: Pick<Type.Static<typeof NewPost>, keyof typeof Draft>,
    ) => {
      const groupId = workGroupId || undefined;
      company.requireMember(user, groupId);
      const onTopUntil = isManager(user) && creationDate ? Date.parse(creationDate) : undefined;
      if (Number.isNaN(onTopUntil)) throw new HttpError(400, 'Data inválida');
      return { authorId: user.id, groupId, onTopUntil };
    };

    /** Notifies people who are mentioned in a comment. The post's author is notified of every comment anyway. */
    const tellMentioned = (user: Person, { id, authorId }: Post, text: string) => {
      for (const person of findMentions(company, text))
        if (person !== user && person.id !== authorId && posts.has(id, person)) {
          const label = `mencionou você: <b>“${richText(company, text.trim())}”</b>`;
          live.notify(person, 'nuvra', { from: user, resourceId: id, label });
        }
    };

    api.get('/nuvra/timeline', { schema: { querystring: List } }, ({ user, query }) => list(user, query));

    api.get(
      '/nuvra/timeline/workGroup/:id',
      { schema: { params: ById, querystring: List } },
      ({ user, query, params }) => {
        company.requireMember(user, params.id);
        return list(user, query, { groupId: params.id });
      },
    );

    api.get(
      '/nuvra/timeline/user/:id',
      { schema: { params: ById, querystring: List } },
      ({ user, query, params }) => list(user, query, { authorId: params.id }),
    );

    api.get('/nuvra/nuvraLastUpdates', { schema: { querystring: List } }, ({ query }) =>
      page(headlines, query).map((headline): HeadlineTO => ({
        ...headline,
        imageBanner: company.origin + headline.imageBanner,
      })),
    );

    api.get('/nuvra/like', { schema: { querystring: Like } }, ({ user, query }, reply) => {
      const { likedBy } = posts.find(query.nuvraId, user);
      if (query.like) likedBy.add(user.id);
      else likedBy.delete(user.id);
      return reply.header('cache-control', 'no-store').send({});
    });

    api.get('/nuvra/likers', { schema: { querystring: OfPost } }, ({ user, query }) =>
      company.toUserTOs(posts.find(query.nuvraId, user).likedBy),
    );

    api.get('/nuvra/comments', { schema: { querystring: OfPost } }, ({ user, query }) =>
      toCommentTOs(company, posts.find(query.nuvraId, user).comments),
    );

    api.post('/nuvra/comment', { schema: { body: NewComment } }, ({ user, body }) => {
      const post = posts.find(body.id, user);
      const { id, authorId, comments } = post;
      const comment = createComment(user.id, body.text);
      comments.push(comment);
      const author = company.findPerson(authorId);
      if (author && author !== user && posts.has(id, author)) {
        const label = `comentou a sua publicação: <b>“${richText(company, body.text)}”</b>`;
        live.notify(author, 'nuvra', { from: user, resourceId: id, label });
      }
      tellMentioned(user, post, body.text);
      return toCommentTO(company, comment);
    });

    api.delete('/nuvra/comment/:id', { schema: { params: ById } }, ({ user, params: { id } }) => {
      const comments = posts
        .visibleTo(user)
        .map(({ comments }) => comments)
        .find((comments) => comments.some((comment) => comment.id === id));
      removeComment(comments ?? [], id, user, isManager(user));
      return {};
    });

    api.get(
      '/nuvra/parseLink',
      { schema: { querystring: Type.Object({ link: Type.String() }) } },
      ({ query }): NuvraLinkTO => {
        const typed = query.link.trim();
        const url = URL.parse(/^[\w-]+(\.[\w-]+)+(\/|$)/.test(typed) ? `https://${typed}` : typed);
        if (!url || !/^https?:$/.test(url.protocol)) throw new HttpError(400, 'Endereço inválido');
        // The sandbox never requests the address: users could make it call servers in its own network.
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
      },
    );

    api.post('/nuvra/createTextPost', { schema: { body: NewPost } }, ({ user, body }) => {
      const text = body.text ?? '';
      if (!text.trim() && !body.fileType) throw new HttpError(400, 'A publicação está vazia');
      const post = posts.add({ ...draft(user, body), text });
      tellMentioned(user, post, text);
      return { id: post.id };
    });

    api.post('/nuvra/createLinkPost', { schema: { body: NewLink } }, ({ user, body }) => {
      const { message, url, title, description, thumbName } = body;
      const internal = /^\/[a-zA-Z]+(\/\d+)?$/.test(url);
      if (!internal && !/^https?:$/.test(URL.parse(url)?.protocol ?? ''))
        throw new HttpError(400, 'Endereço inválido');
      const link = {
        internal,
        url,
        title: title ?? undefined,
        description: description ?? undefined,
        thumbName: thumbName || undefined,
      };
      const post = posts.add({ ...draft(user, body), text: message ?? '', link });
      tellMentioned(user, post, post.text);
      return { id: post.id };
    });

    api.get('/nuvra/:id', { schema: { params: ById } }, ({ user, params }) =>
      posts.nuvraTO(posts.find(params.id, user), user),
    );

    api.delete('/nuvra/id/:id', { schema: { params: ById } }, ({ user, params }) => {
      const post = posts.find(params.id, user);
      if (post.authorId !== user.id) company.requireManager(user, 'MANAGER_NUVRA');
      posts.remove(post);
      return {};
    });

    api.post('/storage/upload/nuvraMedia/:id', { schema: { params: ById } }, async (request) => {
      const file = await files.receive(request, /^(image|video)\//);
      posts.attach(request.params.id, request.user, file);
      return file;
    });
  },

  pods: [
    {
      group: 'Social',
      place: 1,
      podType: 'nuvra',
      podTypeForMobile: 'Nuvra',
      title: 'Timeline',
      icon: 'fa-comments',
      favorite: true,
    },
  ],

  search: {
    nuvra: (user, world) => {
      const posts = world.get(Posts);
      return posts.visibleTo(user).map((post) => {
        const { id, text, thumbName524x394, thumbName } = posts.nuvraTO(post, user);
        return { resourceType: 'nuvra', id, title: text ?? '', imageBanner: thumbName524x394 ?? thumbName };
      });
    },
  },

  notices: {
    nuvra: {
      has: (id, person, world) => world.get(Posts).has(id, person),
      example: (person, world, from) => {
        const post = world
          .get(Posts)
          .visibleTo(person)
          .find(({ authorId, text }) => text && (from ? authorId === from.id : authorId !== person.id));
        if (!post) return undefined;
        const [beginning] = post.text.split(/[.!?\n]/);
        return {
          from: world.company.findPerson(post.authorId),
          resourceId: post.id,
          label: `publicou: <b>“${richText(world.company, beginning)}…”</b>`,
        };
      },
    },
  },
};
