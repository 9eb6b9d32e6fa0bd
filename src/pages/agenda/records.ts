import type { KeywordTO, TargetAudienceTO, UserTO, WorkGroupTO } from '../../records/records';

export type ShortMeetingResourceType =
  | 'conference'
  | 'appointment'
  | 'sponsorTalk'
  | 'meetingEvent'
  | 'speaker'
  | 'meetingConferenceFavorite'
  | 'freeAppointment'
  | 'meetingConnect'
  | 'event';

export type ParticipationStatus = 'ACCEPTED' | 'PENDING' | 'DECLINED';

/** Somebody who was asked to confirm. */
export interface EventParticipantTO {
  user?: UserTO;
  name?: string;
  status?: ParticipationStatus;
}

/** Somebody shown with name and picture, who need not have an account. */
export interface GuestTO {
  name?: string;
  photoS3?: string;
}

/** An item of the agenda: an event, something of a conference, or a meeting between two people. */
export interface EventTO {
  id: number;
  title?: string;
  /** Rich text. */
  description?: string;
  location?: string;
  /** Lasts whole days: then its dates stand for calendar days, else for moments. */
  dayEvent?: boolean;
  startDateString?: string;
  endDateString?: string;
  /** The day of the start in the company's own words, such as "07" and "SET". */
  startDayString?: string;
  startMonthString?: string;
  startHour?: string;
  endHour?: string;
  /** "event" marks what managers of the agenda may edit. */
  shortResourceType?: string;
  shortMeetingResourceType?: ShortMeetingResourceType;
  /** The signed-in user's own. */
  participationStatus?: ParticipationStatus;
  participationStatusString?: string;
  requireConfirmation?: boolean;
  newEntity?: boolean;
  read?: boolean;
  favorite?: boolean;
  createdBy?: UserTO;
  workGroupTO?: WorkGroupTO;
  workGroupEntity?: boolean;
  keywords?: KeywordTO[];
  sponsors?: GuestTO[];
  eventBannerSponsors?: { path?: string };
  speakersUser?: UserTO[];
  externalGuest?: GuestTO[];
  participants?: EventParticipantTO[];
  sendPush?: boolean;
  wrapperList?: TargetAudienceTO[];
}
