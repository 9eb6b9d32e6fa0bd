import { readdirSync, readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { countStepsBack, demoUsers, expect, openAs, openMenu, signIn, test } from './fixtures';

const segment = (page: Page) => new URL(page.url()).pathname.slice(1);
const title = (page: Page) => page.locator('.ion-page:not(.ion-page-hidden) ion-title').last();

/** Forgets what the device keeps under a key of its preferences. */
const forget = (page: Page, key: string) =>
  page.evaluate((key) => localStorage.removeItem(`CapacitorStorage.${key}`), key);

/** The built file whose code has this text. */
function codeWith(text: string): string {
  const built = new URL('../dist/app/browser/', import.meta.url);
  const files = readdirSync(built).filter((name) => name.endsWith('.js'));
  return files.find((name) => readFileSync(new URL(name, built), 'utf8').includes(text))!;
}

/** Holds up what waits for it. */
function gate() {
  let open = (): void => undefined;
  const opened = new Promise<void>((resolve) => (open = resolve));
  return { opened, open };
}

async function openPod(page: Page, name: string) {
  await openMenu(page);
  await page.locator('ion-menu').getByText(name, { exact: true }).click();
  await expect(title(page)).toHaveText(name);
}

test('Back and Forward take one step at a time, between a detail and its list and from pod to pod', async ({
  home,
}) => {
  await openPod(home, 'Equipes');
  await openPod(home, 'Empresas do Grupo');
  await expect.poll(() => segment(home)).toBe('company-catalog');
  await home.getByText('Serra Clara Varejo').click();
  await expect.poll(() => segment(home)).toBe('company-catalog-detail');
  await home.goBack();
  await expect(title(home)).toHaveText('Empresas do Grupo');
  await expect.poll(() => segment(home)).toBe('company-catalog');
  await home.goBack();
  await expect(title(home)).toHaveText('Equipes');
  await expect.poll(() => segment(home)).toBe('team');
  await home.goForward();
  await expect(title(home)).toHaveText('Empresas do Grupo');
  await home.goForward();
  await expect.poll(() => segment(home)).toBe('company-catalog-detail');
  await expect(home.locator('page-company-catalog-detail')).toContainText('Serra Clara Varejo');
});

test('Back pressed twice at once goes two steps', async ({ home }) => {
  await openPod(home, 'Equipes');
  await openPod(home, 'Empresas do Grupo');
  await home.getByText('Serra Clara Varejo').click();
  await expect.poll(() => segment(home)).toBe('company-catalog-detail');
  await home.evaluate(() => {
    history.back();
    history.back();
  });
  await expect(title(home)).toHaveText('Equipes');
  await expect.poll(() => segment(home)).toBe('team');
});

test('Back while a screen is still sliding in, after a double tap, takes back just that screen', async ({
  home,
}) => {
  await openPod(home, 'Equipes');
  await openPod(home, 'Empresas do Grupo');
  await home.getByText('Serra Clara Varejo').dblclick();
  await home.locator('page-company-catalog-detail').waitFor({ state: 'attached' });
  await home.evaluate(() => history.back());
  await expect(home.locator('page-company-catalog-detail')).toHaveCount(0);
  await expect(title(home)).toHaveText('Empresas do Grupo');
  await expect.poll(() => segment(home)).toBe('company-catalog');
});

test('a reload comes back to the pod, also from one of its details', async ({ home }) => {
  await openPod(home, 'Empresas do Grupo');
  await expect.poll(() => segment(home)).toBe('company-catalog');
  await home.reload();
  await expect(title(home)).toHaveText('Empresas do Grupo');
  await home.getByText('Serra Clara Varejo').click();
  await expect.poll(() => segment(home)).toBe('company-catalog-detail');
  await home.reload();
  await expect(title(home)).toHaveText('Empresas do Grupo');
  await expect.poll(() => segment(home)).toBe('company-catalog');
});

test('a menu beside the screens shows where the user is from the start', async ({ page, sandbox }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await openAs(page, sandbox, undefined, '/vacations');
  await expect(page.locator('ion-menu [aria-current]')).toBeInViewport();
});

test('a menu beside the screens opens the same profile once, however often it is asked to', async ({
  home,
}) => {
  await home.setViewportSize({ width: 1280, height: 800 });
  const name = home.locator('ion-menu').getByRole('button', { name: 'Ana Souza' });
  const profile = home.locator('page-directory-detail');
  await name.click();
  await expect(profile.getByRole('heading', { level: 1 })).toBeVisible();
  await name.click();
  await home.goBack();
  await expect(title(home)).toHaveText('Timeline');
});

test('Back closes a choice or the menu before it leaves the screen', async ({ home }) => {
  await openMenu(home);
  await expect.poll(() => countStepsBack(home)).toBe(1);
  await home.goBack();
  await expect(home.locator('ion-menu').getByText('Sair')).toBeHidden();
  await expect(title(home)).toHaveText('Timeline');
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
  await expect(title(home)).toHaveText('Grupos de Trabalho');
  await home.goBack();
  await expect(title(home)).toHaveText('Empresas do Grupo');
});

test('Back closes a dialog or a photo and leaves the screen under it', async ({ home }) => {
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
  await expect.poll(() => segment(home)).toBe('directory-detail');
});

test('Back leaves a form with a date field that nobody has touched', async ({ home }) => {
  await home.goto(`${home.url().replace(/[^/]*$/, '')}?screen=EventsFormPage&as=dialog`);
  const form = home.locator('page-events-form');
  await form.getByLabel('Título').waitFor();
  await expect.poll(() => countStepsBack(home)).toBe(1);
  await home.goBack();
  await expect(form).toHaveCount(0);
});

test('where a pod begins is decided before it opens, and Back leads past the decision', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, undefined, '/team');
  await expect(title(page)).toHaveText('Equipes');
  sandbox.faults.add({ call: 'GET /wiki/home/list', delay: 1_000 });
  await openMenu(page);
  await page.locator('ion-menu').getByText('Manual da Empresa').click();
  await expect(page.locator('page-wiki-detail')).toBeVisible();
  await expect.poll(() => segment(page)).toBe('wiki-detail');
  await expect(page.locator('ion-menu [aria-current]')).toHaveText(['Manual da Empresa']);
  await page.goBack();
  await expect(title(page)).toHaveText('Equipes');
});

test('a pod whose beginning can’t be found out at the start asks again, and keeps its place', async ({
  page,
  sandbox,
}) => {
  sandbox.faults.add({ call: 'GET /timeCard/isUserManager', status: 500, times: 1 });
  await openAs(page, sandbox, undefined, '/vacations');
  const question = page.getByRole('alertdialog', { name: 'Não foi possível carregar' });
  await question.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(page.locator('page-vacations-home')).toBeVisible();
});

test('a popover hands back what was chosen in it', async ({ open }) => {
  const page = await open('MeetingHostAppointment', {}, { as: 'root', user: demoUsers.manager });
  await page.getByRole('button', { name: 'Selecione o Patrocinador' }).click();
  const second = page.locator('ion-popover ion-item').nth(1);
  const name = await second.innerText();
  await second.click();
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await expect(page.locator('app-fact-row').first()).toContainText(name);
  // Who begins at once is led to the expected guests all the same.
  await expect(page.getByRole('tab', { name: 'Check-In' })).toHaveAttribute('aria-selected', 'true');
});

test('the back button of a phone takes the same steps', async ({ home }) => {
  const press = () =>
    home.evaluate(() => {
      const handlers: { priority: number; handler: () => void }[] = [];
      const register = (priority: number, handler: () => void) => handlers.push({ priority, handler });
      document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
      handlers.sort((a, b) => b.priority - a.priority)[0].handler();
    });
  await openPod(home, 'Empresas do Grupo');
  await home.getByText('Serra Clara Varejo').click();
  await expect(title(home)).toHaveText('Detalhes');
  await press();
  await expect(title(home)).toHaveText('Empresas do Grupo');
  await press();
  await expect(title(home)).toHaveText('Timeline');
  await expect.poll(() => segment(home)).toBe('nuvra');
});

/** A menu with one pod of the given kind. */
const menuOf = (podTypeForMobile: string) => [
  { title: 'Empresa', podTOs: [{ title: 'Novidade', podTypeForMobile, mobileNativeRender: true }] },
];

test('a pod that this app has no screen for opens nothing and says so in the console', async ({
  page,
  sandbox,
}) => {
  const errors: string[] = [];
  page.on('console', (message) => errors.push(message.text()));
  const pod = { podType: 'holograms', podTypeForMobile: 'Holograms', title: 'Novidade', icon: 'fa-star' };
  sandbox.features.push({ pods: [{ ...pod, group: 'Empresa' }] });
  await openAs(page, sandbox);
  const before = await title(page).textContent();
  await openMenu(page);
  await page.locator('ion-menu').getByText('Novidade', { exact: true }).click();
  await expect.poll(() => errors).toContainEqual(expect.stringContaining('Holograms'));
  await expect(title(page)).toHaveText(before ?? '');
});

test('a menu that leads only outside asks the user to choose from it', async ({ home: app }) => {
  await forget(app, 'menuMobile');
  await app.route(/menuMobile/, (route) => route.fulfill({ json: menuOf('CustomLink') }));
  await app.reload();
  await expect(app.locator('ion-menu').getByText('Novidade', { exact: true })).toBeVisible();
  // The panel takes no keys while it moves.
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
  test(`without the server's ${name} the stored one serves, and without either the user can try again`, async ({
    home,
    sandbox,
  }) => {
    await openPod(home, 'Equipes');
    await expect.poll(() => segment(home)).toBe('team');
    sandbox.faults.add({ call, status: 500 });
    await home.reload();
    await expect(title(home)).toHaveText('Equipes');

    await forget(home, key);
    await home.reload();
    await expect(home.getByText('Parece que você está com problemas de conexão')).toBeVisible();
    sandbox.faults.clear();
    await home.getByRole('button', { name: 'Tentar Reconectar' }).click();
    await expect(home.locator('ion-menu-button').last()).toBeVisible();
  });
}

test('favourites and icons that can’t be had at first still come', async ({ home, sandbox }) => {
  await forget(home, 'favoritePods');
  sandbox.faults.add({ call: 'GET /pod/list/favorite', status: 500, times: 1 });
  const code = `**/${codeWith('pod-icons')}`;
  await home.route(code, (route) => route.abort(), { times: 1 });
  const lost = home.waitForRequest(code);
  await home.reload();
  await lost;
  await expect(home.getByLabel('Favoritos')).toBeVisible();
  await expect(home.locator('#pod-icons')).toBeAttached();
});

test('a stored token that the server refuses leads to the login', async ({ home, sandbox }) => {
  sandbox.faults.add({ call: 'GET /userdata/checkToken', status: 401 });
  await home.reload();
  await expect(home.getByRole('button', { name: 'Login' })).toBeVisible();
  await signIn(home);
  await expect(home.locator('ion-menu-button').last()).toBeVisible();
});

for (const call of ['GET /userdata/checkToken', 'GET /system/configuration', 'GET /userdata/menuMobile']) {
  test(`a server that hangs at ${call} leaves something to read and to do`, async ({ home, sandbox }) => {
    await forget(home, 'menuMobile');
    sandbox.faults.add({ call, delay: 60_000, times: 1 });
    await home.reload();
    await home.getByText('O servidor está demorando para responder.').waitFor();
    await home.getByRole('button', { name: 'Tentar Reconectar' }).click();
    await expect(home.locator('ion-menu-button').last()).toBeVisible();
  });
}

test('a connection that drops during the start leaves no white page, and the app goes on with the next one', async ({
  home,
  context,
}) => {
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

test('without the user’s own record the menu still opens pods and signs out', async ({ home, sandbox }) => {
  await forget(home, 'loggedUserMobile');
  sandbox.faults.add({ call: 'GET /userdata/loggedUserMobile', status: 500 });
  await home.reload();
  await openPod(home, 'Equipes');
  await openMenu(home);
  await home.locator('ion-menu').getByText('Sair').click();
  await expect(home.getByRole('button', { name: 'Login' })).toBeVisible();
});

test('a page left open while a newer app came offers to update itself', async ({ home: app }) => {
  await app.getByText('Bom dia, pessoal!').waitFor();
  await app.waitForLoadState('networkidle');
  // What a screen needs is fetched when it opens.
  await app.route(/\/chunk-.*\.js$/, (route) => route.fulfill({ status: 404 }));
  await app.route(/\/$/, async (route) => {
    const page = await (await route.fetch()).text();
    await route.fulfill({ body: page.replace(/main[\w-]*\.js/, 'main-NEWER.js'), contentType: 'text/html' });
  });
  await app.getByLabel('Favoritos').getByText('Grupos de Trabalho').click();
  await expect(app.locator('ion-alert')).toContainText('Atualização Disponível');
  await app.unrouteAll();
  const reloaded = app.waitForEvent('load');
  await app.getByRole('button', { name: 'Atualizar' }).click();
  await reloaded;
  await app.getByText('Bom dia, pessoal!').waitFor();
  await openPod(app, 'Grupos de Trabalho');
});

test.describe('where screens come late', () => {
  test.use({ company: { welcome: true } });

  test('the last one that was tapped opens, and what opens by itself takes nothing away', async ({
    page,
    sandbox,
  }) => {
    const [welcome, code] = [gate(), gate()];
    const asked = page.waitForRequest('**/welcomeScreen/MOBILE/unseen');
    await page.route('**/welcomeScreen/MOBILE/unseen', (route) =>
      welcome.opened.then(() => route.continue()),
    );
    await openAs(page, sandbox, demoUsers.ordinary, '/directory');
    const rows = page.locator('app-directory-row');
    await rows.first().waitFor();
    await asked;
    await page.route('**/*.js', (route) => code.opened.then(() => route.continue()));
    const late = page.waitForRequest('**/*.js');
    await rows.nth(0).click();
    await late;
    const [name] = (await rows.nth(1).innerText()).split('\n');
    await rows.nth(1).click();
    const slides = page.locator('page-welcome-screen');
    const answered = page.waitForResponse('**/welcomeScreen/MOBILE/unseen');
    welcome.open();
    await answered;
    code.open();
    await slides.getByText('Próximo').first().waitFor();
    const profile = page.locator('page-directory-detail');
    await expect(profile.locator('h1')).toHaveText(name);
    await expect(profile).toHaveCount(1);
    await expect(slides.locator('page-directory-detail')).toHaveCount(0);
  });
});
