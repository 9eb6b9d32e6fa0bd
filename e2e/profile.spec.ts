import type { Page } from '@playwright/test';
import type { Sandbox } from '../sandbox/server.ts';
import { demoUsers, expect, signIn, test } from './fixtures';

const colleague = 12;

async function openProfile(page: Page, { url, company }: Sandbox, id = colleague) {
  const { firstName, lastName, fullName } = company.person(id)!;
  await page.goto(`${url}/directory`);
  await page.getByRole('searchbox').fill(fullName);
  await page.locator('app-directory-row').first().click();
  const profile = page.locator('page-directory-detail');
  await expect(profile.getByRole('heading', { level: 1 })).toContainText(`${firstName}`);
  await expect(profile.getByRole('heading', { level: 1 })).toContainText(`${lastName}`);
  return profile;
}

test('private data stay with their owner and the administrators', async ({ app, browser, sandbox }) => {
  const { email, cpf, rg } = sandbox.company.person(colleague)!;
  const answers: Promise<string>[] = [];
  app.on('response', (answer) => {
    if (answer.url().includes('/api/')) answers.push(answer.text().catch(() => ''));
  });

  await signIn(app);
  const profile = await openProfile(app, sandbox);
  await expect(profile.getByText('Resumo Pessoal')).toBeVisible();
  await expect(profile.getByText('Contato de Emergência')).toHaveCount(0);
  await expect(profile.getByText('Matrícula')).toHaveCount(0);
  await profile.locator('ion-segment-button[value="badges"]').click();
  await expect(profile.getByText('Resumo Pessoal')).toHaveCount(0);
  const sent = (await Promise.all(answers)).join('\n');
  expect(sent.includes('telephoneNumber')).toBe(true);
  const secrets = [email, cpf, rg, 'emergencyContact', 'mobileNumber', 'zipCode', 'erpRg'];
  expect(secrets.filter((secret) => sent.includes(secret))).toEqual([]);

  const office = await browser.newPage();
  await office.goto(sandbox.url);
  await signIn(office, demoUsers.administrator);
  const whole = await openProfile(office, sandbox);
  for (const text of [email, cpf, rg, 'Contato de Emergência'])
    await expect(whole.getByText(text, { exact: true })).toBeVisible();
});

test('a profile that fails can be asked for again, and one that is gone says so', async ({
  home,
  sandbox,
}) => {
  sandbox.faults.add({ call: 'GET /directory/full', status: 500, times: 1 });
  const profile = await openProfile(home, sandbox);
  await profile.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(profile.getByText('Resumo Pessoal')).toBeVisible();

  await home.goto(`${sandbox.url}/directory`);
  await home.getByRole('searchbox').fill(sandbox.company.person(colleague)!.fullName);
  await expect(home.locator('app-directory-row')).toHaveCount(1);
  sandbox.company.person(colleague)!.active = false;
  await home.locator('app-directory-row').click();
  await expect(profile.getByText('Este perfil não existe mais')).toBeVisible();
});

test('a conversation begins with nothing but what everybody may know', async ({ app, sandbox }) => {
  await app.route(/menuMobile/, async (route) => {
    const menu = (await (await route.fetch()).json()) as { podTOs: object[] }[];
    menu[0].podTOs.push({ podTypeForMobile: 'Message', title: 'Chat', mobileNativeRender: true });
    await route.fulfill({ json: menu });
  });
  await signIn(app, demoUsers.administrator);
  const profile = await openProfile(app, sandbox);
  await expect(profile.getByText('Contato de Emergência')).toBeVisible();

  const request = app.waitForRequest('**/api/chat/');
  await profile.getByRole('button', { name: 'Conversar' }).click();
  const { participants } = (await request).postDataJSON() as { participants: { id: number }[] };
  expect(participants.map(({ id }) => id)).toEqual([3, colleague]);
  for (const key of ['cpf', 'email', 'erpRg', 'streetAddress'])
    for (const participant of participants) expect(participant).not.toHaveProperty(key);

  sandbox.faults.add({ call: 'POST /chat/', status: 500 });
  await profile.getByRole('button', { name: 'Conversar' }).click();
  await expect(app.getByText('Erro ao criar Conversa.')).toBeVisible();
});
