import { demoUsers, expect, openAs, test } from './fixtures';

test('the directory ignores late results for an earlier search text', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/directory');
  const rows = page.locator('app-directory-row');
  await expect(rows).not.toHaveCount(0);

  // The server responds to the search for "a" only after the user has changed the search text.
  const answer = sandbox.faults.delayRequestsUntilReleased({ call: 'GET /directory/list/generic', times: 1 });
  const field = page.getByRole('searchbox', { name: 'Pesquisar' });
  await Promise.all([page.waitForRequest(/text=a$/), field.fill('a')]);
  await field.fill('carla & mendes');
  await expect(page.getByRole('status').getByText('Nenhum colaborador encontrado')).toBeVisible();
  answer();
  await page.waitForTimeout(500);
  await expect(rows).toHaveCount(0);

  await field.fill('  ');
  await expect(rows).not.toHaveCount(0);
});
