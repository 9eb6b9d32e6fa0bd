import type { Locator, Page } from '@playwright/test';
import { demoUsers, expect, loseResponse, openAs, readStoredDrafts, test } from './fixtures';

const openGroups = async (page: Page) => {
  await page.getByRole('button', { name: 'Grupos de Trabalho' }).first().click();
  await expect(page.locator('page-work-group ion-item').first()).toBeVisible();
};

const findRow = (page: Page, name: string) => page.locator('page-work-group ion-item', { hasText: name });

test('the group form shows an error when the name of the group is taken', async ({ colleague, sandbox }) => {
  const releaseResponse = sandbox.faults.delayRequestsUntilReleased({
    call: 'GET /group/checkName',
    times: 1,
  });
  const manager = await colleague();
  await openGroups(manager);
  await manager.getByRole('button', { name: 'Novo Grupo' }).click();
  const form = manager.locator('page-work-group-form');
  await manager.route('**/group/workgroup/', (route) => route.abort(), { times: 1 });
  await form.getByLabel('Nome').fill('Fotografia');
  await form.getByLabel('Descrição').fill('Passeios e revelações');
  await form.getByRole('button', { name: 'Publicar' }).click();
  await manager.getByText('Erro ao salvar').waitFor();
  releaseResponse();
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(form.getByText('Já existe um grupo com esse nome')).toBeVisible();
});

test('the list of groups scrolls to a new group', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.administrator, '/work-group');
  const list = page.locator('page-work-group');
  const rows = list.locator('app-virtual-rows > .row');
  await rows.first().waitFor();
  await list
    .locator('ion-content')
    .evaluate((content: HTMLIonContentElement) => content.scrollByPoint(0, 500, 0));
  await expect(rows.first()).not.toBeInViewport();
  await list.getByRole('button', { name: 'Novo Grupo' }).click();
  await page.getByLabel('Nome').fill('Xadrez no almoço');
  await page.getByLabel('Descrição').fill('Traga o seu tabuleiro');
  await page.getByRole('button', { name: 'Publicar' }).click();
  await expect(list.getByText('Xadrez no almoço')).toBeInViewport();
});

test('the draft of a new group keeps its list of members after a reload', async ({ open }) => {
  const page = await open('WorkGroupForm', {}, { as: 'dialog', user: demoUsers.manager });
  const name = page.getByLabel('Nome');
  const removeButton = page.getByRole('button', { name: 'Remover' });
  await name.fill('Coral');
  await removeButton.click();
  await expect.poll(() => readStoredDrafts(page)).toMatch(/users\W+\[]/);
  await page.reload();
  await expect(name).toHaveValue('Coral');
  await expect(removeButton).toHaveCount(0);
});

test('users can join and leave a work group', async ({ home, colleague }) => {
  test.slow();
  const manager = await colleague();
  await openGroups(manager);
  const form = manager.locator('page-work-group-form');
  await manager.getByRole('button', { name: 'Novo Grupo' }).click();
  await form.getByLabel('Nome').fill('Fotografia');
  await manager.keyboard.press('Escape');
  await expect(manager.getByText('Toque em Cancelar para sair sem salvar')).toBeVisible();
  await form.getByLabel('Descrição').fill('Passeios e revelações');
  await expect(form.getByText('Já existe um grupo com esse nome')).toBeVisible();
  await form.getByLabel('Nome').fill('Fotografia Analógica');
  await expect(form.getByText('Já existe um grupo com esse nome')).toBeHidden();
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(findRow(manager, 'Fotografia Analógica')).toContainText('1 Membro');

  await openGroups(home);
  await findRow(home, 'Fotografia Analógica').click();
  const agenda = home.getByRole('tab', { name: 'Agenda' });
  await expect(agenda).toBeDisabled();
  const joinButton = home.getByRole('button', { name: 'Participar' });
  await joinButton.waitFor();
  // Only this user's request fails. The manager's page loads the same group.
  await home.route('**/api/group/workGroup/*', (route) => route.fulfill({ status: 500, json: {} }), {
    times: 1,
  });
  await joinButton.click();
  await agenda.click();
  await expect(home.getByText('Nenhum Evento Programado')).toBeVisible();
  await home.getByRole('tab', { name: 'Home' }).click();
  await home.getByRole('button', { name: 'Criar Postagem' }).last().click();
  await home.getByRole('textbox', { name: 'Texto' }).fill('Revelei o primeiro filme!');
  await home.getByRole('button', { name: 'Compartilhar' }).click();
  const post = (page: Page) => page.locator('page-work-group-detail').getByText('Revelei o primeiro filme!');
  await expect(post(home)).toBeVisible();
  await findRow(manager, 'Fotografia Analógica').click();
  await expect(post(manager)).toBeVisible();
  await home.goBack();
  await expect(findRow(home, 'Fotografia Analógica')).toContainText('2 Membros');

  await findRow(home, 'Fotografia Analógica').click();
  await home.locator('app-group-block').getByRole('button', { name: 'Sair' }).click();
  await expect(agenda).toBeDisabled();
  await expect(post(home)).toHaveCount(0);
  await home.goBack();
  await expect(findRow(home, 'Fotografia Analógica')).toContainText('Não Membro');
});

test("users who are not members can't open a closed group", async ({ home, sandbox }) => {
  await openGroups(home);
  await expect(findRow(home, 'Comitê de Ética')).toContainText('Lista de Membros Privada');
  const message = home.waitForEvent('dialog').then(async (dialog) => {
    await dialog.accept();
    return dialog.message();
  });
  await findRow(home, 'Comitê de Ética').click();
  expect(await message).toBe('Esse Grupo é Fechado');
  await expect(home.locator('page-work-group-detail')).toHaveCount(0);

  const ana = sandbox.company.people[0];
  const headers = { authorization: `Bearer ${sandbox.sessions.createSession(ana)}` };
  const closed = sandbox.company.findGroupByName('Comitê de Ética')!;
  for (const [method, path] of [
    ['PUT', `workGroup/join/${closed.id}/${ana.id}`],
    ['PUT', `${closed.id}/user/${ana.id}`],
    ['DELETE', `${closed.id}/user/${closed.creatorId}`],
  ]) {
    const response = await home.request.fetch(`${sandbox.url}/api/group/${path}`, { method, headers });
    expect(response.status(), path).toBe(403);
  }

  // After a colleague has added the user, a tap refreshes the list, and the next tap opens the group. If the list has
  // already refreshed, the first tap opens it.
  closed.memberIds.add(ana.id);
  home.on('dialog', (dialog) => void dialog.accept());
  const group = home.locator('page-work-group-detail');
  await expect(async () => {
    if (!(await group.isVisible())) await findRow(home, 'Comitê de Ética').click({ timeout: 2_000 });
    await expect(group).toBeVisible({ timeout: 2_000 });
  }).toPass();
});

test("users who remove themselves from a group's list of members lose access to the group at once", async ({
  home,
}) => {
  await openGroups(home);
  await findRow(home, 'Projeto Novo ERP').click();
  await home.locator('app-group-block').getByText('Membros', { exact: true }).click();
  await home.getByRole('button', { name: 'Remover ANA SOUZA' }).click();
  await home.getByRole('button', { name: 'Confirmar' }).click();
  await expect(home.getByText('O membro "ANA SOUZA" foi removido')).toBeVisible();
  await expect(home.getByRole('button', { name: /^Remover/ })).toHaveCount(0);
  await expect(home.getByRole('tab', { name: 'Agenda' })).toBeDisabled();
});

test("a removed member disappears from the list even if the server's response was lost", async ({
  home,
  sandbox,
}) => {
  await openGroups(home);
  await findRow(home, 'Projeto Novo ERP').click();
  await home.locator('app-group-block').getByText('Membros', { exact: true }).click();
  const members = home.locator('page-work-group-users-list');
  const getNames = () => members.locator('app-colleague-row h3').allTextContents();
  const removeSecond = async () => {
    await members
      .getByRole('button', { name: /^Remover/ })
      .nth(1)
      .click();
    await home.getByRole('button', { name: 'Confirmar' }).click();
  };
  await members
    .getByRole('button', { name: /^Remover/ })
    .nth(2)
    .waitFor();
  const [first, , ...others] = await getNames();
  await loseResponse(home, '/group/*/user/*');
  await removeSecond();
  await expect(home.getByText(/^O membro .+ foi removido$/)).toBeVisible();
  expect(await getNames()).toEqual([first, ...others]);

  sandbox.faults.addFault({ call: 'DELETE /group', status: 500 });
  sandbox.company.findGroupByName('Projeto Novo ERP')!.memberIds.delete(1);
  await removeSecond();
  await expect(home.getByText('Erro ao remover usuário')).toBeVisible();
  await expect(members.getByRole('button', { name: /^Remover/ })).toHaveCount(0);
  expect(await getNames()).toEqual([first, ...others]);
});

test('a new member appears in the list of members after the search is closed', async ({ home, sandbox }) => {
  const { memberIds } = sandbox.company.findGroupByName('Projeto Novo ERP')!;
  memberIds.delete(2);
  await openGroups(home);
  await findRow(home, 'Projeto Novo ERP').click();
  await home.locator('app-group-block').getByText('Membros', { exact: true }).click();
  const members = home.locator('page-work-group-users-list');
  await members.getByRole('button', { name: 'Adicionar' }).click();
  const searchPage = home.locator('page-work-group-add-user');
  await searchPage.getByRole('searchbox').fill('bruno lima');
  await loseResponse(home, '/group/*/user/*');
  await searchPage.getByText('Bruno Lima').click();
  await expect(home.getByText('O membro "BRUNO LIMA" foi adicionado')).toBeVisible();
  await expect(searchPage.getByRole('searchbox')).toHaveValue('');
  await home.keyboard.press('Escape');
  await expect(home.locator('ion-toast')).toHaveCount(0, { timeout: 2_000 });
  await home.keyboard.press('Escape');
  await expect(members.getByText('Bruno Lima')).toBeVisible();
});

for (const { moment, go } of [
  {
    moment: 'when the feed refreshes',
    go: (group: Locator) => group.locator('ion-refresher').dispatchEvent('ionRefresh'),
  },
  {
    moment: 'when another tab opens',
    go: (group: Locator) => group.getByRole('tab', { name: 'Enquetes' }).click(),
  },
])
  test(`a member who was removed loses access to the group ${moment}`, async ({ home, sandbox }) => {
    await openGroups(home);
    await findRow(home, 'Projeto Novo ERP').click();
    const group = home.locator('page-work-group-detail');
    await expect(group.locator('app-nuvra-post-card').first()).toBeVisible();
    // Wait for the tab bar before the member is removed, so that the next click follows the removal at once.
    await group.getByRole('tab', { name: 'Enquetes' }).click({ trial: true });
    sandbox.company.findGroupByName('Projeto Novo ERP')!.memberIds.delete(1);
    await go(group);
    await expect(home.getByRole('tab', { name: 'Agenda' })).toBeDisabled();
    await expect(home.getByRole('tab', { name: 'Home' })).toHaveAttribute('aria-selected', 'true');
    await expect(group.locator('app-nuvra-post-card')).toHaveCount(0);
  });

test('opening a deleted group shows that the group no longer exists', async ({ home, sandbox }) => {
  await openGroups(home);
  const { groups } = sandbox.company;
  groups.splice(
    groups.findIndex(({ name }) => name === 'Clube do Livro'),
    1,
  );
  await findRow(home, 'Clube do Livro').click();
  await expect(home.getByText('Esse grupo não existe mais')).toBeVisible();
  await home.goBack();
  await expect(findRow(home, 'Clube do Livro')).toHaveCount(0);
});
