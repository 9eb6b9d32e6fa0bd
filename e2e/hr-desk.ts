import type { Locator, Page } from '@playwright/test';
import { HrRequestStore } from '../sandbox/features/hr-records/desk.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { chooseFiles, demoUsers, filePath, selectOption } from './fixtures';

export const ana = (sandbox: Sandbox) => sandbox.company.getPersonByUsername(demoUsers.ordinary);
/** Returns the demo employee's requests to HR, the newest first. */
export const asked = (sandbox: Sandbox) => sandbox.get(HrRequestStore).listRequestsOf(ana(sandbox));

export const addReceipt = (page: Page) =>
  chooseFiles(
    page,
    async () => {
      await page.getByRole('button', { name: 'Adicionar' }).last().click();
      await page.getByRole('button', { name: 'Escolher na Galeria' }).click();
    },
    filePath('photo.jpg'),
  );
export const confirm = (page: Page, name = 'Confirmar') =>
  page.locator('ion-alert').getByRole('button', { name }).click();
export const pickOption = (form: Locator, label: string, option: string) =>
  selectOption(form.locator('ion-select', { hasText: label }), option);
