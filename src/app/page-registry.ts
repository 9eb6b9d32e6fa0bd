import type { InputSignalWithTransform, Type } from '@angular/core';

interface PageEntry {
  /** Names the screen in the browser's address; its folder under `pages/` bears the same name. */
  readonly segment: string;
  /** Missing while the screen is not built yet. */
  readonly load?: () => Promise<Type<unknown>>;
  /** The pod that begins with this screen at times, and with its own at others. */
  readonly pod?: string;
}

/** Every screen by its page name. A screen's code is loaded the first time the screen is opened. */
export const pages = {
  // App shell and shared services
  FormUpdateEntityPage: {
    segment: 'form-update-entity',
    load: async () =>
      (await import('../pages/pickers/form-update-entity/form-update-entity')).FormUpdateEntityPage,
  },
  MentionPage: {
    segment: 'mention',
    load: async () => (await import('../shared/message-bar/mention')).MentionPage,
  },
  NotificationsPage: {
    segment: 'notifications',
    load: async () => (await import('../pages/notifications/notifications/notifications')).NotificationsPage,
  },
  SelectTags: {
    segment: 'select-tags',
    load: async () => (await import('../pages/pickers/select-tags/select-tags')).SelectTags,
  },
  SelectUserPage: {
    segment: 'select-user',
    load: async () => (await import('../pages/pickers/select-user/select-user')).SelectUserPage,
  },
  SearchPage: {
    segment: 'search',
    load: async () => (await import('../pages/search/search/search')).SearchPage,
  },
  WelcomeScreenPage: {
    segment: 'welcome-screen',
    load: async () => (await import('../pages/welcome/welcome-screen/welcome-screen')).WelcomeScreenPage,
  },

  // Sign-in and account recovery
  ChangePasswordPage: {
    segment: 'change-password',
    load: async () => (await import('../pages/sign-in/change-password/change-password')).ChangePasswordPage,
  },
  ConnectionErrorPage: {
    segment: 'connection-error',
    load: async () =>
      (await import('../pages/sign-in/connection-error/connection-error')).ConnectionErrorPage,
  },
  ForgotModalPage: {
    segment: 'forgot-modal',
    load: async () => (await import('../pages/sign-in/forgot-modal/forgot-modal')).ForgotModalPage,
  },
  ForgotPage: {
    segment: 'forgot',
    load: async () => (await import('../pages/sign-in/forgot/forgot')).ForgotPage,
  },
  Login: { segment: 'login', load: async () => (await import('../pages/sign-in/login/login')).Login },
  Signup: { segment: 'signup', load: async () => (await import('../pages/sign-in/signup/signup')).Signup },
  SignupDetailPage: {
    segment: 'signup-detail',
    load: async () => (await import('../pages/sign-in/signup-detail/signup-detail')).SignupDetailPage,
  },

  // Social feed and work groups
  Nuvra: { segment: 'nuvra', load: async () => (await import('../pages/feed/nuvra/nuvra')).Nuvra },
  NuvraDetail: {
    segment: 'nuvra-detail',
    load: async () => (await import('../pages/feed/nuvra-detail/nuvra-detail')).NuvraDetail,
  },
  NuvraFormPage: {
    segment: 'nuvra-form',
    load: async () => (await import('../pages/feed/nuvra-form/nuvra-form')).NuvraFormPage,
  },
  NuvraLikers: {
    segment: 'nuvra-likers',
    load: async () => (await import('../pages/feed/nuvra-likers/nuvra-likers')).NuvraLikers,
  },
  NuvraParseLinkPage: {
    segment: 'nuvra-parse-link',
    load: async () => (await import('../pages/feed/nuvra-parse-link/nuvra-parse-link')).NuvraParseLinkPage,
  },
  WorkGroup: {
    segment: 'work-group',
    load: async () => (await import('../pages/work-groups/work-group/work-group')).WorkGroup,
  },
  WorkGroupAddUserPage: {
    segment: 'work-group-add-user',
    load: async () =>
      (await import('../pages/work-groups/work-group-add-user/work-group-add-user')).WorkGroupAddUserPage,
  },
  WorkGroupDetail: {
    segment: 'work-group-detail',
    load: async () =>
      (await import('../pages/work-groups/work-group-detail/work-group-detail')).WorkGroupDetail,
  },
  WorkGroupForm: {
    segment: 'work-group-form',
    load: async () => (await import('../pages/work-groups/work-group-form/work-group-form')).WorkGroupForm,
  },
  WorkGroupUsersListPage: {
    segment: 'work-group-users-list',
    load: async () =>
      (await import('../pages/work-groups/work-group-users-list/work-group-users-list'))
        .WorkGroupUsersListPage,
  },

  // People directory
  Birthday: {
    segment: 'birthday',
    load: async () => (await import('../pages/people/birthday/birthday')).Birthday,
  },
  CompanyCatalog: {
    segment: 'company-catalog',
    load: async () => (await import('../pages/people/company-catalog/company-catalog')).CompanyCatalog,
  },
  CompanyCatalogDetailPage: {
    segment: 'company-catalog-detail',
    load: async () =>
      (await import('../pages/people/company-catalog-detail/company-catalog-detail'))
        .CompanyCatalogDetailPage,
  },
  Directory: {
    segment: 'directory',
    load: async () => (await import('../pages/people/directory/directory')).Directory,
  },
  DirectoryBirthday: {
    segment: 'directory-birthday',
    load: async () =>
      (await import('../pages/people/directory-birthday/directory-birthday')).DirectoryBirthday,
  },
  DirectoryDetail: {
    segment: 'directory-detail',
    load: async () => (await import('../pages/people/directory-detail/directory-detail')).DirectoryDetail,
  },
  Team: { segment: 'team', load: async () => (await import('../pages/people/team/team')).Team },
  TeamMembersPage: {
    segment: 'team-members',
    load: async () => (await import('../pages/people/team-members/team-members')).TeamMembersPage,
  },

  // Profile editing
  DirectoryFormPage: {
    segment: 'directory-form',
    load: async () => (await import('../pages/profile/directory-form/directory-form')).DirectoryFormPage,
  },
  DirectoryUpdateCompanyDepartmentPage: {
    segment: 'directory-update-company-department',
    load: async () =>
      (
        await import('../pages/profile/directory-update-company-department/directory-update-company-department')
      ).DirectoryUpdateCompanyDepartmentPage,
  },
  DirectoryUpdateCompanyPage: {
    segment: 'directory-update-company',
    load: async () =>
      (await import('../pages/profile/directory-update-company/directory-update-company'))
        .DirectoryUpdateCompanyPage,
  },
  DirectoryUpdateDepartmentPage: {
    segment: 'directory-update-department',
    load: async () =>
      (await import('../pages/profile/directory-update-department/directory-update-department'))
        .DirectoryUpdateDepartmentPage,
  },
  DirectoryUpdateJobTitlePage: {
    segment: 'directory-update-job-title',
    load: async () =>
      (await import('../pages/profile/directory-update-job-title/directory-update-job-title'))
        .DirectoryUpdateJobTitlePage,
  },
  DirectoryUpdatePasswordPage: {
    segment: 'directory-update-password',
    load: async () =>
      (await import('../pages/profile/directory-update-password/directory-update-password'))
        .DirectoryUpdatePasswordPage,
  },
  DirectoryUpdateTagsPage: {
    segment: 'directory-update-tags',
    load: async () =>
      (await import('../pages/profile/directory-update-tags/directory-update-tags')).DirectoryUpdateTagsPage,
  },

  // Chat
  Message: {
    segment: 'message',
    load: async () => (await import('../pages/chat/message/message')).Message,
  },
  MessageAddMember: {
    segment: 'message-add-member',
    load: async () => (await import('../pages/chat/message-add-member/message-add-member')).MessageAddMember,
  },
  MessageDetailPage: {
    segment: 'message-detail',
    load: async () => (await import('../pages/chat/message-detail/message-detail')).MessageDetailPage,
  },
  MessageForm: {
    segment: 'message-form',
    load: async () => (await import('../pages/chat/message-form/message-form')).MessageForm,
  },
  MessageMemberList: {
    segment: 'message-member-list',
    load: async () =>
      (await import('../pages/chat/message-member-list/message-member-list')).MessageMemberList,
  },
  MessageVideoPlayPage: {
    segment: 'message-video-play',
    load: async () =>
      (await import('../pages/chat/message-video-play/message-video-play')).MessageVideoPlayPage,
  },

  // News and blog
  Blog: {
    segment: 'blog',
    load: async () => (await import('../pages/publishing/blog/blog')).Blog,
  },
  BlogDetail: {
    segment: 'blog-detail',
    load: async () => (await import('../pages/publishing/blog-detail/blog-detail')).BlogDetail,
  },
  BlogPostDetail: {
    segment: 'blog-post-detail',
    load: async () => (await import('../pages/publishing/blog-post-detail/blog-post-detail')).BlogPostDetail,
  },
  BlogPostForm: {
    segment: 'blog-post-form',
    load: async () => (await import('../pages/publishing/blog-post-form/blog-post-form')).BlogPostForm,
  },
  News: {
    segment: 'news',
    load: async () => (await import('../pages/publishing/news/news')).News,
  },
  NewsAuditPage: {
    segment: 'news-audit',
    load: async () => (await import('../pages/publishing/news-audit/news-audit')).NewsAuditPage,
  },
  NewsDetail: {
    segment: 'news-detail',
    load: async () => (await import('../pages/publishing/news-detail/news-detail')).NewsDetail,
  },
  NewsFormPage: {
    segment: 'news-form',
    load: async () => (await import('../pages/publishing/news-form/news-form')).NewsForm,
  },

  // Wiki, documents, links and polls
  Cms: { segment: 'cms', load: async () => (await import('../pages/knowledge/cms/cms')).Cms },
  CmsDetail: {
    segment: 'cms-detail',
    load: async () => (await import('../pages/knowledge/cms-detail/cms-detail')).CmsDetail,
  },
  CmsFileDetail: {
    segment: 'cms-file-detail',
    load: async () => (await import('../pages/knowledge/cms-file-detail/cms-file-detail')).CmsFileDetail,
  },
  CmsFolderFormPage: {
    segment: 'cms-folder-form',
    load: async () => (await import('../pages/knowledge/cms-folder-form/cms-folder-form')).CmsFolderFormPage,
  },
  Links: { segment: 'links', load: async () => (await import('../pages/knowledge/links/links')).Links },
  Poll: { segment: 'poll', load: async () => (await import('../pages/polls/poll/poll')).Poll },
  PollAudit: {
    segment: 'poll-audit',
    load: async () => (await import('../pages/polls/poll-audit/poll-audit')).PollAudit,
  },
  PollDetail: {
    segment: 'poll-detail',
    load: async () => (await import('../pages/polls/poll-detail/poll-detail')).PollDetail,
  },
  Wiki: { segment: 'wiki', load: async () => (await import('../pages/knowledge/wiki/wiki')).Wiki },
  WikiDetailPage: {
    segment: 'wiki-detail',
    pod: 'Wiki',
    load: async () => (await import('../pages/knowledge/wiki-detail/wiki-detail')).WikiDetailPage,
  },
  WikiFormPage: {
    segment: 'wiki-form',
    load: async () => (await import('../pages/knowledge/wiki-form/wiki-form')).WikiFormPage,
  },
  WikiListPage: {
    segment: 'wiki-list',
    pod: 'Wiki',
    load: async () => (await import('../pages/knowledge/wiki-list/wiki-list')).WikiListPage,
  },

  // Videos, photo albums and podcasts
  PhotoBook: {
    segment: 'photo-book',
    load: async () => (await import('../pages/media/photo-book/photo-book')).PhotoBook,
  },
  PhotoBookAuditPage: {
    segment: 'photo-book-audit',
    load: async () => (await import('../pages/media/photo-book-audit/photo-book-audit')).PhotoBookAuditPage,
  },
  PhotoBookDetail: {
    segment: 'photo-book-detail',
    load: async () => (await import('../pages/media/photo-book-detail/photo-book-detail')).PhotoBookDetail,
  },
  PhotoBookFormPage: {
    segment: 'photo-book-form',
    load: async () => (await import('../pages/media/photo-book-form/photo-book-form')).PhotoBookFormPage,
  },
  PhotoBookPictureCommentsPage: {
    segment: 'photo-book-picture-comments',
    load: async () =>
      (await import('../pages/media/photo-book-picture-comments/photo-book-picture-comments'))
        .PhotoBookPictureCommentsPage,
  },
  PhotoBookPictureDetail: {
    segment: 'photo-book-picture-detail',
    load: async () =>
      (await import('../pages/media/photo-book-picture-detail/photo-book-picture-detail'))
        .PhotoBookPictureDetail,
  },
  Podcast: {
    segment: 'podcast',
    load: async () => (await import('../pages/media/podcast/podcast')).Podcast,
  },
  PodcastDetail: {
    segment: 'podcast-detail',
    load: async () => (await import('../pages/media/podcast-detail/podcast-detail')).PodcastDetail,
  },
  PodcastFormPage: {
    segment: 'podcast-form',
    load: async () => (await import('../pages/media/podcast-form/podcast-form')).PodcastFormPage,
  },
  Video: {
    segment: 'video',
    load: async () => (await import('../pages/media/video/video')).Video,
  },
  VideoAuditPage: {
    segment: 'video-audit',
    load: async () => (await import('../pages/media/video-audit/video-audit')).VideoAuditPage,
  },
  VideoDetail: {
    segment: 'video-detail',
    load: async () => (await import('../pages/media/video-detail/video-detail')).VideoDetail,
  },
  VideoFormPage: {
    segment: 'video-form',
    load: async () => (await import('../pages/media/video-form/video-form')).VideoFormPage,
  },

  // Tasks
  Task: { segment: 'task', load: async () => (await import('../pages/tasks/task/task')).Task },
  TaskDetailPage: {
    segment: 'task-detail',
    load: async () => (await import('../pages/tasks/task-detail/task-detail')).TaskDetailPage,
  },
  TaskFormPage: {
    segment: 'task-form',
    load: async () => (await import('../pages/tasks/task-form/task-form')).TaskFormPage,
  },

  // Event agenda
  EventParticipant: {
    segment: 'event-participant',
    load: async () => (await import('../pages/agenda/event-participant/event-participant')).EventParticipant,
  },
  Events: {
    segment: 'events',
    load: async () => (await import('../pages/agenda/events/events')).Events,
  },
  EventsDetailPage: {
    segment: 'events-detail',
    load: async () => (await import('../pages/agenda/events-detail/events-detail')).EventsDetailPage,
  },
  EventsFormPage: {
    segment: 'events-form',
    load: async () => (await import('../pages/agenda/events-form/events-form')).EventsFormPage,
  },
  MyFavoriteEvents: {
    segment: 'event-favorite',
    load: async () => (await import('../pages/agenda/event-favorite/event-favorite')).MyFavoriteEvents,
  },

  // Keywords, expertise and ranking
  Expertise: {
    segment: 'expertise',
    load: async () => (await import('../pages/skills/expertise/expertise')).Expertise,
  },
  ExpertiseDetailPage: {
    segment: 'expertise-detail',
    load: async () => (await import('../pages/skills/expertise-detail/expertise-detail')).ExpertiseDetailPage,
  },
  KeywordDetail: {
    segment: 'keyword-detail',
    load: async () => (await import('../pages/skills/keyword-detail/keyword-detail')).KeywordDetail,
  },
  KeywordResult: {
    segment: 'keyword-result',
    load: async () => (await import('../pages/skills/keyword-result/keyword-result')).KeywordResult,
  },
  KeywordScheduleMeetingPage: {
    segment: 'keyword-schedule-meeting',
    load: async () =>
      (await import('../pages/skills/keyword-schedule-meeting/keyword-schedule-meeting'))
        .KeywordScheduleMeetingPage,
  },
  Labels: { segment: 'keyword', load: async () => (await import('../pages/skills/keyword/keyword')).Labels },
  Ranking: {
    segment: 'ranking',
    load: async () => (await import('../pages/skills/ranking/ranking')).Ranking,
  },
  RankingDetailPage: {
    segment: 'ranking-detail',
    load: async () => (await import('../pages/skills/ranking-detail/ranking-detail')).RankingDetailPage,
  },
  RankingRulesPage: {
    segment: 'ranking-rules',
    load: async () => (await import('../pages/skills/ranking-rules/ranking-rules')).RankingRulesPage,
  },

  // Service desk
  ServiceDesk: {
    segment: 'service-desk-root',
    load: async () => (await import('../pages/service-desk/service-desk-root/service-desk-root')).ServiceDesk,
  },
  ServiceDeskAvaliationPage: {
    segment: 'service-desk-avaliation',
    load: async () =>
      (await import('../pages/service-desk/service-desk-avaliation/service-desk-avaliation'))
        .ServiceDeskAvaliationPage,
  },
  ServiceDeskDetailPage: {
    segment: 'service-desk-detail',
    load: async () =>
      (await import('../pages/service-desk/service-desk-detail/service-desk-detail')).ServiceDeskDetailPage,
  },
  ServiceDeskFormPage: {
    segment: 'service-desk-form',
    load: async () =>
      (await import('../pages/service-desk/service-desk-form/service-desk-form')).ServiceDeskFormPage,
  },
  ServiceDeskHome: {
    segment: 'service-desk',
    load: async () => (await import('../pages/service-desk/service-desk/service-desk')).ServiceDeskHome,
  },
  ServiceDeskPendingSolicitation: {
    segment: 'service-desk-pending-solicitation',
    load: async () =>
      (
        await import('../pages/service-desk/service-desk-pending-solicitation/service-desk-pending-solicitation')
      ).ServiceDeskPendingSolicitation,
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
    load: async () =>
      (await import('../pages/contact-us/contact-us-close-modal/contact-us-close-modal'))
        .ContactUsCloseModalPage,
  },
  ContactUsDetail: {
    segment: 'contact-us-detail',
    load: async () =>
      (await import('../pages/contact-us/contact-us-detail/contact-us-detail')).ContactUsDetail,
  },
  ContactUsFormPage: {
    segment: 'contact-us-form',
    load: async () => (await import('../pages/contact-us/contact-us-form/contact-us-form')).ContactUsFormPage,
  },
  ContactUsManagerCommentsPage: {
    segment: 'contact-us-manager-comments',
    load: async () =>
      (await import('../pages/contact-us/contact-us-manager-comments/contact-us-manager-comments'))
        .ContactUsManagerCommentsPage,
  },
  ContactUsMessagePage: {
    segment: 'contact-us-message',
    load: async () =>
      (await import('../pages/contact-us/contact-us-message/contact-us-message')).ContactUsMessagePage,
  },
  Contactus: {
    segment: 'contact-us',
    load: async () => (await import('../pages/contact-us/contact-us/contact-us')).Contactus,
  },

  // HR personal records
  ErpUserProfileAddress: { segment: 'erp-user-profile-address' },
  ErpUserProfileCnh: { segment: 'erp-user-profile-cnh' },
  ErpUserProfileCtps: { segment: 'erp-user-profile-ctps' },
  ErpUserProfileElectoralTitle: { segment: 'erp-user-profile-electoral-title' },
  ErpUserProfilePassport: { segment: 'erp-user-profile-passport' },
  ErpUserProfilePersonalData: { segment: 'erp-user-profile-personal-data' },
  ErpUserProfileRequests: { segment: 'erp-user-profile-requests' },
  ErpUserProfileRg: { segment: 'erp-user-profile-rg' },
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
  VacationsAviso: { segment: 'vacations-aviso' },
  VacationsDetailPage: { segment: 'vacations-detail' },
  VacationsFormPage: { segment: 'vacations-form' },
  VacationsHomePage: { segment: 'vacations-home' },
  VacationsInfoPage: { segment: 'vacations-info' },
  VacationsManagerPage: { segment: 'vacations-manager' },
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
  MeetingHostAppointment: { segment: 'meeting-host-appointment' },
  MeetingHostAppointmentCheckInPage: { segment: 'meeting-host-appointment-check-in' },
  MeetingHostAppointmentCheckOutPage: { segment: 'meeting-host-appointment-check-out' },
  MeetingHostConference: { segment: 'meeting-host-conference' },
  MeetingHostConferencePopoverPage: { segment: 'meeting-host-conference-popover' },
  MeetingHostFreeBusiness: { segment: 'meeting-host-free-business' },
  MeetingHostSlotPopoverPage: { segment: 'meeting-host-slot-popover' },
  MeetingHostSponsorPopoverPage: { segment: 'meeting-host-sponsor-popover' },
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
  : (typeof pages)[Name] extends { load: () => Promise<Type<infer Page>> }
    ? InputsOf<Page>
    : Params;

/** Page names also come from the server (menu, notices), so they are checked before use. */
export const isPageName = (name: string): name is PageName => Object.hasOwn(pages, name);

export const findPage = (name: string): PageEntry | undefined => (isPageName(name) ? pages[name] : undefined);

/** The pod that begins with the screen: most are named like it. */
export const podOf = (name: PageName): string => findPage(name)?.pod ?? name;

export const pageNameOfSegment = (segment: string): PageName | undefined =>
  (Object.keys(pages) as PageName[]).find((name) => pages[name].segment === segment);
