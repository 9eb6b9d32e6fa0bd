import type { Locator, Page } from '@playwright/test';
import { HrDesk } from '../sandbox/families/hr-records/desk.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { choose, demoUsers, file, pick } from './fixtures';

export const ana = (sandbox: Sandbox) => sandbox.company.named(demoUsers.ordinary);
/** What Ana has asked HR for, the newest first. */
export const asked = (sandbox: Sandbox) => sandbox.of(HrDesk).of(ana(sandbox));

export const addReceipt = (page: Page) =>
  choose(
    page,
    async () => {
      await page.getByRole('button', { name: 'Adicionar' }).last().click();
      await page.getByRole('button', { name: 'Escolher na Galeria' }).click();
    },
    file('photo.jpg'),
  );
export const confirm = (page: Page, name = 'Confirmar') =>
  page.locator('ion-alert').getByRole('button', { name }).click();
export const pickOption = (form: Locator, label: string, option: string) =>
  pick(form.locator('ion-select', { hasText: label }), option);
