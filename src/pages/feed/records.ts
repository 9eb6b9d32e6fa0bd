import type { CommentTO, UserTO, WorkGroupTO } from '../../records/records';

/** A post of the feed. */
export interface NuvraTO {
  id: number;
  /** The post has an attachment only if this value is "photo", "video" or "link". */
  nuvraType?: 'photo' | 'video' | 'link' | '';
  /** Rich text. */
  text?: string;
  /** The beginning of a long text, followed by a link to the whole post. */
  shortText?: string;
  translated?: boolean;
  /**
   * A note about the original language of a translated text, such as "Traduzido do inglês" (translated from English).
   */
  originalLanguage?: string;
  dateString?: string;
  date?: string | number;
  /** "PROCESSING" while the server converts the video. */
  status?: string;
  /** True if the signed-in user is the author. */
  myNuvra?: boolean;
  creator?: UserTO;
  workGroupTO?: WorkGroupTO;
  likeCount?: number;
  likedNuvra?: boolean;
  /** The number of comments. */
  comments?: number;
  lastNuvraCommentTO?: CommentTO;
  /** The poster image of the video. */
  thumbName?: string;
  thumbName524x394?: string;
  thumbName720x540?: string;
  mp4Url?: string;
  nuvraLinkTO?: NuvraLinkTO;
}

/** The preview of a link in a post. */
export interface NuvraLinkTO {
  id?: number;
  /** True if the link leads to one of the company's own pages. `url` is then a path, such as "/noticia/12". */
  internal?: boolean;
  url?: string;
  title?: string;
  description?: string;
  /** The address of the picture on the linked website. */
  imageUrl?: string;
  /** The address of the server's copy of the picture. Missing if the linked page has no picture. */
  thumbName?: string;
  imageOrientation?: string;
}

/** A slide above the feed, which leads to a news item or a video. */
export interface HeadlineTO {
  /** The id of the news item or video. */
  id: number;
  resourceType: string;
  imageBanner?: string;
  preTitle?: string;
  title?: string;
}
