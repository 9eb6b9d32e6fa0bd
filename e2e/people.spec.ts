import { demoUsers, expect, openAs, test } from './fixtures';

test('the company catalogue lists each company once', async ({ page, sandbox }) => {
  sandbox.faults.addFault({ call: 'GET /company/list', status: 500, times: 1 });
  await openAs(page, sandbox, demoUsers.ordinary, '/company-catalog');
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  const companies = page.locator('page-company-catalog ion-item');
  await companies.first().waitFor();
  await page.locator('page-company-catalog ion-infinite-scroll').scrollIntoViewIfNeeded();
  await expect(companies).toHaveCount(sandbox.company.companies.length);

  await companies.filter({ hasText: 'Serra Clara Varejo' }).click();
  await expect(page.getByText('Vinte e duas lojas de bairro')).toBeVisible();
  await expect(page.getByText('Loja Centro')).toBeVisible();
});

test('scrolling down in the directory loads all employees', async ({ page, sandbox }) => {
  const names = sandbox.company.people
    .filter(({ active }) => active)
    .map(({ fullName }) => fullName)
    .sort((a, b) => a.localeCompare(b, 'pt-BR'));
  await page.setViewportSize({ width: 390, height: 6_000 });
  await openAs(page, sandbox, demoUsers.ordinary, '/directory');
  const directory = page.locator('page-directory');
  const findRow = (index: number) => directory.locator(`[data-index="${index}"]`);
  // The first rows don't fill this tall window, so the directory must load more rows before the user scrolls.
  await expect(findRow(60)).toBeVisible();

  await page.setViewportSize({ width: 390, height: 844 });
  const search = directory.getByRole('searchbox');
  await search.fill('silva');
  await expect(findRow(0)).toContainText('Silva');
  await search.fill('');
  await expect(directory.getByText(names[0])).toBeVisible();
  sandbox.faults.addFault({ call: 'GET /directory/list/generic', status: 500, times: 1 });
  const scrollToEnd = () =>
    directory.locator('ion-content').evaluate((content: HTMLIonContentElement) => content.scrollToBottom());
  const retryButton = directory.getByRole('button', { name: 'Tentar novamente' });
  await expect(async () => {
    await scrollToEnd();
    await expect(retryButton).toBeVisible({ timeout: 1_000 });
  }).toPass();
  await retryButton.click();
  await expect(async () => {
    await scrollToEnd();
    await expect(directory.getByText(names[names.length - 1])).toBeVisible({ timeout: 500 });
  }).toPass();
});

test('the search field keeps every letter when the user types fast', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/directory');
  const search = page.locator('page-directory').getByRole('searchbox');
  await search.evaluate(async (input: HTMLInputElement) => {
    for (const letter of 'fernanda oliveira da silva') {
      input.value += letter;
      input.dispatchEvent(new Event('input'));
      await new Promise((next) => setTimeout(next));
    }
  });
  await expect(search).toHaveValue('fernanda oliveira da silva');
});

test('photos that failed to load appear when the device is online again', async ({
  page,
  context,
  sandbox,
}) => {
  const photoUrls = '**/media/medium/**';
  await context.route(photoUrls, (route) => route.abort());
  await openAs(page, sandbox, demoUsers.ordinary, '/directory');
  const photos = page.locator('page-directory app-avatar img');
  const isDefaultPhoto = () =>
    photos.first().evaluate((photo: HTMLImageElement) => photo.src.includes('default_user'));
  await expect.poll(isDefaultPhoto).toBe(true);
  await context.setOffline(true);
  // Wait until the browser has noticed that it is offline.
  await page.waitForFunction(() => !navigator.onLine);
  await context.unroute(photoUrls);
  await context.setOffline(false);
  await expect.poll(isDefaultPhoto).toBe(false);
});

test('the team tree opens down to its lowest level', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/team');
  const findTeam = (name: string) => page.getByRole('treeitem', { name });
  for (const name of ['Diretoria', 'Tecnologia', 'Infraestrutura']) {
    await findTeam(name).getByRole('button', { name: 'Abrir' }).click();
  }
  await expect(findTeam('Infraestrutura')).toContainText('Gestor Indefinido');
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('treeitem', { selected: true })).toContainText('Redes');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  const networkTeam = sandbox.company.teams.find(({ name }) => name === 'Redes');
  const members = sandbox.company.people.filter(({ teamId }) => teamId === networkTeam?.id);
  const rows = page.locator('page-team-members ion-list').last().locator('ion-item');
  await expect(rows).toHaveCount(members.length);

  members[0].teamId = 1;
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(rows).toHaveCount(members.length - 1);
});

test('the keyboard reaches the last team in a tree of a thousand teams', async ({ page, sandbox }) => {
  const [root] = sandbox.company.teams;
  for (let i = 1; i <= 1_000; i++)
    sandbox.company.teams.push({ id: 10_000 + i, name: `Zona ${i + 1_000}`, teamParentId: root.id });
  await openAs(page, sandbox, demoUsers.ordinary, '/team');
  const findTeam = (name: string) => page.getByRole('treeitem', { name, selected: true });
  // When the bar with the favourites appears, it covers the end of the tree.
  await page.getByLabel('Favoritos').waitFor();
  await page.getByRole('tree').focus();
  await page.keyboard.press('ArrowRight');
  // Go through the tree twice, because the heights of its cards are only estimated the first time.
  for (let i = 0; i < 2; i++) {
    await page.keyboard.press('End');
    await expect(findTeam('Zona 2000')).toBeInViewport({ ratio: 0.9 });
    await page.keyboard.press('ArrowLeft');
    await expect(findTeam(root.name)).toBeInViewport({ ratio: 0.9 });
  }
  await page.keyboard.press('ArrowLeft');
  await expect(page.getByRole('treeitem')).toHaveCount(1);
});

test('tapping a colleague in the list of birthdays starts a conversation', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/birthday');
  const row = page.locator('page-birthday app-directory-row').first();
  const name = await row.locator('h3').textContent();
  const request = page.waitForRequest((request) => request.url().endsWith('/chat/'));
  await row.click();
  const { participants } = (await request).postDataJSON() as { participants: { name: string }[] };
  expect(participants.map(({ name }) => name.toLowerCase())).toEqual([name?.toLowerCase(), 'ana souza']);
});

test('the birthday page shows an error when the birthdays fail to load', async ({ page, sandbox }) => {
  for (const person of sandbox.company.people) person.birthday = '1990-02-30';
  sandbox.faults.addFault({ call: 'GET /directory/listTodayBirthdays', status: 500 });
  await openAs(page, sandbox, demoUsers.ordinary, '/birthday');
  await expect(page.getByText('Não foi possível carregar')).toBeVisible();
  await expect(page.getByText('Não há aniversariantes hoje')).toBeHidden();
  sandbox.faults.removeAllFaults();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(page.getByText('Não há aniversariantes hoje')).toBeVisible();
});
