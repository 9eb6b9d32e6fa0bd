/*
 * Runs the company timeline: reading, liking, commenting, publishing and deleting posts, plus link
 * previews, search entries and example notices. The posts live in the world's PostStore, which
 * also decides who sees what; the handlers fetch a post through its visibility checks and then
 * change the likes or comments on the object they get back. Publishing goes through toCommonFields
 * for permissions, then into the store, and then to notifyMentioned. A photo or video arrives in a
 * separate upload call that needs the id returned by createTextPost.
 */
import Type from 'typebox';
import type { HeadlineTO, NuvraLinkTO } from '../../../src/pages/feed/records.ts';
import { createComment, NewCommentSchema, removeComment, toCommentTO, toCommentTOs } from '../../comments.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { findMentionedPeople, toRichText } from '../../rich-text.ts';
import { getPage, Id, IdParams, Nullable, PageQuery, Timestamp } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { headlines, linkPreviews } from './links.ts';
import { type Post, PostStore } from './posts.ts';

const ListQuery = Type.Object(PageQuery('pageNumber', 'pageSize'));
const PostQuery = Type.Object({ nuvraId: Id });
const LikeQuery = Type.Object({ nuvraId: Id, like: Type.Boolean() });

/**
 * Despite its name, creationDate does not set when a post was created: toCommonFields reads it as
 * the time until which a manager's post stays on top.
 */
const commonFields = {
  creationDate: Nullable(Timestamp),
  workGroupId: Nullable(Type.Integer()),
};
const NewPostBody = Type.Object({
  ...commonFields,
  text: Nullable(Type.String()),
  /** Set if the app uploads a photo or video for the post after this call. */
  fileType: Nullable(Type.String()),
});
const NewLinkBody = Type.Object({
  ...commonFields,
  message: Nullable(Type.String()),
  url: Type.String(),
  title: Nullable(Type.String()),
  description: Nullable(Type.String()),
  thumbName: Nullable(Type.String()),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files, live } = world;
    const posts = world.get(PostStore);
    const isManager = (user: Person) => company.hasPermission(user, 'MANAGER_NUVRA');

    // Shared by the three timelines. The filter only narrows what the reader may already see, and
    // an empty filter keeps everything. Filtering comes before paging, so pages are cut from
    // matching posts, and only the posts of the requested page are converted.
    const list = (user: Person, query: Type.Static<typeof ListQuery>, filter = {}) => {
      const wanted = Object.entries(filter);
      const rows = posts
        .listPostsVisibleTo(user)
        .filter((post) => wanted.every(([key, value]) => post[key as keyof typeof post] === value));
      return getPage(rows, query).map((post) => posts.toFeedPostTO(post, user));
    };

    /** Checks permissions, and returns the fields that text posts and link posts share. */
    const toCommonFields = (
      user: Person,
      { creationDate, workGroupId }: Pick<Type.Static<typeof NewPostBody>, keyof typeof commonFields>,
    ) => {
      // Both null and 0 mean that the post belongs to no group.
      const groupId = workGroupId || undefined;
      company.requireGroupMember(user, groupId);
      // A date from somebody who isn't a manager is ignored rather than refused, so the post is
      // still published, just not kept on top.
      const onTopUntil = isManager(user) && creationDate ? Date.parse(creationDate) : undefined;
      // Only an unparsable date gives NaN here. Number.isNaN is false for undefined, so posts
      // without a date pass.
      if (Number.isNaN(onTopUntil)) throw new HttpError(400, 'Data inválida');
      return { authorId: user.id, groupId, onTopUntil };
    };

    /** Notifies people who are mentioned in a comment. The post's author is notified of every comment anyway. */
    const notifyMentioned = (user: Person, { id, authorId }: Post, text: string) => {
      // The visibility check keeps the text of a group's post from reaching a mentioned person who
      // can't open it. Mentioning yourself sends nothing.
      for (const person of findMentionedPeople(company, text))
        if (person !== user && person.id !== authorId && posts.hasContentVisibleTo(id, person)) {
          const label = `mencionou você: <b>“${toRichText(company, text.trim())}”</b>`;
          live.sendNotification(person, 'nuvra', { from: user, resourceId: id, label });
        }
    };

    api.get('/nuvra/timeline', { schema: { querystring: ListQuery } }, ({ user, query }) =>
      list(user, query),
    );

    api.get(
      '/nuvra/timeline/workGroup/:id',
      { schema: { params: IdParams, querystring: ListQuery } },
      ({ user, query, params }) => {
        company.requireGroupMember(user, params.id);
        return list(user, query, { groupId: params.id });
      },
    );

    api.get(
      '/nuvra/timeline/user/:id',
      { schema: { params: IdParams, querystring: ListQuery } },
      ({ user, query, params }) => list(user, query, { authorId: params.id }),
    );

    // Copies each headline to put the origin before its image path; writing to the shared
    // headlines would add the origin again on every request.
    api.get('/nuvra/nuvraLastUpdates', { schema: { querystring: ListQuery } }, ({ query }) =>
      getPage(headlines, query).map((headline): HeadlineTO => ({
        ...headline,
        imageBanner: company.origin + headline.imageBanner,
      })),
    );

    api.get('/nuvra/like', { schema: { querystring: LikeQuery } }, ({ user, query }, reply) => {
      const { likedBy } = posts.getContentVisibleTo(query.nuvraId, user);
      // The request states the wanted result instead of toggling it, so repeating it changes
      // nothing further.
      if (query.like) likedBy.add(user.id);
      else likedBy.delete(user.id);
      // This GET changes data. If a browser reused a stored answer, a later like with the same
      // address would never get here.
      return reply.header('cache-control', 'no-store').send({});
    });

    api.get('/nuvra/likers', { schema: { querystring: PostQuery } }, ({ user, query }) =>
      company.toUserTOs(posts.getContentVisibleTo(query.nuvraId, user).likedBy),
    );

    api.get('/nuvra/comments', { schema: { querystring: PostQuery } }, ({ user, query }) =>
      toCommentTOs(company, posts.getContentVisibleTo(query.nuvraId, user).comments),
    );

    api.post('/nuvra/comment', { schema: { body: NewCommentSchema } }, ({ user, body }) => {
      const post = posts.getContentVisibleTo(body.id, user);
      const { id, authorId, comments } = post;
      const comment = createComment(user.id, body.text);
      comments.push(comment);
      const author = company.findPerson(authorId);
      // The author may have left the company, may be the one commenting, or may no longer see the
      // post; none of these cases sends a notification.
      if (author && author !== user && posts.hasContentVisibleTo(id, author)) {
        const label = `comentou a sua publicação: <b>“${toRichText(company, body.text)}”</b>`;
        live.sendNotification(author, 'nuvra', { from: user, resourceId: id, label });
      }
      // Passing the whole post lets notifyMentioned skip its author, who would otherwise get two
      // notifications for one comment.
      notifyMentioned(user, post, body.text);
      return toCommentTO(company, comment);
    });

    api.delete('/nuvra/comment/:id', { schema: { params: IdParams } }, ({ user, params: { id } }) => {
      // A comment is looked up by its id alone, among the posts that the user can see. If none has
      // it, removeComment receives an empty array and deals with the missing comment itself.
      const comments = posts
        .listPostsVisibleTo(user)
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
        // Adds https to a bare host, so a.b/c is accepted. A host with a port, such as a.b:80,
        // doesn't match the pattern; it is then parsed with "a.b:" as its scheme and refused by
        // the next check. URL.parse returns null for unusable input instead of throwing.
        const url = URL.parse(/^[\w-]+(\.[\w-]+)+(\/|$)/.test(typed) ? `https://${typed}` : typed);
        if (!url || !/^https?:$/.test(url.protocol)) throw new HttpError(400, 'Endereço inválido');
        // The sandbox never requests the address: users could make it call servers in its own network.
        const preview = linkPreviews.find(({ address }) => url.href.includes(address))?.preview;
        const internal = url.origin === company.origin;
        // For an internal page, the route is taken from the hash: "#/nuvra/detalhe/12" becomes
        // "/nuvra/12", a form that createLinkPost accepts. The order of the spreads matters: a
        // known preview replaces the host name as title and the empty description, and the last
        // spread then replaces its relative thumbnail path with a full one.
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

    api.post('/nuvra/createTextPost', { schema: { body: NewPostBody } }, ({ user, body }) => {
      const text = body.text ?? '';
      // An empty text is fine if a file is announced, because the photo or video only follows once
      // the post has an id.
      if (!text.trim() && !body.fileType) throw new HttpError(400, 'A publicação está vazia');
      // The arguments are evaluated first, so a failed permission or date check throws before
      // anything is stored.
      const post = posts.addFeedPost({ ...toCommonFields(user, body), text });
      notifyMentioned(user, post, text);
      return { id: post.id };
    });

    api.post('/nuvra/createLinkPost', { schema: { body: NewLinkBody } }, ({ user, body }) => {
      const { message, url, title, description, thumbName } = body;
      // Accepts a path of letters with an optional number, such as "/nuvra/12". A letter has to
      // follow the first slash, so an address starting with two slashes, which would lead to
      // another host, is not internal.
      const internal = /^\/[a-zA-Z]+(\/\d+)?$/.test(url);
      // Unlike parseLink, this does not complete a bare host, so the app has to send the full
      // address that parseLink returned.
      if (!internal && !/^https?:$/.test(URL.parse(url)?.protocol ?? ''))
        throw new HttpError(400, 'Endereço inválido');
      const link = {
        internal,
        url,
        title: title ?? undefined,
        description: description ?? undefined,
        thumbName: thumbName || undefined,
      };
      const post = posts.addFeedPost({ ...toCommonFields(user, body), text: message ?? '', link });
      notifyMentioned(user, post, post.text);
      return { id: post.id };
    });

    api.get('/nuvra/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      posts.toFeedPostTO(posts.getContentVisibleTo(params.id, user), user),
    );

    api.delete('/nuvra/id/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const post = posts.getContentVisibleTo(params.id, user);
      // Authors may delete their own posts; anyone else needs the manager permission, even for a
      // post they can see.
      if (post.authorId !== user.id) company.requirePermission(user, 'MANAGER_NUVRA');
      posts.removeContent(post);
      return {};
    });

    api.post('/storage/upload/nuvraMedia/:id', { schema: { params: IdParams } }, async (request) => {
      const file = await files.receiveUpload(request, /^(image|video)\//);
      posts.attachPhotoOrVideo(request.params.id, request.user, file);
      return file;
    });
  },

  pods: [
    {
      group: 'Social',
      position: 1,
      podType: 'nuvra',
      podTypeForMobile: 'Nuvra',
      title: 'Timeline',
      icon: 'fa-comments',
      favorite: true,
    },
  ],

  search: {
    // Offers every post that the user can see, without looking at a search term here.
    nuvra: (user, world) => {
      const posts = world.get(PostStore);
      return posts.listPostsVisibleTo(user).map((post) => {
        const { id, text, thumbName524x394, thumbName } = posts.toFeedPostTO(post, user);
        return { resourceType: 'nuvra', id, title: text ?? '', imageBanner: thumbName524x394 ?? thumbName };
      });
    },
  },

  notices: {
    nuvra: {
      hasRecord: (id, person, world) => world.get(PostStore).hasContentVisibleTo(id, person),
      // With a given sender, the example must be a post by that person; otherwise, it is by anyone
      // but the recipient. Posts without text are passed over because the label quotes them, and
      // undefined means that no post fits.
      findExample: (person, world, from) => {
        const post = world
          .get(PostStore)
          .listPostsVisibleTo(person)
          .find(({ authorId, text }) => text && (from ? authorId === from.id : authorId !== person.id));
        if (!post) return undefined;
        // Keeps what comes before the first sentence end or line break: "Bom dia! Tudo bem?" gives
        // "Bom dia".
        const [beginning] = post.text.split(/[.!?\n]/);
        return {
          from: world.company.findPerson(post.authorId),
          resourceId: post.id,
          label: `publicou: <b>“${toRichText(world.company, beginning)}…”</b>`,
        };
      },
    },
  },
};
