import type { BlogPostTO, BlogTO } from '../../../src/pages/publishing/records.ts';
import type { FileTO, KeywordTO } from '../../../src/records/records.ts';
import type { Comment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import { getNextId } from '../../content-store.ts';
import { HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { createExampleBlogs } from './seed.ts';

export interface BlogPost {
  id: number;
  authorId: number;
  preTitle: string;
  title: string;
  /** HTML. */
  content: string;
  image?: FileTO;
  pictures: FileTO[];
  attachments: FileTO[];
  keywords: KeywordTO[];
  isOpen: boolean;
  /** Before this date only the authors of the blog see the post. */
  publishDate: number;
  comments: Comment[];
}

export interface Blog {
  id: number;
  title: string;
  description: string;
  ownerIds: number[];
  posts: BlogPost[];
}

export class BlogStore {
  private readonly company: Company;
  private readonly readLog: ReadLog;
  readonly all: Blog[];

  constructor(world: World) {
    this.company = world.company;
    this.readLog = world.get(ReadLog);
    this.all = createExampleBlogs(world.company, this.readLog);
  }

  getBlog(id: number): Blog {
    const blog = this.all.find((blog) => blog.id === id);
    if (!blog) throw new HttpError(404, 'O blog não existe mais');
    return blog;
  }

  /** Returns the posts that the person has access to, the newest first. */
  listVisiblePosts(blog: Blog, reader: Person): BlogPost[] {
    return blog.posts
      .filter((post) => post.publishDate <= Date.now() || this.canWrite(blog, reader))
      .sort((one, other) => other.publishDate - one.publishDate);
  }

  getPostWithBlog(id: number, reader: Person): { blog: Blog; post: BlogPost } {
    for (const blog of this.all) {
      const post = this.listVisiblePosts(blog, reader).find((post) => post.id === id);
      if (post) return { blog, post };
    }
    throw new HttpError(404, 'A postagem não existe mais');
  }

  findCommentListContaining(commentId: number): Comment[] {
    const posts = this.all.flatMap(({ posts }) => posts);
    return posts.find(({ comments }) => comments.some((comment) => comment.id === commentId))?.comments ?? [];
  }

  savePost(blog: Blog, post: BlogPost): void {
    const index = blog.posts.findIndex(({ id }) => id === post.id);
    if (index >= 0) blog.posts[index] = post;
    else blog.posts.push(post);
  }

  nextPostId = (): number => getNextId(this.all.flatMap(({ posts }) => posts));

  /** Managers can change and delete the posts of others. */
  isManager = (person: Person): boolean => this.company.hasPermission(person, 'POD_BLOG_MANAGER_BLOG_POST');

  canWrite = (blog: Blog, person: Person): boolean =>
    blog.ownerIds.includes(person.id) || this.company.hasPermission(person, 'MANAGER_BLOG');

  canEdit = (blog: Blog, person: Person): boolean =>
    blog.ownerIds.includes(person.id) || this.isManager(person);

  toBlogTO(blog: Blog, reader: Person): BlogTO {
    const last = this.listVisiblePosts(blog, reader).find(({ publishDate }) => publishDate <= Date.now());
    return {
      id: blog.id,
      title: blog.title,
      description: blog.description,
      owners: this.company.toUserTOs(blog.ownerIds),
      userOwner: blog.ownerIds.includes(reader.id),
      lastPost: last && {
        id: last.id,
        preTitle: last.preTitle,
        title: last.title,
        creator: this.company.toAuthorTO(last.authorId),
      },
    };
  }

  toBlogPostTO(blog: Blog, post: BlogPost, reader: Person): BlogPostTO {
    const image = post.image && this.company.toFileWithAbsoluteUrls(post.image);
    return {
      id: post.id,
      preTitle: post.preTitle,
      title: post.title,
      content: post.content.replaceAll('="/media/', `="${this.company.origin}/media/`),
      imageUrl: image?.secureS3Url,
      oldThumbName: image,
      listStoragePictures: post.pictures.map((file) => this.company.toFileWithAbsoluteUrls(file)),
      attachments: post.attachments.map((file) => this.company.toFileWithAbsoluteUrls(file)),
      keywords: post.keywords,
      commentStatus: post.isOpen,
      commentCount: post.comments.length,
      numberOfViews: this.readLog.listReadEntries('blogPost', post.id).length,
      publishDate: new Date(post.publishDate).toISOString(),
      blog: { id: blog.id, title: blog.title, userOwner: blog.ownerIds.includes(reader.id) },
      creator: this.company.toAuthorTO(post.authorId),
    };
  }
}
