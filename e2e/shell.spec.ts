import { readdirSync, readFileSync } from 'node:fs';
import type { Locator, Page } from '@playwright/test';
import {
  countStepsBack,
  demoUsers,
  expect,
  expectNewVersion,
  openAs,
  openMenu,
  releaseNewVersion,
  signIn,
  test,
  withKeyboard,
} from './fixtures';

const getSegment = (page: Page) => new URL(page.url()).pathname.slice(1);
const locateTitle = (page: Page) => page.locator('.ion-page:not(.ion-page-hidden) ion-title').last();

/** Deletes a value that the app has stored on the device. */
const deleteStoredValue = (page: Page, key: string) =>
  page.evaluate((key) => localStorage.removeItem(`CapacitorStorage.${key}`), key);

/** Returns the name of the JavaScript file in the build that contains this text. */
function findBuiltFile(text: string): string {
  const built = new URL('../dist/app/browser/', import.meta.url);
  const files = readdirSync(built).filter((name) => name.endsWith('.js'));
  return files.find((name) => readFileSync(new URL(name, built), 'utf8').includes(text))!;
}

/** Delays requests until the test calls `open`. */
function createGate() {
  let open = (): void => undefined;
  const opened = new Promise<void>((resolve) => (open = resolve));
  return { opened, open };
}

async function openPod(page: Page, name: string) {
  await openMenu(page);
  await page.locator('ion-menu').getByText(name, { exact: true }).click();
  await expect(locateTitle(page)).toHaveText(name);
}

test("the browser's Back and Forward buttons move one page at a time", async ({ home }) => {
  await openPod(home, 'Equipes');
  await openPod(home, 'Empresas do Grupo');
  await expect.poll(() => getSegment(home)).toBe('company-catalog');
  await home.getByText('Serra Clara Varejo').click();
  await expect.poll(() => getSegment(home)).toBe('company-catalog-detail');
  await home.goBack();
  await expect(locateTitle(home)).toHaveText('Empresas do Grupo');
  await expect.poll(() => getSegment(home)).toBe('company-catalog');
  await home.goBack();
  await expect(locateTitle(home)).toHaveText('Equipes');
  await expect.poll(() => getSegment(home)).toBe('team');
  await home.goForward();
  await expect(locateTitle(home)).toHaveText('Empresas do Grupo');
  await home.goForward();
  await expect.poll(() => getSegment(home)).toBe('company-catalog-detail');
  await expect(home.locator('page-company-catalog-detail')).toContainText('Serra Clara Varejo');
});

test('pressing Back twice in quick succession goes back two pages', async ({ home }) => {
  await openPod(home, 'Equipes');
  await openPod(home, 'Empresas do Grupo');
  await home.getByText('Serra Clara Varejo').click();
  await expect.poll(() => getSegment(home)).toBe('company-catalog-detail');
  await home.evaluate(() => {
    history.back();
    history.back();
  });
  await expect(locateTitle(home)).toHaveText('Equipes');
  await expect.poll(() => getSegment(home)).toBe('team');
});

test('pressing Back while a page slides in closes only the new page', async ({ home }) => {
  await openPod(home, 'Equipes');
  await openPod(home, 'Empresas do Grupo');
  await home.getByText('Serra Clara Varejo').dblclick();
  await home.locator('page-company-catalog-detail').waitFor({ state: 'attached' });
  await home.evaluate(() => history.back());
  await expect(home.locator('page-company-catalog-detail')).toHaveCount(0);
  await expect(locateTitle(home)).toHaveText('Empresas do Grupo');
  await expect.poll(() => getSegment(home)).toBe('company-catalog');
});

test('reloading the browser opens the same section of the app again', async ({ home }) => {
  await openPod(home, 'Empresas do Grupo');
  await expect.poll(() => getSegment(home)).toBe('company-catalog');
  await home.reload();
  await expect(locateTitle(home)).toHaveText('Empresas do Grupo');
  await home.getByText('Serra Clara Varejo').click();
  await expect.poll(() => getSegment(home)).toBe('company-catalog-detail');
  await home.reload();
  await expect(locateTitle(home)).toHaveText('Empresas do Grupo');
  await expect.poll(() => getSegment(home)).toBe('company-catalog');
});

test('the side menu scrolls to the open menu entry when the app starts on desktop', async ({
  page,
  sandbox,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await openAs(page, sandbox, undefined, '/vacations');
  await expect(page.locator('ion-menu [aria-current]')).toBeInViewport();
});

test.describe('on desktop', () => {
  test.use({ ...withKeyboard, viewport: { width: 1280, height: 800 } });

  test("a menu opens next to its button, also if the browser doesn't focus clicked buttons", async ({
    open,
  }) => {
    const page = await open('WorkGroup', {}, { as: 'root' });
    // On a Mac, Safari clears the focus when the user clicks a button.
    await page.evaluate(() =>
      document.addEventListener('mousedown', (event) => {
        event.preventDefault();
        (document.activeElement as HTMLElement).blur();
      }),
    );
    const button = page.getByRole('button', { name: 'Filtro' });
    const buttonBox = (await button.boundingBox())!;
    await button.click();
    const menu = page.locator('ion-action-sheet .action-sheet-wrapper');
    await menu.waitFor();
    const menuBox = (await menu.boundingBox())!;
    const distance = menuBox.y - (buttonBox.y + buttonBox.height);
    expect(distance).toBeGreaterThanOrEqual(0);
    expect(distance).toBeLessThan(10);
  });
});

test.describe('in a narrow window on desktop', () => {
  test.use({ ...withKeyboard, viewport: { width: 640, height: 800 } });

  test("selecting text with the mouse doesn't open the side menu", async ({ home }) => {
    // When the page has opened, Ionic focuses its title. This would end a selection that has already begun.
    await expect(locateTitle(home)).toBeFocused();
    const text = home.getByText('Bom dia, pessoal!').first();
    const { x, y } = (await text.boundingBox()) ?? { x: 0, y: 0 };
    await home.mouse.move(x + 1, y + 8);
    await home.mouse.down();
    await home.mouse.move(x + 200, y + 8, { steps: 10 });
    await home.mouse.up();
    expect(await home.evaluate(() => getSelection()?.toString())).toContain('Bom dia');
    await expect(home.locator('ion-menu')).toBeHidden();
  });
});

test("tapping the user's name in the side menu twice opens the profile only once", async ({ home }) => {
  await home.setViewportSize({ width: 1280, height: 800 });
  const name = home.locator('ion-menu').getByRole('button', { name: 'Ana Souza' });
  const profile = home.locator('page-directory-detail');
  await name.click();
  await expect(profile.getByRole('heading', { level: 1 })).toBeVisible();
  await name.click();
  await home.goBack();
  await expect(locateTitle(home)).toHaveText('Timeline');
});

test('the Back button closes the open side menu before it leaves the page', async ({ home }) => {
  await openMenu(home);
  await expect.poll(() => countStepsBack(home)).toBe(1);
  await home.goBack();
  await expect(home.locator('ion-menu').getByText('Sair')).toBeHidden();
  await expect(locateTitle(home)).toHaveText('Timeline');
  await openPod(home, 'Empresas do Grupo');
  await openPod(home, 'Grupos de Trabalho');
  await expect(home.getByLabel('Favoritos').locator('[aria-current]')).toHaveText('Grupos de Trabalho');
  await home.getByRole('button', { name: 'Filtro' }).click();
  await home.locator('ion-action-sheet').getByText('Cancelar').waitFor();
  await home.goBack();
  await expect(home.locator('ion-action-sheet')).toHaveCount(0);
  await openMenu(home);
  await expect(home.locator('ion-menu').getByText('Sair')).toBeVisible();
  await home.goBack();
  await expect(home.locator('ion-menu').getByText('Sair')).toBeHidden();
  await expect(locateTitle(home)).toHaveText('Grupos de Trabalho');
  await home.goBack();
  await expect(locateTitle(home)).toHaveText('Empresas do Grupo');
});

test('the Back button closes a dialog and keeps the page below the dialog open', async ({ home }) => {
  const dialog = home.locator('ion-modal');
  const menu = home.locator('ion-menu');
  const step = () => countStepsBack(home);
  await openMenu(home);
  await menu.getByRole('button', { name: 'Notificações' }).click();
  await expect(dialog.locator('ion-title')).toHaveText('Notificações');
  await expect.poll(step).toBe(1);
  await home.goBack();
  await expect(dialog).toHaveCount(0);
  await menu.getByText('Ana Souza').click();
  await home.locator('page-directory-detail app-avatar').first().click();
  await dialog.getByRole('button', { name: 'Compartilhar' }).waitFor();
  await expect.poll(step).toBe(2);
  await home.goBack();
  await expect(dialog).toHaveCount(0);
  await expect.poll(() => getSegment(home)).toBe('directory-detail');
});

test('the Back button closes a form that the user has not changed', async ({ home }) => {
  await home.goto(`${home.url().replace(/[^/]*$/, '')}?screen=EventsFormPage&as=dialog`);
  const form = home.locator('page-events-form');
  await form.getByLabel('Título').waitFor();
  await expect.poll(() => countStepsBack(home)).toBe(1);
  await home.goBack();
  await expect(form).toHaveCount(0);
});

test('the Back button returns from the wiki to the page that was open before', async ({ page, sandbox }) => {
  await openAs(page, sandbox, undefined, '/team');
  await expect(locateTitle(page)).toHaveText('Equipes');
  sandbox.faults.addFault({ call: 'GET /wiki/home/list', delay: 1_000 });
  await openMenu(page);
  await page.locator('ion-menu').getByText('Manual da Empresa').click();
  await expect(page.locator('page-wiki-detail')).toBeVisible();
  await expect.poll(() => getSegment(page)).toBe('wiki-detail');
  await expect(page.locator('ion-menu [aria-current]')).toHaveText(['Manual da Empresa']);
  await page.goBack();
  await expect(locateTitle(page)).toHaveText('Equipes');
});

test("if a page can't be opened when the app starts, the user can try again", async ({ page, sandbox }) => {
  sandbox.faults.addFault({ call: 'GET /timeCard/isUserManager', status: 500, times: 1 });
  await openAs(page, sandbox, undefined, '/vacations');
  const question = page.getByRole('alertdialog', { name: 'Não foi possível carregar' });
  await question.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(page.locator('page-vacations-home')).toBeVisible();
});

test('an option selected in a popover appears on the page that opened the popover', async ({ open }) => {
  const page = await open('MeetingHostAppointment', {}, { as: 'root', user: demoUsers.manager });
  await page.getByRole('button', { name: 'Selecione o Patrocinador' }).click();
  const second = page.locator('ion-popover ion-item').nth(1);
  const name = await second.innerText();
  await second.click();
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await expect(page.locator('app-fact-row').first()).toContainText(name);
  // The page shows its second tab for a moment, and must then return to the first tab even if a popover is open.
  await expect(page.getByRole('tab', { name: 'Check-In' })).toHaveAttribute('aria-selected', 'true');
});

test('the Back button of an Android phone goes back one page at a time', async ({ home }) => {
  const press = () =>
    home.evaluate(() => {
      const handlers: { priority: number; handler: () => void }[] = [];
      const register = (priority: number, handler: () => void) => handlers.push({ priority, handler });
      document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
      handlers.sort((a, b) => b.priority - a.priority)[0].handler();
    });
  await openPod(home, 'Empresas do Grupo');
  await home.getByText('Serra Clara Varejo').click();
  await expect(locateTitle(home)).toHaveText('Detalhes');
  await press();
  await expect(locateTitle(home)).toHaveText('Empresas do Grupo');
  await press();
  await expect(locateTitle(home)).toHaveText('Timeline');
  await expect.poll(() => getSegment(home)).toBe('nuvra');
});

/** Returns a menu with a single entry of the given type. */
const createMenuWith = (podTypeForMobile: string) => [
  { title: 'Empresa', podTOs: [{ title: 'Novidade', podTypeForMobile, mobileNativeRender: true }] },
];

/** Taps the button's place twice, like an impatient user. `click` would wait until the button can be clicked again. */
async function tapTwice(button: Locator) {
  const { x, y, width, height } = (await button.boundingBox())!;
  for (let tap = 0; tap < 2; tap++) {
    await button.page().touchscreen.tap(x + width / 2, y + height / 2);
    await button.page().waitForTimeout(700);
  }
}

test('a second tap on "Excluir" doesn\'t confirm the deletion', async ({ open }) => {
  const page = await open('NewsDetail', { id: 6 }, { user: demoUsers.manager });
  await page.getByRole('button', { name: 'Opções' }).click();
  const deleteButton = page.getByRole('button', { name: 'Excluir' });
  await deleteButton.click({ trial: true });
  await tapTwice(deleteButton);
  await expect(page.getByRole('button', { name: 'Confirmar Exclusão' })).toBeVisible();
});

test('a second tap on "Publicar" doesn\'t open an empty form', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.manager, '/work-group');
  await page.getByRole('button', { name: 'Novo Grupo' }).click();
  const form = page.locator('page-work-group-form');
  await form.getByLabel('Nome').fill('Coral');
  await form.getByLabel('Descrição').fill('Ensaios às quintas');
  await tapTwice(form.getByRole('button', { name: 'Publicar' }));
  await expect(page.locator('page-work-group').getByText('Coral')).toBeVisible();
  await expect(form).toHaveCount(0);
});

test("a menu entry that this version of the app doesn't know opens nothing", async ({ page, sandbox }) => {
  const errors: string[] = [];
  page.on('console', (message) => errors.push(message.text()));
  const pod = { podType: 'holograms', podTypeForMobile: 'Holograms', title: 'Novidade', icon: 'fa-star' };
  sandbox.features.push({ pods: [{ ...pod, group: 'Empresa' }] });
  await openAs(page, sandbox);
  const before = await locateTitle(page).textContent();
  await openMenu(page);
  await page.locator('ion-menu').getByText('Novidade', { exact: true }).click();
  await expect.poll(() => errors).toContainEqual(expect.stringContaining('Holograms'));
  await expect(locateTitle(page)).toHaveText(before ?? '');
});

test('the app opens its menu at the start if all menu entries are external links', async ({ home: app }) => {
  await deleteStoredValue(app, 'menuMobile');
  await app.route(/menuMobile/, (route) => route.fulfill({ json: createMenuWith('CustomLink') }));
  await app.reload();
  await expect(app.locator('ion-menu').getByText('Novidade', { exact: true })).toBeVisible();
  // Repeat the key press, because the menu ignores keys during its animation.
  await expect(async () => {
    await app.keyboard.press('Escape');
    await app.getByRole('button', { name: 'Abrir menu' }).click({ timeout: 3_000 });
  }).toPass();
  await expect(app.locator('ion-menu').getByText('Novidade', { exact: true })).toBeVisible();
});

for (const { name, call, key } of [
  { name: 'configuration', call: 'GET /system/configuration', key: 'configuration' },
  { name: 'menu', call: 'GET /userdata/menuMobile', key: 'menuMobile' },
]) {
  test(`the app starts with the stored ${name} if the server fails`, async ({ home, sandbox }) => {
    await openPod(home, 'Equipes');
    await expect.poll(() => getSegment(home)).toBe('team');
    sandbox.faults.addFault({ call, status: 500 });
    await home.reload();
    await expect(locateTitle(home)).toHaveText('Equipes');

    await deleteStoredValue(home, key);
    await home.reload();
    await expect(home.getByText('Parece que você está com problemas de conexão')).toBeVisible();
    sandbox.faults.removeAllFaults();
    await home.getByRole('button', { name: 'Tentar Reconectar' }).click();
    await expect(home.locator('ion-menu-button').last()).toBeVisible();
  });
}

test('menu icons that fail to load are loaded again', async ({ home, sandbox }) => {
  await deleteStoredValue(home, 'favoritePods');
  sandbox.faults.addFault({ call: 'GET /pod/list/favorite', status: 500, times: 1 });
  const code = `**/${findBuiltFile('pod-icons')}`;
  await home.route(code, (route) => route.abort(), { times: 1 });
  const requestFailed = home.waitForRequest(code);
  await home.reload();
  await requestFailed;
  await expect(home.getByLabel('Favoritos')).toBeVisible();
  await expect(home.locator('#pod-icons')).toBeAttached();
});

test('the login page opens when the server rejects the stored session token', async ({ home, sandbox }) => {
  sandbox.faults.addFault({ call: 'GET /userdata/checkToken', status: 401 });
  await home.reload();
  await expect(home.getByRole('button', { name: 'Login' })).toBeVisible();
  await signIn(home);
  await expect(home.locator('ion-menu-button').last()).toBeVisible();
});

for (const call of ['GET /userdata/checkToken', 'GET /system/configuration', 'GET /userdata/menuMobile']) {
  test(`the user can reconnect if the server doesn't respond to ${call} at the start`, async ({
    home,
    sandbox,
  }) => {
    await deleteStoredValue(home, 'menuMobile');
    sandbox.faults.addFault({ call, delay: 60_000, times: 1 });
    await home.reload();
    await home.getByText('O servidor está demorando para responder.').waitFor();
    await home.getByRole('button', { name: 'Tentar Reconectar' }).click();
    await expect(home.locator('ion-menu-button').last()).toBeVisible();
  });
}

test('the app finishes starting when the device is online again', async ({ home, context }) => {
  await home.route(
    '**/userdata/checkToken',
    async (route) => {
      await context.setOffline(true);
      await route.abort();
    },
    { times: 1 },
  );
  await home.reload({ waitUntil: 'commit' });
  await expect(home.getByText('Sem conexão. O aplicativo continua')).toBeVisible();
  await context.setOffline(false);
  await expect(home.locator('ion-menu-button').last()).toBeVisible();
});

test("the side menu works even if the user's data can't be loaded", async ({ home, sandbox }) => {
  await deleteStoredValue(home, 'loggedUserMobile');
  sandbox.faults.addFault({ call: 'GET /userdata/loggedUserMobile', status: 500 });
  await home.reload();
  await openPod(home, 'Equipes');
  await openMenu(home);
  await home.locator('ion-menu').getByText('Sair').click();
  await expect(home.getByRole('button', { name: 'Login' })).toBeVisible();
});

test('an open app offers an update when the server has a newer version', async ({ home: app }) => {
  await app.getByText('Bom dia, pessoal!').waitFor();
  await app.waitForLoadState('networkidle');
  await releaseNewVersion(app);
  // The app notices the release when it loads the code of another page.
  await app.getByLabel('Favoritos').getByText('Grupos de Trabalho').click();
  await expect(app.locator('ion-alert')).toContainText('Atualização Disponível');
  await app.getByRole('button', { name: 'Atualizar' }).click();
  await expectNewVersion(app);
  await app.getByText('Bom dia, pessoal!').waitFor();
  await openPod(app, 'Grupos de Trabalho');
});

test("a file dropped on the page doesn't replace the app", async ({ home, sandbox }) => {
  await expect.poll(() => sandbox.live.listOnlineUsers()).toHaveLength(1);
  // Unless the app cancels both events, the browser opens the file.
  const areCancelled = await home.evaluate(() =>
    ['dragover', 'drop'].map((type) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File(['Oi'], 'ata.txt'));
      const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true });
      return !document.querySelector('ion-content')?.dispatchEvent(event);
    }),
  );
  expect(areCancelled).toEqual([true, true]);
});

test.describe('while pages load slowly', () => {
  test.use({ company: { welcome: true } });

  test('if the user taps two rows quickly, the page of the second row opens', async ({ page, sandbox }) => {
    const [welcome, code] = [createGate(), createGate()];
    const welcomeRequested = page.waitForRequest('**/welcomeScreen/MOBILE/unseen');
    await page.route('**/welcomeScreen/MOBILE/unseen', (route) =>
      welcome.opened.then(() => route.continue()),
    );
    await openAs(page, sandbox, demoUsers.ordinary, '/directory');
    const rows = page.locator('app-directory-row');
    await rows.first().waitFor();
    await welcomeRequested;
    await page.route('**/*.js', (route) => code.opened.then(() => route.continue()));
    const codeRequested = page.waitForRequest('**/*.js');
    await rows.nth(0).click();
    await codeRequested;
    const [name] = (await rows.nth(1).innerText()).split('\n');
    await rows.nth(1).click();
    const slides = page.locator('page-welcome-screen');
    const welcomeReceived = page.waitForResponse('**/welcomeScreen/MOBILE/unseen');
    welcome.open();
    await welcomeReceived;
    code.open();
    await slides.getByText('Próximo').first().waitFor();
    const profile = page.locator('page-directory-detail');
    await expect(profile.locator('h1')).toHaveText(name);
    await expect(profile).toHaveCount(1);
    await expect(slides.locator('page-directory-detail')).toHaveCount(0);
  });
});
