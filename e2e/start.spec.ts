import {
  demoUsers,
  displaySavedPassword,
  endSessionBefore,
  expect,
  expectNewVersion,
  openMenu,
  releaseNewVersion,
  signIn,
  test,
} from './fixtures';

test('a double click on the login button sends only one request', async ({ app }) => {
  let logins = 0;
  app.on('request', (request) => (logins += Number(request.url().endsWith('/userdata/login'))));
  await app.locator('input').first().fill(demoUsers.ordinary);
  await app.locator('input[type="password"]').fill('wrong');
  await app.getByRole('button', { name: 'Login' }).dblclick();
  await expect(app.getByText('Usuário ou senha incorretos')).toBeVisible();
  expect(logins).toBe(1);
  await expect(app.locator('input').first()).toHaveValue(demoUsers.ordinary);
});

test('the login button is enabled as soon as the browser has entered a saved password', async ({ app }) => {
  const button = app.getByRole('button', { name: 'Login' });
  await expect(button).toBeDisabled();
  await displaySavedPassword(app);
  await expect(button).toBeEnabled();
  await app.locator('input').first().fill(demoUsers.ordinary);
  await expect(button).toBeDisabled();
});

for (const state of ['forbidden', 'full'])
  test(`users can sign in and publish a post if the browser's storage is ${state}`, async ({
    page,
    sandbox,
  }) => {
    await page.addInitScript((state) => {
      const throwError = () => {
        throw new DOMException('', state === 'full' ? 'QuotaExceededError' : 'SecurityError');
      };
      if (state === 'full') Storage.prototype.setItem = throwError;
      else {
        Object.defineProperty(window, 'localStorage', { get: throwError });
        for (const method of ['query', 'request'])
          Object.defineProperty(LockManager.prototype, method, {
            value: () => Promise.resolve().then(throwError),
          });
      }
    }, state);
    await page.goto(sandbox.url);
    await signIn(page);
    await openMenu(page);
    await expect(page.locator('ion-menu').getByText('Ana Souza')).toBeVisible();

    await page.goto(sandbox.url);
    await page.getByRole('button', { name: 'Criar Postagem' }).click();
    await page.locator('page-nuvra-form textarea').fill('Sem memória');
    await page.getByRole('button', { name: 'Compartilhar' }).click();
    await expect(page.locator('page-nuvra').getByText('Sem memória')).toBeVisible();
  });

test('after another user has signed in, the app shows nothing of the first user', async ({ home }) => {
  const menu = home.locator('ion-menu');
  await openMenu(home);
  await expect(menu.getByText('Ana Souza')).toBeVisible();
  await menu.getByText('Sair').click();
  await signIn(home, demoUsers.manager);
  await openMenu(home);
  await expect(menu.getByText('Bruno Lima')).toBeVisible();
  await expect(menu.getByText('Ana Souza')).toHaveCount(0);
});

for (const refusedBy of ['a call', 'the live connection'])
  test(`the user is asked to sign in again when the server refuses ${refusedBy}`, async ({
    home,
    sandbox,
  }) => {
    await home.getByRole('button', { name: 'Menu' }).last().waitFor();
    await expect.poll(() => sandbox.live.listOnlineUsers()).toHaveLength(1);
    sandbox.sessions.signOutEverywhere(1);
    if (refusedBy === 'a call') {
      // Another request may already have led to the message about the ended session, which then covers the button.
      const pod = home.getByRole('button', { name: 'Colaboradores' });
      await pod.click({ timeout: 5_000 }).catch(() => undefined);
    } else sandbox.live.closeAllSockets();
    await home.getByText('Sua sessão terminou').waitFor();
    await home.locator('ion-alert').getByRole('button', { name: 'OK' }).click();
    await signIn(home);
    await expect(home.locator('page-login')).toHaveCount(0);
  });

test('signing in after a release starts the new version without an error or a question', async ({ app }) => {
  await app.getByRole('button', { name: 'Login' }).waitFor();
  await app.waitForLoadState('networkidle');
  await releaseNewVersion(app);
  const interruption = app.getByText('Sem conexão').or(app.locator('ion-alert, ion-toast'));
  const firstText = app.getByText('Bom dia, pessoal!').or(interruption).first().textContent();
  await signIn(app);
  expect(await firstText).toContain('Bom dia, pessoal!');
  await expectNewVersion(app);
});

test('a user whose session ends after a release gets to the login page of the new version', async ({
  home,
  sandbox,
}) => {
  await expect.poll(() => sandbox.live.listOnlineUsers()).toHaveLength(1);
  await home.waitForLoadState('networkidle');
  await releaseNewVersion(home);
  sandbox.sessions.signOutEverywhere(1);
  sandbox.live.closeAllSockets();
  await home.getByText('Sua sessão terminou').waitFor();
  await home.locator('ion-alert').getByRole('button', { name: 'OK' }).click();
  await expect(home.getByRole('button', { name: 'Login' })).toBeVisible();
  await expectNewVersion(home);
});

test('liking a post after the session has ended shows one message about the session, and no second error', async ({
  home,
  sandbox,
}) => {
  await endSessionBefore(home, '/nuvra/like*', sandbox, 1);
  sandbox.faults.addFault({ call: 'GET /userdata/checkToken', delay: 1_000 });
  await home.getByRole('button', { name: 'Curtir', exact: true }).first().click();
  await home.getByText('Sua sessão terminou').waitFor();
  expect(await home.locator('ion-toast').count()).toBe(0);
});

test('signing out in one window signs the user out in the other windows', async ({
  home,
  context,
  sandbox,
}) => {
  const other = await context.newPage();
  await other.goto(sandbox.url);
  await openMenu(other);
  await other.locator('ion-menu').getByText('Sair').click();
  await expect(home.getByRole('button', { name: 'Login' })).toBeVisible();
  await expect(home.getByText('Ana Souza')).toHaveCount(0);
});

test('the user has to sign in only once if the login page is open in several windows', async ({
  app,
  context,
  sandbox,
}) => {
  const [second, third, fourth] = [await context.newPage(), await context.newPage(), await context.newPage()];
  for (const window of [second, third, fourth]) await window.goto(sandbox.url);
  await second.locator('page-login input').first().fill('bru');
  await third.getByRole('button', { name: 'Esqueci a senha' }).click();
  await third.locator('page-forgot').waitFor();
  await displaySavedPassword(fourth);
  await fourth.locator('input[type="password"]').fill('saved');
  await signIn(app);
  await expect(fourth.locator('ion-menu').getByText('Ana Souza')).toBeAttached();
  await app.getByRole('button', { name: 'Colaboradores' }).click();
  await expect(app.locator('page-directory')).toBeVisible();
  await signIn(second, demoUsers.manager);
  await expect(app.locator('ion-menu').getByText('Bruno Lima')).toBeAttached();
  await expect(app.getByText('Ana Souza')).toHaveCount(0);
  await expect(third.locator('page-forgot')).toBeVisible();
});

test('an app opened without a network opens the feed as soon as the server can be reached', async ({
  home,
  sandbox,
}) => {
  await home.route('**/api/**', (route) => route.abort());
  await home.goto(sandbox.url);
  await expect(home.getByRole('button', { name: 'Login' })).toBeVisible();
  await home.unroute('**/api/**');
  await expect(home.getByText('Bom dia, pessoal!')).toBeVisible();
});

test('the login page stays open if it contains text when the server can be reached again', async ({
  home,
  sandbox,
}) => {
  await home.route('**/api/**', (route) => route.abort());
  await home.goto(sandbox.url);
  await home.locator('page-login input').first().fill('bru');
  const sessionCheck = home.waitForResponse('**/userdata/checkToken');
  await home.unroute('**/api/**');
  await sessionCheck;
  await signIn(home, demoUsers.manager);
  await expect(home.locator('ion-menu').getByText('Bruno Lima')).toBeAttached();
});

test('the app is not reloaded if only the first check of the session fails', async ({ home, sandbox }) => {
  sandbox.faults.addFault({ call: 'GET /userdata/checkToken', status: 503, times: 1 });
  await home.clock.install();
  await home.goto(sandbox.url);
  let reloads = 0;
  home.on('request', (request) => (reloads += Number(request.isNavigationRequest())));
  await expect(home.getByText('Bom dia, pessoal!')).toBeVisible();
  // Before a reload, the app would wait five seconds.
  await home.clock.runFor(10_000);
  await openMenu(home);
  await expect(home.locator('ion-menu').getByText('Ana Souza')).toBeVisible();
  expect(reloads).toBe(0);
});
