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

/** A person who is invited to an agenda item. */
export interface EventParticipantTO {
  user?: UserTO;
  name?: string;
  status?: ParticipationStatus;
}

/** A sponsor or an external guest. Guests may not have an account in the app. */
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
  /** True if the event lasts all day. The times of its start and end are then ignored. */
  dayEvent?: boolean;
  startDateString?: string;
  endDateString?: string;
  /** The day of the month on which the event starts, such as "07". `startMonthString` is the month, such as "SET". */
  startDayString?: string;
  startMonthString?: string;
  startHour?: string;
  endHour?: string;
  /** Managers can edit the item only if this type is "event". */
  shortResourceType?: string;
  shortMeetingResourceType?: ShortMeetingResourceType;
  /** Whether the signed-in user has accepted or declined the invitation. */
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
