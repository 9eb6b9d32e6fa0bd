import type { Locator, Page } from '@playwright/test';
import type Swiper from 'swiper';
import { createComment } from '../sandbox/comments.ts';
import { PostStore } from '../sandbox/features/feed/posts.ts';
import { demoUsers, expect, loseResponse, openAs, readStoredDrafts, test } from './fixtures';

const toEnd = (screen: Locator) =>
  screen
    .locator('ion-content')
    .evaluate((content: HTMLElement & { scrollToBottom?: () => void }) => content.scrollToBottom?.());

test('the feed shows the posts stored on the device until the server responds', async ({ home, sandbox }) => {
  await home.getByText('Bom dia, pessoal!').waitFor();
  sandbox.faults.addFault({ call: 'GET /nuvra/', delay: 60_000 });
  await home.reload();
  await expect(home.getByText('Bom dia, pessoal!')).toBeVisible();
});

test('the feed loads new posts when the user returns to the app', async ({ page, sandbox }) => {
  const [, bruno] = sandbox.company.people;
  const publish = (text: string) => void sandbox.get(PostStore).addFeedPost({ authorId: bruno.id, text });
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android');
  await page.getByText('Bom dia, pessoal!').waitFor();
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(1);

  publish('Escrito à noite.');
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(page.getByText('Escrito à noite.')).toBeVisible();

  await page.context().setOffline(true);
  await page.getByLabel('Favoritos').getByText('Timeline').click();
  await page.getByText('Não foi possível atualizar').waitFor();
  publish('Escrito durante a subida.');
  await page.context().setOffline(false);
  await expect(page.getByText('Escrito durante a subida.')).toBeVisible();
  await expect(page.getByText('Serra Clara cresce 14%').first()).toBeAttached();
});

test('a photo that failed to load appears when the device is online again', async ({ page, sandbox }) => {
  await page.route('**/media/nuvra/**', (route) => route.abort());
  await openAs(page, sandbox);
  const photo = page.getByRole('article').first().locator('app-post-media img');
  const width = () => photo.evaluate((image: HTMLImageElement) => image.naturalWidth);
  await expect(photo).toHaveClass('missing');
  await page.unroute('**/media/nuvra/**');
  await page.context().setOffline(true);
  // Wait until the browser has noticed that it is offline.
  await page.waitForFunction(() => !navigator.onLine);
  await page.context().setOffline(false);
  await expect.poll(width).toBeGreaterThan(0);
});

test('a post is no longer marked as liked when the server rejects the like', async ({ home, sandbox }) => {
  const post = home.getByRole('article').filter({ hasText: 'Bom dia, pessoal!' });
  const like = post.getByRole('button', { name: 'Curtir', exact: true });
  const refuse = sandbox.faults.delayRequestsUntilReleased({
    call: 'GET /nuvra/like',
    status: 500,
    times: 1,
  });
  await like.click();
  await expect(like).toHaveAttribute('aria-pressed', 'true');
  refuse();
  await expect(home.getByText('Não foi possível registrar a curtida')).toBeVisible();
  await expect(like).toHaveAttribute('aria-pressed', 'false');
  await like.click();
  await expect(post.getByText('49')).toBeVisible();
});

test("a post stays marked as liked when the server's response to the like was lost", async ({ home }) => {
  const post = home.getByRole('article').filter({ hasText: 'Bom dia, pessoal!' });
  const like = post.getByRole('button', { name: 'Curtir', exact: true });
  await loseResponse(home, '/nuvra/like?*');
  const resent = home.waitForResponse('**/api/nuvra/like?*', { timeout: 15_000 });
  await like.click();
  await resent;
  await expect(post.getByText('49')).toBeVisible();
  await expect(like).toHaveAttribute('aria-pressed', 'true');
  await expect(home.getByText('Não foi possível registrar a curtida')).toHaveCount(0);
});

test('a comment that the server rejects is restored to the message field', async ({ home, sandbox }) => {
  await home.getByRole('article').getByText('Escreva um comentário...').first().click();
  const detail = home.locator('page-nuvra-detail');
  const field = detail.getByRole('textbox');
  await detail.getByText('2 Comentaram').waitFor();

  sandbox.faults.addFault({ call: 'POST /nuvra/comment', status: 500, times: 1 });
  await field.fill('Que <b>vista</b>!');
  const send = detail.getByRole('button', { name: 'Enviar' });
  await send.click();
  await expect(home.getByText('Erro ao inserir seu comentário')).toBeVisible();
  await expect(field).toHaveValue('Que <b>vista</b>!\n');
  await expect(detail.getByText('2 Comentaram')).toBeVisible();

  await send.click();
  const comment = detail.locator('ion-item-sliding').filter({ hasText: 'Que <b>vista</b>!' });
  await expect(comment).toBeVisible();
  await expect(detail.getByText('3 Comentaram')).toBeVisible();
  await expect(home.getByText('Erro ao inserir seu comentário')).toHaveCount(0, { timeout: 2_000 });

  await comment.evaluate((row: HTMLElement & { open?: (side: string) => void }) => row.open?.('end'));
  await loseResponse(home, '/nuvra/comment/*');
  await comment.getByText('Excluir').click();
  await expect(comment).toHaveCount(0);
  await expect(detail.getByText('2 Comentaram')).toBeVisible();
});

test("leaving a post while a comment is being sent doesn't lose the comment", async ({ home, sandbox }) => {
  const card = home.locator('page-nuvra').getByRole('article').first();
  await card.getByText('Escreva um comentário...').click();
  await home.keyboard.type('Que vista!');
  const detail = home.locator('page-nuvra-detail');
  await detail.getByText('2 Comentaram').waitFor();
  const arrive = sandbox.faults.delayRequestsUntilReleased({ call: 'POST /nuvra/comment', times: 1 });
  await expect(detail.getByRole('textbox')).toHaveValue('Que vista!');
  await detail.getByRole('button', { name: 'Enviar' }).click();
  await home.goBack();
  await detail.waitFor({ state: 'detached' });
  await card.getByRole('button', { name: '2 Comentaram' }).click();
  await expect(detail.getByText('Que vista!', { exact: true })).toBeVisible();
  arrive();
  await expect(detail.getByText('3 Comentaram')).toBeVisible();
  await home.goBack();
  await expect(card.getByRole('button', { name: '3 Comentaram' })).toBeVisible();
});

test('the Tab key reaches every headline in the slider of the feed', async ({ home }) => {
  const slides = home.locator('app-headline-slider');
  await slides.locator('.swiper-slide-active').waitFor();
  const titles = (await slides.locator('strong').allTextContents()).sort();
  await slides.evaluate((host: HTMLElement & { swiper?: Swiper }) => host.swiper?.slideToLoop(3, 0));
  await home.locator('ion-content').first().focus();
  const met: (string | undefined)[] = [];
  for (let i = 0; i < 12; i++) {
    await home.keyboard.press('Tab');
    met.push(
      await home
        .locator(':focus')
        .last()
        .evaluate((stop) => stop.querySelector('strong')?.textContent),
    );
  }
  expect(met.filter((title) => titles.includes(title ?? '')).sort()).toEqual(titles);
});

test('the feed works when the server returns null instead of an empty list', async ({ page, sandbox }) => {
  await page.route(/nuvraLastUpdates|nuvra\/likers/, (route) => route.fulfill({ json: null }));
  await openAs(page, sandbox);
  await expect(page.getByText('Bom dia, pessoal!')).toBeVisible();
  await page.getByRole('button', { name: 'Curtiram' }).first().click();
  await expect(page.getByText('Ninguém curtiu ainda')).toBeVisible();
});

test('two windows that show the same post keep separate drafts of a comment', async ({ open }) => {
  const one = await open('NuvraDetail', { id: 1 });
  const field = (page: Page) => page.locator('page-nuvra-detail').getByRole('textbox');
  await field(one).fill('Um');
  const other = await one.context().newPage();
  await other.goto(one.url());
  await expect(field(other)).toHaveValue('');
  await field(other).fill('Dois');
  await expect.poll(() => readStoredDrafts(other)).toContain('Dois');
  await other.reload();
  await expect(field(other)).toHaveValue('Dois');
  await one.reload();
  await expect(field(one)).toHaveValue('Um');
});

test('the comments keep their scroll position when other users delete newer comments', async ({
  open,
  sandbox,
}) => {
  const { comments } = sandbox.get(PostStore).all.find(({ id }) => id === 1)!;
  for (let i = 0; i < 40; i++) comments.push(createComment(2, `Comentário ${i}`));
  const page = await open('NuvraDetail', { id: 1 });
  const detail = page.locator('page-nuvra-detail');
  await detail.getByText('Comentário 39', { exact: true }).waitFor();
  // The background tasks refresh the page. They have started when the server lists the user as online.
  await expect.poll(() => sandbox.live.listOnlineUsers()).toHaveLength(1);
  await toEnd(detail);
  const read = detail.getByText('Comentário 2', { exact: true });
  await expect(read).toBeInViewport();
  const place = () => read.evaluate((row) => row.getBoundingClientRect().top);
  const before = await place();
  const left = comments.length - 6;
  comments.length = left;
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(detail.getByText(`${left} Comentaram`)).toBeAttached();
  expect(Math.abs((await place()) - before)).toBeLessThan(3);
});

test('a new comment scrolls into view in a post with 500 comments', async ({ home, sandbox }) => {
  const [ana, bruno] = sandbox.company.people;
  const [post] = sandbox.get(PostStore).listPostsVisibleTo(ana);
  for (let i = 1; i <= 500; i++) post.comments.push(createComment(bruno.id, `Parabéns pela ${i}ª vez!`));
  await home.getByRole('article').getByText('Escreva um comentário...').first().click();
  const detail = home.locator('page-nuvra-detail');
  await detail.getByText('Parabéns pela 500ª vez!').waitFor();
  await toEnd(detail);
  await expect(detail.getByText('Parabéns pela 1ª vez!')).toBeInViewport();
  await detail.getByRole('textbox').fill('Que vista!');
  await detail.getByRole('button', { name: 'Enviar' }).click();
  await expect(detail.getByText('Que vista!', { exact: true })).toBeInViewport();
});

test("a deleted post disappears from the feed even if the server's response was lost", async ({
  page,
  sandbox,
}) => {
  const [ana] = sandbox.company.people;
  sandbox.get(PostStore).addFeedPost({ authorId: ana.id, text: 'Alguém viu meu crachá?' });
  await openAs(page, sandbox);
  const post = page.getByRole('article').filter({ hasText: 'Alguém viu meu crachá?' });
  await post.getByText('Escreva um comentário...').click();
  await page.locator('page-nuvra-detail').getByRole('button', { name: 'Excluir' }).first().click();
  await loseResponse(page, '/nuvra/id/*');
  await page.getByRole('button', { name: 'Confirmar Exclusão' }).click();
  await expect(page.getByText('Bom dia, pessoal!')).toBeVisible();
  await expect(post).toHaveCount(0);
});

test('opening a deleted post shows that the post no longer exists', async ({ home, sandbox }) => {
  const post = home.getByRole('article').filter({ hasText: 'Bom dia, pessoal!' });
  await post.waitFor();
  const posts = sandbox.get(PostStore);
  posts.removeContent(posts.listPostsVisibleTo(sandbox.company.people[0])[0]);
  await post.getByText('Escreva um comentário...').click();
  await expect(home.getByText('Esta postagem não existe mais')).toBeVisible();
  await home.goBack();
  await expect(home.getByRole('article').first()).toBeVisible();
  await expect(post).toHaveCount(0);
});

test('the feed keeps its scroll position while a post is open', async ({ home, sandbox }) => {
  const [ana] = sandbox.company.people;
  for (let i = 1; i <= 60; i++)
    sandbox.get(PostStore).addFeedPost({ authorId: ana.id, text: `Aviso número ${i}.` });
  await home.reload();
  const post = home.locator('page-nuvra').getByRole('article').filter({ hasText: 'Aviso número 15.' });
  await home.getByText('Aviso número 60.').hover();
  await expect(async () => {
    await home.mouse.wheel(0, 600);
    await expect(post).toBeInViewport({ timeout: 100 });
  }).toPass();
  await post.getByText('Escreva um comentário...').click();
  const detail = home.locator('page-nuvra-detail');
  await detail.getByRole('button', { name: 'Curtir', exact: true }).click();
  await detail.getByText('1 Curtiu').waitFor();
  await detail.locator('ion-back-button').click();
  await expect(post.getByRole('button', { name: 'Curtir', exact: true })).toHaveAttribute(
    'aria-pressed',
    'true',
  );
  await expect(post).toBeInViewport();
});

for (const [where, read] of Object.entries({ 'near the top': 7, 'far down': 3 }))
  test(`the feed keeps its scroll position when new posts arrive: ${where}`, async ({ home, sandbox }) => {
    const [ana] = sandbox.company.people;
    const add = (i: number, more = '') =>
      sandbox.get(PostStore).addFeedPost({ authorId: ana.id, text: `Aviso número ${i}.${more}` });
    for (let i = 1; i <= 12; i++) add(i);
    await home.reload();
    const feed = home.locator('page-nuvra');
    const post = feed.getByRole('article').filter({ hasText: `Aviso número ${read}.` });
    await home.getByText('Aviso número 12.').hover();
    await expect(async () => {
      await home.mouse.wheel(0, 200);
      await expect(post).toBeInViewport({ ratio: 1, timeout: 100 });
    }).toPass();
    // Measures the position that the browser paints. Just before, the app may still correct the scroll position.
    const place = () =>
      post.evaluate(
        (element) =>
          new Promise<number>((resolve) =>
            new IntersectionObserver(([{ boundingClientRect }]) => resolve(boundingClientRect.y)).observe(
              element,
            ),
          ),
      );
    const before = await place();
    const comeBack = async () => {
      const detailRefreshed = home.waitForResponse(/nuvra\/\d+$/);
      await home.evaluate(() => dispatchEvent(new Event('focus')));
      await detailRefreshed;
      // The feed refreshes when the user returns to it.
      const feedRefreshed = home.waitForResponse(/nuvra\/timeline/);
      await home.goBack();
      await feedRefreshed;
      await expect(home.locator('page-nuvra-detail')).toHaveCount(0);
    };
    await post.getByText('Escreva um comentário...').click();
    add(13, '\nE mais uma linha.'.repeat(20));
    await comeBack();
    // Allow a small difference, because browsers scroll by whole pixels.
    expect(Math.abs((await place()) - before)).toBeLessThan(2);

    await post.getByText('Escreva um comentário...').click();
    for (let i = 14; i <= 80; i++) add(i);
    await comeBack();
    await expect(feed.getByText('Aviso número 80.')).toBeInViewport();
  });

test('only members see the posts of a group', async ({ home }) => {
  await home.getByLabel('Favoritos').getByText('Grupos de Trabalho').click();
  await home.getByText('Caronas Caxias').click();
  const feed = home.locator('page-work-group-detail page-nuvra');
  await expect(feed.getByText('Saio da matriz às 17h30')).toBeVisible();
  await feed.getByText('Sair').click();
  await expect(feed.getByText('Participe do grupo')).toBeVisible();
  await expect(feed.getByRole('article')).toHaveCount(0);
  await feed.getByText('Participar').click();
  await expect(feed.getByText('Saio da matriz às 17h30')).toBeVisible();
});
