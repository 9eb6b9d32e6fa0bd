import type {
  CompanyTO,
  FileTO,
  KeywordTO,
  TargetAudienceTO,
  UserTO,
  WorkGroupTO,
} from '../../records/records';

/** A news article of the company or of a work group. */
export interface NewsTO {
  id: number;
  preTitle?: string;
  title?: string;
  /** Rich text, as HTML. */
  description?: string;
  headlineImageTOMedium?: string;
  headlineImageTO?: FileTO;
  listStoragePictures?: FileTO[];
  attachedDocs?: FileTO[];
  keywordsTO?: KeywordTO[];
  sponsors?: CompanyTO[];
  creator?: UserTO;
  publishDateString?: string;
  publishDate?: string | number;
  expireDate?: string | number | null;
  /** True if the audience receives a push notification when the article is published. */
  sendPush?: boolean;
  /** True if everybody can read the article, false if only the audience in `wrapperList` can read it. */
  publicNew?: boolean;
  wrapperList?: TargetAudienceTO[];
  numberOfViews?: number;
  comments?: number;
  newEntity?: boolean;
  /** True if the signed-in user has read the article. */
  read?: boolean;
  workGroupEntity?: boolean;
  workGroupTO?: WorkGroupTO;
}

export interface BlogTO {
  id: number;
  title?: string;
  /** Rich text, as HTML. */
  description?: string;
  /** The users who can write posts in the blog. */
  owners?: UserTO[];
  /** True if the signed-in user can write posts in the blog. */
  userOwner?: boolean;
  /** Missing if the blog has no posts yet. */
  lastPost?: Pick<BlogPostTO, 'id' | 'preTitle' | 'title' | 'creator'>;
}

export interface BlogPostTO {
  id: number;
  preTitle?: string;
  title?: string;
  /** Rich text, as HTML. */
  content?: string;
  imageUrl?: string;
  /** The main image. */
  oldThumbName?: FileTO;
  listStoragePictures?: FileTO[];
  attachments?: FileTO[];
  keywords?: KeywordTO[];
  /** True if users can write comments on the post. */
  commentStatus?: boolean;
  commentCount?: number;
  numberOfViews?: number;
  publishDate?: string;
  blog?: Pick<BlogTO, 'id' | 'title' | 'userOwner'>;
  creator?: UserTO;
}
