import type { Locator, Page } from '@playwright/test';
import { BlogStore } from '../sandbox/features/blog/blogs.ts';
import { ReportStore } from '../sandbox/features/contact-us/reports.ts';
import { AgendaStore } from '../sandbox/features/events/agenda.ts';
import { PostStore } from '../sandbox/features/feed/posts.ts';
import { JobOpeningStore } from '../sandbox/features/job-openings/openings.ts';
import { ArticleStore } from '../sandbox/features/news/articles.ts';
import { AlbumStore } from '../sandbox/features/photo-book/albums.ts';
import { TicketStore } from '../sandbox/features/service-desk/desk.ts';
import { TaskStore } from '../sandbox/features/task/tasks.ts';
import { VideoStore } from '../sandbox/features/video/videos.ts';
import { WikiPageStore } from '../sandbox/features/wiki/index.ts';
import type { Sandbox } from '../sandbox/server.ts';
import type { PageName, Params } from '../src/navigation/page-registry.ts';
import {
  chooseDate,
  chooseFiles,
  choosePerson,
  demoUsers,
  expect,
  filePath,
  loseNetwork,
  loseResponse,
  selectOption,
  test,
} from './fixtures';

const TEST_TITLE = 'Só uma vez';
/** The id of a work group that the demo manager leads. */
const GROUP_ID = 23;

const fillTexts = async (form: Locator, texts: Record<string, string>) => {
  for (const [name, text] of Object.entries(texts))
    await form.getByRole('textbox', { name }).first().fill(text);
};
const selectFirstOption = (form: Locator, field: string) =>
  selectOption(form.locator('ion-select').filter({ hasText: field }).last());

interface FormCase {
  user?: string;
  screen: PageName;
  params?: Params;
  /** The address of the server call that saves the form. */
  apiPath: string;
  button?: string;
  fill: (form: Locator) => Promise<unknown>;
  /** True if the form can't find out by itself whether the record was saved, and asks the user. */
  asksUser?: boolean;
  /** True if the server or the app doesn't simply accept a second record with the same texts. */
  mustBeUnique?: boolean;
  /** The text field that the test changes before it saves a second time. Left out if saved records can't be changed. */
  fieldToCorrect?: string;
  /** Returns one text of each record that the test has created on the server. */
  listStoredTexts: (sandbox: Sandbox) => (string | undefined)[];
}

const getManager = ({ company }: Sandbox) => company.getPersonByUsername(demoUsers.manager);
const hasTestTitle = ({ title }: { title?: string }) => title === TEST_TITLE;

const cases: FormCase[] = [
  {
    screen: 'EventsFormPage',
    apiPath: '/events/',
    fill: (form) => fillTexts(form, { Título: TEST_TITLE, Descrição: 'Com bolo' }),
    fieldToCorrect: 'Descrição',
    listStoredTexts: (sandbox) =>
      sandbox
        .get(AgendaStore)
        .all.filter(hasTestTitle)
        .map(({ description }) => description),
  },
  {
    screen: 'EventsFormPage',
    params: { workGroupId: GROUP_ID },
    apiPath: `/events/workGroup/${GROUP_ID}`,
    fill: (form) => fillTexts(form, { Título: TEST_TITLE, Descrição: 'Com bolo' }),
    listStoredTexts: (sandbox) =>
      sandbox
        .get(AgendaStore)
        .all.filter(hasTestTitle)
        .map(({ description }) => description),
  },
  {
    screen: 'PhotoBookFormPage',
    apiPath: '/photoBook/',
    fill: (form) => fillTexts(form, { Título: TEST_TITLE, Local: 'Copa', Descrição: 'Com bolo' }),
    fieldToCorrect: 'Descrição',
    listStoredTexts: (sandbox) =>
      sandbox
        .get(AlbumStore)
        .all.filter(hasTestTitle)
        .map(({ description }) => description),
  },
  {
    screen: 'VideoFormPage',
    apiPath: '/video/',
    fill: async (form) => {
      await fillTexts(form, { 'Pré-Título': 'Festa', Descrição: 'Com bolo' });
      await form.getByRole('textbox', { name: /^Título/ }).fill(TEST_TITLE);
      const gallery = () => form.getByRole('button', { name: 'Adicionar' }).nth(0).click();
      await chooseFiles(form.page(), gallery, filePath('clip.webm'));
      await form.getByText('Pronto para enviar').waitFor();
    },
    fieldToCorrect: 'Descrição',
    listStoredTexts: (sandbox) =>
      sandbox
        .get(VideoStore)
        .all.filter(hasTestTitle)
        .map(({ description }) => description),
  },
  {
    screen: 'WikiFormPage',
    apiPath: '/wiki/',
    fill: (form) => fillTexts(form, { Título: TEST_TITLE, Descrição: 'Com bolo', Texto: 'Receita' }),
    mustBeUnique: true,
    fieldToCorrect: 'Descrição',
    listStoredTexts: (sandbox) =>
      sandbox
        .get(WikiPageStore)
        .all.filter(hasTestTitle)
        .map(({ description }) => description),
  },
  {
    screen: 'BlogPostForm',
    params: { blogId: 2 },
    apiPath: '/blog/post/',
    fill: async (form) => {
      await fillTexts(form, { 'Pré-Título': 'Festa', Descrição: 'Com bolo' });
      await form.getByRole('textbox', { name: /^Título/ }).fill(TEST_TITLE);
      await form.locator('app-file-field').first().getByRole('button', { name: 'Adicionar' }).click();
      const gallery = () =>
        form
          .page()
          .getByRole('button', { name: /Galeria/ })
          .click();
      await chooseFiles(form.page(), gallery, filePath('photo.jpg'));
    },
    fieldToCorrect: 'Pré-Título',
    listStoredTexts: (sandbox) =>
      sandbox
        .get(BlogStore)
        .getBlog(2)
        .posts.filter(hasTestTitle)
        .map(({ preTitle }) => preTitle),
  },
  {
    screen: 'ContactUsFormPage',
    apiPath: '/contactUs/',
    button: 'Salvar',
    fill: async (form) => {
      await selectFirstOption(form, 'Departamento');
      await fillTexts(form, { Título: TEST_TITLE, Descrição: 'O chão da copa escorrega.' });
    },
    listStoredTexts: (sandbox) =>
      sandbox
        .get(ReportStore)
        .listReportsByAuthor(getManager(sandbox))
        .filter(({ subject }) => subject === TEST_TITLE)
        .map(({ text }) => text),
  },
  {
    screen: 'TaskFormPage',
    apiPath: '/task/',
    fill: async (form) => {
      await fillTexts(form, { Título: TEST_TITLE, Descrição: 'Com bolo de @ana.souza' });
      await chooseDate(form.getByLabel('Prazo'), { Hora: '23', Minuto: '59' });
      await choosePerson(form.getByRole('button', { name: 'Responsável' }), 'Carla');
    },
    fieldToCorrect: 'Descrição',
    listStoredTexts: (sandbox) =>
      sandbox
        .get(TaskStore)
        .all.filter(hasTestTitle)
        .map(({ description }) => description),
  },
  {
    screen: 'NewsFormPage',
    apiPath: '/news/',
    fill: async (form) => {
      await fillTexts(form, { 'Pré-Título': 'Festa', Texto: 'Com bolo' });
      await form.getByRole('textbox', { name: /^Título/ }).fill(TEST_TITLE);
    },
    fieldToCorrect: 'Pré-Título',
    listStoredTexts: (sandbox) =>
      sandbox
        .get(ArticleStore)
        .all.filter(hasTestTitle)
        .map(({ preTitle }) => preTitle),
  },
  {
    // This user doesn't manage the news, so the server returns articles without some of their fields.
    user: demoUsers.ordinary,
    screen: 'NewsFormPage',
    params: { workGroupId: GROUP_ID },
    apiPath: `/news/workGroup/${GROUP_ID}`,
    fill: async (form) => {
      await fillTexts(form, { 'Pré-Título': 'Festa', Texto: 'Com bolo' });
      await form.getByRole('textbox', { name: /^Título/ }).fill(TEST_TITLE);
    },
    listStoredTexts: (sandbox) =>
      sandbox
        .get(ArticleStore)
        .all.filter(hasTestTitle)
        .map(({ preTitle }) => preTitle),
  },
  {
    screen: 'JobOpportunityFormPage',
    apiPath: '/jobOpportunity/',
    fill: (form) => fillTexts(form, { Vaga: TEST_TITLE, Localização: 'Copa', Descrição: 'Com bolo' }),
    asksUser: true,
    listStoredTexts: (sandbox) =>
      sandbox
        .get(JobOpeningStore)
        .all.filter(hasTestTitle)
        .map(({ text }) => text),
  },
  {
    screen: 'WorkGroupForm',
    apiPath: '/group/workgroup/',
    fill: (form) => fillTexts(form, { Nome: TEST_TITLE, Descrição: 'Com bolo' }),
    mustBeUnique: true,
    listStoredTexts: ({ company }) =>
      company.groups.filter(({ name }) => name === TEST_TITLE).map(({ name }) => name),
  },
  {
    screen: 'NuvraFormPage',
    apiPath: '/nuvra/createTextPost',
    button: 'Compartilhar',
    fill: (form) => fillTexts(form, { Texto: `${TEST_TITLE}, @ana.souza:\nhá <b>bolo</b> &amp; café` }),
    listStoredTexts: (sandbox) =>
      sandbox
        .get(PostStore)
        .listPostsVisibleTo(getManager(sandbox))
        .filter(({ text }) => text.startsWith(TEST_TITLE))
        .map(({ text }) => text),
  },
];

for (const {
  user = demoUsers.manager,
  screen,
  params,
  apiPath: call,
  button = 'Publicar',
  fill,
  fieldToCorrect,
  asksUser,
  mustBeUnique,
  listStoredTexts,
} of cases) {
  const formName = `${screen} ${params ? JSON.stringify(params) : ''}`;
  test(`${formName}: saving again after a lost connection doesn't create a second record`, async ({
    open,
    sandbox,
  }) => {
    const page = await open(screen, params, { as: 'dialog', user });
    const form = page.locator('ion-modal').first();
    await fill(form);
    const reconnect = await loseNetwork(page, call);
    const save = form.getByRole('button', { name: button, exact: true });
    await save.click();
    await expect(page.locator('ion-toast')).toBeVisible();
    await reconnect();
    expect(listStoredTexts(sandbox)).toHaveLength(1);
    if (fieldToCorrect) await fillTexts(form, { [fieldToCorrect]: 'Sem bolo' });
    else await reopenForm(page, sandbox, screen, params);
    if (fieldToCorrect || asksUser) await save.click();
    // The form opens empty if the server has the record. Otherwise, the next record would replace or repeat it.
    else {
      await expect(save).toBeDisabled();
      await form.getByRole('button', { name: 'Cancelar' }).click();
    }
    if (asksUser) {
      const question = page.getByRole('alertdialog').filter({ hasText: 'O servidor já tem o mesmo' });
      await question.getByRole('button', { name: 'Cancelar' }).click();
      await question.waitFor({ state: 'detached' });
      await form.getByRole('button', { name: 'Cancelar' }).click();
    }
    await expect(form).toHaveCount(0);
    expect(listStoredTexts(sandbox)).toEqual(fieldToCorrect ? ['Sem bolo'] : [expect.anything()]);
  });

  if (!asksUser)
    test(`${formName}: creates one record if the response is lost and the server returns stale data`, async ({
      open,
      sandbox,
    }) => {
      sandbox.faults.addFault({ behind: 2_000 });
      const page = await open(screen, params, { as: 'dialog', user });
      const form = page.locator('ion-modal').first();
      await fill(form);
      await loseResponse(page, call);
      await form.getByRole('button', { name: button, exact: true }).click();
      await expect(form).toHaveCount(0);
      expect(listStoredTexts(sandbox)).toHaveLength(1);
    });

  if (mustBeUnique) continue;
  test(`${formName}: saves a record even if an older record has the same texts`, async ({
    open,
    sandbox,
  }) => {
    const page = await open(screen, params, { as: 'dialog', user });
    const form = page.locator('ion-modal').first();
    const save = form.getByRole('button', { name: button, exact: true });
    for (const isLost of [false, true]) {
      await fill(form);
      if (isLost) {
        await page.route(`**/api${call}`, (route) => route.abort(), { times: 1 });
        await save.click();
        await expect(page.locator('ion-toast')).toBeVisible();
      }
      await save.click();
      await expect(form).toHaveCount(0);
      if (!isLost) await reopenForm(page, sandbox, screen, params);
    }
    expect(listStoredTexts(sandbox)).toHaveLength(2);
  });
}

const getTicket = (sandbox: Sandbox) =>
  sandbox.get(TicketStore).listTicketsOf(sandbox.company.getPersonByUsername(demoUsers.ordinary))[0];
const getReport = (sandbox: Sandbox) => sandbox.get(ReportStore).listReportsByStatus('OPEN')[0];
/** A colleague's comment with the same text as the user's comment. */
const colleagueComment = {
  author: 'Marta Reis',
  authorId: 9,
  text: TEST_TITLE,
  on: Date.now(),
  createdOn: Date.now(),
};

for (const { screen, user, params, call, comments } of [
  {
    screen: 'ServiceDeskDetailPage',
    user: demoUsers.ordinary,
    params: (sandbox: Sandbox) => {
      const { id, status } = getTicket(sandbox);
      return { selectedService: { id, taskId: id, number: `${id}`, title: '', category: '', status } };
    },
    call: '/system/jsonParse**json=**',
    comments: (sandbox: Sandbox): { text: string }[] => getTicket(sandbox).comments,
  },
  {
    screen: 'ContactUsManagerCommentsPage',
    user: demoUsers.manager,
    params: (sandbox: Sandbox) => ({ selectedContactUs: { id: getReport(sandbox).id } }),
    call: '/contactUs/messages/',
    comments: (sandbox: Sandbox): { text: string }[] => getReport(sandbox).comments,
  },
] as const)
  test(`${screen}: doesn't send a comment twice when the server's response was lost`, async ({
    open,
    sandbox,
  }) => {
    const page = await open(screen, params(sandbox), { as: 'dialog', user });
    const bar = page.locator('app-message-bar');
    const send = bar.getByRole('button', { name: 'Enviar' });
    const written = () => comments(sandbox).filter(({ text }) => text === TEST_TITLE);
    await page.waitForLoadState('networkidle');
    comments(sandbox).push(colleagueComment);
    await page.route(`**/api${call}`, (route) => route.abort(), { times: 1 });
    await bar.getByRole('textbox').fill(TEST_TITLE);
    await send.click();
    await expect(page.locator('ion-toast')).toBeVisible();
    await expect(bar.getByRole('textbox')).toHaveValue(`${TEST_TITLE}\n`);

    await page.route(`**/api${call}`, async (route) => void (await route.fetch()), { times: 1 });
    await send.click();
    await expect.poll(written).toHaveLength(2);
    await reopenForm(page, sandbox, screen, params(sandbox));
    await expect(page.getByText(TEST_TITLE)).toHaveCount(2);
    await expect(bar.getByRole('textbox')).toHaveValue('');
  });

/** Restarts the app and opens the form again. */
const reopenForm = (page: Page, { url }: Sandbox, screen: string, params = {}) =>
  page.goto(`${url}/?${new URLSearchParams({ screen, with: JSON.stringify(params), as: 'dialog' })}`);

test('a new post contains its photo even if the response to publishing the post was lost', async ({
  open,
  sandbox,
}) => {
  const page = await open('NuvraFormPage', {}, { as: 'dialog' });
  const form = page.locator('page-nuvra-form');
  await chooseFiles(
    page,
    () => form.getByRole('button', { name: 'Abrir Galeria' }).click(),
    filePath('photo.jpg'),
  );
  await expect(form.getByRole('img', { name: 'Foto' })).toBeVisible();
  const before = sandbox.get(PostStore).all.length;
  await loseResponse(page, '/nuvra/createTextPost');
  const share = form.getByRole('button', { name: 'Compartilhar' });
  await share.click();
  await expect(form).toHaveCount(0);
  expect(sandbox.get(PostStore).all).toHaveLength(before + 1);
  expect(sandbox.get(PostStore).all[0].file).toBeDefined();
});

test('a new event does not replace an earlier one whose response was lost before the app was reloaded', async ({
  open,
  sandbox,
}) => {
  const page = await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  const form = page.locator('ion-modal').first();
  const save = form.getByRole('button', { name: 'Publicar' });
  await fillTexts(form, { Título: 'Festa', Descrição: 'Com bolo' });
  const reconnect = await loseNetwork(page, '/events/');
  await save.click();
  await expect(page.getByText('pode ter chegado mesmo assim')).toBeVisible();
  await reconnect();
  await reopenForm(page, sandbox, 'EventsFormPage');
  await expect(form.getByRole('textbox', { name: 'Título' })).toHaveValue('');
  await fillTexts(form, { Título: 'Treino', Descrição: 'Sem bolo' });
  await save.click();
  await expect(form).toHaveCount(0);
  const titles = sandbox.get(AgendaStore).all.map(({ title }) => title);
  expect(titles).toEqual(expect.arrayContaining(['Festa', 'Treino']));
});

test('a saved task appears in the list of tasks', async ({ open }) => {
  const page = await open('Task', {}, { as: 'root' });
  await page.getByRole('button', { name: 'Opções' }).click();
  await page.getByText('Criar Tarefa').click();
  const form = page.locator('page-task-form');
  const late = page.getByText('O prazo deve ser maior que a data atual.');
  await fillTexts(form, { Título: TEST_TITLE, Descrição: 'Com bolo' });
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(late).toBeVisible();
  await cases.find(({ screen }) => screen === 'TaskFormPage')?.fill(form);
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(form).toHaveCount(0);
  await expect(late).toBeHidden({ timeout: 500 });
  await expect(page.locator('page-task').getByText(TEST_TITLE)).toBeVisible();
});

test('the first tap after typing works, even if the text field is no longer visible', async ({ open }) => {
  const page = await open('EventsFormPage', {}, { as: 'dialog' });
  const text = page.getByRole('textbox', { name: 'Descrição' });
  const option = page.getByRole('switch').last();
  // The height above an on-screen keyboard
  await page.setViewportSize({ width: 412, height: 420 });
  await text.tap();
  // An on-screen keyboard finishes a word only at the next space.
  const keyboard = await page.context().newCDPSession(page);
  await keyboard.send('Input.imeSetComposition', { text: 'Festa', selectionStart: 5, selectionEnd: 5 });
  await option.scrollIntoViewIfNeeded();
  await expect(text).not.toBeInViewport();
  await expect(option).toBeChecked();
  await option.tap();
  await expect(option).not.toBeChecked();
  await expect(text).toHaveValue('Festa');
});

test("the Escape key doesn't close a form that contains text", async ({ open }) => {
  const page = await open(
    'TimeCardAbonoForm',
    { abono: { type: 'ATRASO', day: '2026-05-04' } },
    { as: 'dialog' },
  );
  const form = page.locator('page-time-card-abono-form');
  const text = form.getByLabel('Justificativa');
  const leave = async () => {
    await form.getByRole('button', { name: 'Salvar' }).click();
    await page.locator('ion-toast').getByRole('button').last().click();
    await expect(page.locator('ion-toast')).toHaveCount(0);
    await page.keyboard.press('Escape');
  };
  await text.fill('Ponte fechada');
  await leave();
  await expect(page.getByText('Toque em Cancelar para sair sem salvar')).toBeVisible();
  await text.fill('');
  await leave();
  await expect(form).toHaveCount(0);
});

test('cancelling the form after a lost response shows the post in the feed if the server has saved it', async ({
  open,
}) => {
  const page = await open('NuvraFormPage', {}, { as: 'dialog' });
  const form = page.locator('page-nuvra-form');
  await form.getByRole('textbox').fill(TEST_TITLE);
  const reconnect = await loseNetwork(page, '/nuvra/createTextPost');
  await form.getByRole('button', { name: 'Compartilhar' }).click();
  await expect(page.locator('ion-toast')).toBeVisible();
  await reconnect();
  await form.getByRole('button', { name: 'Cancelar' }).click();
  await expect(page.locator('page-nuvra').getByText(TEST_TITLE)).toBeVisible();
});

test('a new group is saved at the second attempt if the connection was lost at the first', async ({
  open,
  sandbox,
}) => {
  const page = await open('WorkGroupForm', {}, { as: 'dialog', user: demoUsers.manager });
  const form = page.locator('page-work-group-form');
  await fillTexts(form, { Nome: TEST_TITLE, Descrição: 'Com bolo' });
  const reconnect = await loseNetwork(page, '/group/workgroup/');
  const save = form.getByRole('button', { name: 'Publicar', exact: true });
  await save.click();
  await expect(page.locator('ion-toast')).toBeVisible();
  await reconnect();
  // The check finds the user's own group, which the server has saved.
  const checked = page.waitForResponse(/checkName/);
  await fillTexts(form, { Nome: `${TEST_TITLE}!` });
  await fillTexts(form, { Nome: TEST_TITLE });
  await checked;
  await save.click();
  await expect(form).toHaveCount(0);
  expect(sandbox.company.groups.filter(({ name }) => name === TEST_TITLE)).toHaveLength(1);
});

test('a photo whose upload was interrupted by a reload can be sent again', async ({ open, sandbox }) => {
  const page = await open('NuvraFormPage', {}, { as: 'dialog' });
  const form = page.locator('page-nuvra-form');
  const share = form.getByRole('button', { name: 'Compartilhar' });
  await fillTexts(form, { Texto: TEST_TITLE });
  await chooseFiles(
    page,
    () => form.getByRole('button', { name: 'Abrir Galeria' }).click(),
    filePath('photo.jpg'),
  );
  await expect(form.getByRole('img', { name: 'Foto' })).toBeVisible();
  await page.route('**/storage/upload/**', () => undefined, { times: 1 });
  await share.click();
  await expect(form.getByText('Enviando o Arquivo')).toBeVisible();
  await reopenForm(page, sandbox, 'NuvraFormPage');

  await expect(form.getByText('O arquivo não foi enviado')).toBeVisible();
  await expect(form.getByRole('img', { name: 'Foto' })).toBeVisible();
  await share.click();
  await expect(form).toHaveCount(0);
  const posts = sandbox
    .get(PostStore)
    .listPostsVisibleTo(sandbox.company.people[0])
    .filter(({ text }) => text === TEST_TITLE);
  expect(posts.map(({ file }) => !!file)).toEqual([true]);
});

test("a form asks before it replaces a colleague's change", async ({ open, sandbox }) => {
  const event = sandbox.get(AgendaStore).all.find(({ kind, groupId }) => !kind && !groupId)!;
  const params = { eventId: event.id };
  const page = await open('EventsFormPage', params, { as: 'dialog', user: demoUsers.manager });
  const form = page.locator('page-events-form');
  const title = form.getByRole('textbox', { name: 'Título' });
  await expect(title).toHaveValue(event.title);
  await title.fill('Meu título');

  const other = await page.context().newPage();
  await reopenForm(other, sandbox, 'EventsFormPage', params);
  const second = other.locator('page-events-form').getByRole('textbox', { name: 'Título' });
  await expect(second).toHaveValue(event.title);
  await second.fill('Outra janela');
  await reopenForm(page, sandbox, 'EventsFormPage', params);
  await expect(title).toHaveValue('Meu título');

  event.title = 'Título da colega';
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('Título: "Título da colega"');
});

test('the article form asks before it replaces an audience that a colleague has changed meanwhile', async ({
  open,
  sandbox,
}) => {
  const article = sandbox.get(ArticleStore).all.find(({ groupId }) => !groupId)!;
  const [team, other] = [1, 2].map((id) => ({
    id,
    type: 'TEAM',
    stringType: 'Equipe',
    title: `Equipe ${id}`,
  }));
  article.audience = [team, other];
  const page = await open('NewsFormPage', { id: article.id }, { as: 'dialog', user: demoUsers.manager });
  const form = page.locator('page-news-form');
  await form.getByRole('button', { name: 'Remover Equipe 2' }).click();
  article.audience = [];
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await expect(page.getByRole('alertdialog')).toContainText('"Publicar Para Todos"');
  await page.getByRole('button', { name: 'Salvar assim mesmo' }).click();
  await expect(form).toHaveCount(0);
  const saved = sandbox.get(ArticleStore).all.find(({ id }) => id === article.id);
  expect(saved?.audience).toMatchObject([{ id: 1 }]);
});
