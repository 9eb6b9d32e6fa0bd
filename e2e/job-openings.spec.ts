import { JobOpeningStore } from '../sandbox/features/job-openings/openings.ts';
import { demoUsers, expect, openAs, test } from './fixtures';

test('a manager can publish a job opening and close it', async ({ page, sandbox, colleague }) => {
  await openAs(page, sandbox, demoUsers.manager, '/job-opportunity');
  await page.getByRole('button', { name: 'Publicar vaga' }).click();
  const form = page.locator('ion-modal');
  const title = form.getByRole('textbox', { name: 'Vaga' });
  await title.fill('Técnico 2');
  await expect(form.getByText('Use apenas letras e espaços')).toBeVisible();
  await title.fill('Técnico de Redes');
  await form.getByRole('textbox', { name: 'Localização' }).fill('Matriz');
  await form.getByRole('textbox', { name: 'Descrição' }).fill('Requisitos:\n< 2 anos na função');
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(form).toHaveCount(0);
  const openingRow = page.locator('page-job-opportunity ion-item', { hasText: 'Técnico de Redes' });
  await expect(openingRow).toContainText('Aberta');

  const ana = await colleague(demoUsers.ordinary, '/job-opportunity');
  const [opening] = sandbox.get(JobOpeningStore).all;
  // Some servers return only a confirmation here, not the job opening.
  await ana.route('**/api/jobOpportunity/read/*', (route) => route.fulfill({ body: 'OK' }));
  await ana.getByText('Técnico de Redes').click();
  await expect(ana.locator('page-job-opportunity-detail spanHTML')).toHaveText(
    'Requisitos:\n< 2 anos na função',
    { useInnerText: true },
  );
  // The server stores the application, but its response is lost.
  await ana.route('**/api/jobOpportunity/apply/*', async (route) => {
    await route.fetch();
    await route.abort();
  });
  await ana.getByRole('button', { name: 'CANDIDATAR-SE' }).dblclick();
  await ana.locator('ion-alert').getByRole('button', { name: 'Confirmo' }).click();
  await expect(ana.locator('page-job-opportunity-detail')).toHaveCount(0);
  await expect(ana.getByRole('button', { name: /Técnico de Redes.*Sou candidato à vaga/ })).toBeVisible();
  expect([...opening.applicants]).toEqual([1]);

  const detail = page.locator('page-job-opportunity-detail');
  const expireButton = detail.getByRole('button', { name: 'Expirar' });
  // Other servers return only some fields of the job opening.
  const someFields = { id: opening.id, title: opening.title };
  for (const json of [{ ...someFields, publicJobOpportunity: true }, someFields]) {
    await page.route('**/api/jobOpportunity/read/*', (route) => route.fulfill({ json }));
    await openingRow.click();
    await expect(expireButton).toBeVisible();
    await expect(detail.getByText('Requisitos:')).toBeVisible();
    if (json !== someFields) await page.goBack();
  }
  await expect(detail.getByText('Ana Souza')).toBeVisible();
  await expireButton.click();
  await expect(openingRow).toContainText('Fechada');
});

test('tapping a notification about a closed job opening still displays the job opening', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android');
  await expect.poll(() => sandbox.live.userIdsByPushToken.size).toBe(1);
  const openings = sandbox.get(JobOpeningStore);
  const [opening] = openings.all;
  const [ana] = sandbox.company.people;
  sandbox.live.sendNotification(ana, 'jobOpportunity', openings.notice(opening));
  opening.isOpen = false;
  await page.locator('ion-toast').getByRole('button', { name: 'Abrir' }).click();
  const detail = page.locator('page-job-opportunity-detail');
  await expect(detail.getByRole('heading', { name: opening.title })).toBeVisible();
  await expect(detail.getByRole('button', { name: 'Encerrada' })).toBeDisabled();
});
