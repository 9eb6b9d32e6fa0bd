import type { CommentTO, UserTO, WorkGroupTO } from '../../records/records';

/** A post of the feed. */
export interface NuvraTO {
  id: number;
  /** Any value but these marks a post of text alone. */
  nuvraType?: 'photo' | 'video' | 'link' | '';
  /** Rich text. */
  text?: string;
  /** The beginning of a long text, with a mark that leads to the rest. */
  shortText?: string;
  translated?: boolean;
  /** The note on the translation, as a phrase to translate: "Traduzido do inglês". */
  originalLanguage?: string;
  dateString?: string;
  date?: string | number;
  /** "PROCESSING" while the server converts the video. */
  status?: string;
  /** The signed-in user wrote it. */
  myNuvra?: boolean;
  creator?: UserTO;
  workGroupTO?: WorkGroupTO;
  likeCount?: number;
  likedNuvra?: boolean;
  /** How many there are. */
  comments?: number;
  lastNuvraCommentTO?: CommentTO;
  /** The video's still picture. */
  thumbName?: string;
  thumbName524x394?: string;
  thumbName720x540?: string;
  mp4Url?: string;
  nuvraLinkTO?: NuvraLinkTO;
}

/** The preview of a link. */
export interface NuvraLinkTO {
  id?: number;
  /** The link leads to a page of the company's own; its address is then a path, such as "/noticia/12". */
  internal?: boolean;
  url?: string;
  title?: string;
  description?: string;
  /** The picture as it was found on the page. */
  imageUrl?: string;
  /** The stored picture; missing where the page had none. */
  thumbName?: string;
  imageOrientation?: string;
}

/** A slide above the feed. */
export interface HeadlineTO {
  /** Of the news item or video that it stands for. */
  id: number;
  resourceType: string;
  imageBanner?: string;
  preTitle?: string;
  title?: string;
}
