import type { InputSignalWithTransform, Type } from '@angular/core';

/**
 * Loads the code of a page. Returns all exports of its file, in which the app looks for a class with the name of the
 * page. If the class has another name, the function must return the class itself.
 */
type LoadCode = () => Promise<unknown>;

type RegistryEntry =
  | LoadCode
  | {
      readonly load: LoadCode;
      /**
       * The last part of the page's address, which is also the name of its folder. Only needed if it differs from the
       * page's name.
       */
      readonly segment?: string;
      /** The menu entry that opens this page. Only needed if the entry opens different pages for different users. */
      readonly pod?: string;
    };

/** All pages by name. A page's code is loaded when the page opens for the first time. */
export const pages = {
  FormUpdateEntityPage: () => import('../pages/pickers/form-update-entity/form-update-entity'),
  MentionPage: () => import('../shared/message-bar/mention'),
  NotificationsPage: () => import('../pages/notifications/notifications/notifications'),
  SelectTags: () => import('../pages/pickers/select-tags/select-tags'),
  SelectUserPage: () => import('../pages/pickers/select-user/select-user'),
  SearchPage: () => import('../pages/search/search/search'),
  WelcomeScreenPage: () => import('../pages/welcome/welcome-screen/welcome-screen'),

  ChangePasswordPage: () => import('../pages/sign-in/change-password/change-password'),
  ConnectionErrorPage: () => import('../pages/sign-in/connection-error/connection-error'),
  ForgotModalPage: () => import('../pages/sign-in/forgot-modal/forgot-modal'),
  ForgotPage: () => import('../pages/sign-in/forgot/forgot'),
  Login: () => import('../pages/sign-in/login/login'),
  Signup: () => import('../pages/sign-in/signup/signup'),
  SignupDetailPage: () => import('../pages/sign-in/signup-detail/signup-detail'),

  Nuvra: () => import('../pages/feed/nuvra/nuvra'),
  NuvraDetail: () => import('../pages/feed/nuvra-detail/nuvra-detail'),
  NuvraFormPage: () => import('../pages/feed/nuvra-form/nuvra-form'),
  NuvraLikers: () => import('../pages/feed/nuvra-likers/nuvra-likers'),
  NuvraParseLinkPage: () => import('../pages/feed/nuvra-parse-link/nuvra-parse-link'),
  WorkGroup: () => import('../pages/work-groups/work-group/work-group'),
  WorkGroupAddUserPage: () => import('../pages/work-groups/work-group-add-user/work-group-add-user'),
  WorkGroupDetail: () => import('../pages/work-groups/work-group-detail/work-group-detail'),
  WorkGroupForm: () => import('../pages/work-groups/work-group-form/work-group-form'),
  WorkGroupUsersListPage: () => import('../pages/work-groups/work-group-users-list/work-group-users-list'),

  Birthday: () => import('../pages/people/birthday/birthday'),
  CompanyCatalog: () => import('../pages/people/company-catalog/company-catalog'),
  CompanyCatalogDetailPage: () => import('../pages/people/company-catalog-detail/company-catalog-detail'),
  Directory: () => import('../pages/people/directory/directory'),
  DirectoryBirthday: () => import('../pages/people/directory-birthday/directory-birthday'),
  DirectoryDetail: () => import('../pages/people/directory-detail/directory-detail'),
  Team: () => import('../pages/people/team/team'),
  TeamMembersPage: () => import('../pages/people/team-members/team-members'),

  DirectoryFormPage: () => import('../pages/profile/directory-form/directory-form'),
  DirectoryUpdateCompanyDepartmentPage: () =>
    import('../pages/profile/directory-update-company-department/directory-update-company-department'),
  DirectoryUpdateCompanyPage: () =>
    import('../pages/profile/directory-update-company/directory-update-company'),
  DirectoryUpdateDepartmentPage: () =>
    import('../pages/profile/directory-update-department/directory-update-department'),
  DirectoryUpdateJobTitlePage: () =>
    import('../pages/profile/directory-update-job-title/directory-update-job-title'),
  DirectoryUpdatePasswordPage: () =>
    import('../pages/profile/directory-update-password/directory-update-password'),
  DirectoryUpdateTagsPage: () => import('../pages/profile/directory-update-tags/directory-update-tags'),

  Message: () => import('../pages/chat/message/message'),
  MessageAddMember: () => import('../pages/chat/message-add-member/message-add-member'),
  MessageDetailPage: () => import('../pages/chat/message-detail/message-detail'),
  MessageForm: () => import('../pages/chat/message-form/message-form'),
  MessageMemberList: () => import('../pages/chat/message-member-list/message-member-list'),
  MessageVideoPlayPage: () => import('../pages/chat/message-video-play/message-video-play'),

  Blog: () => import('../pages/publishing/blog/blog'),
  BlogDetail: () => import('../pages/publishing/blog-detail/blog-detail'),
  BlogPostDetail: () => import('../pages/publishing/blog-post-detail/blog-post-detail'),
  BlogPostForm: () => import('../pages/publishing/blog-post-form/blog-post-form'),
  News: () => import('../pages/publishing/news/news'),
  NewsAuditPage: () => import('../pages/publishing/news-audit/news-audit'),
  NewsDetail: () => import('../pages/publishing/news-detail/news-detail'),
  NewsFormPage: async () => (await import('../pages/publishing/news-form/news-form')).NewsForm,

  Cms: () => import('../pages/knowledge/cms/cms'),
  CmsDetail: () => import('../pages/knowledge/cms-detail/cms-detail'),
  CmsFileDetail: () => import('../pages/knowledge/cms-file-detail/cms-file-detail'),
  CmsFolderFormPage: () => import('../pages/knowledge/cms-folder-form/cms-folder-form'),
  Links: () => import('../pages/knowledge/links/links'),
  Poll: () => import('../pages/polls/poll/poll'),
  PollAudit: () => import('../pages/polls/poll-audit/poll-audit'),
  PollDetail: () => import('../pages/polls/poll-detail/poll-detail'),
  Wiki: () => import('../pages/knowledge/wiki/wiki'),
  WikiDetailPage: { load: () => import('../pages/knowledge/wiki-detail/wiki-detail'), pod: 'Wiki' },
  WikiFormPage: () => import('../pages/knowledge/wiki-form/wiki-form'),
  WikiListPage: { load: () => import('../pages/knowledge/wiki-list/wiki-list'), pod: 'Wiki' },

  PhotoBook: () => import('../pages/media/photo-book/photo-book'),
  PhotoBookAuditPage: () => import('../pages/media/photo-book-audit/photo-book-audit'),
  PhotoBookDetail: () => import('../pages/media/photo-book-detail/photo-book-detail'),
  PhotoBookFormPage: () => import('../pages/media/photo-book-form/photo-book-form'),
  PhotoBookPictureCommentsPage: () =>
    import('../pages/media/photo-book-picture-comments/photo-book-picture-comments'),
  PhotoBookPictureDetail: () => import('../pages/media/photo-book-picture-detail/photo-book-picture-detail'),
  Podcast: () => import('../pages/media/podcast/podcast'),
  PodcastDetail: () => import('../pages/media/podcast-detail/podcast-detail'),
  PodcastFormPage: () => import('../pages/media/podcast-form/podcast-form'),
  Video: () => import('../pages/media/video/video'),
  VideoAuditPage: () => import('../pages/media/video-audit/video-audit'),
  VideoDetail: () => import('../pages/media/video-detail/video-detail'),
  VideoFormPage: () => import('../pages/media/video-form/video-form'),

  Task: () => import('../pages/tasks/task/task'),
  TaskDetailPage: () => import('../pages/tasks/task-detail/task-detail'),
  TaskFormPage: () => import('../pages/tasks/task-form/task-form'),

  EventParticipant: () => import('../pages/agenda/event-participant/event-participant'),
  Events: () => import('../pages/agenda/events/events'),
  EventsDetailPage: () => import('../pages/agenda/events-detail/events-detail'),
  EventsFormPage: () => import('../pages/agenda/events-form/events-form'),
  MyFavoriteEvents: {
    segment: 'event-favorite',
    load: () => import('../pages/agenda/event-favorite/event-favorite'),
  },

  Expertise: () => import('../pages/skills/expertise/expertise'),
  ExpertiseDetailPage: () => import('../pages/skills/expertise-detail/expertise-detail'),
  KeywordDetail: () => import('../pages/skills/keyword-detail/keyword-detail'),
  KeywordResult: () => import('../pages/skills/keyword-result/keyword-result'),
  KeywordScheduleMeetingPage: () =>
    import('../pages/skills/keyword-schedule-meeting/keyword-schedule-meeting'),
  Labels: { segment: 'keyword', load: () => import('../pages/skills/keyword/keyword') },
  Ranking: () => import('../pages/skills/ranking/ranking'),
  RankingDetailPage: () => import('../pages/skills/ranking-detail/ranking-detail'),
  RankingRulesPage: () => import('../pages/skills/ranking-rules/ranking-rules'),

  ServiceDesk: {
    segment: 'service-desk-root',
    load: () => import('../pages/service-desk/service-desk-root/service-desk-root'),
  },
  ServiceDeskAvaliationPage: () =>
    import('../pages/service-desk/service-desk-avaliation/service-desk-avaliation'),
  ServiceDeskDetailPage: () => import('../pages/service-desk/service-desk-detail/service-desk-detail'),
  ServiceDeskFormPage: () => import('../pages/service-desk/service-desk-form/service-desk-form'),
  ServiceDeskHome: {
    segment: 'service-desk',
    load: () => import('../pages/service-desk/service-desk/service-desk'),
  },
  ServiceDeskPendingSolicitation: () =>
    import('../pages/service-desk/service-desk-pending-solicitation/service-desk-pending-solicitation'),

  // Opens the same page as `ServiceDeskDetailPage`, which displays buttons to approve or refuse a ticket if it waits
  // for the user's approval.
  ServiceDeskPendingSolicitationDetail: async () =>
    (await import('../pages/service-desk/service-desk-detail/service-desk-detail')).ServiceDeskDetailPage,

  ContactUsCloseModalPage: () => import('../pages/contact-us/contact-us-close-modal/contact-us-close-modal'),
  ContactUsDetail: () => import('../pages/contact-us/contact-us-detail/contact-us-detail'),
  ContactUsFormPage: () => import('../pages/contact-us/contact-us-form/contact-us-form'),
  ContactUsManagerCommentsPage: () =>
    import('../pages/contact-us/contact-us-manager-comments/contact-us-manager-comments'),
  ContactUsMessagePage: () => import('../pages/contact-us/contact-us-message/contact-us-message'),
  Contactus: { segment: 'contact-us', load: () => import('../pages/contact-us/contact-us/contact-us') },

  ErpUserProfileAddress: () =>
    import('../pages/hr-records/erp-user-profile-address/erp-user-profile-address'),
  ErpUserProfileCnh: () => import('../pages/hr-records/erp-user-profile-cnh/erp-user-profile-cnh'),
  ErpUserProfileCtps: () => import('../pages/hr-records/erp-user-profile-ctps/erp-user-profile-ctps'),
  ErpUserProfileElectoralTitle: () =>
    import('../pages/hr-records/erp-user-profile-electoral-title/erp-user-profile-electoral-title'),
  ErpUserProfilePassport: () =>
    import('../pages/hr-records/erp-user-profile-passport/erp-user-profile-passport'),
  ErpUserProfilePersonalData: () =>
    import('../pages/hr-records/erp-user-profile-personal-data/erp-user-profile-personal-data'),
  ErpUserProfileRequests: () =>
    import('../pages/hr-records/erp-user-profile-requests/erp-user-profile-requests'),
  ErpUserProfileRg: () => import('../pages/hr-records/erp-user-profile-rg/erp-user-profile-rg'),
  ErpUserProfileSelectCity: () =>
    import('../pages/hr-records/erp-user-profile-select-city/erp-user-profile-select-city'),

  ErpBenefits: () => import('../pages/benefits/erp-benefits/erp-benefits'),
  ErpBenefitsValeTransportePage: () =>
    import('../pages/benefits/erp-benefits-vale-transporte/erp-benefits-vale-transporte'),
  ErpRequests: () => import('../pages/benefits/erp-requests/erp-requests'),
  ErpRequestsDetail: () => import('../pages/benefits/erp-requests-detail/erp-requests-detail'),
  ErpRequestsFormPage: () => import('../pages/benefits/erp-requests-form/erp-requests-form'),
  ErpUserProfileDependents: () =>
    import('../pages/benefits/erp-user-profile-dependents/erp-user-profile-dependents'),
  ErpUserProfileDependentsForm: () =>
    import('../pages/benefits/erp-user-profile-dependents-form/erp-user-profile-dependents-form'),

  Vacations: () => import('../pages/vacations/vacations/vacations'),
  VacationsAviso: () => import('../pages/vacations/vacations-aviso/vacations-aviso'),
  VacationsDetailPage: () => import('../pages/vacations/vacations-detail/vacations-detail'),
  VacationsFormPage: () => import('../pages/vacations/vacations-form/vacations-form'),
  VacationsHomePage: {
    load: () => import('../pages/vacations/vacations-home/vacations-home'),
    pod: 'Vacations',
  },
  VacationsInfoPage: () => import('../pages/vacations/vacations-info/vacations-info'),
  VacationsManagerPage: () => import('../pages/vacations/vacations-manager/vacations-manager'),
  VacationsRecibo: () => import('../pages/vacations/vacations-recibo/vacations-recibo'),
  VacationsTabsPage: {
    load: () => import('../pages/vacations/vacations-tabs/vacations-tabs'),
    pod: 'Vacations',
  },
  VacationsTeamPage: () => import('../pages/vacations/vacations-team/vacations-team'),

  Paycheck: () => import('../pages/pay-documents/paycheck/paycheck'),
  PaycheckDetailsPage: () => import('../pages/pay-documents/paycheck-details/paycheck-details'),
  PaycheckRendimentoPage: () => import('../pages/pay-documents/paycheck-rendimento/paycheck-rendimento'),
  TimeCard: { segment: 'timecard', load: () => import('../pages/time-card/timecard/timecard') },
  TimeCardAbonoDetailPage: () => import('../pages/time-card/time-card-abono-detail/time-card-abono-detail'),
  TimeCardAbonoForm: () => import('../pages/time-card/time-card-abono-form/time-card-abono-form'),
  TimeCardBatidaDetailPage: () =>
    import('../pages/time-card/time-card-batida-detail/time-card-batida-detail'),
  TimeCardBatidaFormPage: () => import('../pages/time-card/time-card-batida-form/time-card-batida-form'),
  TimeCardGradeHorarioAtualDetailPage: () =>
    import('../pages/time-card/time-card-grade-horario-atual-detail/time-card-grade-horario-atual-detail'),
  TimeCardGradeHorarioDetailPage: () =>
    import('../pages/time-card/time-card-grade-horario-detail/time-card-grade-horario-detail'),
  TimeCardHome: { load: () => import('../pages/time-card/time-card-home/time-card-home'), pod: 'TimeCard' },
  TimeCardManagerRequestsPage: () =>
    import('../pages/time-card/time-card-manager-requests/time-card-manager-requests'),
  TimeCardMyRequestsPage: () => import('../pages/time-card/time-card-my-requests/time-card-my-requests'),
  TimeCardMyTeamDetailPage: () =>
    import('../pages/time-card/time-card-my-team-detail/time-card-my-team-detail'),
  TimeCardMyTeamPage: () => import('../pages/time-card/time-card-my-team/time-card-my-team'),
  TimeCardPopover: () => import('../pages/time-card/time-card-popover/time-card-popover'),
  TimeCardTabs: { load: () => import('../pages/time-card/time-card-tabs/time-card-tabs'), pod: 'TimeCard' },

  Adf: () => import('../pages/evaluations/adf/adf'),
  AdfDetail: () => import('../pages/evaluations/adf-detail/adf-detail'),
  AdfManagerAnswer: () => import('../pages/evaluations/adf-manager-answer/adf-manager-answer'),
  AdfTeamManager: () => import('../pages/evaluations/adf-team-manager/adf-team-manager'),
  AdfUserResult: () => import('../pages/evaluations/adf-user-result/adf-user-result'),
  JobOpportunity: () => import('../pages/job-openings/job-opportunity/job-opportunity'),
  JobOpportunityDetailPage: () =>
    import('../pages/job-openings/job-opportunity-detail/job-opportunity-detail'),
  JobOpportunityFormPage: () => import('../pages/job-openings/job-opportunity-form/job-opportunity-form'),
  JobOpportunityUsersPage: () => import('../pages/job-openings/job-opportunity-users/job-opportunity-users'),
  Warehouse: () => import('../pages/indicators/warehouse/warehouse'),
  WarehouseDatamartPage: () => import('../pages/indicators/warehouse-datamart/warehouse-datamart'),
  WarehouseIndicatorsPage: () => import('../pages/indicators/warehouse-indicators/warehouse-indicators'),

  ChangeFlight: {
    segment: 'logistic-change-flight',
    load: () => import('../pages/conference/logistic-change-flight/logistic-change-flight'),
  },
  LogisticHost: () => import('../pages/conference/logistic-host/logistic-host'),
  MeetingAvaliation: () => import('../pages/conference/meeting-avaliation/meeting-avaliation'),
  MeetingAvaliationDashboardPage: () =>
    import('../pages/conference/meeting-avaliation-dashboard/meeting-avaliation-dashboard'),
  MeetingConferenceAvaliationPage: () =>
    import('../pages/conference/meeting-conference-avaliation/meeting-conference-avaliation'),
  MeetingConferenceCatalog: () =>
    import('../pages/conference/meeting-conference-catalog/meeting-conference-catalog'),
  MeetingConferenceDetailPage: () =>
    import('../pages/conference/meeting-conference-detail/meeting-conference-detail'),
  MeetingHostAppointment: () =>
    import('../pages/conference/meeting-host-appointment/meeting-host-appointment'),
  MeetingHostAppointmentCheckInPage: () =>
    import('../pages/conference/meeting-host-appointment-check-in/meeting-host-appointment-check-in'),
  MeetingHostAppointmentCheckOutPage: () =>
    import('../pages/conference/meeting-host-appointment-check-out/meeting-host-appointment-check-out'),
  MeetingHostConference: () => import('../pages/conference/meeting-host-conference/meeting-host-conference'),
  MeetingHostConferencePopoverPage: () =>
    import('../pages/conference/meeting-host-conference-popover/meeting-host-conference-popover'),
  MeetingHostFreeBusiness: () =>
    import('../pages/conference/meeting-host-free-business/meeting-host-free-business'),
  MeetingHostSlotPopoverPage: () =>
    import('../pages/conference/meeting-host-slot-popover/meeting-host-slot-popover'),
  MeetingHostSponsorPopoverPage: () =>
    import('../pages/conference/meeting-host-sponsor-popover/meeting-host-sponsor-popover'),
  MeetingOneToOneAvaliationPage: () =>
    import('../pages/conference/meeting-one-to-one-avaliation/meeting-one-to-one-avaliation'),
  MeetingSponsorsMaster: () => import('../pages/conference/meeting-sponsors-master/meeting-sponsors-master'),
  MeetingWhatsOn: () => import('../pages/conference/meeting-whats-on/meeting-whats-on'),
  MeetingWhatsOnDetail: () => import('../pages/conference/meeting-whats-on-detail/meeting-whats-on-detail'),
} satisfies Record<string, RegistryEntry>;

export type PageName = keyof typeof pages;

export type Params = Record<string, unknown>;

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- nothing else matches every input
type InputValue<Field> = Field extends InputSignalWithTransform<any, infer Value> ? Value : never;

/** The parameters of a page are its inputs. All are optional. */
export type InputsOf<Page> = {
  [Name in keyof Page as [InputValue<Page[Name]>] extends [never] ? never : Name]?:
    InputValue<Page[Name]> | undefined;
};

type LoadedModule<Registered> = Registered extends () => Promise<infer Loaded>
  ? Loaded
  : Registered extends { load: () => Promise<infer Loaded> }
    ? Loaded
    : never;

/** The class of a page, found in its module by the page's name. */
type PageClass<Name extends PageName, Loaded = LoadedModule<(typeof pages)[Name]>> =
  Loaded extends Type<infer Page>
    ? Page
    : Name extends keyof Loaded
      ? Loaded[Name] extends Type<infer Page>
        ? Page
        : never
      : never;

/**
 * The parameters of a page. Any parameters are allowed if a `PageChooser` decides which page opens, or if the page's
 * name is only known at run time.
 */
export type ParamsOf<Name extends PageName> = PageName extends Name
  ? Params
  : [PageClass<Name>] extends [never]
    ? Params
    : InputsOf<PageClass<Name>>;

/** Returns undefined for unknown pages. The server's menu and notifications can contain such names. */
const findPageInRegistry = (name: string): RegistryEntry | undefined =>
  Object.hasOwn(pages, name) ? pages[name as PageName] : undefined;

export interface PageWithParams {
  name: PageName;
  params: Params;
}

/**
 * Decides which page a menu entry opens, if this depends on the user. The function is exported under the name of the
 * page, in place of the page's class. It may call `inject`, and creates its result with `toPageWithParams`.
 */
export type PageChooser = (params: Params) => Promise<PageWithParams>;

export const toPageWithParams = <Name extends PageName>(
  name: Name,
  params?: ParamsOf<Name>,
): PageWithParams => ({
  name,
  params: params ?? {},
});

/** Returns the function that loads the page's code, or undefined if there is no such page. */
export function findLoadFunctionOfPage(name: string): LoadCode | undefined {
  const entry = findPageInRegistry(name);
  return typeof entry === 'function' ? entry : entry?.load;
}

/** Loads the page's class, or the `PageChooser` that is registered in its place. */
export async function loadPageClass(name: PageName): Promise<Type<unknown> | PageChooser | undefined> {
  const loaded = await findLoadFunctionOfPage(name)?.();
  return typeof loaded === 'function'
    ? (loaded as Type<unknown>)
    : (loaded as Record<string, Type<unknown> | PageChooser>)?.[name];
}

/** Returns the name of the menu entry that opens this page. Most menu entries have the same name as their page. */
export function getMenuEntryNameOfPage(name: PageName): string {
  const entry = findPageInRegistry(name);
  return (typeof entry === 'object' && entry?.pod) || name;
}

/** Returns the page's name in the browser's address: "news-detail" for "NewsDetailPage". */
export function getPageSegment(name: PageName): string {
  const entry = findPageInRegistry(name);
  return (
    (typeof entry === 'object' && entry?.segment) ||
    name
      .replace(/Page$/, '')
      .replace(/([a-z0-9])([A-Z])/g, '$1-$2')
      .toLowerCase()
  );
}

export const findPageBySegment = (segment: string): PageName | undefined =>
  (Object.keys(pages) as PageName[]).find((name) => getPageSegment(name) === segment);
