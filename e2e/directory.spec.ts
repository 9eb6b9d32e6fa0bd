import { expect, test } from './fixtures';

test('a search while typing shows only what the last text finds, then everybody again', async ({
  home,
  sandbox,
}) => {
  await home.goto(`${sandbox.url}/directory`);
  const rows = home.locator('app-directory-row');
  await expect(rows).not.toHaveCount(0);

  // The answer to the first letters is still on its way when the text has changed.
  sandbox.faults.add({ call: 'GET /directory/list/generic', delay: 600, times: 1 });
  const field = home.getByRole('searchbox');
  await Promise.all([home.waitForRequest(/text=a$/), field.fill('a')]);
  await field.fill('carla & mendes');
  await expect(home.getByText('Nenhum colaborador encontrado')).toBeVisible();
  await home.waitForTimeout(700);
  await expect(rows).toHaveCount(0);

  await field.fill('  ');
  await expect(rows).not.toHaveCount(0);
});
