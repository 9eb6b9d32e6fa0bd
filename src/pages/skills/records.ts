import type { KeywordTO, UserTO } from '../../records/records';

/** Kinds of content, as the server's paths name them. */
export type KeywordContentType = 'NEWS' | 'VIDEOS' | 'CMS' | 'POLL' | 'WIKI' | 'EVENTS' | 'BLOG_POST';

export interface CountedKeywordTO extends KeywordTO {
  /** How many people carry it. */
  countUsers?: number;
  /** How many people and contents carry it. */
  count?: number;
}

/** How many of a pod's contents carry a keyword. */
export interface KeywordContentCountTO {
  podType: string;
  title: string;
  count: number;
}

/** A content that carries a keyword. */
export interface KeywordContentTO {
  id: number;
  preTitle?: string;
  /** Rich text. */
  title?: string;
  imageBanner?: string;
  podType?: string;
  /** Type name on the server, such as "entity.NewsItem". */
  resourceType?: string;
}

/** A badge that people earn with what they write. */
export interface ExpertiseBadgeTO {
  id: number;
  title: string;
  /** The signed-in user has it. */
  hasExpertise?: boolean;
  goal?: number;
  keywordsTO?: KeywordTO[];
  loggedUserExpertiseBadgeUser?: ExpertiseStandingTO;
  listExpertiseBadgeUser?: ExpertiseStandingTO[];
}

/** Where somebody stands on a badge. */
export interface ExpertiseStandingTO {
  user?: UserTO;
  score: number;
  /** Of the goal. */
  percent?: number | null;
  expertise?: boolean;
}

export interface RankUserTO {
  rank?: number;
  score: number;
  /** Missing for people who have left. */
  user?: UserTO;
}

/** A ranking campaign. */
export interface RankingTO {
  id: number;
  title: string;
  goal?: number | null;
  /** Of the goal. */
  percent?: number | null;
  /** Below 0 it has ended. */
  daysLeft?: number | null;
  endDate?: string | number | null;
  /** The signed-in user's own place. */
  selectedUser?: { user?: UserTO; score: number; rank?: { rank: number } } | null;
  rankCampaignUsers?: RankUserTO[];
}

export interface RankingRuleTO {
  description: string;
  points: number;
}

/** A meeting in the user's agenda. */
export interface MeetingTO {
  id: number;
  title?: string;
  description?: string;
  location?: string;
  startDateString?: string;
  shortMeetingResourceType?: string;
}

/** A free time of somebody's day. */
export interface ConnectSlotTO {
  startHourString: string;
  endHourString: string;
}
