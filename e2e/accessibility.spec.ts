import { expectAccessible } from './accessible';
import { demoUsers, enter, test } from './fixtures';
import { walker, walks } from './tour';

test('everybody can sign in', ({ app }) => expectAccessible(app, 'login'));

for (const [subject, walk] of Object.entries(walks))
  test(`everybody can use the screens of ${subject}`, async ({ page, sandbox }) => {
    test.slow();
    await enter(page, sandbox, demoUsers.manager);
    await walk(walker(page, sandbox.url, (screen) => expectAccessible(page, screen)));
  });
