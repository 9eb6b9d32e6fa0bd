import type { Page } from '@playwright/test';
import { getPageSegment, type PageName } from '../src/navigation/page-registry.ts';

/** How the accessibility checks open a page. */
interface Stop {
  as: 'root' | 'push' | 'dialog' | 'popover';
  params: object;
  /**
   * The server calls that return records for the page's parameters, by the name of the parameter. If a call returns a
   * list, its first record is used.
   */
  records?: Record<string, string>;
  /** Makes hidden parts of the page visible, so that the accessibility checks include them. */
  uncover?: ((page: Page) => Promise<void>) | undefined;
  /** The page that is displayed instead, if the requested page redirects to another page. */
  shows?: PageName;
}

const opener =
  (as: Stop['as']) =>
  (params: object = {}, uncover?: Stop['uncover']): Stop => ({ as, params, uncover });
/** A page that opens without a page below it. */
const first = opener('root');
/** A page that opens on top of another page, with a Back button. */
const next = opener('push');
const dialog = opener('dialog');
const choice = opener('popover');

const person = { id: 2, name: 'Bruno Lima' };
const forgot = { id: 2, userId: 2, name: 'Bruno Lima', email: 'bruno@example.org' };
const keyword = { id: 1, name: 'qualidade' };
const ticket = {
  id: 4097,
  taskId: 904_097,
  number: '4097',
  category: 'Acessos',
  description: 'Primeiro acesso',
  status: 'Aprovação em andamento',
};
const day = '2026-05-04';

/** All pages of the app by subject and name, with the parameters that the pages need. */
export const tour: Record<string, Partial<Record<PageName, Stop>>> = {
  'the sign-in': {
    Login: first(),
    ConnectionErrorPage: first(),
    ForgotPage: dialog(),
    ForgotModalPage: dialog({ forgotObject: forgot }),
    ChangePasswordPage: dialog({ forgotObject: forgot }),
    Signup: dialog(),
    SignupDetailPage: dialog({ newUser: { username: 'ze@example.org', temporaryImageArray: '' } }),
  },
  'alerts and popovers': {
    NotificationsPage: dialog(),
    SearchPage: dialog({ searchTerm: 'ana' }),
    WelcomeScreenPage: dialog({ welcomeList: [{ id: 1, title: 'Oi', message: '<p>Oi</p>' }], podId: 0 }),
    SelectTags: dialog(),
    SelectUserPage: dialog(),
    FormUpdateEntityPage: dialog(),
    MentionPage: choice(),
  },
  'the feed and work groups': {
    Nuvra: first(),
    NuvraDetail: next({ id: 1 }),
    NuvraFormPage: dialog(),
    NuvraLikers: next({ id: 34 }),
    NuvraParseLinkPage: dialog(),
    WorkGroup: first(),
    WorkGroupAddUserPage: dialog({ workGroupId: 1 }),
    WorkGroupDetail: next({ id: 20 }),
    WorkGroupForm: dialog(),
    WorkGroupUsersListPage: { ...next(), records: { workGroup: '/group/workGroup/20' } },
  },
  people: {
    Birthday: first(),
    CompanyCatalog: first(),
    CompanyCatalogDetailPage: next({ selectedCompany: { id: 1 } }),
    Directory: first(),
    DirectoryBirthday: next(),
    DirectoryDetail: next({ id: 5 }),
    Team: first(),
    TeamMembersPage: next({ selectedTeam: { id: 2, name: 'Tecnologia' } }),
  },
  'the user’s own profile': {
    DirectoryFormPage: dialog({ selectedUser: { ...person, description: '<p>Oi!</p>' } }),
    DirectoryUpdateCompanyDepartmentPage: dialog({ companyId: 1 }),
    DirectoryUpdateCompanyPage: dialog(),
    DirectoryUpdateDepartmentPage: dialog({ companyDepartmentId: 1 }),
    DirectoryUpdateJobTitlePage: dialog(),
    DirectoryUpdatePasswordPage: dialog({ selectedUser: person }),
    DirectoryUpdateTagsPage: dialog(),
  },
  conversations: {
    Message: first(),
    MessageAddMember: dialog({ chatId: 1 }),
    MessageDetailPage: next({ idChat: 1 }),
    MessageForm: dialog(),
    MessageMemberList: next({ postId: 1, isUsersPostViewers: true }),
    MessageVideoPlayPage: dialog({
      msg: { id: 1, createdBy: person, attachment: { id: 1, s3FileName: 'https://localhost/x.mp4' } },
    }),
  },
  'news and blogs': {
    Blog: first(),
    BlogDetail: next({ id: 1 }),
    BlogPostDetail: next({ id: 1, blogId: 1 }),
    BlogPostForm: dialog({ blogId: 1 }),
    News: first(),
    NewsAuditPage: next({ selectedNews: { id: 2 } }),
    NewsDetail: next({ id: 2 }),
    NewsFormPage: dialog({ id: 6 }),
  },
  'documents and the wiki': {
    Cms: first(),
    CmsDetail: next({ id: 1 }),
    CmsFileDetail: next({ id: 1 }),
    CmsFolderFormPage: dialog(),
    Links: first(),
    Wiki: { ...first(), shows: 'WikiDetailPage' },
    WikiDetailPage: next({ id: 1 }),
    WikiFormPage: dialog({ id: 1 }),
    WikiListPage: first(),
  },
  'polls and tasks': {
    Poll: first(),
    PollAudit: { ...next(), records: { selectedPoll: '/poll/1?projection=FULL' } },
    PollDetail: next({ id: 1 }),
    Task: first(),
    TaskDetailPage: next({ id: 3 }),
    TaskFormPage: dialog(),
  },
  'videos, photos and podcasts': {
    PhotoBook: first(),
    PhotoBookAuditPage: next({ selectedPhotoBook: { id: 1 } }),
    PhotoBookDetail: next({ id: 1 }),
    PhotoBookFormPage: dialog({ photobookId: 1 }),
    PhotoBookPictureCommentsPage: dialog({ pictureId: 502 }),
    PhotoBookPictureDetail: dialog({ selectedPhotoBookPictures: [{ id: 1, title: 'Foto' }] }),
    Podcast: first(),
    PodcastDetail: next({ id: 1 }),
    PodcastFormPage: dialog(),
    Video: first(),
    VideoAuditPage: next({ selectedVideoDetail: { id: 1 } }),
    VideoDetail: next({ id: 1 }),
    VideoFormPage: dialog(),
  },
  'the agenda': {
    EventParticipant: first({}, (page) => page.locator('page-event-participant ion-select').waitFor()),
    Events: first(),
    EventsDetailPage: next({ id: 1 }),
    EventsFormPage: dialog(),
    MyFavoriteEvents: first(),
  },
  'interests and rankings': {
    Expertise: first(),
    ExpertiseDetailPage: next({ selectedExpertise: { id: 1, title: 'Mestre do Molho' } }),
    KeywordDetail: next({ selectedKeyWord: keyword }),
    KeywordResult: next({ selectedKeyWord: { ...keyword, podType: 'CMS' } }),
    KeywordScheduleMeetingPage: dialog({ selectedUser: person, selectedKeyword: keyword }),
    Labels: first(),
    Ranking: first(),
    RankingDetailPage: next({ selectedRanking: { id: 1, title: 'Verão sem Acidentes' } }),
    RankingRulesPage: dialog(),
  },
  'the service desk': {
    ServiceDesk: first(),
    ServiceDeskAvaliationPage: dialog({ selectedService: { id: 1, surveyKind: 'TI' } }),
    ServiceDeskDetailPage: dialog({ selectedService: ticket }),
    ServiceDeskFormPage: dialog({}, async (page) => {
      // Select a category, so that the form shows its fields.
      for (const [level, option] of ['Tecnologia', 'Acessos', 'Pasta de rede'].entries()) {
        await page.locator('page-service-desk-form ion-select').nth(level).click();
        await page.locator('ion-alert').getByText(option, { exact: true }).click();
        await page.getByRole('button', { name: 'Selecionar' }).click();
        await page.locator('ion-alert').waitFor({ state: 'detached' });
      }
      await page.getByRole('textbox', { name: 'Caminho da pasta' }).waitFor();
    }),
    ServiceDeskHome: first(),
    ServiceDeskPendingSolicitation: first(),
    ServiceDeskPendingSolicitationDetail: {
      ...dialog({
        selectedService: { ...ticket, id: 4100, taskId: 4100, approvalId: 504_100, number: '4100' },
      }),
      shows: 'ServiceDeskDetailPage',
    },
  },
  'reports to the ombudsman': {
    ContactUsCloseModalPage: dialog({ selectedContactUs: { id: 1, status: 'INPROGRESS' } }),
    ContactUsDetail: next({ id: 1 }),
    ContactUsFormPage: dialog(),
    ContactUsManagerCommentsPage: next({ selectedContactUs: { id: 4 } }),
    ContactUsMessagePage: next(),
    Contactus: first(),
  },
  'personal data at HR': {
    ErpUserProfileAddress: dialog(),
    ErpUserProfileCnh: dialog(),
    ErpUserProfileCtps: dialog(),
    ErpUserProfileElectoralTitle: dialog(),
    ErpUserProfilePassport: dialog(),
    ErpUserProfilePersonalData: dialog(),
    ErpUserProfileRequests: first(),
    ErpUserProfileRg: dialog(),
    ErpUserProfileSelectCity: dialog(),
  },
  'dependents and benefits': {
    ErpBenefits: first(),
    ErpBenefitsValeTransportePage: dialog({ loggedUser: { companyId: 1 } }),
    ErpRequests: first(),
    ErpRequestsDetail: dialog({ id: 14, tipoString: 'Previdência Privada' }),
    ErpRequestsFormPage: dialog({ requestType: 'seguroVida' }),
    ErpUserProfileDependents: next(),
    ErpUserProfileDependentsForm: dialog(),
  },
  vacations: {
    Vacations: { ...first(), shows: 'VacationsTabsPage' },
    VacationsAviso: dialog({ feriasDataId: 40 }),
    VacationsDetailPage: dialog({ vacation: { id: 4, status: 'APPROVED' } }),
    VacationsFormPage: dialog(
      { vacation: { id: 6, status: 'INCOMPLETE_PERIOD', erpConfiguration: { maxPeriodos: 3 } } },
      (page) => page.locator('page-vacations-form ion-toggle').nth(1).click(),
    ),
    VacationsHomePage: first(),
    VacationsInfoPage: next(),
    VacationsManagerPage: first({ hasUserForManager: true }),
    VacationsRecibo: dialog({ feriasDataId: 40 }),
    VacationsTabsPage: first({ hasUserForManager: true }),
    VacationsTeamPage: first({}, (page) => page.getByRole('button', { name: 'Abrir' }).first().click()),
  },
  'the time card': {
    TimeCard: { ...first(), shows: 'TimeCardTabs' },
    TimeCardAbonoDetailPage: dialog({ id: 1, managerId: 0 }),
    TimeCardAbonoForm: dialog({ abono: { type: 'ATRASO', day, atraso: '01:20' } }),
    TimeCardBatidaDetailPage: dialog({ id: 12, managerId: 0 }),
    TimeCardBatidaFormPage: dialog({
      batida: { userId: 2, userManagerId: 0, day, ordemBatida: '2', otherPunchTime: '08:00' },
    }),
    TimeCardGradeHorarioAtualDetailPage: dialog({ user: { ...person, companyId: 1 } }),
    TimeCardGradeHorarioDetailPage: dialog({ id: 2 }),
    TimeCardHome: first(),
    TimeCardManagerRequestsPage: first(),
    TimeCardMyRequestsPage: first(),
    TimeCardMyTeamDetailPage: dialog({ selectedUser: { id: 1, userId: 1, name: 'Ana Souza' } }),
    TimeCardMyTeamPage: first(),
    TimeCardPopover: choice({ availableMonths: [{ date: '2026-05-01', monthYearString: 'Maio/2026' }] }),
    TimeCardTabs: first(),
  },
  'pay documents': {
    Paycheck: first(),
    PaycheckDetailsPage: next({ selectedPaycheck: { id: 200 } }),
    PaycheckRendimentoPage: next({ selectedPaycheck: { id: 212 } }),
  },
  evaluations: {
    Adf: first(),
    AdfDetail: next({ id: 1 }),
    AdfManagerAnswer: dialog({ id: 20_019 }),
    AdfTeamManager: first(),
    AdfUserResult: dialog({ id: 10_002, userId: 2 }),
  },
  'job openings and indicators': {
    JobOpportunity: first(),
    JobOpportunityDetailPage: next({ id: 7 }),
    JobOpportunityFormPage: dialog(),
    JobOpportunityUsersPage: next({ items: [person] }),
    Warehouse: first(),
    WarehouseDatamartPage: next({ selectedDatamart: { id: 1, title: 'Vendas' } }),
    WarehouseIndicatorsPage: next({ selectedIndicator: { id: 1, title: 'Pedidos' } }),
  },
  'a conference': {
    MeetingAvaliation: first(),
    MeetingAvaliationDashboardPage: next({ meetingId: 1 }),
    MeetingConferenceAvaliationPage: dialog({
      selectedConferenceEval: { id: 1002, type: 'CONTENT', status: 'PENDING_ALL', title: 'Abertura' },
    }),
    MeetingConferenceCatalog: first(),
    MeetingConferenceDetailPage: next({ selectedConference: { id: 2 }, selectedMeeting: { id: 1 } }),
    MeetingOneToOneAvaliationPage: dialog({
      selectedOneToOneEval: { id: 1, type: 'ONE_TO_ONE', status: 'PENDING_ALL' },
    }),
    MeetingSponsorsMaster: first(),
    MeetingWhatsOn: first(),
    MeetingWhatsOnDetail: {
      ...next(),
      records: { conference: '/meeting/whatson/conference/list?date=04/05/2026 10:00:00' },
    },
  },
  'the staff of a conference': {
    ChangeFlight: first(),
    LogisticHost: first(),
    MeetingHostAppointment: first(),
    MeetingHostAppointmentCheckInPage: first(),
    MeetingHostAppointmentCheckOutPage: first(),
    MeetingHostConference: first(),
    MeetingHostConferencePopoverPage: choice({ slot: { hourGroup: 305 } }),
    MeetingHostFreeBusiness: first(),
    MeetingHostSlotPopoverPage: choice({ sponsorId: 20 }),
    MeetingHostSponsorPopoverPage: choice(),
  },
};

/** Waits until the page has loaded and its animations have ended, because a page ignores taps while it slides in. */
export const settle = (page: Page) =>
  page.waitForFunction(
    () =>
      !document.querySelector(
        'ion-loading, .ion-page[style*="pointer-events"], app-loading-shape, app-loading-spinner',
      ) &&
      [...document.querySelectorAll('ion-modal')].every((dialog) => {
        const frame = dialog.shadowRoot?.querySelector('.modal-wrapper');
        return frame && getComputedStyle(frame).opacity === '1';
      }),
  );

/** Opens the page and waits until it has loaded. */
export async function visit(page: Page, url: string, name: PageName, stop: Stop): Promise<void> {
  const { as, records = {}, uncover } = stop;
  const params: Record<string, unknown> = { ...stop.params };
  for (const [field, address] of Object.entries(records))
    params[field] = await page.evaluate(async (call) => {
      const headers = { authorization: `Bearer ${localStorage.getItem('jwt')}` };
      const answer = await fetch(call, { headers });
      if (!answer.ok) throw new Error(`${call} gives no record`);
      return [(await answer.json()) as unknown].flat()[0];
    }, `/api${address}`);
  const query = new URLSearchParams({ screen: name, with: JSON.stringify(params), as });
  await page.goto(`${url}/?${query}`);
  await page
    .locator(`page-${getPageSegment(stop.shows ?? name)}`)
    .last()
    .waitFor({ state: 'attached' });
  await settle(page);
  if (!uncover) return;
  await uncover(page);
  await settle(page);
}
