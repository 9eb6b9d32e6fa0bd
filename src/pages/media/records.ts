import type { CompanyTO, KeywordTO, TargetAudienceTO, UserTO } from '../../records/records';

export interface VideoTO {
  id: number;
  preTitle?: string;
  title?: string;
  /** Rich text, or plain text. */
  description?: string;
  creator?: UserTO;
  creationDateString?: string;
  numberOfViews?: number;
  comments?: number;
  /** Missing while the server is still converting the video. */
  mp4Url?: string;
  thumbName?: string;
  duration?: string;
  newEntity?: boolean;
  /** True if the signed-in user has watched the video. */
  read?: boolean;
  keywordsTO?: KeywordTO[];
  references?: ReferenceTO[];
  sponsors?: CompanyTO[];
  publicVideo?: boolean;
  sendPush?: boolean;
  /** The people who can see a video that is not public. */
  wrapperList?: TargetAudienceTO[];
}

/** A source that is listed below a video. */
export interface ReferenceTO {
  title?: string;
}

export interface PhotoBookTO {
  id: number;
  title?: string;
  location?: string;
  /** Rich text, or plain text. */
  description?: string;
  createdOnString?: string;
  createdBy?: UserTO;
  numberOfViews?: number;
  /** The addresses of small versions of the pictures. Only lists of albums contain these addresses. */
  thumbs?: string[];
  /** Missing in lists of albums. */
  pictures?: PhotoBookPictureTO[];
  newEntity?: boolean;
  /** True if the signed-in user has opened the album. */
  read?: boolean;
}

export interface PhotoBookPictureTO {
  id: number;
  pictureSmall: string;
  pictureLarge: string;
  commentCount?: number;
}

export interface PodcastTO {
  id: number;
  title?: string;
  /** Rich text. */
  description?: string;
  publishDate?: string | number;
  createdBy?: UserTO;
  audioTrack?: { url?: string };
}
