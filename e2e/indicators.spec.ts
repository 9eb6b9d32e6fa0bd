import type { Page } from '@playwright/test';
import { getYearInCompanyTime } from '../sandbox/clock.ts';
import { expect, selectOption, test } from './fixtures';

const year = getYearInCompanyTime();

const selectYear = (page: Page, wantedYear: number) =>
  selectOption(
    page.getByRole('combobox', { name: 'Ano' }).or(page.locator('app-year-picker ion-select')).last(),
    String(wantedYear),
  );

test('the charts show the year selected last, even if the response for an earlier selection arrives later', async ({
  open,
  sandbox,
}) => {
  const page = await open('Warehouse', {}, { as: 'root' });
  await page.getByText('Vendas', { exact: true }).click();
  const cards = page.locator('page-warehouse-datamart section');
  await expect(cards.first().getByRole('img', { name: 'Faturamento (R$ mil)' })).toBeVisible();
  await expect(cards.nth(2)).toContainText('Indicador sem dados');
  const figures = cards.first().locator('tbody');
  const currentFigures = await figures.textContent();

  const releaseResponse = sandbox.faults.delayRequestsUntilReleased({
    call: 'GET /warehouse/datamart/1/indicator/chart',
    times: 1,
  });
  await selectYear(page, year - 1);
  await selectYear(page, year - 2);
  await expect(figures.locator('tr')).toHaveCount(12);
  const selectedFigures = await figures.textContent();
  expect(selectedFigures).not.toBe(currentFigures);
  releaseResponse();
  await page.waitForTimeout(500);
  expect(await figures.textContent()).toBe(selectedFigures);

  await page.getByRole('button', { name: 'Detalhes: Faturamento (R$ mil)' }).click();
  const details = page.locator('page-warehouse-indicators');
  await expect(details.locator('app-year-picker ion-select')).toHaveJSProperty('value', year - 2);
  await expect(details.getByRole('columnheader', { name: 'Sudeste' }).first()).toBeVisible();
  await selectYear(page, year - 5);
  await expect(details.getByText('Indicador sem dados')).toBeVisible();
});
