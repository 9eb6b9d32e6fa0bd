import Type from 'typebox';
import type { BlogPostTO } from '../../../src/pages/publishing/records.ts';
import { createComment, NewCommentSchema, removeComment, toCommentTO, toCommentTOs } from '../../comments.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { toRichText } from '../../rich-text.ts';
import { getPage, Id, IdParams, Keyword, Nullable, PageQuery, StoredFile, Timestamp } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { BlogStore } from './blogs.ts';

const ListQuery = Type.Object(PageQuery('first', 'pageSize'));
const SavedPostBody = Type.Object({
  id: Type.Integer({ minimum: 0 }),
  preTitle: Type.String({ minLength: 3, maxLength: 100 }),
  title: Type.String({ minLength: 3, maxLength: 500 }),
  content: Type.String({ minLength: 3 }),
  keywords: Type.Array(Keyword),
  commentStatus: Type.Boolean(),
  publishDate: Timestamp,
  blogId: Nullable(Id),
  thumbName: StoredFile,
  attachments: Type.Array(StoredFile),
});

function listVisiblePostsOfAllBlogs(user: Person, world: World): BlogPostTO[] {
  const blogs = world.get(BlogStore);
  return blogs.all.flatMap((blog) =>
    blogs.listVisiblePosts(blog, user).map((post) => blogs.toBlogPostTO(blog, post, user)),
  );
}

const toSearchableBlogPost = ({ id, preTitle, title = '', imageUrl }: BlogPostTO, { company }: World) => ({
  id,
  preTitle,
  title: toRichText(company, title),
  imageBanner: imageUrl,
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files } = world;
    const blogs = world.get(BlogStore);
    const readings = world.get(ReadLog);

    api.get('/blog/list', { schema: { querystring: ListQuery } }, ({ user, query }) =>
      getPage(blogs.all, query).map((blog) => blogs.toBlogTO(blog, user)),
    );

    api.get('/blog/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      blogs.toBlogTO(blogs.getBlog(params.id), user),
    );

    api.get(
      '/blog/:id/list',
      { schema: { params: IdParams, querystring: ListQuery } },
      ({ user, params, query }) => {
        const blog = blogs.getBlog(params.id);
        return getPage(blogs.listVisiblePosts(blog, user), query).map((post) =>
          blogs.toBlogPostTO(blog, post, user),
        );
      },
    );

    api.get('/blog/post/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const { blog, post } = blogs.getPostWithBlog(params.id, user);
      if (!readings.hasPersonRead('blogPost', post.id, user.id))
        readings.addReaderOfContent('blogPost', post.id, user.id);
      return blogs.toBlogPostTO(blog, post, user);
    });

    /** Creates a post if the id is 0. An existing post stays in its blog, even if the request names another one. */
    api.post('/blog/post/', { schema: { body: SavedPostBody } }, ({ user, body }) => {
      const former = body.id ? blogs.getPostWithBlog(body.id, user) : undefined;
      const blog = former?.blog ?? blogs.getBlog(body.blogId ?? 0);
      const isAllowed = former ? blogs.canEdit(blog, user) : blogs.canWrite(blog, user);
      if (!isAllowed) throw new HttpError(403, 'Sem permissão');
      blogs.savePost(blog, {
        id: former?.post.id ?? blogs.nextPostId(),
        authorId: former?.post.authorId ?? user.id,
        preTitle: body.preTitle,
        title: body.title,
        content: body.content,
        image: body.thumbName,
        pictures: former?.post.pictures ?? [],
        attachments: body.attachments,
        keywords: company.findKeywordsById(body.keywords),
        isOpen: body.commentStatus,
        publishDate: Date.parse(body.publishDate),
        comments: former?.post.comments ?? [],
      });
      return {};
    });

    api.delete('/blog/post/delete/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const { blog, post } = blogs.getPostWithBlog(params.id, user);
      if (!blogs.canEdit(blog, user)) throw new HttpError(403, 'Sem permissão');
      blog.posts.splice(blog.posts.indexOf(post), 1);
      return {};
    });

    api.get(
      '/blog/post/:id/comments',
      { schema: { params: IdParams, querystring: ListQuery } },
      ({ user, params, query }) =>
        getPage(toCommentTOs(company, blogs.getPostWithBlog(params.id, user).post.comments), query),
    );

    api.post('/blog/post/comment', { schema: { body: NewCommentSchema } }, ({ user, body }) => {
      const { post } = blogs.getPostWithBlog(body.id, user);
      if (!post.isOpen) throw new HttpError(403, 'Esta postagem não aceita comentários');
      const comment = createComment(user.id, body.text);
      post.comments.push(comment);
      return toCommentTO(company, comment);
    });

    api.delete('/blog/post/delete/comment/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      removeComment(blogs.findCommentListContaining(params.id), params.id, user, blogs.isManager(user));
      return {};
    });

    api.post('/storage/upload/blogPost', (request) => files.receiveUpload(request, /^image\//));
  },

  pods: [
    {
      group: 'Comunicação',
      position: 2,
      podType: 'blog',
      podTypeForMobile: 'Blog',
      title: 'Blog',
      icon: 'fa-pen-nib',
    },
  ],

  search: {
    blog: (user, world) =>
      listVisiblePostsOfAllBlogs(user, world).map((post) => ({
        ...toSearchableBlogPost(post, world),
        resourceType: 'blogpost',
      })),
  },

  taggedContents: {
    blog: (user, world) =>
      listVisiblePostsOfAllBlogs(user, world).map((post) => ({
        ...toSearchableBlogPost(post, world),
        resourceType: 'entity.BlogPost',
        keywords: post.keywords,
      })),
  },
};
