import {
  chooseFiles,
  countStepsBack,
  expect,
  filePath,
  openMenu,
  readStoredDrafts,
  signIn,
  test,
} from './fixtures';

test("the login page doesn't interrupt typing when the company's logo loads", async ({ page, sandbox }) => {
  let sendConfiguration = (): void => undefined;
  const configurationAllowed = new Promise<void>((resolve) => (sendConfiguration = resolve));
  await page.route('**/system/configuration', (route) => configurationAllowed.then(() => route.continue()));
  await page.goto(sandbox.url);
  await expect(page.locator('page-login input').first()).toBeFocused();
  const password = page.locator('page-login input[type="password"]');
  await password.focus();
  await password.pressSequentially('segr');
  sendConfiguration();
  await expect(page.locator('page-login img.logo')).toBeVisible();
  await page.keyboard.type('edo');
  await expect(password).toHaveValue('segredo');
  await expect(password).toBeFocused();
});

test('a double click on the notifications button opens only one dialog', async ({ home }) => {
  const step = () => countStepsBack(home);
  await openMenu(home);
  const bell = home.locator('ion-menu').getByRole('button', { name: 'Notificações' });
  await bell.waitFor();
  await bell.dblclick();
  await expect(home.locator('ion-modal ion-title')).toHaveText('Notificações');
  await expect(home.locator('ion-modal')).toHaveCount(1);
  await home.goBack();
  await expect(home.locator('ion-modal')).toHaveCount(0);

  await home.keyboard.press('Escape');
  await expect(home.locator('ion-menu').getByText('Sair')).toBeHidden();
  await expect.poll(step).toBe(0);
  const address = home.url();
  await home.getByText('Escreva um comentário...').first().click();
  await expect.poll(step, { intervals: [5] }).toBe(1);
  await home.evaluate(() => history.back());
  await expect.poll(step).toBe(0);
  await expect(home.locator('page-nuvra-detail')).toHaveCount(0);
  expect(home.url()).toBe(address);
});

test('after the user has signed out offline, the login page opens as soon as the device is online again', async ({
  home,
  context,
}) => {
  await home.locator('app-nuvra-post-card').first().waitFor();
  await home.locator('app-side-menu').waitFor({ state: 'attached' });
  await context.setOffline(true);
  await openMenu(home);
  await home.locator('ion-menu').getByText('Sair').click();
  await expect(home.getByText('Sem conexão. O aplicativo continua assim que ela voltar.')).toBeVisible();
  await context.setOffline(false);
  await expect(home.getByRole('button', { name: 'Login' })).toBeVisible();
});

test('an inactive user stays signed in while an upload is pending', async ({ page, sandbox }) => {
  await page.clock.install();
  await page.goto(sandbox.url);
  await signIn(page);
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.endsWith('.expiry')));
  await page.getByRole('button', { name: 'Criar Postagem' }).first().click();
  await chooseFiles(
    page,
    () => page.getByRole('button', { name: 'Abrir Galeria' }).click(),
    filePath('photo.jpg'),
  );
  await page.getByRole('img', { name: 'Foto' }).waitFor();
  const upload = page.waitForRequest(/upload/i);
  let finishUpload: (() => void) | undefined;
  await page.route(/upload/i, async (route) => {
    await new Promise<void>((resolve) => (finishUpload = resolve));
    await route.continue();
  });
  await page.getByRole('button', { name: 'Compartilhar' }).click();
  await upload;
  await page.clock.runFor(180_000);
  await expect(page.locator('page-nuvra-form')).toBeVisible();
  await expect(page.locator('ion-alert')).toHaveCount(0);
  finishUpload?.();
  await expect(page.locator('page-nuvra-form')).toHaveCount(0);
});

test('an unsent comment is restored when the user opens the post again', async ({ open, page, sandbox }) => {
  const comment = page.locator('page-nuvra-detail app-message-bar').getByRole('textbox');
  await open('NuvraDetail', { id: 1 });
  await comment.fill('Volto já com o resto.');
  await expect.poll(() => readStoredDrafts(page)).toContain('Volto já com o resto.');
  for (const status of [503, 500])
    sandbox.faults.addFault({ call: 'GET /userdata/loggedUserMobile', status, times: 1 });
  await open('NuvraDetail', { id: 1 });
  await expect(comment).toHaveValue('Volto já com o resto.');
});
