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

/** A person who was asked to confirm their participation. */
export interface EventParticipantTO {
  user?: UserTO;
  name?: string;
  status?: ParticipationStatus;
}

/** A sponsor or an external guest, who may have no account. */
export interface GuestTO {
  name?: string;
  photoS3?: string;
}

/** An item of the agenda: an event, a part of a conference, or a meeting between two people. */
export interface EventTO {
  id: number;
  title?: string;
  /** Rich text. */
  description?: string;
  location?: string;
  /** True if the event lasts whole days. Its dates then stand for calendar days, otherwise for points in time. */
  dayEvent?: boolean;
  startDateString?: string;
  endDateString?: string;
  /**
   * The start's day of the month as the server displays it, such as "07". `startMonthString` is the month, such as
   * "SET".
   */
  startDayString?: string;
  startMonthString?: string;
  startHour?: string;
  endHour?: string;
  /** Managers of the agenda can edit the item only if this is "event". */
  shortResourceType?: string;
  shortMeetingResourceType?: ShortMeetingResourceType;
  /** The signed-in user's response to the invitation. */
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
