import type { Page } from '@playwright/test';
import { Chats } from '../sandbox/features/chat/chats.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { demoUsers, expect, openAs, openMenu, test } from './fixtures';

const online = (page: Page) =>
  page.locator('page-directory app-person-row').filter({ has: page.getByRole('img', { name: 'Online' }) });

const bell = (page: Page, unread = '') =>
  page.getByRole('button', { name: `Notificações ${unread}`.trim(), exact: true, includeHidden: true });

/** Somebody is told of something on their phone, and follows it. */
async function openNotice(page: Page, sandbox: Sandbox, kind: 'nuvra' | 'timeCard') {
  await expect.poll(() => sandbox.live.devices.size).toBe(1);
  const [ana, bruno] = sandbox.company.people;
  sandbox.live.notify(ana, kind, { from: bruno, resourceId: 3 });
  await page.getByRole('button', { name: 'Abrir' }).click();
}

test('two people see each other online, and messages arrive once after the server was away', async ({
  page: home,
  sandbox,
  colleague,
}) => {
  test.slow();
  const other = await colleague(demoUsers.manager, '/directory');
  await openAs(home, sandbox, demoUsers.ordinary, '/directory');
  await home.getByRole('searchbox').fill('bruno');
  await expect(online(home)).toContainText(/^Bruno .*Lima/);
  await expect(online(other)).toContainText(/^Ana .*Souza/);

  sandbox.live.disconnect();
  await expect.poll(() => sandbox.live.online().length).toBe(0);
  await expect.poll(() => sandbox.live.online().length).toBe(2);
  const [ana] = sandbox.company.people;
  sandbox.get(Chats).post(1, ana, 'Vamos <b>almoçar</b>?');
  const toast = other.locator('ion-toast', { hasText: 'Ana Souza: Vamos <b>almoçar</b>?' });
  await expect(toast.getByRole('button', { name: 'VER' })).toBeVisible();
  await expect(toast).toHaveCount(1);
  await expect(home.locator('ion-toast')).toHaveCount(0);

  await other.close();
  await expect(online(home)).toHaveCount(0);
});

test('the notification centre lists the notices page by page and leads to what they are about', async ({
  home,
  sandbox,
}) => {
  await openMenu(home);
  await expect(bell(home, '4')).toBeAttached();
  sandbox.faults.add({ call: 'GET /notification/list', status: 500, times: 1 });
  await bell(home, '4').click();
  const centre = home.locator('page-notifications');
  await expect(centre.getByText('Não há notificações')).toHaveCount(0);
  await centre.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(centre.locator('ion-item').first()).toContainText(' publicou: “');
  await centre.locator('ion-item').last().scrollIntoViewIfNeeded();
  await expect(centre.locator('ion-item')).toHaveCount(
    sandbox.notices.listFor(sandbox.company.people[0]).length,
  );
  await expect(bell(home)).toBeAttached();
  await centre.locator('ion-item').first().click();
  await expect(home.locator('page-nuvra-detail')).toBeVisible();
  await expect(centre).toHaveCount(0);
  await expect(bell(home, '1')).toBeAttached();
});

test('a phone counts a notice that arrives, and signing out ends its notices', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android');
  await expect.poll(() => sandbox.live.devices.size).toBe(1);
  const [ana, bruno] = sandbox.company.people;
  await openMenu(page);
  const pod = page.locator('ion-menu li', { hasText: 'Timeline' });
  await expect(pod).toContainText('1 novidade');
  // The second one tells of the post that is on show.
  for (let notices = 1; notices <= 2; notices++) {
    sandbox.live.notify(ana, 'nuvra', { from: bruno, resourceId: 3 });
    await expect(page.locator('ion-toast')).toContainText('Bruno Lima publicou');
    await expect(pod).toContainText('2 novidades');
    await expect(bell(page, '5')).toBeAttached();
    await page.locator('ion-toast').getByRole('button', { name: 'Abrir' }).click();
    await expect(pod).toContainText('1 novidade');
    await expect(page.locator('page-nuvra-detail')).toHaveCount(1);
    await expect(pod).toBeHidden();
  }
  await page.goBack();
  await openMenu(page);
  await page.locator('ion-menu').getByText('Sair').click();
  await expect(page.locator('page-login')).toBeVisible();
  expect(sandbox.live.devices.size).toBe(0);
});

test('whoever opens a notice has left what the screen was asking', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android&screen=Message&as=root');
  await page.getByRole('button', { name: 'Excluir Bruno Lima' }).press('Enter');
  const question = page.getByText('Confirmar Exclusão');
  await expect(question).toBeVisible();
  await openNotice(page, sandbox, 'nuvra');
  await expect(page.getByRole('heading', { name: 'Detalhes' })).toBeVisible();
  await expect(question).toHaveCount(0);
});

test('what a notice tells of stands over the tabs of the pod on show', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/time-card-tabs?platform=android');
  const tab = page.getByRole('tab', { name: 'Meu Ponto' });
  await expect(tab).toBeVisible();
  await openNotice(page, sandbox, 'nuvra');
  await expect(page.getByRole('heading', { name: 'Detalhes' })).toBeVisible();
  await expect(tab).toBeHidden();
});

test('a pod that a notice opens takes the place of a dialog, where its menu would open out of sight', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android&screen=VacationsInfoPage&as=dialog');
  await expect(page.locator('ion-modal ion-title')).toBeVisible();
  await openNotice(page, sandbox, 'timeCard');
  await expect(page.getByRole('tab', { name: 'Meu Ponto' })).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a desk left alone is signed out after a warning that any input ends', async ({ page, sandbox }) => {
  test.slow();
  await page.clock.install();
  await openAs(page, sandbox);
  await expect.poll(() => sandbox.live.online().length).toBe(1);
  // The watch is loaded by itself, and notes there when it would end.
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.endsWith('.expiry')));
  const warning = page.locator('ion-alert');

  await page.clock.runFor(63_000);
  await expect(warning).toContainText(/Você será desconectado em \d\d segundos!/);
  await page.mouse.move(30, 40);
  await page.mouse.move(50, 70);
  await expect(warning).toHaveCount(0);

  await page.clock.runFor(63_000);
  await warning.getByRole('button', { name: 'Continuar' }).click();
  await expect(warning).toHaveCount(0);

  await page.clock.runFor(125_000);
  await expect(page.locator('page-login')).toBeVisible();
  await expect.poll(() => sandbox.live.online().length).toBe(0);
});
