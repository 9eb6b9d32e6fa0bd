import type { Locator } from '@playwright/test';
import { PollStore } from '../sandbox/features/poll/polls.ts';
import { type PageName, pages } from '../src/navigation/page-registry.ts';
import { expectAccessible } from './accessible';
import { demoUsers, expect, openAs, test } from './fixtures';
import { tour, visit } from './tour';

test('the accessibility checks include every page of the app', () => {
  expect(Object.values(tour).flatMap(Object.keys).sort()).toEqual(Object.keys(pages).sort());
});

for (const [subject, stops] of Object.entries(tour))
  test(`${subject}: all pages pass the accessibility checks`, async ({ page, sandbox }) => {
    test.slow();
    // A page that shows only an error message would pass the checks. So the test also fails if a server call fails.
    page.on('response', (response) => expect.soft(response.status(), response.url()).toBeLessThan(400));
    await openAs(page, sandbox, demoUsers.manager);
    for (const [name, stop] of Object.entries(stops)) {
      await visit(page, sandbox.url, name as PageName, stop);
      await expectAccessible(page, name);
    }
  });

test('forms can be filled in with the keyboard alone', async ({ open, sandbox }) => {
  const page = await open('TaskFormPage', {}, { as: 'dialog' });
  const form = page.getByRole('dialog', { name: 'Nova Tarefa' });
  const { keyboard } = page;
  // The heading gets the focus as soon as the app reacts to keys.
  await expect(page.getByRole('heading', { name: 'Nova Tarefa' })).toBeFocused();
  const priority = page.getByRole('button', { name: 'Prioridade' });
  await priority.focus();
  await keyboard.press('Enter');
  // Press the next keys at once, without waiting for the options to open.
  await keyboard.press('ArrowDown');
  await keyboard.press('Enter');
  await expect(priority).toBeFocused();
  await expect(priority).toHaveAccessibleName('Prioridade, Alta');
  await expect(page.locator('ion-select-popover')).toHaveCount(0);

  const deadline = page.getByRole('textbox', { name: 'Prazo' });
  const today = await deadline.inputValue();
  await deadline.press('Enter');
  const day = page.getByRole('slider', { name: 'Data' });
  await expect(day).toBeFocused();
  await keyboard.press('ArrowUp');
  await keyboard.press('Shift+Tab');
  await expect(page.getByRole('button', { name: 'Selecionar' }).last()).toBeFocused();
  await keyboard.press('Enter');
  await expect(deadline).toBeFocused();
  await expect(deadline).not.toHaveValue(today);

  await keyboard.press('Enter');
  await page.getByRole('slider', { name: 'Hora' }).press('Escape');
  await expect(page.getByRole('slider')).toHaveCount(0);
  await expect(form).toBeVisible();

  await page.goto(`${sandbox.url}/?screen=ErpUserProfileDependentsForm&as=dialog`);
  const birthday = page.getByRole('textbox', { name: 'Data de Nascimento' });
  await birthday.press('Enter');
  await page.getByRole('slider', { name: 'Ano' }).focus();
  // Press the key 20 times without waiting for the picker to scroll.
  for (let i = 0; i < 20; i++) await keyboard.press('ArrowUp');
  await page.getByRole('button', { name: 'Selecionar' }).last().press('Enter');
  await expect(birthday).toHaveValue('1 jan 2010');

  await page.goto(`${sandbox.url}/?screen=ContactUsFormPage&as=dialog`);
  await expect(page.getByRole('heading', { name: 'Publicar' })).toBeFocused();
  const unitField = page.getByRole('button', { name: 'Unidade' });
  await unitField.press('Enter');
  await expect(page.getByRole('radio', { name: 'Matriz Caxias' })).toBeFocused();
  await keyboard.press('End');
  await expect(page.getByRole('radio').last()).toBeFocused();
  // Hold each key as long as a person does. The space belongs to the text and must not close the list.
  await keyboard.type('loja pel', { delay: 100 });
  await expect(page.getByRole('radio', { name: 'Loja Pelegrino' })).toBeFocused();
  // An arrow key ends the search, so the next space selects the focused option.
  await keyboard.press('Home');
  await keyboard.type('fabrica', { delay: 100 });
  await keyboard.press('ArrowDown');
  await keyboard.press('Space', { delay: 100 });
  await expect(unitField).toHaveAccessibleName(/Fábrica Garibaldi/);

  await page.goto(`${sandbox.url}/?screen=SearchPage&as=dialog`);
  await expect(page.getByRole('searchbox')).toBeFocused();
  await keyboard.press('Tab');
  const filter = page.getByRole('button', { name: 'Selecione a categoria' });
  await expect(filter).toBeFocused();
  await keyboard.press('Enter');
  await keyboard.press('v');
  await expect(page.getByRole('radio', { name: 'Vídeos' })).toBeChecked();
  await keyboard.press('ArrowUp');
  await expect(page.getByRole('radio', { name: 'Blog' })).toBeChecked();

  await page.goto(`${sandbox.url}/?screen=NuvraParseLinkPage&as=dialog`);
  await expect(page.getByRole('textbox')).toBeFocused();
  const lastButton = page.getByRole('button', { name: 'Validar' });
  await keyboard.press('Tab');
  await expect(lastButton).toBeFocused();
  await keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Cancelar' })).toBeFocused();
  await keyboard.press('Shift+Tab');
  await expect(lastButton).toBeFocused();

  // The last password field is empty, so its clear button is hidden. The Tab key must skip the hidden button.
  const params = JSON.stringify({ selectedUser: { id: 1 } });
  await page.goto(`${sandbox.url}/?screen=DirectoryUpdatePasswordPage&with=${params}&as=dialog`);
  await expect(page.getByRole('heading', { name: 'Trocar Senha' })).toBeFocused();
  await keyboard.press('Shift+Tab');
  await expect(page.getByRole('button', { name: 'Cancelar' })).toBeFocused();
  await keyboard.press('Shift+Tab');
  await expect(page.getByRole('textbox', { name: 'Repita sua Senha' })).toBeFocused();
});

test('the arrow keys move the focus between tabs and between options', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.manager, '/timecard');
  const findTab = (name: string) => page.getByRole('tab', { name });
  await expect(page.locator('ion-title:focus')).toBeVisible();
  await findTab('Meu Ponto').focus();
  await page.keyboard.press('ArrowLeft');
  await expect(findTab('Gestão Solicitações')).toBeFocused();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(findTab('Minhas Solicitações')).toHaveAttribute('aria-selected', 'true');

  await page.goto(`${sandbox.url}/work-group`);
  await page.getByRole('button', { name: 'Filtro' }).press('Enter');
  await expect(page.locator('ion-action-sheet')).toBeFocused();
  await page.keyboard.press('Shift+Tab');
  await expect(page.locator('ion-action-sheet').getByRole('button').last()).toBeFocused();
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('button', { name: 'Todos os Grupos' })).toBeFocused();
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('button', { name: 'Meus Grupos' })).toBeFocused();
  await page.keyboard.press('End');
  await expect(page.locator('ion-action-sheet').getByRole('button').last()).toBeFocused();

  await page.goto(`${sandbox.url}/news`);
  const latest = page.locator('page-news app-publication-card').first();
  await latest.waitFor();
  await expect(page.locator('page-news ion-title')).toBeFocused();
  await page.keyboard.press('PageDown');
  await expect(latest).not.toBeInViewport();
  // Wait until the smooth scrolling has ended.
  const getTop = () => latest.evaluate((card) => card.getBoundingClientRect().top);
  await expect(async () => {
    const before = await getTop();
    await page.waitForTimeout(200);
    expect(await getTop()).toBe(before);
  }).toPass();
  await page.keyboard.press('Tab');
  await expect(page.locator('page-news app-publication-card :focus')).toBeInViewport();
  await expect(latest).not.toBeInViewport();
  const menu = page.getByRole('button', { name: 'Menu' });
  await menu.press('PageUp');
  await expect(latest).toBeInViewport();
  await menu.press('End');
  await expect(latest).not.toBeInViewport();
});

test('the Tab key never leaves an open dialog', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/service-desk-root');
  // The app first loads its code for the keyboard, and then connects to the server.
  await expect.poll(() => sandbox.live.listOnlineUsers()).toHaveLength(1);
  await page.getByRole('button', { name: 'Solicitar' }).first().click();
  const form = page.locator('page-service-desk-form');
  const cancel = form.getByRole('button', { name: 'Cancelar' });
  const list = page.locator('page-service-desk ion-item').first();
  const getTop = () => list.evaluate((row) => row.getBoundingClientRect().top);
  await form.getByRole('switch', { name: 'Solicitar para mim' }).press('Space');
  const before = await getTop();
  await cancel.focus();
  await page.keyboard.press('Shift+Tab');
  await expect(cancel).not.toBeFocused();
  await page.keyboard.press('Tab');
  await expect(cancel).toBeFocused();
  expect(await getTop()).toBe(before);

  await form.getByRole('button', { name: 'Usuário afetado' }).press('Enter');
  await page.getByRole('searchbox').fill('carla');
  await page.locator('page-select-user ion-item').first().getByRole('button').press('Enter');
  await expect(page.locator('page-select-user')).toHaveCount(0);
  await page.waitForTimeout(300);
  await page.keyboard.press('Tab');
  await expect(form.getByRole('button', { name: 'Remover' })).toBeFocused();
});

test('closing a dialog returns the focus to the button that opened the dialog', async ({ home }) => {
  await home.setViewportSize({ width: 1280, height: 800 });
  for (const name of ['Criar Postagem', 'Pesquisar']) {
    const opener = home.getByRole('button', { name, exact: true });
    await opener.press('Enter');
    await expect(home.locator('ion-modal :focus')).toBeVisible();
    await home.keyboard.press('Escape');
    await expect(home.locator('ion-modal')).toHaveCount(0);
    await expect(opener).toBeFocused();
  }
});

test('after a manager has approved a request with the keyboard, Tab leads to the next request', async ({
  open,
  sandbox,
}) => {
  // Delay the server's response, so that the loading indicator appears.
  sandbox.faults.addFault({ call: 'PUT /timeCard', delay: 900 });
  const page = await open('TimeCardManagerRequestsPage', {}, { as: 'root', user: demoUsers.administrator });
  const requests = page.locator('page-time-card-manager-requests ion-item');
  await expect(requests).toHaveCount(3);
  const approve = async (request: Locator) => {
    await request.getByRole('button').press('Enter');
    await page.getByRole('button', { name: 'Aprovar' }).press('Enter');
    await expect(page.getByRole('alertdialog')).toBeFocused();
    await page.getByRole('button', { name: 'Sim' }).press('Enter');
    // The focus moves to the next row but not to its button, so that a second Enter doesn't open the next request.
    await expect(page.locator('page-time-card-manager-requests .row:focus')).toBeVisible();
    await page.keyboard.press('Tab');
  };
  await approve(requests.first());
  await expect(requests).toHaveCount(2);
  await expect(requests.first()).toBeFocused();
  await approve(requests.last());
  await expect(requests).toHaveCount(1);
  await expect(requests).toBeFocused();
});

test('the focus is on the title when a page opens', async ({ home, open, sandbox }) => {
  await expect(home.locator('page-nuvra ion-title')).toBeFocused();

  await home.goto(`${sandbox.url}/events`);
  await home.locator('app-agenda-row', { hasText: 'Como vocês medem' }).click();
  await home.getByRole('button', { name: 'Aceitar Convite' }).press('Enter');
  await home.getByText('O convite da reunião foi ACEITO').waitFor();
  await expect(home.locator('page-events-detail ion-title')).toBeFocused();
  await home.getByRole('button', { name: 'Adicionar aos Favoritos' }).dblclick();
  await expect(home.getByRole('button', { name: 'Remover dos Favoritos' })).toBeFocused();

  await home.goto(`${sandbox.url}/directory`);
  for (const row of [1, 3]) {
    const colleague = home.locator('page-directory ion-item').nth(row).getByRole('button');
    await colleague.press('Enter');
    await expect(home.locator('page-directory-detail h1')).toBeFocused();
    await home.goBack();
    await expect(colleague).toBeFocused();
  }

  sandbox.get(PollStore).all[0].votes.clear();
  await open('PollDetail', { id: 1 });
  const form = home.locator('app-poll-form');
  for (const answer of ['Feijoada', 'Segunda', 'Sexta'])
    await form.getByText(answer, { exact: true }).click();
  await form.getByRole('textbox').fill('Nhoque da nona');
  await form.getByRole('button', { name: 'Salvar' }).press('Enter');
  await expect(home.locator('page-poll-detail section:focus')).toContainText('Respondida');
});

test('on a touch screen, the keyboard stays closed when a dialog closes or the user returns to a list', async ({
  open,
  page,
  sandbox,
}) => {
  // Simulates an iPhone, on which a tapped button doesn't get the focus. The last focused element is then a text field.
  await page.addInitScript(() =>
    document.addEventListener('mousedown', (event) => {
      if ((event.target as Element).matches('input')) return;
      event.preventDefault();
      (document.activeElement as HTMLElement | null)?.blur();
    }),
  );
  await open('TaskFormPage', {}, { as: 'dialog' });
  await page.getByLabel('Título').tap();
  await page.getByRole('button', { name: 'Responsável' }).tap();
  await page.getByRole('searchbox').fill('Carla');
  await page.locator('app-user-search-picker').getByRole('button', { name: 'Carla' }).first().tap();
  await expect(page.locator('page-task-form :focus')).toBeAttached();
  await expect(page.locator('input:focus')).toHaveCount(0);

  await openAs(page, sandbox, undefined, '/directory');
  await page.getByRole('searchbox').tap();
  await page.getByRole('searchbox').fill('Carla');
  await page.locator('page-directory ion-item', { hasText: 'Carla' }).first().tap();
  await expect(page.locator('page-directory-detail h1')).toBeFocused();
  await page.goBack();
  await expect(page.locator('page-directory :focus')).toBeAttached();
  await expect(page.locator('input:focus')).toHaveCount(0);
});

test('typing goes on in the same field of a form when the user returns to the window', async ({
  open,
  page,
}) => {
  await open('TaskFormPage', {}, { as: 'dialog' });
  await expect(page.getByRole('heading', { name: 'Nova Tarefa' })).toBeFocused();
  const title = page.getByLabel('Título');
  await title.pressSequentially('Bom');
  // Firefox sends this event when the window gets the focus.
  await page.evaluate(() => document.dispatchEvent(new FocusEvent('focus')));
  await page.keyboard.type(' dia');
  await expect(title).toHaveValue('Bom dia');
});

test('the Tab key moves to the first field of a form that is still opening', async ({ open, sandbox }) => {
  const page = await open('PhotoBook', {}, { user: demoUsers.manager });
  await expect.poll(() => sandbox.live.listOnlineUsers()).toHaveLength(1);
  await page.getByRole('button', { name: 'Criar Álbum' }).press('Enter');
  const form = page.locator('page-photo-book-form');
  await form.getByText('Criar Álbum').waitFor();
  await page.keyboard.press('Tab');
  await page.keyboard.type('Festa junina');
  await expect(form.getByLabel('Título')).toHaveValue('Festa junina');
});

test("the Escape key doesn't close a prompt with typed text, and the Space key pauses a video", async ({
  open,
  sandbox,
}) => {
  const page = await open('NewsFormPage', {}, { as: 'dialog' });
  const linkPrompt = page.locator('ion-alert');
  const address = linkPrompt.getByRole('textbox');
  await page.getByRole('button', { name: 'Link' }).click();
  await expect(address).toBeFocused();
  await address.fill('https://a.example');
  await page.keyboard.press('Escape');
  await expect(page.getByText('Toque em Cancelar para sair sem salvar')).toBeVisible();
  await expect(address).toHaveValue('https://a.example');
  await page.keyboard.press('Escape');
  await expect(page.locator('ion-toast')).toHaveCount(0);
  await address.fill('');
  await page.keyboard.press('Escape');
  await expect(linkPrompt).toHaveCount(0);
  await expect(page.getByRole('dialog')).toBeVisible();

  await page.goto(`${sandbox.url}/?screen=VideoDetail&with={"id":2}`);
  const detail = page.locator('page-video-detail');
  await detail.getByRole('button', { name: 'Reproduzir vídeo' }).press('Enter');
  const video = detail.locator('video');
  await expect(video).toBeFocused();
  const isPaused = () => video.evaluate((element: HTMLVideoElement) => element.paused);
  await expect.poll(isPaused).toBe(false);
  await page.keyboard.press('Space');
  await expect.poll(isPaused).toBe(true);
});
