import type { Page } from '@playwright/test';
import { Documents } from '../sandbox/features/document/index.ts';
import { Polls } from '../sandbox/features/poll/polls.ts';
import { WikiPages } from '../sandbox/features/wiki/index.ts';
import { countStepsBack, demoUsers, expect, openAs, openMenu, test } from './fixtures';

const travelPage = (page: Page) => page.locator('page-wiki-detail', { hasText: 'Limites por dia' });

test('the travel policy is found from the menu, by search and in an article; its form opens as PDF', async ({
  home,
  sandbox,
}) => {
  await home.goto(`${sandbox.url}/wiki`);
  await home.getByRole('link', { name: 'Viagens a trabalho' }).click();
  const form = travelPage(home).getByText('Solicitação de Viagem.pdf');
  const asked = home.context().waitForEvent('request', (request) => /\.pdf\b/.test(request.url()));
  await form.click();
  expect((await (await asked).response())?.headers()['content-type']).toBe('application/pdf');

  await home.goto(`${sandbox.url}/?screen=SearchPage&as=dialog`);
  await home.locator('page-search').getByRole('searchbox').fill('viagens a trabalho');
  await home.locator('page-search ion-item', { hasText: 'Viagens a trabalho' }).click();
  await expect(travelPage(home)).toBeVisible();

  await home.goto(`${sandbox.url}/?screen=NewsDetail&with={"id":2}`);
  await home.locator('page-news-detail a.wikipage').click();
  await expect(travelPage(home)).toBeVisible();
});

test('a page is written with a picture, and one that cannot be loaded is not overwritten', async ({
  open,
  sandbox,
}) => {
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
  const written = sandbox.get(WikiPages).all.find(({ title }) => title === 'Bicicletas');
  // The app sends both switches as set for whoever can't see them.
  expect(written).toMatchObject({ isHome: false, isLocked: false });

  await open('WikiFormPage', { id: written?.id }, { as: 'dialog' });
  sandbox.faults.add({ call: 'POST /wiki/exist', status: 502, times: 1 });
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(page.getByText('Wiki não criada')).toBeVisible();

  sandbox.faults.add({ call: `GET /wiki/${written?.id}`, status: 500 });
  await open('WikiFormPage', { id: written?.id }, { as: 'dialog' });
  await expect(page.getByText('Erro ao carregar dados')).toBeVisible();
  await expect(form).toHaveCount(0);
});

test('a deleted page leaves one list of pages, which belongs to the wiki', async ({ page, sandbox }) => {
  const { all } = sandbox.get(WikiPages);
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

test('nothing leads back to a home page that was deleted', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.manager, '/wiki');
  await page.locator('page-wiki-detail app-action-menu ion-button').click();
  await page.getByText('Excluir', { exact: true }).click();
  await page.getByText('Confirmar Exclusão').click();
  await expect(page.locator('page-wiki-list')).toBeVisible();
  await expect(page.locator('page-wiki-detail')).toHaveCount(0);
  expect(await countStepsBack(page)).toBe(0);
});

test('a poll is answered once and only once, and not after its end', async ({ open, page, sandbox }) => {
  const polls = sandbox.get(Polls);
  const canteen = polls.all[0];
  canteen.votes.clear();
  // Nobody can answer this one, and it must not keep people from answering the others.
  canteen.questions.push({ id: 990, title: 'Sem opções', least: 1, options: [] });
  await open('PollDetail', { id: canteen.id });
  const form = page.locator('app-poll-form');
  const save = form.getByRole('button', { name: 'Salvar' });
  await form.getByText('Feijoada', { exact: true }).click();
  await form.getByText('Segunda', { exact: true }).click();
  await save.click();
  await expect(form.getByText('Preencha a(s) resposta(s)')).toBeVisible();
  await form.getByText('Sexta', { exact: true }).click();
  await form.getByRole('textbox').fill('Nhoque da nona');

  canteen.endDate = Date.now();
  await save.click();
  await expect(page.getByText('Esta pesquisa já foi encerrada')).toBeVisible();
  await expect(page.getByText('Expirada')).toBeVisible();

  canteen.endDate = undefined;
  await page.reload();
  // The answers have stayed.
  await expect(form.getByRole('textbox')).toHaveValue('Nhoque da nona');
  await save.dblclick();
  await expect(page.getByText('Respondida')).toBeVisible();
  expect([...(canteen.votes.get(1)?.values() ?? [])].map((answer) => answer.length)).toEqual([1, 2, 14, 0]);
});

test('a long poll leads to the question that was left out', async ({ open, sandbox }) => {
  const [poll] = sandbox.get(Polls).all;
  poll.votes.clear();
  poll.questions = Array.from({ length: 60 }, (_, i) => ({
    id: i + 1,
    title: `Pergunta ${i + 1}`,
    least: 1,
  }));
  const page = await open('PollDetail', { id: poll.id });
  const answer = (i: number) => page.getByRole('textbox', { name: `Pergunta ${i}`, exact: true });
  for (let i = 1; i <= 60; i++) if (i !== 20) await answer(i).fill('Sim');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(answer(20)).toBeFocused();
  await expect(answer(20)).toBeInViewport();
  await page.keyboard.type('Não');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Respondida')).toBeVisible();
  expect(poll.votes.get(1)?.size).toBe(60);
});

test('the end of a list is asked for once, also when a comment moves it', async ({ open, page }) => {
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url()));
  await open('PollDetail', { id: 1 });
  await page.getByRole('textbox', { name: 'Comente' }).fill('Boa pergunta!');
  await page.getByRole('button', { name: 'Enviar' }).click();
  await expect(page.locator('page-poll-detail').getByText('Boa pergunta!')).toBeVisible();
  await page.waitForTimeout(1_000);
  expect(asked.filter((url) => url.includes('/poll/1/comments')).length).toBeLessThan(4);
});

test('closed polls are found among however many open ones, and stay while their reader comments', async ({
  home,
  sandbox,
}) => {
  const { all } = sandbox.get(Polls);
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
  const found = ['Pergunta 40', 'Pergunta 20', 'Pergunta 0'];
  await expect(titles).toHaveText(found);
  await titles.last().click();
  for (const text of ['Um', 'Dois']) {
    await home.getByRole('textbox', { name: 'Comente' }).fill(text);
    await home.getByRole('button', { name: 'Enviar' }).click();
    await expect(home.locator('app-comment-row', { hasText: text })).toBeVisible();
    await home.waitForTimeout(500);
  }
  await home.goBack();
  await expect(titles).toHaveText(found);
});

test('a comment stays on show although the server is a moment behind', async ({ open, page }) => {
  let [before, sentAt] = ['', Infinity];
  await page.route(/poll\/1\/comments/, async (route) => {
    const response = await route.fetch();
    before ||= await response.text();
    await route.fulfill(Date.now() < sentAt + 1_500 ? { response, body: before } : { response });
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

test('a comment on an old closed poll leaves the reader there, and one that is deleted leaves the list', async ({
  page,
  sandbox,
}) => {
  const { all } = sandbox.get(Polls);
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

test('the keys go on at the score of a quiz that was sent', async ({ open, page }) => {
  await open('PollDetail', { id: 2 });
  const form = page.locator('app-poll-form');
  for (const answer of ['Recepção', 'Nunca uso', '4000'])
    await form.getByText(answer, { exact: true }).click();
  await form.getByRole('button', { name: 'Salvar' }).press('Enter');
  await expect(page.locator('section:focus')).toContainText('Seu Resultado');
});

test('documents open folder by folder; those of a group stay in the group', async ({ page, sandbox }) => {
  const report = sandbox.get(Documents).files.find(({ name }) => name === 'Reembolso de Despesas.xlsx')!;
  // Who changed it has left the company.
  report.by = 0;
  await openAs(page, sandbox, demoUsers.ordinary, '/cms');
  await page.getByText('Formulários').click();
  await page.getByText('Viagens', { exact: true }).click();
  await page.getByText('Reembolso de Despesas.xlsx').click();
  await expect(page.locator('page-cms-file-detail').getByText('#planilhas')).toBeVisible();
  await expect(page.locator('page-cms-file-detail').getByText('Publicação')).toBeVisible();
  const outsider = sandbox.company.people.find(
    ({ id }) => !sandbox.company.findGroupByName('Projeto Novo ERP')?.memberIds.has(id),
  )!;
  const headers = { authorization: `Bearer ${sandbox.sessions.open(outsider)}` };
  const answer = await page.request.get(`${sandbox.url}/api/document/listFolder?idFolder=0`, { headers });
  expect(await answer.text()).not.toContain('Novo ERP');
});

test('of several pods that are one wiki page each, only the open one is marked', async ({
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

test('an answer far down in the list of polls leaves the reader there', async ({ home, sandbox }) => {
  const { all } = sandbox.get(Polls);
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

test('a folder that is gone is not called empty, nor a document that fails to load unknown', async ({
  open,
  page,
  sandbox,
}) => {
  await open('CmsDetail', { id: 999 });
  await expect(page.getByText('A pasta não existe mais')).toBeVisible();
  await expect(page.locator('page-cms-detail ion-title')).toHaveText('Documentos');
  sandbox.faults.add({ call: 'GET /document/get', status: 500, times: 1 });
  await open('CmsFileDetail', { cmsFile: { id: 1, title: 'Política de Viagens.pdf' } });
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(page.getByText('Política de Viagens.pdf')).toBeVisible();
});

test('the language that is on show can be asked for again', async ({ open }) => {
  const page = await open('WikiListPage', {}, { as: 'root' });
  await page.locator('page-wiki-list ion-item').first().waitFor();
  await page.getByRole('button', { name: 'Opções' }).click();
  await page.getByRole('button', { name: 'Selecionar Idioma' }).click();
  await expect(page.getByRole('radio', { name: 'Todos os idiomas', checked: true })).toBeVisible();
  const pages = page.waitForRequest(/wiki\/list/);
  await page.getByRole('button', { name: 'Selecionar', exact: true }).click();
  await pages;

  // A key pressed before the choices stand goes on from there, too.
  await page.getByRole('button', { name: 'Opções' }).click();
  await page.getByRole('button', { name: 'Selecionar Idioma' }).press('Enter');
  await page.locator('ion-action-sheet').waitFor({ state: 'detached' });
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('radio').nth(1)).toBeChecked();
});

for (const [screen, choose] of [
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
  test(`what is chosen in the header of ${screen} begins at its top`, async ({ open }) => {
    const page = await open(screen, {}, { as: 'root' });
    await page.locator('ion-content .row').nth(3).waitFor();
    const list = page.locator('ion-content').last();
    const top = () =>
      list.evaluate(async (content: HTMLIonContentElement) => (await content.getScrollElement()).scrollTop);
    await list.evaluate((content: HTMLIonContentElement) => content.scrollByPoint(0, 200, 0));
    await expect.poll(top).toBe(200);
    await choose(page);
    await expect.poll(top).toBe(0);
  });
