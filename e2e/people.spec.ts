import { expect, signIn, test } from './fixtures';

test('the catalogue shows every company once, and one company with its units', async ({ app, sandbox }) => {
  await signIn(app);
  await app.goto(`${sandbox.url}/company-catalog`);
  const companies = app.locator('page-company-catalog ion-item');
  await companies.first().waitFor();
  await app.locator('page-company-catalog ion-infinite-scroll').scrollIntoViewIfNeeded();
  await expect(companies).toHaveCount(sandbox.company.companies.length);

  await companies.filter({ hasText: 'Serra Clara Varejo' }).click();
  await expect(app.getByText('Vinte e duas lojas de bairro')).toBeVisible();
  await expect(app.getByText('Loja Centro')).toBeVisible();
});

test('a catalogue that cannot be loaded says so and loads when asked again', async ({ app, sandbox }) => {
  await signIn(app);
  sandbox.faults.add({ call: 'GET /company/list', status: 500, times: 1 });
  await app.goto(`${sandbox.url}/company-catalog`);
  await app.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(app.getByText('Serra Clara Logística')).toBeVisible();
});

test('the team tree opens down to the last level, also below a team that nobody leads', async ({
  home,
  sandbox,
}) => {
  await home.goto(`${sandbox.url}/team`);
  const team = (name: string) => home.getByRole('treeitem', { name });
  for (const name of ['Diretoria', 'Tecnologia', 'Infraestrutura']) {
    await team(name).getByRole('button', { name: 'Abrir' }).click();
  }
  await expect(team('Infraestrutura')).toContainText('Gestor Indefinido');
  await team('Redes').getByText('Membros').click();
  const redes = sandbox.company.teams.find(({ name }) => name === 'Redes');
  const members = sandbox.company.people.filter(({ teamId }) => teamId === redes?.id);
  await expect(home.locator('page-team-members ion-list').last().locator('ion-item')).toHaveCount(
    members.length,
  );
});

test('a tap on a birthday person begins a conversation with them', async ({ home, sandbox }) => {
  await home.goto(`${sandbox.url}/birthday`);
  const row = home.locator('page-birthday app-directory-row').first();
  const name = await row.locator('h3').textContent();
  const request = home.waitForRequest((request) => request.url().endsWith('/chat/'));
  await row.click();
  const { participants } = (await request).postDataJSON() as { participants: { name: string }[] };
  expect(participants.map(({ name }) => name.toLowerCase())).toEqual([name?.toLowerCase(), 'ana souza']);
});

test('no birthdays today and no answer are told apart', async ({ home, sandbox }) => {
  for (const person of sandbox.company.people) person.birthday = '1990-02-30';
  sandbox.faults.add({ call: 'GET /directory/listTodayBirthdays', status: 500 });
  await home.goto(`${sandbox.url}/birthday`);
  await expect(home.getByText('Não foi possível carregar')).toBeVisible();
  await expect(home.getByText('Não há aniversariantes hoje')).toBeHidden();
  sandbox.faults.clear();
  await home.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(home.getByText('Não há aniversariantes hoje')).toBeVisible();
});
