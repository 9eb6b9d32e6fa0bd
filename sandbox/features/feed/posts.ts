import type { NuvraLinkTO, NuvraTO } from '../../../src/pages/feed/records.ts';
import { type Comment, toCommentTO } from '../../comments.ts';
import type { Company } from '../../company.ts';
import { ContentStore, getNextId } from '../../content-store.ts';
import { HttpError } from '../../feature.ts';
import { toRichText } from '../../rich-text.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { createExamplePosts } from './seed.ts';

/** The feed shortens texts that have more characters than this. */
const MAX_TEXT_LENGTH_IN_FEED = 360;
/** The time in which the server converts an uploaded video. */
const VIDEO_CONVERSION_DURATION_MS = 6_000;

interface PostFile {
  mimeType: string;
  /** The address of the photo or video. It begins with "/" if the sandbox serves the file. */
  url: string;
  /** A small version of the photo, or the poster image of the video. */
  previewUrl?: string;
  /** The time of the upload. Missing for the example files that exist when the sandbox starts. */
  uploadedOn?: number;
}

export interface Post {
  id: number;
  authorId: number;
  /** Plain text, as the user typed it. */
  text: string;
  createdOn: number;
  /** Until this time a manager's post stays above newer ones. */
  onTopUntil?: number;
  groupId?: number;
  likedBy: Set<number>;
  comments: Comment[];
  file?: PostFile;
  link?: NuvraLinkTO;
  originalLanguage?: string;
}

type NewPost = Pick<Post, 'authorId' | 'text' | 'groupId' | 'onTopUntil' | 'link'>;

/** The posts of the company and its groups. */
export class PostStore extends ContentStore<Post> {
  protected readonly notFoundMessage = 'A publicação não existe mais';
  private readonly company: Company;
  readonly all: Post[];

  constructor({ company }: World) {
    super();
    this.company = company;
    this.all = createExamplePosts(company);
  }

  /** Returns the posts that the person has access to, the newest first. Only members see the posts of a group. */
  listPostsVisibleTo(person: Person): Post[] {
    const place = ({ createdOn, onTopUntil = 0 }: Post) => Math.max(createdOn, onTopUntil);
    return this.all
      .filter((post) => this.isVisibleTo(post, person))
      .sort((one, other) => place(other) - place(one));
  }

  addFeedPost(post: NewPost): Post {
    const added: Post = {
      ...post,
      id: getNextId(this.all),
      createdOn: Date.now(),
      likedBy: new Set(),
      comments: [],
    };
    this.all.unshift(added);
    return added;
  }

  /** Adds the photo or video that was uploaded for a post. Only the post's author can do that. */
  attachPhotoOrVideo(postId: number, person: Person, file: PostFile): void {
    const post = this.getContentVisibleTo(postId, person);
    if (post.authorId !== person.id) throw new HttpError(403, 'Sem permissão');
    post.file = { ...file, uploadedOn: Date.now() };
  }

  toFeedPostTO(post: Post, reader: Person): NuvraTO {
    const { id, authorId, text, createdOn, groupId, likedBy, comments, link, originalLanguage } = post;
    const author = this.company.findPerson(authorId);
    const last = comments.at(-1);
    return {
      id,
      text: toRichText(this.company, text),
      shortText: this.shortenPostText(post),
      translated: originalLanguage !== undefined,
      originalLanguage,
      dateString: new Date(createdOn).toISOString(),
      date: createdOn,
      myNuvra: authorId === reader.id,
      creator: author && this.company.toUserTO(author),
      workGroupTO: this.company.toGroupTO(groupId),
      likeCount: likedBy.size,
      likedNuvra: likedBy.has(reader.id),
      comments: comments.length,
      lastNuvraCommentTO: last && toCommentTO(this.company, last),
      ...this.toPhotoOrVideoFields(post),
      ...(link && {
        nuvraType: 'link',
        nuvraLinkTO: { ...link, thumbName: link.thumbName && this.company.toAbsoluteUrl(link.thumbName) },
      }),
    };
  }

  isVisibleTo({ groupId }: Post, person: Person): boolean {
    return this.company.isGroupMember(person, groupId);
  }

  private toPhotoOrVideoFields({ file }: Post): Partial<NuvraTO> {
    if (!file) return { nuvraType: '' };
    const { mimeType, url, previewUrl, uploadedOn = 0 } = file;
    if (mimeType.startsWith('video/'))
      return {
        nuvraType: 'video',
        status: Date.now() - uploadedOn < VIDEO_CONVERSION_DURATION_MS ? 'PROCESSING' : undefined,
        thumbName: previewUrl && this.company.toAbsoluteUrl(previewUrl),
        mp4Url: this.company.toAbsoluteUrl(url),
      };
    return {
      nuvraType: 'photo',
      thumbName524x394: this.company.toAbsoluteUrl(previewUrl ?? url),
      thumbName720x540: this.company.toAbsoluteUrl(url),
    };
  }

  private shortenPostText({ id, text }: Post): string | undefined {
    if (text.length <= MAX_TEXT_LENGTH_IN_FEED) return undefined;
    const beginning = text.slice(0, text.lastIndexOf(' ', MAX_TEXT_LENGTH_IN_FEED));
    return `${toRichText(this.company, beginning)}<span class="more-description ${id}"> ...Leia Mais</span>`;
  }
}
