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
