import { expectAccessible } from './accessible';
import { demoUsers, signIn, test } from './fixtures';
import { tour } from './tour';

test('everybody can use every screen', async ({ app, sandbox }) => {
  test.slow();
  await expectAccessible(app, 'login');
  await signIn(app, demoUsers.manager);
  await tour(app, sandbox.url, (screen) => expectAccessible(app, screen));
});
