import type { Locator, Page } from '@playwright/test';

type Look = (name: string) => Promise<void>;

/** Nothing loads or moves any more: a screen that slides in takes no taps, and a dialog is still pale. */
const settle = (page: Page) =>
  page.waitForFunction(
    () =>
      !document.querySelector('ion-loading, .ion-page[style*="pointer-events"], app-loading-shape') &&
      [...document.querySelectorAll('ion-modal')].every((dialog) => {
        const frame = dialog.shadowRoot?.querySelector('.modal-wrapper');
        return frame && getComputedStyle(frame).opacity === '1';
      }),
  );

/** What a walk is made with. */
interface Walker {
  page: Page;
  url: string;
  /** Looks at the screen, once it stands. */
  seen: (screen: string) => Promise<void>;
  cancel: (screen: string) => Promise<void>;
  button: (screen: string, name: string) => Locator;
}

export function walker(page: Page, url: string, look: Look): Walker {
  return {
    page,
    url,
    seen: async (screen) => {
      await page.locator(`page-${screen}`).last().waitFor({ state: 'attached' });
      await settle(page);
      await look(screen);
    },
    cancel: async (screen) => {
      await page.locator(`page-${screen}`).getByRole('button', { name: 'Cancelar' }).first().click();
      await page.locator(`page-${screen}`).waitFor({ state: 'detached' });
    },
    button: (screen, name) => page.locator(`page-${screen}`).getByRole('button', { name }).first(),
  };
}

const person = { id: 2, name: 'Bruno Lima' };

/** Screens that need no way of their own, by subject: name, address, parameters, and how they open. */
const others: Record<string, [name: string, screen: string, params?: object, as?: 'root' | 'dialog'][]> = {
  conversations: [
    ['Message', 'message', {}, 'root'],
    ['MessageDetailPage', 'message-detail', { idChat: 1 }],
    ['MessageForm', 'message-form', {}, 'dialog'],
  ],
  documents: [
    ['Cms', 'cms', {}, 'root'],
    ['CmsDetail', 'cms-detail', { id: 1 }],
    ['CmsFileDetail', 'cms-file-detail', { id: 1 }],
    ['CmsFolderFormPage', 'cms-folder-form', {}, 'dialog'],
    ['Links', 'links', {}, 'root'],
  ],
  'the handbook': [
    // The pod begins with its home page.
    ['Wiki', 'wiki-detail', {}, 'root'],
    ['WikiListPage', 'wiki-list', {}, 'root'],
    ['WikiDetailPage', 'wiki-detail', { id: 1 }],
    ['WikiFormPage', 'wiki-form', { id: 1 }, 'dialog'],
  ],
  'polls and tasks': [
    ['Poll', 'poll', {}, 'root'],
    ['PollDetail', 'poll-detail', { id: 1 }],
    ['Task', 'task', {}, 'root'],
    ['TaskDetailPage', 'task-detail', { id: 3 }],
    ['TaskFormPage', 'task-form', {}, 'dialog'],
  ],
  interests: [
    ['Labels', 'keyword', {}, 'root'],
    ['KeywordDetail', 'keyword-detail', { selectedKeyWord: { id: 1, name: 'qualidade' } }],
    [
      'KeywordScheduleMeetingPage',
      'keyword-schedule-meeting',
      { selectedUser: person, selectedKeyword: { id: 1, name: 'qualidade' } },
      'dialog',
    ],
    ['KeywordResult', 'keyword-result', { selectedKeyWord: { id: 1, name: 'qualidade', podType: 'EVENTS' } }],
    ['Expertise', 'expertise', {}, 'root'],
    ['ExpertiseDetailPage', 'expertise-detail', { selectedExpertise: { id: 1, title: 'Mestre do Molho' } }],
    ['Ranking', 'ranking', {}, 'root'],
    ['RankingDetailPage', 'ranking-detail', { selectedRanking: { id: 1, title: 'Verão sem Acidentes' } }],
    ['RankingRulesPage', 'ranking-rules'],
  ],
  'the records that HR keeps': [
    ['ErpUserProfileRg', 'erp-user-profile-rg', {}, 'dialog'],
    ['ErpUserProfileElectoralTitle', 'erp-user-profile-electoral-title', {}, 'dialog'],
    ['ErpUserProfileRequests', 'erp-user-profile-requests', {}, 'root'],
    ['ErpUserProfilePersonalData', 'erp-user-profile-personal-data', {}, 'dialog'],
    ['ErpUserProfileAddress', 'erp-user-profile-address', {}, 'dialog'],
    ['ErpUserProfileSelectCity', 'erp-user-profile-select-city', {}, 'dialog'],
    ['ErpUserProfileCtps', 'erp-user-profile-ctps', {}, 'dialog'],
    ['ErpUserProfileCnh', 'erp-user-profile-cnh', {}, 'dialog'],
    ['ErpUserProfilePassport', 'erp-user-profile-passport', {}, 'dialog'],
  ],
  'dependents and benefits': [
    ['ErpUserProfileDependents', 'erp-user-profile-dependents'],
    ['ErpUserProfileDependentsForm', 'erp-user-profile-dependents-form', {}, 'dialog'],
    ['ErpRequests', 'erp-requests', {}, 'root'],
    ['ErpRequestsDetail', 'erp-requests-detail', { id: 14, tipoString: 'Previdência Privada' }, 'dialog'],
    ['ErpRequestsFormPage', 'erp-requests-form', { requestType: 'seguroVida' }, 'dialog'],
    ['ErpBenefits', 'erp-benefits', {}, 'root'],
    [
      'ErpBenefitsValeTransportePage',
      'erp-benefits-vale-transporte',
      { loggedUser: { companyId: 1 } },
      'dialog',
    ],
  ],
  'the time card': [
    ['TimeCardHome', 'time-card-home', {}, 'root'],
    ['TimeCardMyRequestsPage', 'time-card-my-requests', {}, 'root'],
    ['TimeCardMyTeamPage', 'time-card-my-team', {}, 'root'],
    ['TimeCardManagerRequestsPage', 'time-card-manager-requests', {}, 'root'],
    [
      'TimeCardAbonoForm',
      'time-card-abono-form',
      { abono: { type: 'ATRASO', day: '2026-05-04', atraso: '01:20' } },
      'dialog',
    ],
    [
      'TimeCardBatidaFormPage',
      'time-card-batida-form',
      { batida: { userId: 2, userManagerId: 0, day: '2026-05-04', ordemBatida: '2', other: '08:00' } },
      'dialog',
    ],
    [
      'TimeCardGradeHorarioAtualDetailPage',
      'time-card-grade-horario-atual-detail',
      { user: { ...person, companyId: 1 } },
      'dialog',
    ],
  ],
  'pay documents': [
    ['Paycheck', 'paycheck', {}, 'root'],
    ['PaycheckDetailsPage', 'paycheck-details', { selectedPaycheck: { id: 200 } }],
    ['PaycheckRendimentoPage', 'paycheck-rendimento', { selectedPaycheck: { id: 212 } }],
  ],
  'a conference': [
    ['MeetingWhatsOn', 'meeting-whats-on', {}, 'root'],
    ['MeetingWhatsOnDetail', 'meeting-whats-on-detail', { conference: { id: 9, speakers: [person] } }],
    ['MeetingConferenceCatalog', 'meeting-conference-catalog', {}, 'root'],
    [
      'MeetingConferenceDetailPage',
      'meeting-conference-detail',
      { selectedConference: { id: 2 }, selectedMeeting: { id: 1 } },
    ],
    ['MeetingSponsorsMaster', 'meeting-sponsors-master', {}, 'root'],
    ['MeetingAvaliation', 'meeting-avaliation', {}, 'root'],
    [
      'MeetingConferenceAvaliationPage',
      'meeting-conference-avaliation',
      { selectedConferenceEval: { id: 1002, type: 'CONTENT', status: 'PENDING_ALL', title: 'Abertura' } },
      'dialog',
    ],
    [
      'MeetingOneToOneAvaliationPage',
      'meeting-one-to-one-avaliation',
      { selectedOneToOneEval: { id: 1, type: 'ONE_TO_ONE', status: 'PENDING_ALL' } },
      'dialog',
    ],
    ['MeetingAvaliationDashboardPage', 'meeting-avaliation-dashboard', { meetingId: 1 }],
  ],
  'the staff of a conference': [
    ['MeetingHostAppointment', 'meeting-host-appointment', {}, 'root'],
    ['MeetingHostConference', 'meeting-host-conference', {}, 'root'],
    ['MeetingHostFreeBusiness', 'meeting-host-free-business', {}, 'root'],
    ['LogisticHost', 'logistic-host', {}, 'root'],
    ['ChangeFlight', 'logistic-change-flight', {}, 'root'],
  ],
  evaluations: [
    ['Adf', 'adf', {}, 'root'],
    ['AdfDetail', 'adf-detail', { id: 2 }],
    ['AdfTeamManager', 'adf-team-manager', {}, 'root'],
    ['AdfManagerAnswer', 'adf-manager-answer', { id: 20_019 }, 'dialog'],
    ['AdfUserResult', 'adf-user-result', { id: 10_002, userId: 2 }, 'dialog'],
  ],
  'job openings': [
    ['JobOpportunity', 'job-opportunity', {}, 'root'],
    ['JobOpportunityDetailPage', 'job-opportunity-detail', { id: 7 }],
    ['JobOpportunityFormPage', 'job-opportunity-form', {}, 'dialog'],
    ['JobOpportunityUsersPage', 'job-opportunity-users', { items: [person] }],
  ],
  indicators: [
    ['Warehouse', 'warehouse', {}, 'root'],
    ['WarehouseDatamartPage', 'warehouse-datamart', { selectedDatamart: { id: 1, title: 'Vendas' } }],
    ['WarehouseIndicatorsPage', 'warehouse-indicators', { selectedIndicator: { id: 1, title: 'Pedidos' } }],
  ],
  'what stands over all': [
    ['NotificationsPage', 'notifications', {}, 'dialog'],
    ['SearchPage', 'search', {}, 'dialog'],
  ],
};

/** Walks through the screens of an employee who manages things, each from the app's first screen. */
export const walks: Record<string, (walker: Walker) => Promise<void>> = {
  'the feed': async ({ page, seen, cancel, button }) => {
    await page.locator('page-nuvra app-nuvra-post-card').first().waitFor();
    await seen('nuvra');
    await button('nuvra', 'Criar Postagem').click();
    await seen('nuvra-form');
    await button('nuvra-form', 'Inserir Link').click();
    await seen('nuvra-parse-link');
    await cancel('nuvra-parse-link');
    await cancel('nuvra-form');
    await page.locator('app-nuvra-post-card').getByText('Escreva um comentário...').first().click();
    await seen('nuvra-detail');
    await page.goBack();
  },
  'work groups': async ({ page, url, seen, button }) => {
    await page.goto(`${url}/work-group`);
    await seen('work-group');
    await button('work-group', 'Novo Grupo').click();
    await seen('work-group-form');
    await button('work-group-form', 'Adicionar').click();
    await seen('work-group-add-user');
    await page.goto(`${url}/work-group`);
    await page.locator('page-work-group ion-item', { hasText: 'Projeto Novo ERP' }).click();
    await page.locator('app-group-block').getByText('Membros', { exact: true }).waitFor();
    await seen('work-group-detail');
    await page.locator('app-group-block').getByText('Membros', { exact: true }).click();
    await seen('work-group-users-list');
  },
  people: async ({ page, url, seen }) => {
    await page.goto(`${url}/directory`);
    await page.locator('app-directory-row').first().waitFor();
    await seen('directory');
    await page.locator('page-directory .birthdays').click();
    await seen('directory-birthday');
    await page.goBack();
    await page.locator('page-directory app-directory-row').nth(2).click();
    await page.getByText('Resumo Pessoal').waitFor();
    await seen('directory-detail');
  },
  'the own profile': async ({ page, url, seen, button }) => {
    const own = 'as=dialog&with={"selectedUser":{"id":2,"name":"Bruno Lima","description":"<p>Oi!</p>"}}';
    await page.goto(`${url}/?screen=DirectoryFormPage&${own}`);
    await seen('directory-form');
    await page.locator('page-directory-form ion-item', { hasText: 'Cargo' }).click();
    await seen('directory-update-job-title');
    await button('directory-update-job-title', 'Fechar').click();
    await button('directory-form', 'Adicionar').click();
    await seen('directory-update-tags');
    await page.goto(`${url}/?screen=DirectoryUpdatePasswordPage&${own}`);
    await seen('directory-update-password');
  },
  'the company': async ({ page, url, seen }) => {
    await page.goto(`${url}/birthday`);
    await seen('birthday');
    await page.goto(`${url}/company-catalog`);
    await page.locator('page-company-catalog ion-item').first().waitFor();
    await seen('company-catalog');
    await page.locator('page-company-catalog ion-item').first().click();
    await seen('company-catalog-detail');
    await page.goto(`${url}/team`);
    await page.locator('app-tree-view').waitFor();
    await seen('team');
    await page.getByText('Membros').first().click();
    await seen('team-members');
  },
  reports: async ({ page, url, seen, cancel, button }) => {
    await page.goto(`${url}/contact-us`);
    await page.locator('page-contact-us ion-item h2').first().waitFor();
    await seen('contact-us');
    await page.locator('page-contact-us ion-item', { hasText: 'Pergunta em Aberto' }).first().click();
    await seen('contact-us-detail');
    await page.getByText('Visualizar Comentários').click();
    await seen('contact-us-manager-comments');
    await page.goBack();
    await button('contact-us-detail', 'Encerrar').click();
    await seen('contact-us-close-modal');
    await cancel('contact-us-close-modal');
    await page.goto(`${url}/?screen=ContactUsFormPage&as=dialog`);
    await page.locator('page-contact-us-form ion-select').first().waitFor();
    await seen('contact-us-form');
  },
  news: async ({ page, url, seen, cancel, button }) => {
    await page.goto(`${url}/news`);
    await page.locator('page-news app-publication-card').first().waitFor();
    await seen('news');
    await button('news', 'Criar notícia').click();
    await seen('news-form');
    await cancel('news-form');
    await page.locator('page-news app-publication-card').first().click();
    await page.locator('app-author-row').waitFor();
    await seen('news-detail');
  },
  blogs: async ({ page, url, seen, cancel, button }) => {
    await page.goto(`${url}/blog`);
    await page.locator('page-blog .card').first().waitFor();
    await seen('blog');
    await page.locator('page-blog .card').first().click();
    await page.locator('page-blog-post-detail').getByText('Café com a Diretoria').click();
    await page.getByText('Editorial').waitFor();
    await seen('blog-detail');
    await button('blog-detail', 'Criar Postagem').click();
    await seen('blog-post-form');
    await cancel('blog-post-form');
    await page.goBack();
    await seen('blog-post-detail');
  },
  videos: async ({ page, url, seen, cancel, button }) => {
    await page.goto(`${url}/video`);
    await page.locator('page-video app-publication-card').first().waitFor();
    await seen('video');
    await button('video', 'Publicar vídeo').click();
    await seen('video-form');
    await cancel('video-form');
    await page.locator('page-video app-publication-card', { hasText: 'Da lavoura ao pote' }).click();
    await page.getByText('Referências').waitFor();
    await seen('video-detail');
  },
  'photo albums': async ({ page, url, seen, cancel, button }) => {
    await page.goto(`${url}/photo-book`);
    await page.locator('page-photo-book app-publication-card').first().waitFor();
    await seen('photo-book');
    await button('photo-book', 'Criar Álbum').click();
    await seen('photo-book-form');
    await cancel('photo-book-form');
    await page.locator('page-photo-book app-publication-card', { hasText: 'Festa junina' }).click();
    await button('photo-book-detail', 'Foto 2').click();
    await seen('photo-book-picture-detail');
    await button('photo-book-picture-detail', 'Comentar').click();
    await seen('photo-book-picture-comments');
    await cancel('photo-book-picture-comments');
    await cancel('photo-book-picture-detail');
    await seen('photo-book-detail');
  },
  podcasts: async ({ page, url, seen, button }) => {
    await page.goto(`${url}/podcast`);
    await page.locator('page-podcast ion-card').first().waitFor();
    await seen('podcast');
    await button('podcast', 'Ver Mais').click();
    await page.getByRole('button', { name: 'Reproduzir' }).click();
    await page.getByRole('slider').waitFor();
    await seen('podcast-detail');
  },
  'the service desk': async ({ page, url, seen }) => {
    await page.goto(`${url}/service-desk-root`);
    await page.locator('page-service-desk app-ticket-row').waitFor();
    await seen('service-desk');
    await page.getByRole('tab', { name: 'Aprovações Pendentes' }).click();
    await page.locator('page-service-desk-pending-solicitation app-ticket-row').first().click();
    await page.locator('page-service-desk-detail').getByText('Tarefas').waitFor();
    await seen('service-desk-detail');
    await page.getByRole('button', { name: 'Fechar' }).click();
    await page.goto(`${url}/?screen=ServiceDeskFormPage&as=dialog`);
    for (const [level, option] of ['Tecnologia', 'Acessos', 'Pasta de rede'].entries()) {
      await page.locator('page-service-desk-form ion-select').nth(level).click();
      await page.locator('ion-alert').getByText(option, { exact: true }).click();
      await page.getByRole('button', { name: 'Selecionar' }).click();
      await page.locator('ion-alert').waitFor({ state: 'detached' });
    }
    await page.getByRole('textbox', { name: 'Caminho da pasta' }).waitFor();
    await seen('service-desk-form');
    const selectedService = encodeURIComponent(JSON.stringify({ id: 1, surveyKind: 'TI' }));
    await page.goto(
      `${url}/?screen=ServiceDeskAvaliationPage&as=dialog&with={"selectedService":${selectedService}}`,
    );
    await seen('service-desk-avaliation');
  },
  vacations: async ({ page, url, seen, button }) => {
    await page.goto(`${url}/vacations`);
    const own = page.locator('page-vacations-home');
    await own.getByText('Solicitada').waitFor();
    await seen('vacations-home');
    await own.getByText('Informações & Perguntas Frequentes').click();
    await seen('vacations-info');
    await page.goBack();
    await own.getByText('Aquisitivo Incompleto').click();
    await button('vacations-detail', 'Solicitar Agora').click();
    await page.locator('page-vacations-form ion-toggle').nth(1).click();
    await seen('vacations-form');
    await button('vacations-form', 'Cancelar').click();
    await page.locator('page-vacations-form').waitFor({ state: 'detached' });
    await button('vacations-detail', 'Fechar').click();
    await own.getByText('Aprovada').click();
    for (const [document, screen] of [
      ['Emitir Aviso de Férias', 'vacations-aviso'],
      ['Emitir Recibo de Férias', 'vacations-recibo'],
    ]) {
      await button('vacations-detail', 'Emitir').click();
      await page.getByRole('button', { name: document }).click();
      await page.locator(`page-${screen}`).getByText('Chapa').waitFor();
      await seen(screen);
      await button(screen, 'Fechar').click();
      await page.locator(`page-${screen}`).waitFor({ state: 'detached' });
    }
    await button('vacations-detail', 'Fechar').click();
    await page.getByRole('tab', { name: 'Gestão Férias' }).click();
    await page.locator('page-vacations-manager app-requester-row').first().click();
    await seen('vacations-detail');
    await button('vacations-detail', 'Fechar').click();
    await seen('vacations-manager');
    await page.getByRole('tab', { name: 'Minha Equipe' }).click();
    await button('vacations-team', 'Abrir').click();
    await seen('vacations-team');
  },
  'the agenda': async ({ page, url, seen, cancel, button }) => {
    await page.goto(`${url}/events`);
    await page.locator('page-events app-agenda-row').first().waitFor();
    await seen('events');
    await button('events', 'Criar Evento').click();
    await seen('events-form');
    await cancel('events-form');
    await page.locator('page-events app-agenda-row', { hasText: 'Café com a diretoria' }).click();
    await page.getByText('Perguntas abertas').waitFor();
    await seen('events-detail');
    await page.goto(`${url}/event-favorite`);
    await seen('event-favorite');
    await page.goto(`${url}/event-participant`);
    await page.locator('page-event-participant ion-select').waitFor();
    await seen('event-participant');
  },
};

for (const [subject, screens] of Object.entries(others))
  walks[subject] = async ({ page, url, seen }) => {
    for (const [screen, segment, params = {}, as] of screens) {
      const query = new URLSearchParams({ screen, with: JSON.stringify(params), ...(as && { as }) });
      await page.goto(`${url}/?${query}`);
      await seen(segment);
    }
  };
