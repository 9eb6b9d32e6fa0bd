import type { KeywordTO, UserTO } from '../../records/records';

/** Types of content, as the app sends them to the server. */
export type KeywordContentType = 'NEWS' | 'VIDEOS' | 'CMS' | 'POLL' | 'WIKI' | 'EVENTS' | 'BLOG_POST';

export interface CountedKeywordTO extends KeywordTO {
  /** The number of people who have chosen this keyword as an interest. */
  countUsers?: number;
  /** The number of people with this interest plus the number of content items with this keyword. */
  count?: number;
}

/** The number of content items with a certain keyword in one section of the app, such as the news. */
export interface KeywordContentCountTO {
  podType: string;
  title: string;
  count: number;
}

/** A content item with a certain keyword, such as a news article or a video. */
export interface KeywordContentTO {
  id: number;
  preTitle?: string;
  /** Rich text, as HTML. */
  title?: string;
  imageBanner?: string;
  podType?: string;
  /** The server's name for this type of content, such as "entity.NewsItem". */
  resourceType?: string;
}

/** A badge that users earn by collecting points for its keywords. */
export interface ExpertiseBadgeTO {
  id: number;
  title: string;
  /** True if the signed-in user has earned the badge. */
  hasExpertise?: boolean;
  goal?: number;
  keywordsTO?: KeywordTO[];
  loggedUserExpertiseBadgeUser?: ExpertiseStandingTO;
  listExpertiseBadgeUser?: ExpertiseStandingTO[];
}

/** A user's progress towards an expertise badge. */
export interface ExpertiseStandingTO {
  user?: UserTO;
  score: number;
  /** How much of the badge's goal the user has reached, in percent. */
  percent?: number | null;
  expertise?: boolean;
}

export interface RankUserTO {
  rank?: number;
  score: number;
  /** Missing if the person has left the company. */
  user?: UserTO;
}

/** A ranking campaign: a period in which users collect points. */
export interface RankingTO {
  id: number;
  title: string;
  goal?: number | null;
  /** How much of the campaign's goal has been reached, in percent. */
  percent?: number | null;
  /** Negative if the campaign has ended. */
  daysLeft?: number | null;
  endDate?: string | number | null;
  /** The rank and score of the signed-in user in this campaign. */
  selectedUser?: { user?: UserTO; score: number; rank?: { rank: number } } | null;
  rankCampaignUsers?: RankUserTO[];
}

export interface RankingRuleTO {
  description: string;
  points: number;
}

/** A meeting in the signed-in user's agenda. */
export interface MeetingTO {
  id: number;
  title?: string;
  description?: string;
  location?: string;
  startDateString?: string;
  shortMeetingResourceType?: string;
}

/** A period in which a colleague is free for a meeting. */
export interface ConnectSlotTO {
  startHourString: string;
  endHourString: string;
}
