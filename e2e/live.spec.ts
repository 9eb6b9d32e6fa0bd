import type { Page } from '@playwright/test';
import { Chats } from '../sandbox/features/chat/chats.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { demoUsers, expect, openAs, openMenu, test } from './fixtures';

const locateOnline = (page: Page) =>
  page.locator('page-directory app-person-row').filter({ has: page.getByRole('img', { name: 'Online' }) });

const locateBell = (page: Page, unread = '') =>
  page.getByRole('button', { name: `Notificações ${unread}`.trim(), exact: true, includeHidden: true });

/** Sends a push notification to the demo employee's phone and opens it. */
async function openPushNotification(page: Page, sandbox: Sandbox, kind: 'nuvra' | 'timeCard') {
  await expect.poll(() => sandbox.live.userIdsByPushToken.size).toBe(1);
  const [ana, bruno] = sandbox.company.people;
  sandbox.live.sendNotification(ana, kind, { from: bruno, resourceId: 3 });
  await page.getByRole('button', { name: 'Abrir' }).click();
}

test('users see in the directory which colleagues are online', async ({ page: home, sandbox, colleague }) => {
  test.slow();
  const other = await colleague(demoUsers.manager, '/directory');
  await openAs(home, sandbox, demoUsers.ordinary, '/directory');
  await home.getByRole('searchbox').fill('bruno');
  await expect(locateOnline(home)).toContainText(/^Bruno .*Lima/);
  await expect(locateOnline(other)).toContainText(/^Ana .*Souza/);

  sandbox.live.closeAllSockets();
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(0);
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(2);
  const [ana] = sandbox.company.people;
  sandbox.get(Chats).sendChatMessage(1, ana, 'Vamos <b>almoçar</b>?');
  const toast = other.locator('ion-toast', { hasText: 'Ana Souza: Vamos <b>almoçar</b>?' });
  await expect(toast.getByRole('button', { name: 'VER' })).toBeVisible();
  await expect(toast).toHaveCount(1);
  await expect(home.locator('ion-toast')).toHaveCount(0);

  await other.close();
  await expect(locateOnline(home)).toHaveCount(0);
});

test('tapping a notification in the notification centre opens its page', async ({ home, sandbox }) => {
  await openMenu(home);
  await expect(locateBell(home, '4')).toBeAttached();
  sandbox.faults.addFault({ call: 'GET /notification/list', status: 500, times: 1 });
  await locateBell(home, '4').click();
  const centre = home.locator('page-notifications');
  await expect(centre.getByText('Não há notificações')).toHaveCount(0);
  await centre.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(centre.locator('ion-item').first()).toContainText(' publicou: “');
  await centre.locator('ion-item').last().scrollIntoViewIfNeeded();
  await expect(centre.locator('ion-item')).toHaveCount(
    sandbox.notices.listVisibleNotices(sandbox.company.people[0]).length,
  );
  await expect(locateBell(home)).toBeAttached();
  sandbox.notices.add(sandbox.company.people[0], 'news');
  await centre.locator('ion-item').first().click();
  await expect(home.locator('page-nuvra-detail')).toBeVisible();
  await expect(centre).toHaveCount(0);
  await expect(locateBell(home, '1')).toBeAttached();
});

test('a phone receives no push notifications after the user has signed out', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android');
  await expect.poll(() => sandbox.live.userIdsByPushToken.size).toBe(1);
  const [ana, bruno] = sandbox.company.people;
  await openMenu(page);
  const pod = page.locator('ion-menu li', { hasText: 'Timeline' });
  await expect(pod).toContainText('1 novidade');
  // Both notifications lead to the same post, whose page is already open the second time.
  for (let notices = 1; notices <= 2; notices++) {
    sandbox.live.sendNotification(ana, 'nuvra', { from: bruno, resourceId: 3 });
    await expect(page.locator('ion-toast')).toContainText('Bruno Lima publicou');
    await expect(pod).toContainText('2 novidades');
    await expect(locateBell(page, '5')).toBeAttached();
    await page.locator('ion-toast').getByRole('button', { name: 'Abrir' }).click();
    await expect(pod).toContainText('1 novidade');
    await expect(page.locator('page-nuvra-detail')).toHaveCount(1);
    await expect(pod).toBeHidden();
  }
  await page.goBack();
  await openMenu(page);
  await page.locator('ion-menu').getByText('Sair').click();
  await expect(page.locator('page-login')).toBeVisible();
  expect(sandbox.live.userIdsByPushToken.size).toBe(0);
});

test('opening a push notification closes an open confirmation prompt', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android&screen=Message&as=root');
  await page.getByRole('button', { name: 'Excluir Bruno Lima' }).press('Enter');
  const question = page.getByText('Confirmar Exclusão');
  await expect(question).toBeVisible();
  await openPushNotification(page, sandbox, 'nuvra');
  await expect(page.getByRole('heading', { name: 'Detalhes' })).toBeVisible();
  await expect(question).toHaveCount(0);
});

test('a page that opens from a push notification covers the tabs of the previous page', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/time-card-tabs?platform=android');
  const tab = page.getByRole('tab', { name: 'Meu Ponto' });
  await expect(tab).toBeVisible();
  await openPushNotification(page, sandbox, 'nuvra');
  await expect(page.getByRole('heading', { name: 'Detalhes' })).toBeVisible();
  await expect(tab).toBeHidden();
});

test('opening a push notification closes an open dialog', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android&screen=VacationsInfoPage&as=dialog');
  await expect(page.locator('ion-modal ion-title')).toBeVisible();
  await openPushNotification(page, sandbox, 'timeCard');
  await expect(page.getByRole('tab', { name: 'Meu Ponto' })).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('an inactive user on desktop is signed out after a warning', async ({ page, sandbox }) => {
  test.slow();
  await page.clock.install();
  await openAs(page, sandbox);
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(1);
  // Wait until the app has started to detect inactivity. The app then stores an expiry time.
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

  await page.clock.runFor(63_000);
  await expect(warning).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(warning).toHaveCount(0);

  // The warning appears again, because the user is still signed in.
  await page.clock.runFor(63_000);
  await expect(warning).toBeVisible();
  await page.clock.runFor(62_000);
  await expect(page.locator('page-login')).toBeVisible();
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(0);
});

test('a message that arrives while the user is inactive stays unread until the user returns', async ({
  page,
  sandbox,
}) => {
  const [ana, bruno] = sandbox.company.people;
  const chats = sandbox.get(Chats);
  const countUnread = () => chats.countUnreadMessages(chats.getChat(1, ana), ana);
  await page.clock.install();
  await openAs(page, sandbox, demoUsers.ordinary, '/?screen=MessageDetailPage&with={"idChat":1}');
  await expect.poll(countUnread).toBe(0);
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.endsWith('.expiry')));
  await page.clock.runFor(63_000);
  await expect(page.locator('ion-alert')).toBeVisible();
  chats.sendChatMessage(1, bruno, 'Tem bolo na copa');
  await expect(page.locator('app-post-bubble').last()).toContainText('Tem bolo na copa');
  await page.clock.runFor(3_000);
  expect(countUnread()).toBe(1);
  await page.mouse.move(30, 40);
  await page.mouse.move(50, 70);
  await expect.poll(countUnread).toBe(0);
});

test('the menu stops counting messages that the user has read on another device', async ({
  page,
  sandbox,
}) => {
  const [ana, bruno] = sandbox.company.people;
  const chats = sandbox.get(Chats);
  const countUnread = () =>
    chats.listChatsOf(ana).reduce((sum, chat) => sum + chats.countUnreadMessages(chat, ana), 0);
  chats.markChatAsRead(chats.getChat(1, ana), ana);
  await page.clock.install();
  await openAs(page, sandbox);
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(1);
  const badge = page.locator('ion-menu li', { hasText: 'Mensagens' }).locator('ion-badge');
  chats.sendChatMessage(1, bruno, 'Tem bolo na copa');
  await expect(badge).toHaveText(String(countUnread()));
  chats.markChatAsRead(chats.getChat(1, ana), ana);
  await page.clock.runFor(34_000);
  await expect(badge).toHaveText(String(countUnread()));
});
