/** Types of the server's records that several parts of the app use. */

/** Personal data by which users identify themselves if they have forgotten their password. */
export type ForgotField = 'DATA_NASCIMENTO' | 'CPF' | 'RG' | 'PRIMEIRO_NOME_MAE';

/** The company's settings, as its server sends them. */
export interface ConfigurationTO {
  tenantId: number | string;
  title?: string;
  /** If true, users can register themselves, and create missing companies and units. */
  community?: boolean;
  externalLogoImageInvert?: string;
  /** The side menu's CSS class, which sets the company's colours. */
  mobileSwatch?: string;
  phLoginPT?: string;
  phLoginEN?: string;
  phLoginES?: string;
  welcomeLoginPT?: string;
  welcomeLoginEN?: string;
  welcomeLoginES?: string;
  /** The personal data that the server asks for if a user has forgotten the password. */
  forgotFields?: ForgotField[];
  forgotFieldsString?: string;
  /** The app's id at the push service. */
  appId?: string;
  appIOSUrl?: string;
  iosVersion?: string;
  appAndroidUrl?: string;
  androidVersion?: string;
  profileEditable?: boolean;
  erpIntegration?: boolean;
  externalCodeLabel?: string;
  isCpfRequired?: boolean;
  showBirthday?: boolean;
  favoriteEvents?: boolean;
  abonoControlInTimecard?: boolean;
}

/** A user in lists, on cards and as an author. The server fills in different fields in each call. */
export interface UserTO {
  id: number;
  name?: string;
  fullName?: string;
  firstName?: string;
  lastName?: string;
  photoS3?: string;
  jobTitle?: string;
  company?: string;
  companyDepartment?: string;
  department?: string;
  team?: string;
  externalCode?: string;
}

/** The signed-in user's own record. */
export interface LoggedUserMobileTO {
  id: number;
  name: string;
  fullName?: string;
  email?: string;
  externalCode?: string;
  cpf?: string;
  photoS3?: string;
  jobTitle?: string;
  preferredLocale?: string;
  administrator?: boolean;
  gender?: string;
  companyId?: number;
  companyDepartmentTO?: { id: number; name?: string; state?: string };
}

/** An entry of the side menu, which opens a section of the app. */
export interface PodTO {
  id?: number;
  podType: string;
  /**
   * The name of the page that the menu entry opens. "CustomLink" opens the address in `about` instead, and "WikiPage"
   * opens the wiki page with the id `wikiId`.
   */
  podTypeForMobile: string;
  title: string;
  icon?: string;
  type?: { icon?: string };
  unread?: number;
  unreadMessage?: string;
  unreadsMessage?: string;
  /** The address that a "CustomLink" opens. */
  about?: string;
  /** The id of the wiki page that this menu entry opens. */
  wikiId?: number;
  mobileNativeRender?: boolean;
}

export interface MenuGroupTO {
  title: string;
  podTOs: PodTO[];
}

export interface CompanyTO {
  id: number;
  name: string;
  description?: string;
  logo?: string;
  webSite?: string;
}

/** A company's unit ("unidade"), such as a branch. It contains departments (`DepartmentTO`). */
export interface CompanyDepartmentTO {
  id: number;
  departmentName: string;
  erpCode?: string;
  state?: string;
}

export interface TeamTO {
  id: number;
  name: string;
  manager?: UserTO;
  teamParentId?: number;
}

/** A department inside a company's unit. */
export interface DepartmentTO {
  id: number;
  name: string;
}

export interface JobTitleTO {
  id: number;
  name: string;
  description?: string;
}

/** A keyword, used as tag, interest and hashtag. */
export interface KeywordTO {
  id: number;
  name: string;
}

/** A work group. As a part of other records, it may have only an `id` and a `name`. */
export interface WorkGroupTO {
  id: number;
  name: string;
  description?: string;
  /** If true, users can't join or leave the group by themselves. */
  locked?: boolean;
  /** Whether the signed-in user is a member. */
  member?: boolean;
  users?: UserTO[];
  usersSize?: number;
  creator?: UserTO;
  keywordsTO?: KeywordTO[];
}

/** A stored file. Older documents have a `url` and no `name`. */
export interface FileTO {
  id?: number;
  name?: string;
  description?: string;
  mimeType?: string;
  mimeTypeIcon?: string;
  s3FileName?: string;
  secureS3Url?: string;
  /** The address of the file, if it is a picture of a publication. */
  path?: string;
  preTitle?: string;
  title?: string;
  /** Whether this picture represents its publication in lists. */
  pictureHeadline?: boolean;
  url?: string;
  tipo?: string | number;
  pasta?: string;
  nomeZipado?: string;
  /** If true, the user can't remove this attachment. */
  hideDelete?: boolean;
}

/** A comment on any content. The fields for the author and the time depend on the kind of content. */
export interface CommentTO {
  id?: number;
  /** The text of the comment, with HTML tags. */
  comment: string;
  user?: UserTO;
  createdBy?: UserTO;
  createdOnString?: string;
  createdOn?: string | number;
  translated?: boolean;
  /** The note above a translated text, such as "Traduzido do inglês". */
  originalLanguage?: string;
}

/** A user who can be mentioned in a text. */
export interface MentionUserTO {
  name: string;
  username: string;
  /** The file name of the user's picture on the server. */
  image?: string;
}

/** An entry of the notification centre. */
export interface NotificationTO {
  /** The type of the record that the notification is about, such as "entity.NewsItem". */
  resourceType?: string;
  /** The server expects this value when the notification is marked as read. */
  entityType: string;
  resourceId: number;
  /** The id of the album if the notification is about a photo, or of the conversation if it is about a message. */
  parentId?: number;
  notificationAction?: string;
  createdBy?: UserTO;
  receiveUser?: UserTO;
  createdOn: number;
  /** The name of a CSS class of the icon font. */
  icon?: string;
  /** The text of the notification, as HTML. */
  label: string;
}

/**
 * A company, team, person or other group that a publication is meant for. An id is unique only among entries of the
 * same `type`.
 */
export interface TargetAudienceTO {
  id: number;
  type: string;
  title: string;
  /** The displayed name of `type`. */
  stringType: string;
  companyDepartment?: string;
}

/** The number of users who read a publication on one day. */
export interface AuditPointTO {
  date: string | number;
  count: number;
}

/** A user who has read a publication, and the time. */
export interface AuditReaderTO {
  id: number;
  fullName: string;
  regDate: string | number;
}

/** A result of the global search. */
export interface SearchResultTO {
  resourceType: string;
  id: number;
  /** May contain HTML tags. */
  title: string;
  preTitle?: string;
  imageBanner?: string;
}

export interface WelcomeScreenTO {
  title: string;
  description: string;
  photo?: string;
}

export interface ChatPostTO {
  /** 0 until the server has accepted the message. */
  id: number;
  chatId: number;
  createdBy: UserTO;
  /** In milliseconds since 1970. */
  createdOn: number;
  /** Whether the signed-in user has read the message. */
  readed: boolean;
  /** Whether the signed-in user wrote the message. */
  myPost: boolean;
  /**
   * "JOIN_LEAVE": the text says who has joined or left the group. "pending": the server is still processing the
   * message.
   */
  status?: string;
  /** The text of the message, with HTML tags. */
  content?: string;
  /**
   * The attached file. If the object has no `id`, there is no attachment. `mimeType` is only a general kind, such as
   * "audio".
   */
  attachment?: FileTO;
}

/** "EXCLUDED" is only sent to the server. It removes a conversation from the user's list, or the user from a group. */
export type ChatStatus = 'ONE_TO_ONE' | 'MULTICHANNEL' | 'EXCLUDED';

/** A chat between two users or in a group. */
export interface ChatTO {
  id: number;
  name?: string;
  /** The picture of a group. */
  logo?: string;
  status?: ChatStatus;
  /** In a conversation between two users, the other user. */
  createdBy?: UserTO;
  participants?: MemberTO[];
  /** The requested part of the messages, oldest first. Only present if a single conversation was requested. */
  posts?: ChatPostTO[];
  /** The newest message. Only present in the list of conversations. */
  lastPost?: ChatPostTO | null;
  unreadedPosts?: number;
}

export interface MemberTO extends UserTO {
  online?: boolean;
}

/** A user has started or stopped typing in a conversation. */
export interface TypingTO {
  chatId: number;
  typing: boolean;
  /** The text to display, such as "Ana está digitando…". */
  label?: string;
}

/** Permissions for the functions of managers. */
export type BasicOperation =
  | 'MANAGER_NUVRA'
  | 'MANAGER_WORKGROUP'
  | 'MANAGER_USER'
  | 'MANAGER_NEWS'
  | 'MANAGER_BLOG'
  | 'POD_BLOG_MANAGER_BLOG_POST'
  | 'MANAGER_VIDEO'
  | 'MANAGER_PHOTOBOOK'
  | 'MANAGER_WIKI'
  | 'MANAGER_FOLDER'
  | 'MANAGER_POLL'
  | 'MANAGER_SERVICE_CATEGORY'
  | 'MANAGER_EVENTS'
  | 'MANAGER_EXPERTISE'
  | 'MANAGER_CONTACTUS'
  | 'MANAGER_ERP_USER_PROFILE_REQUESTS'
  | 'MANAGER_ERP_FERIAS_ALL'
  | 'MANAGER_JOB_OPPORTUNITY';

/** A family member who depends on an employee. Requests to change this record must contain all its fields. */
export interface ErpDependenteTO {
  id: number;
  nome?: string;
  grauParentesco?: string;
  dtInicio?: string | number;
  files?: readonly FileTO[];
}
