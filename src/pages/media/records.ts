import type { CompanyTO, KeywordTO, TargetAudienceTO, UserTO } from '../../records/records';

export interface VideoTO {
  id: number;
  preTitle?: string;
  title?: string;
  /** Rich text, or text as it was typed. */
  description?: string;
  creator?: UserTO;
  creationDateString?: string;
  numberOfViews?: number;
  /** How many there are. */
  comments?: number;
  /** Missing while the server still prepares the file. */
  mp4Url?: string;
  thumbName?: string;
  duration?: string;
  newEntity?: boolean;
  /** The signed-in user has watched it. */
  read?: boolean;
  keywordsTO?: KeywordTO[];
  references?: ReferenceTO[];
  sponsors?: CompanyTO[];
  publicVideo?: boolean;
  sendPush?: boolean;
  /** Whom a video is for that is not public. */
  wrapperList?: TargetAudienceTO[];
}

/** Something that a video refers to. */
export interface ReferenceTO {
  title?: string;
}

/** A photo album. */
export interface PhotoBookTO {
  id: number;
  title?: string;
  location?: string;
  /** Rich text, or text as it was typed. */
  description?: string;
  createdOnString?: string;
  createdBy?: UserTO;
  numberOfViews?: number;
  /** Addresses of all its small pictures; only in lists. */
  thumbs?: string[];
  /** Only where one album was asked for. */
  pictures?: PhotoBookPictureTO[];
  newEntity?: boolean;
  /** The signed-in user has opened it. */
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
