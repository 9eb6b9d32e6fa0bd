import Type from 'typebox';
import type { BlogPostTO } from '../../../src/pages/publishing/records.ts';
import { createComment, NewComment, removeComment, toCommentTO, toCommentTOs } from '../../comments.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { richText } from '../../rich-text.ts';
import { ById, Id, Keyword, Maybe, Moment, page, Part, StoredFile } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { Blogs } from './blogs.ts';

const List = Type.Object(Part('first', 'pageSize'));
const SavedPost = Type.Object({
  id: Type.Integer({ minimum: 0 }),
  preTitle: Type.String({ minLength: 3, maxLength: 100 }),
  title: Type.String({ minLength: 3, maxLength: 500 }),
  content: Type.String({ minLength: 3 }),
  keywords: Type.Array(Keyword),
  commentStatus: Type.Boolean(),
  publishDate: Moment,
  blogId: Maybe(Id),
  thumbName: StoredFile,
  attachments: Type.Array(StoredFile),
});

/** Returns the posts of all blogs that the person has access to. */
function postsFor(user: Person, world: World): BlogPostTO[] {
  const blogs = world.get(Blogs);
  return blogs.all.flatMap((blog) => blogs.posts(blog, user).map((post) => blogs.postTO(blog, post, user)));
}

const content = ({ id, preTitle, title = '', imageUrl }: BlogPostTO, { company }: World) => ({
  id,
  preTitle,
  title: richText(company, title),
  imageBanner: imageUrl,
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files } = world;
    const blogs = world.get(Blogs);
    const readings = world.get(ReadLog);

    api.get('/blog/list', { schema: { querystring: List } }, ({ user, query }) =>
      page(blogs.all, query).map((blog) => blogs.blogTO(blog, user)),
    );

    api.get('/blog/:id', { schema: { params: ById } }, ({ user, params }) =>
      blogs.blogTO(blogs.find(params.id), user),
    );

    api.get('/blog/:id/list', { schema: { params: ById, querystring: List } }, ({ user, params, query }) => {
      const blog = blogs.find(params.id);
      return page(blogs.posts(blog, user), query).map((post) => blogs.postTO(blog, post, user));
    });

    api.get('/blog/post/:id', { schema: { params: ById } }, ({ user, params }) => {
      const { blog, post } = blogs.findPost(params.id, user);
      if (!readings.has('blogPost', post.id, user.id)) readings.add('blogPost', post.id, user.id);
      return blogs.postTO(blog, post, user);
    });

    /** Creates a post if the id is 0. An existing post stays in its blog, even if the request names another one. */
    api.post('/blog/post/', { schema: { body: SavedPost } }, ({ user, body }) => {
      const former = body.id ? blogs.findPost(body.id, user) : undefined;
      const blog = former?.blog ?? blogs.find(body.blogId ?? 0);
      const isAllowed = former ? blogs.mayEdit(blog, user) : blogs.mayWrite(blog, user);
      if (!isAllowed) throw new HttpError(403, 'Sem permissão');
      blogs.save(blog, {
        id: former?.post.id ?? blogs.nextPostId(),
        authorId: former?.post.authorId ?? user.id,
        preTitle: body.preTitle,
        title: body.title,
        content: body.content,
        image: body.thumbName,
        pictures: former?.post.pictures ?? [],
        attachments: body.attachments,
        keywords: company.findKeywords(body.keywords),
        isOpen: body.commentStatus,
        publishDate: Date.parse(body.publishDate),
        comments: former?.post.comments ?? [],
      });
      return {};
    });

    api.delete('/blog/post/delete/:id', { schema: { params: ById } }, ({ user, params }) => {
      const { blog, post } = blogs.findPost(params.id, user);
      if (!blogs.mayEdit(blog, user)) throw new HttpError(403, 'Sem permissão');
      blog.posts.splice(blog.posts.indexOf(post), 1);
      return {};
    });

    api.get(
      '/blog/post/:id/comments',
      { schema: { params: ById, querystring: List } },
      ({ user, params, query }) =>
        page(toCommentTOs(company, blogs.findPost(params.id, user).post.comments), query),
    );

    api.post('/blog/post/comment', { schema: { body: NewComment } }, ({ user, body }) => {
      const { post } = blogs.findPost(body.id, user);
      if (!post.isOpen) throw new HttpError(403, 'Esta postagem não aceita comentários');
      const comment = createComment(user.id, body.text);
      post.comments.push(comment);
      return toCommentTO(company, comment);
    });

    api.delete('/blog/post/delete/comment/:id', { schema: { params: ById } }, ({ user, params }) => {
      removeComment(blogs.commentsWith(params.id), params.id, user, blogs.isManager(user));
      return {};
    });

    api.post('/storage/upload/blogPost', (request) => files.receive(request, /^image\//));
  },

  pods: [
    {
      group: 'Comunicação',
      place: 2,
      podType: 'blog',
      podTypeForMobile: 'Blog',
      title: 'Blog',
      icon: 'fa-pen-nib',
    },
  ],

  search: {
    blog: (user, world) =>
      postsFor(user, world).map((post) => ({ ...content(post, world), resourceType: 'blogpost' })),
  },

  taggedContents: {
    blog: (user, world) =>
      postsFor(user, world).map((post) => ({
        ...content(post, world),
        resourceType: 'entity.BlogPost',
        keywords: post.keywords,
      })),
  },
};
