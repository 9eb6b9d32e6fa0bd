/** Records that the server sends and that several subsystems read. */

/** Identity data that password recovery can ask for. */
export type ForgotField = 'DATA_NASCIMENTO' | 'CPF' | 'RG' | 'PRIMEIRO_NOME_MAE';

/** The tenant's configuration. */
export interface ConfigurationTO {
  tenantId: number | string;
  title?: string;
  /** Users sign themselves up and create organisation entries. */
  community?: boolean;
  externalLogoImageInvert?: string;
  /** Style class of the side menu: the tenant's colours. */
  mobileSwatch?: string;
  phLoginPT?: string;
  phLoginEN?: string;
  phLoginES?: string;
  welcomeLoginPT?: string;
  welcomeLoginEN?: string;
  welcomeLoginES?: string;
  /** Identity questions of password recovery. */
  forgotFields?: ForgotField[];
  forgotFieldsString?: string;
  /** Application id of the push service. */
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

/** A user as lists, cards and authors show it. Which texts are there depends on the call. */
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

/** The signed-in user. */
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

/** A module of the intranet, as the menu and the footer show it. */
export interface PodTO {
  id?: number;
  podType: string;
  /** The page name of its first screen, or "CustomLink" or "WikiPage". */
  podTypeForMobile: string;
  title: string;
  icon?: string;
  type?: { icon?: string };
  unread?: number;
  unreadMessage?: string;
  unreadsMessage?: string;
  /** Address of a "CustomLink". */
  about?: string;
  /** Page of a "WikiPage". */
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

/** A unit of a company. */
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

/** A work group. Where other records name their group, only `id` and `name` are sure to be there. */
export interface WorkGroupTO {
  id: number;
  name: string;
  description?: string;
  /** A closed group: nobody joins or leaves by themselves. */
  locked?: boolean;
  /** The signed-in user belongs to it. */
  member?: boolean;
  users?: UserTO[];
  usersSize?: number;
  creator?: UserTO;
  keywordsTO?: KeywordTO[];
}

/** A stored file. Older document records have `url` in place of `name`. */
export interface FileTO {
  id?: number;
  name?: string;
  description?: string;
  mimeType?: string;
  mimeTypeIcon?: string;
  s3FileName?: string;
  secureS3Url?: string;
  /** The address of a picture in a publication. */
  path?: string;
  preTitle?: string;
  title?: string;
  /** The picture that stands for its publication. */
  pictureHeadline?: boolean;
  url?: string;
  tipo?: string | number;
  pasta?: string;
  nomeZipado?: string;
  /** Belongs to what it was attached to, and stays. */
  hideDelete?: boolean;
}

/** A comment on any content. Which fields hold the author and the time depends on the content. */
export interface CommentTO {
  id?: number;
  /** Rich text. */
  comment: string;
  user?: UserTO;
  createdBy?: UserTO;
  createdOnString?: string;
  createdOn?: string | number;
  translated?: boolean;
  /** The note on the translation, as a phrase to translate: "Traduzido do inglês". */
  originalLanguage?: string;
}

/** An entry of the mention search. */
export interface MentionUserTO {
  name: string;
  username: string;
  /** File name in the static media store. */
  image?: string;
}

/** An entry of the notification centre. */
export interface NotificationTO {
  /** Type name of what the notice is about, such as "entity.NewsItem". */
  resourceType?: string;
  /** Goes back to the server when the notice has been read. */
  entityType: string;
  resourceId: number;
  /** The album of a photo, the conversation of a chat message. */
  parentId?: number;
  notificationAction?: string;
  createdBy?: UserTO;
  receiveUser?: UserTO;
  createdOn: number;
  /** Class of the icon font. */
  icon?: string;
  /** The notice's sentence, as HTML. */
  label: string;
}

/** An entry of a publication's audience: a company, a team, a person ... An id counts within its type. */
export interface TargetAudienceTO {
  id: number;
  type: string;
  title: string;
  /** The type's label. */
  stringType: string;
  companyDepartment?: string;
}

/** How many read something on a day. */
export interface AuditPointTO {
  date: string | number;
  count: number;
}

/** Who read something, and when. */
export interface AuditReaderTO {
  id: number;
  fullName: string;
  regDate: string | number;
}

/** What the global search finds. */
export interface SearchResultTO {
  resourceType: string;
  id: number;
  /** Rich text. */
  title: string;
  preTitle?: string;
  imageBanner?: string;
}

export interface WelcomeScreenTO {
  title: string;
  description: string;
  photo?: string;
}

/** A chat message. */
export interface ChatPostTO {
  /** 0 while the server has not taken it yet. */
  id: number;
  chatId: number;
  createdBy: UserTO;
  /** Milliseconds. */
  createdOn: number;
  /** The signed-in user has read it. */
  readed: boolean;
  /** The signed-in user wrote it. */
  myPost: boolean;
  /** "JOIN_LEAVE": a line about who came or went; "pending": the server is not done with it. */
  status?: string;
  /** Rich text. */
  content?: string;
  /** There is one if it has an id; its `mimeType` is only a kind, such as "audio". */
  attachment?: FileTO;
}

/** "EXCLUDED" is only sent: it deletes a conversation from one's list, or leaves a group. */
export type ChatStatus = 'ONE_TO_ONE' | 'MULTICHANNEL' | 'EXCLUDED';

/** A conversation. */
export interface ChatTO {
  id: number;
  name?: string;
  /** Picture of a group. */
  logo?: string;
  status?: ChatStatus;
  /** Of a conversation between two: the other one. */
  createdBy?: UserTO;
  participants?: MemberTO[];
  /** A page of messages, oldest first. Only where one conversation was asked for. */
  posts?: ChatPostTO[];
  /** Only in the list of conversations, as is the count of unread messages. */
  lastPost?: ChatPostTO | null;
  unreadedPosts?: number;
}

export interface MemberTO extends UserTO {
  online?: boolean;
}

/** Somebody writes in a conversation, or has stopped to. */
export interface TypingTO {
  chatId: number;
  typing: boolean;
  /** Who does, in words. */
  label?: string;
}

/** Codes of manager functions. */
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

/** A dependent as HR has it; what is asked for about it comes back with all its fields. */
export interface ErpDependenteTO {
  id: number;
  nome?: string;
  grauParentesco?: string;
  dtInicio?: string | number;
  files?: readonly FileTO[];
}
