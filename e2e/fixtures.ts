import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { type BrowserContext, expect, type Locator, type Page, test as base } from '@playwright/test';
import type { CompanyOptions } from '../sandbox/company.ts';
import { DEMO_PASSWORD, demoUsers } from '../sandbox/seed/people.ts';
import { type Sandbox, startSandbox } from '../sandbox/server.ts';
import type { PageName, ParamsOf } from '../src/navigation/page-registry.ts';

export { expect } from '@playwright/test';
export { demoUsers } from '../sandbox/seed/people.ts';

/** The end of the names of all code files after `releaseNewVersion`. */
const NEW_VERSION = '-newer.js';

interface Fixtures {
  /** Options of the demo company, for example `test.use({ company: { community: true } })`. */
  company: CompanyOptions;
  /** A demo server that only this test uses. */
  sandbox: Sandbox;
  /** The app at its login page. */
  app: Page;
  /** The app with the demo employee signed in. */
  home: Page;
  /** Opens the app on a second device with another user signed in. The default is the demo manager. */
  colleague: (username?: string, to?: string) => Promise<Page>;
  /** Opens any page with its parameters. `as` says how: as the first page, as a dialog or as a popover. */
  open: <Name extends PageName>(
    name: Name,
    params?: ParamsOf<Name>,
    options?: { as?: 'root' | 'dialog' | 'popover'; user?: string },
  ) => Promise<Page>;
}

export async function signIn(page: Page, username: string = demoUsers.ordinary, password = DEMO_PASSWORD) {
  // Two login pages exist for a moment, while the old page slides out.
  const login = page.locator('page-login').last();
  await login.locator('input[type="password"]').fill(password);
  await login.locator('input').first().fill(username);
  await page.getByRole('button', { name: 'Login' }).click();
  await page.locator('page-login').waitFor({ state: 'detached' });
}

/** Simulates a saved password in the login page. Chrome displays it, but hides it from the app until the first click. */
export async function displaySavedPassword(page: Page) {
  await page.locator('input[type="password"]').waitFor();
  const browser = await page.context().newCDPSession(page);
  for (const domain of ['DOM', 'CSS'] as const) await browser.send(`${domain}.enable`);
  const { nodeId } = (await browser.send('DOM.getDocument')).root;
  const field = await browser.send('DOM.querySelector', { nodeId, selector: 'input[type="password"]' });
  await browser.send('CSS.forcePseudoState', { ...field, forcedPseudoClasses: ['autofill'] });
}

/** Opens the app as this user, without using the login page. */
export async function openAs(page: Page, { url }: Sandbox, username: string = demoUsers.ordinary, to = '/') {
  await page.goto(`${url}/sandbox/as/${username}?${new URLSearchParams({ to })}`);
  await page.waitForURL((address) => !address.pathname.startsWith('/sandbox/'));
}

/** Returns the path of a file in `e2e/files/`. */
export const filePath = (name: string) => fileURLToPath(new URL(`./files/${name}`, import.meta.url));

/**
 * Calls `open`, which opens the browser's file dialog, and selects the files there. The dialog opens while the menu with
 * the sources is still closing, so this function also waits for the menu.
 */
export async function chooseFiles(
  page: Page,
  open: () => Promise<unknown>,
  files: Parameters<Page['setInputFiles']>[1],
) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()]);
  await chooser.setFiles(files);
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
}

/** Opens a selection field, selects an option, and waits until the list of options has closed. */
export async function selectOption(field: Locator, option: string | RegExp = '') {
  const list = field.page().locator('ion-popover:not(.overlay-hidden)');
  await field.click();
  await list.locator('ion-item').filter({ hasText: option }).first().click();
  await list.waitFor({ state: 'detached' });
}

/**
 * Presses a button that opens the list of colleagues, such as "Adicionar" in an `app-people-field`. Then searches for a
 * person, chooses the first result, and waits until the list has closed.
 */
export async function choosePerson(button: Locator, name: string) {
  const list = button.page().locator('app-user-search-picker');
  await button.click();
  await list.getByRole('searchbox').fill(name);
  await list.getByRole('button', { name }).first().click();
  await list.waitFor({ state: 'detached' });
}

/**
 * Chooses a date on a phone. `options` are the texts to tap, by the names of the date picker's wheels, for example
 * `{ Ano: '2030', Mês: 'março', Dia: '31' }`. Wheels that are left out keep their values.
 */
export async function chooseDate(field: Locator, options: Record<string, string> = {}) {
  const picker = field.page().locator('ion-popover:not(.overlay-hidden)');
  await field.click();
  for (const [wheel, text] of Object.entries(options)) {
    const option = picker
      .locator(`ion-picker-column[aria-label="${wheel}"] ion-picker-column-option`)
      .getByText(text, { exact: true });
    await option.click();
    await expect(option).toHaveClass(/option-active/);
  }
  await picker.getByRole('button', { name: 'Selecionar' }).click();
  await picker.waitFor({ state: 'detached' });
}

/** For `test.use`: simulates a device with a keyboard, on which users type dates instead of picking them. */
export const withKeyboard = { isMobile: false, hasTouch: false };

/** Replaces the date in a field by typing, and then leaves the field. */
export async function typeDate(field: Locator, text: string) {
  await field.selectText();
  await field.page().keyboard.type(text, { delay: 30 });
  await field.page().keyboard.press('Tab');
}

/** The server handles the next call to this address, but its response never reaches the app. */
export const loseResponse = (page: Page, call: string, andThen?: () => Promise<unknown>) =>
  page.route(
    `**/api${call}`,
    async (route) => {
      await route.fetch();
      await andThen?.();
      await route.abort();
    },
    { times: 1 },
  );

/** The server handles the next call to this address, but then all calls fail until the returned function is called. */
export async function loseNetwork(page: Page, call: string): Promise<() => Promise<void>> {
  const everything = '**/api/**';
  await loseResponse(page, call, () => page.route(everything, (other) => other.abort()));
  return () => page.unroute(everything);
}

/** The user's session ends just before the server handles the next call to this address. */
export const endSessionBefore = (page: Page, call: string, { sessions }: Sandbox, userId: number) =>
  page.route(
    `**/api${call}`,
    (route) => {
      sessions.signOutEverywhere(userId);
      return route.continue();
    },
    { times: 1 },
  );

/**
 * Simulates a release while the app is open: the server has a new version, whose code files have other names, and no
 * longer has the files of the old version.
 */
export const releaseNewVersion = (page: Page) =>
  page.route(
    // The files of the app are not in a folder, and neither are the addresses of its pages, such as "/news".
    ({ pathname }) => /^\/([\w-]*|[\w-]+\.js)$/.test(pathname),
    (route) => {
      const { pathname } = new URL(route.request().url());
      const isCode = pathname.endsWith('.js');
      if (isCode && !pathname.endsWith(NEW_VERSION)) return route.fulfill({ status: 404 });
      const file = isCode ? pathname.replace(NEW_VERSION, '.js') : '/index.html';
      const text = readFileSync(new URL(`../dist/app/browser${file}`, import.meta.url), 'utf8');
      return route.fulfill({
        contentType: isCode ? 'text/javascript' : 'text/html',
        body: text.replace(/\b((main|chunk)-[\w-]{8})\.js/g, `$1${NEW_VERSION}`),
      });
    },
  );

/** Waits until the app runs in the version of `releaseNewVersion`. */
export const expectNewVersion = (page: Page) =>
  expect(page.locator(`script[src$="${NEW_VERSION}"]`)).toBeAttached();

/** Returns the drafts that are stored on the device, as JSON. The app stores each change after a short delay. */
export const readStoredDrafts = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<string>((resolve) => {
        const opening = indexedDB.open('myapp');
        opening.onsuccess = () => {
          const items = opening.result.transaction('items').objectStore('items');
          const kept = items.getAll(IDBKeyRange.bound('draft ', 'draft!'));
          kept.onsuccess = () => resolve(JSON.stringify(kept.result));
          opening.result.close();
        };
      }),
  );

/**
 * Returns how many steps the user can go back in the browser's history. The number changes shortly after a page has
 * closed. Wait for the new number before you open another address.
 */
export const countStepsBack = (page: Page) =>
  page.evaluate(() => (history.state as { step?: number } | null)?.step ?? 0);

export const openMenu = (page: Page) => page.getByRole('button', { name: 'Menu' }).last().click();

export const test = base.extend<Fixtures>({
  company: [{}, { option: true }],
  sandbox: async ({ company }, use) => {
    const sandbox = await startSandbox(company);
    await use(sandbox);
    await sandbox.close();
  },
  app: async ({ page, sandbox }, use) => {
    await page.goto(sandbox.url);
    await use(page);
  },
  home: async ({ page, sandbox }, use) => {
    await openAs(page, sandbox);
    await page.locator('ion-nav .ion-page').first().waitFor();
    await use(page);
  },
  colleague: async ({ browser, sandbox }, use) => {
    const devices: BrowserContext[] = [];
    await use(async (username = demoUsers.manager, to) => {
      const device = await browser.newContext();
      devices.push(device);
      const page = await device.newPage();
      await openAs(page, sandbox, username, to);
      return page;
    });
    for (const device of devices) await device.close();
  },
  open: async ({ page, sandbox }, use) => {
    await use(async (name, params, { as, user } = {}) => {
      const query = new URLSearchParams({
        screen: name,
        with: JSON.stringify(params ?? {}),
        ...(as && { as }),
      });
      await openAs(page, sandbox, user, `/?${query}`);
      return page;
    });
  },
});
