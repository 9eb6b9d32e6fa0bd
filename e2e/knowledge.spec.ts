import type { Page } from '@playwright/test';
import { DocumentStore } from '../sandbox/features/document/index.ts';
import { PollStore } from '../sandbox/features/poll/polls.ts';
import { WikiPageStore } from '../sandbox/features/wiki/index.ts';
import { countStepsBack, demoUsers, expect, openAs, openMenu, test } from './fixtures';

const findTravelPage = (page: Page) => page.locator('page-wiki-detail', { hasText: 'Limites por dia' });

test('a wiki page can be opened from the wiki, from the search and from an article', async ({
  home,
  sandbox,
}) => {
  await home.goto(`${sandbox.url}/wiki`);
  await home.getByRole('link', { name: 'Viagens a trabalho' }).click();
  const form = findTravelPage(home).getByText('Solicitação de Viagem.pdf');
  const pdfRequest = home.context().waitForEvent('request', (request) => /\.pdf\b/.test(request.url()));
  await form.click();
  expect((await (await pdfRequest).response())?.headers()['content-type']).toBe('application/pdf');

  await home.goto(`${sandbox.url}/?screen=SearchPage&as=dialog`);
  await home.locator('page-search').getByRole('searchbox').fill('viagens a trabalho');
  await home.locator('page-search ion-item', { hasText: 'Viagens a trabalho' }).click();
  await expect(findTravelPage(home)).toBeVisible();

  await home.goto(`${sandbox.url}/?screen=NewsDetail&with={"id":2}`);
  await home.locator('page-news-detail a.wikipage').click();
  await expect(findTravelPage(home)).toBeVisible();
});

test("a new wiki page can't have the same title as an existing page", async ({ open, sandbox }) => {
  const page = await open('WikiListPage', {}, { as: 'root' });
  await page.getByRole('button', { name: 'Opções' }).click();
  await page.getByText('Criar Wiki').click();
  const form = page.locator('page-wiki-form');
  await form.getByLabel('Título').fill('Seu computador');
  await form.getByLabel('Descrição').fill('Onde fica a bomba');
  await form.getByRole('textbox', { name: 'Texto' }).fill('No bicicletário, ao lado do portão.');
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(page.getByText('Já existe uma página com esse título')).toBeVisible();
  await form.getByLabel('Título').fill('Bicicletas');
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(form).toHaveCount(0);
  await expect(page.locator('page-wiki-list').getByText('Bicicletas')).toBeVisible();
  const savedPage = sandbox.get(WikiPageStore).all.find(({ title }) => title === 'Bicicletas');
  // This user has no permission to change these two fields, so the server must ignore the values that the app sends.
  expect(savedPage).toMatchObject({ isHome: false, isLocked: false });

  await open('WikiFormPage', { id: savedPage?.id }, { as: 'dialog' });
  sandbox.faults.addFault({ call: 'POST /wiki/exist', status: 502, times: 1 });
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(page.getByText('Wiki não criada')).toBeVisible();

  sandbox.faults.addFault({ call: `GET /wiki/${savedPage?.id}`, status: 500 });
  await open('WikiFormPage', { id: savedPage?.id }, { as: 'dialog' });
  await expect(page.getByText('Erro ao carregar dados')).toBeVisible();
  await expect(form).toHaveCount(0);
});

test('correcting the title of a wiki page keeps the captions of its pictures', async ({ open, sandbox }) => {
  const wikis = sandbox.get(WikiPageStore);
  const { id, pictures } = wikis.all.find(({ pictures }) => pictures.length)!;
  const page = await open('WikiFormPage', { id }, { as: 'dialog', user: demoUsers.manager });
  const form = page.locator('page-wiki-form');
  await form.getByLabel('Título').fill('Manual');
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(form).toHaveCount(0);
  expect(wikis.getWikiPage(id)).toMatchObject({
    title: 'Manual',
    pictures: pictures.map(({ preTitle, title }) => ({ preTitle, title })),
  });
});

test('deleting a wiki page returns to the list of wiki pages', async ({ page, sandbox }) => {
  const { all } = sandbox.get(WikiPageStore);
  for (const wiki of all) wiki.isHome = false;
  await openAs(page, sandbox, demoUsers.manager, '/links');
  await openMenu(page);
  await page.locator('ion-menu').getByText('Manual da Empresa').click();
  await page.getByText('Home office').click();
  await page.locator('page-wiki-detail app-action-menu ion-button').click();
  await page.getByText('Excluir', { exact: true }).click();
  await page.getByText('Confirmar Exclusão').click();
  await expect(page.locator('page-wiki-detail')).toHaveCount(0);
  await expect(page.getByText('Home office')).toHaveCount(0);
  await expect(page.locator('ion-menu [aria-current]')).toHaveText(['Manual da Empresa']);
  await page.goBack();
  await expect(page.locator('page-links')).toBeVisible();
});

test("the Back button doesn't open a wiki page that was just deleted", async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.manager, '/wiki');
  await page.locator('page-wiki-detail app-action-menu ion-button').click();
  await page.getByText('Excluir', { exact: true }).click();
  await page.getByText('Confirmar Exclusão').click();
  await expect(page.locator('page-wiki-list')).toBeVisible();
  await expect(page.locator('page-wiki-detail')).toHaveCount(0);
  expect(await countStepsBack(page)).toBe(0);
});

test("a poll can't be answered after its end", async ({ open, page, sandbox }) => {
  const polls = sandbox.get(PollStore);
  const canteenPoll = polls.all[0];
  canteenPoll.votes.clear();
  // A question without options can't be answered, but must not prevent the user from sending the other answers.
  canteenPoll.questions.push({ id: 990, title: 'Sem opções', least: 1, options: [] });
  await open('PollDetail', { id: canteenPoll.id });
  const form = page.locator('app-poll-form');
  const save = form.getByRole('button', { name: 'Salvar' });
  await form.getByText('Feijoada', { exact: true }).click();
  await form.getByText('Segunda', { exact: true }).click();
  await save.click();
  await expect(form.getByText('Preencha a(s) resposta(s)')).toBeVisible();
  await form.getByText('Sexta', { exact: true }).click();
  await form.getByRole('textbox').fill('Nhoque da nona');

  canteenPoll.endDate = Date.now();
  await save.click();
  await expect(page.getByText('Esta pesquisa já foi encerrada')).toBeVisible();
  await expect(page.getByText('Expirada')).toBeVisible();

  canteenPoll.endDate = undefined;
  await page.reload();
  // The draft of the answers is restored after the reload.
  await expect(form.getByRole('textbox')).toHaveValue('Nhoque da nona');
  await save.dblclick();
  await expect(page.getByText('Respondida')).toBeVisible();
  expect([...(canteenPoll.votes.get(1)?.values() ?? [])].map((answer) => answer.length)).toEqual([
    1, 2, 14, 0,
  ]);
});

test('sending an incomplete poll moves the focus to the unanswered question', async ({ open, sandbox }) => {
  const [poll] = sandbox.get(PollStore).all;
  poll.votes.clear();
  poll.questions = Array.from({ length: 60 }, (_, i) => ({
    id: i + 1,
    title: `Pergunta ${i + 1}`,
    least: 1,
  }));
  const page = await open('PollDetail', { id: poll.id });
  const findAnswerField = (i: number) => page.getByRole('textbox', { name: `Pergunta ${i}`, exact: true });
  for (let i = 1; i <= 60; i++) if (i !== 20) await findAnswerField(i).fill('Sim');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(findAnswerField(20)).toBeFocused();
  await expect(findAnswerField(20)).toBeInViewport();
  await page.keyboard.type('Não');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Respondida')).toBeVisible();
  expect(poll.votes.get(1)?.size).toBe(60);
});

test('the results of a poll contain the answer that the user has just sent', async ({ open, sandbox }) => {
  const [poll] = sandbox.get(PollStore).all;
  poll.votes.clear();
  poll.questions.length = 1;
  sandbox.faults.addFault({ behind: 2_000 });
  const page = await open('PollDetail', { id: poll.id });
  await page.getByText('Feijoada', { exact: true }).click();
  await page.getByRole('button', { name: 'Salvar' }).click();
  await page.getByRole('button', { name: 'Resultado Parcial' }).click();
  await expect(page.getByText('Feijoada: 100%')).toBeVisible();
});

test("the app doesn't reload a poll's comments again and again after a new comment", async ({
  open,
  page,
}) => {
  const requestedUrls: string[] = [];
  page.on('request', (request) => requestedUrls.push(request.url()));
  await open('PollDetail', { id: 1 });
  await page.getByRole('textbox', { name: 'Comente' }).fill('Boa pergunta!');
  await page.getByRole('button', { name: 'Enviar' }).click();
  await expect(page.locator('page-poll-detail').getByText('Boa pergunta!')).toBeVisible();
  await page.waitForTimeout(1_000);
  expect(requestedUrls.filter((url) => url.includes('/poll/1/comments')).length).toBeLessThan(4);
});

test('the list of closed polls is complete even if most polls are still open', async ({ home, sandbox }) => {
  const { all } = sandbox.get(PollStore);
  const closed = all.find(({ endDate }) => endDate)!;
  const polls = Array.from({ length: 50 }, (_, i) => {
    const poll = i % 20 ? all[0] : closed;
    return { ...poll, id: 100 + i, title: `Pergunta ${i}`, publishDate: i, comments: [] };
  });
  all.splice(0, all.length, ...polls);
  await home.setViewportSize({ width: 390, height: 2_000 });
  await home.goto(`${sandbox.url}/poll`);
  await home.getByText('Encerradas').click();
  const titles = home.locator('page-poll').getByText(/^Pergunta/);
  const closedTitles = ['Pergunta 40', 'Pergunta 20', 'Pergunta 0'];
  await expect(titles).toHaveText(closedTitles);
  await titles.last().click();
  for (const text of ['Um', 'Dois']) {
    await home.getByRole('textbox', { name: 'Comente' }).fill(text);
    await home.getByRole('button', { name: 'Enviar' }).click();
    await expect(home.locator('app-comment-row', { hasText: text })).toBeVisible();
    await home.waitForTimeout(500);
  }
  await home.goBack();
  await expect(titles).toHaveText(closedTitles);
});

test('a new comment on a poll appears only once while the server returns stale data', async ({
  open,
  page,
}) => {
  let [oldComments, sentAt] = ['', Infinity];
  await page.route(/poll\/1\/comments/, async (route) => {
    const response = await route.fetch();
    oldComments ||= await response.text();
    await route.fulfill(Date.now() < sentAt + 1_500 ? { response, body: oldComments } : { response });
  });
  await open('PollDetail', { id: 1 });
  await page.getByRole('textbox', { name: 'Comente' }).fill('Nhoque!');
  sentAt = Date.now();
  await page.getByRole('button', { name: 'Enviar' }).click();
  const comment = page.locator('app-comment-row', { hasText: 'Nhoque!' });
  await expect(comment).toBeVisible();
  await page.waitForTimeout(1_000);
  expect(await comment.count()).toBe(1);
});

test('the list of polls keeps its scroll position after the user has commented on a poll', async ({
  page,
  sandbox,
}) => {
  const { all } = sandbox.get(PollStore);
  const closed = all.find(({ endDate }) => endDate)!;
  for (let id = 101; id < 131; id++)
    all.push({ ...closed, id, title: `Pergunta ${id}`, publishDate: id, comments: [] });
  await openAs(page, sandbox, demoUsers.manager, '/poll');
  await page.getByText('Encerradas').click();
  const card = page.locator('app-publication-card', { hasText: 'Pergunta 105' });
  const list = page.locator('page-poll ion-content');
  await expect(async () => {
    await list.evaluate((content: HTMLIonContentElement) => content.scrollToBottom());
    await expect(card).toBeVisible({ timeout: 500 });
  }).toPass();
  await card.click();
  await page.getByRole('textbox', { name: 'Comente' }).fill('Boa pergunta!');
  await page.getByRole('button', { name: 'Enviar' }).click();
  await expect(page.locator('app-comment-row')).toHaveText(/Boa pergunta!/);
  await page.goBack();
  await expect(card).toBeInViewport();
  await expect(card).toContainText('1 Comentário');

  await card.click();
  await page.locator('page-poll-detail').getByRole('button', { name: 'Opções' }).click();
  await page.locator('ion-action-sheet').getByText('Excluir', { exact: true }).click();
  await page.getByText('Confirmar Exclusão').click();
  await expect(card).toHaveCount(0);
  await expect(page.getByText('Pergunta 106')).toBeInViewport();
});

test('a closed poll that a colleague deletes disappears from a long list, and the other polls stay in place', async ({
  page,
  sandbox,
}) => {
  const { all } = sandbox.get(PollStore);
  const closed = all.find(({ endDate }) => endDate)!;
  // Every third poll is still open.
  for (let id = 101; id < 191; id++)
    all.push({ ...(id % 3 ? closed : all[0]), id, title: `Pergunta ${id}`, publishDate: id, comments: [] });
  await openAs(page, sandbox, demoUsers.manager, '/poll');
  await page.getByText('Encerradas').click();
  const getCard = (id: number) => page.locator('app-publication-card', { hasText: `Pergunta ${id}` });
  const list = page.locator('page-poll ion-content');
  await expect(async () => {
    await list.evaluate((content: HTMLIonContentElement) => content.scrollToPoint(0, 6_000));
    await expect(getCard(130)).toBeInViewport({ timeout: 500 });
  }).toPass();
  all.splice(
    all.findIndex(({ id }) => id === 130),
    1,
  );
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(getCard(130)).toHaveCount(0);
  await expect(getCard(131)).toBeInViewport();
  await expect(getCard(128)).toBeInViewport();
});

test('sending a quiz with the Enter key moves the focus to the result', async ({ open, page }) => {
  await open('PollDetail', { id: 2 });
  const form = page.locator('app-poll-form');
  for (const answer of ['Recepção', 'Nunca uso', '4000'])
    await form.getByText(answer, { exact: true }).click();
  await form.getByRole('button', { name: 'Salvar' }).press('Enter');
  await expect(page.locator('section:focus')).toContainText('Seu Resultado');
});

test('the documents of a work group are hidden from users outside the group', async ({ page, sandbox }) => {
  const spreadsheet = sandbox
    .get(DocumentStore)
    .files.find(({ name }) => name === 'Reembolso de Despesas.xlsx')!;
  // The user who changed the document last has left the company.
  spreadsheet.changedById = 0;
  await openAs(page, sandbox, demoUsers.ordinary, '/cms');
  await page.getByText('Formulários').click();
  await page.getByText('Viagens', { exact: true }).click();
  await page.getByText('Reembolso de Despesas.xlsx').click();
  await expect(page.locator('page-cms-file-detail').getByText('#planilhas')).toBeVisible();
  await expect(page.locator('page-cms-file-detail').getByText('Publicação')).toBeVisible();
  const outsider = sandbox.company.people.find(
    ({ id }) => !sandbox.company.findGroupByName('Projeto Novo ERP')?.memberIds.has(id),
  )!;
  const headers = { authorization: `Bearer ${sandbox.sessions.createSession(outsider)}` };
  const response = await page.request.get(`${sandbox.url}/api/document/listFolder?idFolder=0`, { headers });
  expect(await response.text()).not.toContain('Novo ERP');
});

test('the menu marks only the open wiki page when several wiki pages have a menu entry', async ({
  page,
  sandbox,
}) => {
  for (const [wikiId, title] of [
    [1, 'Viagens'],
    [4, 'Uniformes'],
  ] as const) {
    const pod = { podType: 'wikiPage', podTypeForMobile: 'WikiPage', wikiId, title, icon: 'fa-book' };
    sandbox.features.push({ pods: [{ ...pod, group: 'Empresa' }] });
  }
  await openAs(page, sandbox);
  const menu = page.locator('ion-menu');
  for (const title of ['Uniformes', 'Viagens']) {
    await openMenu(page);
    await menu.getByText(title, { exact: true }).click();
    await expect(menu.locator('[aria-current]')).toHaveText([title]);
  }
});

test('the list of polls keeps its scroll position after the user has answered a poll', async ({
  home,
  sandbox,
}) => {
  const { all } = sandbox.get(PollStore);
  const [first] = all;
  for (let id = 101; id < 131; id++)
    all.push({ ...first, id, title: `Pergunta ${id}`, publishDate: id, votes: new Map(), comments: [] });
  await home.goto(`${sandbox.url}/poll`);
  const card = home.locator('page-poll').getByText('Pergunta 105');
  const list = home.locator('page-poll ion-content');
  await expect(async () => {
    await list.evaluate((content: HTMLIonContentElement) => content.scrollToBottom());
    await expect(card).toBeVisible({ timeout: 500 });
  }).toPass();
  await card.click();
  const form = home.locator('app-poll-form');
  for (const option of ['Feijoada', 'Segunda', 'Sexta'])
    await form.getByText(option, { exact: true }).click();
  await form.getByRole('textbox').fill('Nhoque');
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(home.getByText('Respondida')).toBeVisible();
  await home.goBack();
  await expect(home.locator('app-publication-card', { hasText: 'Pergunta 105' })).toContainText('Respondido');
  await expect(card).toBeInViewport();
});

test('opening a deleted folder shows that the folder no longer exists', async ({ open, page, sandbox }) => {
  await open('CmsDetail', { id: 999 });
  await expect(page.getByText('A pasta não existe mais')).toBeVisible();
  await expect(page.locator('page-cms-detail ion-title')).toHaveText('Documentos');
  sandbox.faults.addFault({ call: 'GET /document/get', status: 500, times: 1 });
  await open('CmsFileDetail', { cmsFile: { id: 1, title: 'Política de Viagens.pdf' } });
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(page.getByText('Política de Viagens.pdf')).toBeVisible();
});

test('selecting the current language again reloads the list of wiki pages', async ({ open }) => {
  const page = await open('WikiListPage', {}, { as: 'root' });
  await page.locator('page-wiki-list ion-item').first().waitFor();
  await page.getByRole('button', { name: 'Opções' }).click();
  await page.getByRole('button', { name: 'Selecionar Idioma' }).click();
  await expect(page.getByRole('radio', { name: 'Todos os idiomas', checked: true })).toBeVisible();
  const reloadRequest = page.waitForRequest(/wiki\/list/);
  await page.getByRole('button', { name: 'Selecionar', exact: true }).click();
  await reloadRequest;

  // Press an arrow key before the options have opened. The key must still move the selection.
  await page.getByRole('button', { name: 'Opções' }).click();
  await page.getByRole('button', { name: 'Selecionar Idioma' }).press('Enter');
  await page.locator('ion-action-sheet').waitFor({ state: 'detached' });
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('radio').nth(1)).toBeChecked();
});

for (const [pageName, filterList] of [
  ['Poll', (page: Page) => page.getByText('Encerradas').click()],
  ['WikiListPage', (page: Page) => page.getByRole('searchbox').fill('a')],
  [
    'Task',
    async (page: Page) => {
      await page.getByRole('button', { name: 'Opções' }).click();
      await page.getByRole('button', { name: 'Filtrar' }).click();
      await page.getByRole('button', { name: 'Finalizadas' }).click();
    },
  ],
] as const)
  test(`${pageName}: filtering the list scrolls to its top`, async ({ open }) => {
    const page = await open(pageName, {}, { as: 'root' });
    await page.locator('ion-content .row').nth(3).waitFor();
    const list = page.locator('ion-content').last();
    const getScrollTop = () =>
      list.evaluate(async (content: HTMLIonContentElement) => (await content.getScrollElement()).scrollTop);
    await list.evaluate((content: HTMLIonContentElement) => content.scrollByPoint(0, 200, 0));
    await expect.poll(getScrollTop).toBe(200);
    await filterList(page);
    await expect.poll(getScrollTop).toBe(0);
  });
