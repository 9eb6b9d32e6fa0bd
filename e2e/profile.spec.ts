import type { Page } from '@playwright/test';
import { getProfile } from '../sandbox/features/directory/profiles.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { demoUsers, expect, openAs, test } from './fixtures';

const colleagueId = 12;

async function openProfile(page: Page, sandbox: Sandbox, username: string = demoUsers.ordinary) {
  const { firstName, lastName, fullName } = sandbox.company.findPerson(colleagueId)!;
  await openAs(page, sandbox, username, '/directory');
  await page.getByRole('searchbox').fill(fullName);
  await page.locator('app-directory-row').first().click();
  const profile = page.locator('page-directory-detail');
  await expect(profile.getByRole('heading', { level: 1 })).toContainText(`${firstName}`);
  await expect(profile.getByRole('heading', { level: 1 })).toContainText(`${lastName}`);
  return profile;
}

test("the server sends a colleague's private data only to administrators", async ({
  page,
  browser,
  sandbox,
}) => {
  const { email, cpf, rg } = sandbox.company.findPerson(colleagueId)!;
  const responseBodies: Promise<string>[] = [];
  page.on('response', (response) => {
    if (response.url().includes('/api/')) responseBodies.push(response.text().catch(() => ''));
  });

  const profile = await openProfile(page, sandbox);
  await expect(profile.getByText('Resumo Pessoal')).toBeVisible();
  await expect(profile.getByText('Contato de Emergência')).toHaveCount(0);
  await expect(profile.getByText('Matrícula')).toHaveCount(0);
  await profile.locator('ion-segment-button[value="badges"]').click();
  await expect(profile.getByText('Resumo Pessoal')).toHaveCount(0);
  const allResponses = (await Promise.all(responseBodies)).join('\n');
  expect(allResponses.includes('telephoneNumber')).toBe(true);
  const privateTexts = [email, cpf, rg, 'emergencyContact', 'mobileNumber', 'zipCode', 'erpRg'];
  expect(privateTexts.filter((secret) => allResponses.includes(secret))).toEqual([]);

  const administratorPage = await browser.newPage();
  const fullProfile = await openProfile(administratorPage, sandbox, demoUsers.administrator);
  for (const text of [email, cpf, rg, 'Contato de Emergência'])
    await expect(fullProfile.getByText(text, { exact: true })).toBeVisible();
});

test('the sections of a profile can be opened with the keyboard', async ({ page, sandbox }) => {
  const profile = await openProfile(page, sandbox);
  const segments = profile.locator('ion-segment-button');
  await segments.first().evaluate((button: HTMLIonSegmentButtonElement) => button.setFocus());
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(profile.locator('app-posts-segment')).toBeVisible();
});

test('opening the profile of a deactivated user shows that the profile no longer exists', async ({
  page,
  sandbox,
}) => {
  sandbox.faults.addFault({ call: 'GET /directory/full', status: 500, times: 1 });
  const profile = await openProfile(page, sandbox);
  await profile.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(profile.getByText('Resumo Pessoal')).toBeVisible();

  await page.goto(`${sandbox.url}/directory`);
  await page.getByRole('searchbox').fill(sandbox.company.findPerson(colleagueId)!.fullName);
  await expect(page.locator('app-directory-row')).toHaveCount(1);
  sandbox.company.findPerson(colleagueId)!.active = false;
  await page.locator('app-directory-row').click();
  await expect(profile.getByText('Este perfil não existe mais')).toBeVisible();
});

test("HTML in a profile's description can't cover the rest of the page", async ({ open, sandbox }) => {
  getProfile(sandbox.company.findPerson(colleagueId)!).description =
    '<div class="ion-page" style="z-index: 9999"><a href="/">Sua sessão expirou</a></div>';
  const page = await open('DirectoryDetail', { id: colleagueId });
  await expect(page.getByText('Sua sessão expirou')).toBeAttached();
  await page.locator('page-directory-detail').getByRole('heading', { level: 1 }).click({ trial: true });
});

test('the app sends no private data when a conversation starts from a profile', async ({ page, sandbox }) => {
  await page.route(/menuMobile/, async (route) => {
    const menu = (await (await route.fetch()).json()) as { podTOs: object[] }[];
    menu[0].podTOs.push({ podTypeForMobile: 'Message', title: 'Chat', mobileNativeRender: true });
    await route.fulfill({ json: menu });
  });
  const profile = await openProfile(page, sandbox, demoUsers.administrator);
  await expect(profile.getByText('Contato de Emergência')).toBeVisible();

  sandbox.faults.addFault({ call: 'POST /chat/', status: 500, times: 1 });
  await profile.getByRole('button', { name: 'Conversar' }).click();
  await expect(page.getByText('Erro ao criar Conversa.')).toBeVisible();

  const request = page.waitForRequest('**/api/chat/');
  await profile.getByRole('button', { name: 'Conversar' }).click();
  const { participants } = (await request).postDataJSON() as { participants: { id: number }[] };
  expect(participants.map(({ id }) => id)).toEqual([3, colleagueId]);
  for (const key of ['cpf', 'email', 'erpRg', 'streetAddress'])
    for (const participant of participants) expect(participant).not.toHaveProperty(key);
});
