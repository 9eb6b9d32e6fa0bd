import type {
  CompanyTO,
  FileTO,
  KeywordTO,
  TargetAudienceTO,
  UserTO,
  WorkGroupTO,
} from '../../records/records';

/** An article of the company's news, or of a work group's. */
export interface NewsTO {
  id: number;
  preTitle?: string;
  title?: string;
  /** Rich text. */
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
  /** Readers are told when it is published. */
  sendPush?: boolean;
  /** It is for everybody; else for those in `wrapperList`. */
  publicNew?: boolean;
  wrapperList?: TargetAudienceTO[];
  numberOfViews?: number;
  /** How many there are. */
  comments?: number;
  newEntity?: boolean;
  /** The signed-in user has read it. */
  read?: boolean;
  workGroupEntity?: boolean;
  workGroupTO?: WorkGroupTO;
}

export interface BlogTO {
  id: number;
  title?: string;
  /** Rich text. */
  description?: string;
  /** Those who write it. */
  owners?: UserTO[];
  /** The signed-in user is one of them. */
  userOwner?: boolean;
  /** Missing while nothing was written. */
  lastPost?: Pick<BlogPostTO, 'id' | 'preTitle' | 'title' | 'creator'>;
}

export interface BlogPostTO {
  id: number;
  preTitle?: string;
  title?: string;
  /** Rich text. */
  content?: string;
  imageUrl?: string;
  /** The stored file of the main image. */
  oldThumbName?: FileTO;
  listStoragePictures?: FileTO[];
  attachments?: FileTO[];
  keywords?: KeywordTO[];
  /** Open for comments. */
  commentStatus?: boolean;
  commentCount?: number;
  numberOfViews?: number;
  publishDate?: string;
  blog?: Pick<BlogTO, 'id' | 'title' | 'userOwner'>;
  creator?: UserTO;
}
