import type { InputSignalWithTransform, Type } from '@angular/core';

interface PageEntry {
  /** Names the screen in the browser's address; its folder under `pages/` bears the same name. */
  readonly segment: string;
  /**
   * Brings the module whose class bears the page's name, or the class itself where it is called otherwise. Missing while
   * the screen is not built yet.
   */
  readonly load?: () => Promise<unknown>;
  /** The pod that begins with this screen at times, and with its own at others. */
  readonly pod?: string;
}

/** Every screen by its page name. A screen's code is loaded the first time the screen is opened. */
export const pages = {
  // App shell and shared services
  FormUpdateEntityPage: {
    segment: 'form-update-entity',
    load: () => import('../pages/pickers/form-update-entity/form-update-entity'),
  },
  MentionPage: { segment: 'mention', load: () => import('../shared/message-bar/mention') },
  NotificationsPage: {
    segment: 'notifications',
    load: () => import('../pages/notifications/notifications/notifications'),
  },
  SelectTags: { segment: 'select-tags', load: () => import('../pages/pickers/select-tags/select-tags') },
  SelectUserPage: { segment: 'select-user', load: () => import('../pages/pickers/select-user/select-user') },
  SearchPage: { segment: 'search', load: () => import('../pages/search/search/search') },
  WelcomeScreenPage: {
    segment: 'welcome-screen',
    load: () => import('../pages/welcome/welcome-screen/welcome-screen'),
  },

  // Sign-in and account recovery
  ChangePasswordPage: {
    segment: 'change-password',
    load: () => import('../pages/sign-in/change-password/change-password'),
  },
  ConnectionErrorPage: {
    segment: 'connection-error',
    load: () => import('../pages/sign-in/connection-error/connection-error'),
  },
  ForgotModalPage: {
    segment: 'forgot-modal',
    load: () => import('../pages/sign-in/forgot-modal/forgot-modal'),
  },
  ForgotPage: { segment: 'forgot', load: () => import('../pages/sign-in/forgot/forgot') },
  Login: { segment: 'login', load: () => import('../pages/sign-in/login/login') },
  Signup: { segment: 'signup', load: () => import('../pages/sign-in/signup/signup') },
  SignupDetailPage: {
    segment: 'signup-detail',
    load: () => import('../pages/sign-in/signup-detail/signup-detail'),
  },

  // Social feed and work groups
  Nuvra: { segment: 'nuvra', load: () => import('../pages/feed/nuvra/nuvra') },
  NuvraDetail: { segment: 'nuvra-detail', load: () => import('../pages/feed/nuvra-detail/nuvra-detail') },
  NuvraFormPage: { segment: 'nuvra-form', load: () => import('../pages/feed/nuvra-form/nuvra-form') },
  NuvraLikers: { segment: 'nuvra-likers', load: () => import('../pages/feed/nuvra-likers/nuvra-likers') },
  NuvraParseLinkPage: {
    segment: 'nuvra-parse-link',
    load: () => import('../pages/feed/nuvra-parse-link/nuvra-parse-link'),
  },
  WorkGroup: { segment: 'work-group', load: () => import('../pages/work-groups/work-group/work-group') },
  WorkGroupAddUserPage: {
    segment: 'work-group-add-user',
    load: () => import('../pages/work-groups/work-group-add-user/work-group-add-user'),
  },
  WorkGroupDetail: {
    segment: 'work-group-detail',
    load: () => import('../pages/work-groups/work-group-detail/work-group-detail'),
  },
  WorkGroupForm: {
    segment: 'work-group-form',
    load: () => import('../pages/work-groups/work-group-form/work-group-form'),
  },
  WorkGroupUsersListPage: {
    segment: 'work-group-users-list',
    load: () => import('../pages/work-groups/work-group-users-list/work-group-users-list'),
  },

  // People directory
  Birthday: { segment: 'birthday', load: () => import('../pages/people/birthday/birthday') },
  CompanyCatalog: {
    segment: 'company-catalog',
    load: () => import('../pages/people/company-catalog/company-catalog'),
  },
  CompanyCatalogDetailPage: {
    segment: 'company-catalog-detail',
    load: () => import('../pages/people/company-catalog-detail/company-catalog-detail'),
  },
  Directory: { segment: 'directory', load: () => import('../pages/people/directory/directory') },
  DirectoryBirthday: {
    segment: 'directory-birthday',
    load: () => import('../pages/people/directory-birthday/directory-birthday'),
  },
  DirectoryDetail: {
    segment: 'directory-detail',
    load: () => import('../pages/people/directory-detail/directory-detail'),
  },
  Team: { segment: 'team', load: () => import('../pages/people/team/team') },
  TeamMembersPage: {
    segment: 'team-members',
    load: () => import('../pages/people/team-members/team-members'),
  },

  // Profile editing
  DirectoryFormPage: {
    segment: 'directory-form',
    load: () => import('../pages/profile/directory-form/directory-form'),
  },
  DirectoryUpdateCompanyDepartmentPage: {
    segment: 'directory-update-company-department',
    load: () =>
      import('../pages/profile/directory-update-company-department/directory-update-company-department'),
  },
  DirectoryUpdateCompanyPage: {
    segment: 'directory-update-company',
    load: () => import('../pages/profile/directory-update-company/directory-update-company'),
  },
  DirectoryUpdateDepartmentPage: {
    segment: 'directory-update-department',
    load: () => import('../pages/profile/directory-update-department/directory-update-department'),
  },
  DirectoryUpdateJobTitlePage: {
    segment: 'directory-update-job-title',
    load: () => import('../pages/profile/directory-update-job-title/directory-update-job-title'),
  },
  DirectoryUpdatePasswordPage: {
    segment: 'directory-update-password',
    load: () => import('../pages/profile/directory-update-password/directory-update-password'),
  },
  DirectoryUpdateTagsPage: {
    segment: 'directory-update-tags',
    load: () => import('../pages/profile/directory-update-tags/directory-update-tags'),
  },

  // Chat
  Message: { segment: 'message', load: () => import('../pages/chat/message/message') },
  MessageAddMember: {
    segment: 'message-add-member',
    load: () => import('../pages/chat/message-add-member/message-add-member'),
  },
  MessageDetailPage: {
    segment: 'message-detail',
    load: () => import('../pages/chat/message-detail/message-detail'),
  },
  MessageForm: { segment: 'message-form', load: () => import('../pages/chat/message-form/message-form') },
  MessageMemberList: {
    segment: 'message-member-list',
    load: () => import('../pages/chat/message-member-list/message-member-list'),
  },
  MessageVideoPlayPage: {
    segment: 'message-video-play',
    load: () => import('../pages/chat/message-video-play/message-video-play'),
  },

  // News and blog
  Blog: { segment: 'blog', load: () => import('../pages/publishing/blog/blog') },
  BlogDetail: { segment: 'blog-detail', load: () => import('../pages/publishing/blog-detail/blog-detail') },
  BlogPostDetail: {
    segment: 'blog-post-detail',
    load: () => import('../pages/publishing/blog-post-detail/blog-post-detail'),
  },
  BlogPostForm: {
    segment: 'blog-post-form',
    load: () => import('../pages/publishing/blog-post-form/blog-post-form'),
  },
  News: { segment: 'news', load: () => import('../pages/publishing/news/news') },
  NewsAuditPage: { segment: 'news-audit', load: () => import('../pages/publishing/news-audit/news-audit') },
  NewsDetail: { segment: 'news-detail', load: () => import('../pages/publishing/news-detail/news-detail') },
  NewsFormPage: {
    segment: 'news-form',
    load: async () => (await import('../pages/publishing/news-form/news-form')).NewsForm,
  },

  // Wiki, documents, links and polls
  Cms: { segment: 'cms', load: () => import('../pages/knowledge/cms/cms') },
  CmsDetail: { segment: 'cms-detail', load: () => import('../pages/knowledge/cms-detail/cms-detail') },
  CmsFileDetail: {
    segment: 'cms-file-detail',
    load: () => import('../pages/knowledge/cms-file-detail/cms-file-detail'),
  },
  CmsFolderFormPage: {
    segment: 'cms-folder-form',
    load: () => import('../pages/knowledge/cms-folder-form/cms-folder-form'),
  },
  Links: { segment: 'links', load: () => import('../pages/knowledge/links/links') },
  Poll: { segment: 'poll', load: () => import('../pages/polls/poll/poll') },
  PollAudit: { segment: 'poll-audit', load: () => import('../pages/polls/poll-audit/poll-audit') },
  PollDetail: { segment: 'poll-detail', load: () => import('../pages/polls/poll-detail/poll-detail') },
  Wiki: { segment: 'wiki', load: () => import('../pages/knowledge/wiki/wiki') },
  WikiDetailPage: {
    segment: 'wiki-detail',
    load: () => import('../pages/knowledge/wiki-detail/wiki-detail'),
    pod: 'Wiki',
  },
  WikiFormPage: { segment: 'wiki-form', load: () => import('../pages/knowledge/wiki-form/wiki-form') },
  WikiListPage: {
    segment: 'wiki-list',
    load: () => import('../pages/knowledge/wiki-list/wiki-list'),
    pod: 'Wiki',
  },

  // Videos, photo albums and podcasts
  PhotoBook: { segment: 'photo-book', load: () => import('../pages/media/photo-book/photo-book') },
  PhotoBookAuditPage: {
    segment: 'photo-book-audit',
    load: () => import('../pages/media/photo-book-audit/photo-book-audit'),
  },
  PhotoBookDetail: {
    segment: 'photo-book-detail',
    load: () => import('../pages/media/photo-book-detail/photo-book-detail'),
  },
  PhotoBookFormPage: {
    segment: 'photo-book-form',
    load: () => import('../pages/media/photo-book-form/photo-book-form'),
  },
  PhotoBookPictureCommentsPage: {
    segment: 'photo-book-picture-comments',
    load: () => import('../pages/media/photo-book-picture-comments/photo-book-picture-comments'),
  },
  PhotoBookPictureDetail: {
    segment: 'photo-book-picture-detail',
    load: () => import('../pages/media/photo-book-picture-detail/photo-book-picture-detail'),
  },
  Podcast: { segment: 'podcast', load: () => import('../pages/media/podcast/podcast') },
  PodcastDetail: {
    segment: 'podcast-detail',
    load: () => import('../pages/media/podcast-detail/podcast-detail'),
  },
  PodcastFormPage: {
    segment: 'podcast-form',
    load: () => import('../pages/media/podcast-form/podcast-form'),
  },
  Video: { segment: 'video', load: () => import('../pages/media/video/video') },
  VideoAuditPage: { segment: 'video-audit', load: () => import('../pages/media/video-audit/video-audit') },
  VideoDetail: { segment: 'video-detail', load: () => import('../pages/media/video-detail/video-detail') },
  VideoFormPage: { segment: 'video-form', load: () => import('../pages/media/video-form/video-form') },

  // Tasks
  Task: { segment: 'task', load: () => import('../pages/tasks/task/task') },
  TaskDetailPage: { segment: 'task-detail', load: () => import('../pages/tasks/task-detail/task-detail') },
  TaskFormPage: { segment: 'task-form', load: () => import('../pages/tasks/task-form/task-form') },

  // Event agenda
  EventParticipant: {
    segment: 'event-participant',
    load: () => import('../pages/agenda/event-participant/event-participant'),
  },
  Events: { segment: 'events', load: () => import('../pages/agenda/events/events') },
  EventsDetailPage: {
    segment: 'events-detail',
    load: () => import('../pages/agenda/events-detail/events-detail'),
  },
  EventsFormPage: { segment: 'events-form', load: () => import('../pages/agenda/events-form/events-form') },
  MyFavoriteEvents: {
    segment: 'event-favorite',
    load: () => import('../pages/agenda/event-favorite/event-favorite'),
  },

  // Keywords, expertise and ranking
  Expertise: { segment: 'expertise', load: () => import('../pages/skills/expertise/expertise') },
  ExpertiseDetailPage: {
    segment: 'expertise-detail',
    load: () => import('../pages/skills/expertise-detail/expertise-detail'),
  },
  KeywordDetail: {
    segment: 'keyword-detail',
    load: () => import('../pages/skills/keyword-detail/keyword-detail'),
  },
  KeywordResult: {
    segment: 'keyword-result',
    load: () => import('../pages/skills/keyword-result/keyword-result'),
  },
  KeywordScheduleMeetingPage: {
    segment: 'keyword-schedule-meeting',
    load: () => import('../pages/skills/keyword-schedule-meeting/keyword-schedule-meeting'),
  },
  Labels: { segment: 'keyword', load: () => import('../pages/skills/keyword/keyword') },
  Ranking: { segment: 'ranking', load: () => import('../pages/skills/ranking/ranking') },
  RankingDetailPage: {
    segment: 'ranking-detail',
    load: () => import('../pages/skills/ranking-detail/ranking-detail'),
  },
  RankingRulesPage: {
    segment: 'ranking-rules',
    load: () => import('../pages/skills/ranking-rules/ranking-rules'),
  },

  // Service desk
  ServiceDesk: {
    segment: 'service-desk-root',
    load: () => import('../pages/service-desk/service-desk-root/service-desk-root'),
  },
  ServiceDeskAvaliationPage: {
    segment: 'service-desk-avaliation',
    load: () => import('../pages/service-desk/service-desk-avaliation/service-desk-avaliation'),
  },
  ServiceDeskDetailPage: {
    segment: 'service-desk-detail',
    load: () => import('../pages/service-desk/service-desk-detail/service-desk-detail'),
  },
  ServiceDeskFormPage: {
    segment: 'service-desk-form',
    load: () => import('../pages/service-desk/service-desk-form/service-desk-form'),
  },
  ServiceDeskHome: {
    segment: 'service-desk',
    load: () => import('../pages/service-desk/service-desk/service-desk'),
  },
  ServiceDeskPendingSolicitation: {
    segment: 'service-desk-pending-solicitation',
    load: () =>
      import('../pages/service-desk/service-desk-pending-solicitation/service-desk-pending-solicitation'),
  },
  // The same screen: what can be done there depends on the ticket.
  ServiceDeskPendingSolicitationDetail: {
    segment: 'service-desk-pending-solicitation-detail',
    load: async () =>
      (await import('../pages/service-desk/service-desk-detail/service-desk-detail')).ServiceDeskDetailPage,
  },

  // Contact-us reports
  ContactUsCloseModalPage: {
    segment: 'contact-us-close-modal',
    load: () => import('../pages/contact-us/contact-us-close-modal/contact-us-close-modal'),
  },
  ContactUsDetail: {
    segment: 'contact-us-detail',
    load: () => import('../pages/contact-us/contact-us-detail/contact-us-detail'),
  },
  ContactUsFormPage: {
    segment: 'contact-us-form',
    load: () => import('../pages/contact-us/contact-us-form/contact-us-form'),
  },
  ContactUsManagerCommentsPage: {
    segment: 'contact-us-manager-comments',
    load: () => import('../pages/contact-us/contact-us-manager-comments/contact-us-manager-comments'),
  },
  ContactUsMessagePage: {
    segment: 'contact-us-message',
    load: () => import('../pages/contact-us/contact-us-message/contact-us-message'),
  },
  Contactus: { segment: 'contact-us', load: () => import('../pages/contact-us/contact-us/contact-us') },

  // HR personal records
  ErpUserProfileAddress: { segment: 'erp-user-profile-address' },
  ErpUserProfileCnh: { segment: 'erp-user-profile-cnh' },
  ErpUserProfileCtps: { segment: 'erp-user-profile-ctps' },
  ErpUserProfileElectoralTitle: {
    segment: 'erp-user-profile-electoral-title',
    load: () =>
      import('../pages/hr-records/erp-user-profile-electoral-title/erp-user-profile-electoral-title'),
  },
  ErpUserProfilePassport: { segment: 'erp-user-profile-passport' },
  ErpUserProfilePersonalData: { segment: 'erp-user-profile-personal-data' },
  ErpUserProfileRequests: { segment: 'erp-user-profile-requests' },
  ErpUserProfileRg: {
    segment: 'erp-user-profile-rg',
    load: () => import('../pages/hr-records/erp-user-profile-rg/erp-user-profile-rg'),
  },
  ErpUserProfileSelectCity: { segment: 'erp-user-profile-select-city' },

  // HR dependents and benefit requests
  ErpBenefits: { segment: 'erp-benefits' },
  ErpBenefitsValeTransportePage: { segment: 'erp-benefits-vale-transporte' },
  ErpRequests: { segment: 'erp-requests' },
  ErpRequestsDetail: { segment: 'erp-requests-detail' },
  ErpRequestsFormPage: { segment: 'erp-requests-form' },
  ErpUserProfileDependents: { segment: 'erp-user-profile-dependents' },
  ErpUserProfileDependentsForm: { segment: 'erp-user-profile-dependents-form' },

  // Vacation requests
  Vacations: { segment: 'vacations' },
  VacationsAviso: {
    segment: 'vacations-aviso',
    load: () => import('../pages/vacations/vacations-aviso/vacations-aviso'),
  },
  VacationsDetailPage: {
    segment: 'vacations-detail',
    load: () => import('../pages/vacations/vacations-detail/vacations-detail'),
  },
  VacationsFormPage: { segment: 'vacations-form' },
  VacationsHomePage: {
    segment: 'vacations-home',
    load: () => import('../pages/vacations/vacations-home/vacations-home'),
  },
  VacationsInfoPage: { segment: 'vacations-info' },
  VacationsManagerPage: {
    segment: 'vacations-manager',
    load: () => import('../pages/vacations/vacations-manager/vacations-manager'),
  },
  VacationsRecibo: { segment: 'vacations-recibo' },
  VacationsTabsPage: { segment: 'vacations-tabs' },
  VacationsTeamPage: { segment: 'vacations-team' },

  // Time card and pay documents
  Paycheck: { segment: 'paycheck' },
  PaycheckDetailsPage: { segment: 'paycheck-details' },
  PaycheckRendimentoPage: { segment: 'paycheck-rendimento' },
  TimeCard: { segment: 'timecard' },
  TimeCardAbonoDetailPage: { segment: 'time-card-abono-detail' },
  TimeCardAbonoForm: { segment: 'time-card-abono-form' },
  TimeCardBatidaDetailPage: { segment: 'time-card-batida-detail' },
  TimeCardBatidaFormPage: { segment: 'time-card-batida-form' },
  TimeCardGradeHorarioAtualDetailPage: { segment: 'time-card-grade-horario-atual-detail' },
  TimeCardGradeHorarioDetailPage: { segment: 'time-card-grade-horario-detail' },
  TimeCardHome: { segment: 'time-card-home' },
  TimeCardManagerRequestsPage: { segment: 'time-card-manager-requests' },
  TimeCardMyRequestsPage: { segment: 'time-card-my-requests' },
  TimeCardMyTeamDetailPage: { segment: 'time-card-my-team-detail' },
  TimeCardMyTeamPage: { segment: 'time-card-my-team' },
  TimeCardPopover: { segment: 'time-card-popover' },
  TimeCardTabs: { segment: 'time-card-tabs' },

  // Performance evaluations, job openings and indicators
  Adf: { segment: 'adf' },
  AdfDetail: { segment: 'adf-detail' },
  AdfManagerAnswer: { segment: 'adf-manager-answer' },
  AdfTeamManager: { segment: 'adf-team-manager' },
  AdfUserResult: { segment: 'adf-user-result' },
  JobOpportunity: { segment: 'job-opportunity' },
  JobOpportunityDetailPage: { segment: 'job-opportunity-detail' },
  JobOpportunityFormPage: { segment: 'job-opportunity-form' },
  JobOpportunityUsersPage: { segment: 'job-opportunity-users' },
  Warehouse: { segment: 'warehouse' },
  WarehouseDatamartPage: { segment: 'warehouse-datamart' },
  WarehouseIndicatorsPage: { segment: 'warehouse-indicators' },

  // Conference meetings and logistics
  ChangeFlight: { segment: 'logistic-change-flight' },
  LogisticHost: { segment: 'logistic-host' },
  MeetingAvaliation: { segment: 'meeting-avaliation' },
  MeetingAvaliationDashboardPage: { segment: 'meeting-avaliation-dashboard' },
  MeetingConferenceAvaliationPage: { segment: 'meeting-conference-avaliation' },
  MeetingConferenceCatalog: { segment: 'meeting-conference-catalog' },
  MeetingConferenceDetailPage: { segment: 'meeting-conference-detail' },
  MeetingHostAppointment: {
    segment: 'meeting-host-appointment',
    load: () => import('../pages/conference/meeting-host-appointment/meeting-host-appointment'),
  },
  MeetingHostAppointmentCheckInPage: {
    segment: 'meeting-host-appointment-check-in',
    load: () =>
      import('../pages/conference/meeting-host-appointment-check-in/meeting-host-appointment-check-in'),
  },
  MeetingHostAppointmentCheckOutPage: {
    segment: 'meeting-host-appointment-check-out',
    load: () =>
      import('../pages/conference/meeting-host-appointment-check-out/meeting-host-appointment-check-out'),
  },
  MeetingHostConference: { segment: 'meeting-host-conference' },
  MeetingHostConferencePopoverPage: { segment: 'meeting-host-conference-popover' },
  MeetingHostFreeBusiness: { segment: 'meeting-host-free-business' },
  MeetingHostSlotPopoverPage: {
    segment: 'meeting-host-slot-popover',
    load: () => import('../pages/conference/meeting-host-slot-popover/meeting-host-slot-popover'),
  },
  MeetingHostSponsorPopoverPage: {
    segment: 'meeting-host-sponsor-popover',
    load: () => import('../pages/conference/meeting-host-sponsor-popover/meeting-host-sponsor-popover'),
  },
  MeetingOneToOneAvaliationPage: { segment: 'meeting-one-to-one-avaliation' },
  MeetingSponsorsMaster: { segment: 'meeting-sponsors-master' },
  MeetingWhatsOn: { segment: 'meeting-whats-on' },
  MeetingWhatsOnDetail: { segment: 'meeting-whats-on-detail' },
} satisfies Record<string, PageEntry>;

export type PageName = keyof typeof pages;

export type Params = Record<string, unknown>;

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- nothing else matches every input
type Given<Field> = Field extends InputSignalWithTransform<any, infer Value> ? Value : never;

/** What can be passed to a screen: the inputs that it has. */
export type InputsOf<Page> = {
  [Name in keyof Page as [Given<Page[Name]>] extends [never] ? never : Name]?: Given<Page[Name]> | undefined;
};

/** The parameters of a screen. One that is still to come takes any, and so does a name only known at run time. */
export type ParamsOf<Name extends PageName> = PageName extends Name
  ? Params
  : (typeof pages)[Name] extends { load: () => Promise<infer Loaded> }
    ? Loaded extends Type<infer Page>
      ? InputsOf<Page>
      : Name extends keyof Loaded
        ? Loaded[Name] extends Type<infer Page>
          ? InputsOf<Page>
          : Params
        : Params
    : Params;

/** The screen's class; its code comes now. */
export async function loadPage(name: PageName): Promise<Type<unknown> | undefined> {
  const loaded = await findPage(name)?.load?.();
  return typeof loaded === 'function'
    ? (loaded as Type<unknown>)
    : (loaded as Record<string, Type<unknown>>)?.[name];
}

/** Page names also come from the server (menu, notices), so they are checked before use. */
export const isPageName = (name: string): name is PageName => Object.hasOwn(pages, name);

export const findPage = (name: string): PageEntry | undefined => (isPageName(name) ? pages[name] : undefined);

/** The pod that begins with the screen: most are named like it. */
export const podOf = (name: PageName): string => findPage(name)?.pod ?? name;

export const pageNameOfSegment = (segment: string): PageName | undefined =>
  (Object.keys(pages) as PageName[]).find((name) => pages[name].segment === segment);
