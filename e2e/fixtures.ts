import { type Page, test as base } from '@playwright/test';
import type { CompanyOptions } from '../sandbox/company.ts';
import { DEMO_PASSWORD, demoUsers } from '../sandbox/seed/people.ts';
import { type Sandbox, start } from '../sandbox/server.ts';

export { expect } from '@playwright/test';
export { demoUsers } from '../sandbox/seed/people.ts';

interface Fixtures {
  /** What kind of company the test wants: `test.use({ company: { community: true } })`. */
  company: CompanyOptions;
  /** A company of its own for every test, so that no test sees another's changes. */
  sandbox: Sandbox;
  /** The app at its login screen. */
  app: Page;
  /** The app with the ordinary demo user signed in. */
  home: Page;
}

export async function signIn(page: Page, username: string = demoUsers.ordinary, password = DEMO_PASSWORD) {
  await page.locator('page-login input[type="password"]').fill(password);
  await page.locator('page-login input').first().fill(username);
  await page.getByRole('button', { name: 'Login' }).click();
  await page.locator('page-login').waitFor({ state: 'detached' });
}

export const test = base.extend<Fixtures>({
  company: [{}, { option: true }],
  sandbox: async ({ company }, use) => {
    const sandbox = await start(company);
    await use(sandbox);
    await sandbox.close();
  },
  app: async ({ page, sandbox }, use) => {
    await page.goto(sandbox.url);
    await use(page);
  },
  home: async ({ app }, use) => {
    await signIn(app);
    await use(app);
  },
});
