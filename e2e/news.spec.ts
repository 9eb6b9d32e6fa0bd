import type { Page } from '@playwright/test';
import { ArticleStore } from '../sandbox/features/news/articles.ts';
import { ReadLog } from '../sandbox/read-log.ts';
import { demoUsers, expect, openAs, test } from './fixtures';

const openNews = async (page: Page) => {
  await page
    .getByRole('button', { name: /Notícias$/ })
    .first()
    .click();
  await expect(page.locator('page-news app-publication-card').first()).toBeVisible();
};
const findCard = (page: Page, title: string) =>
  page.locator('page-news app-publication-card', { hasText: title });

test('opening a new article marks the article as read', async ({ home, sandbox }) => {
  await openNews(home);
  const pastaCard = findCard(home, 'Nova linha de massas');
  await expect(pastaCard).toContainText('Nova');
  await pastaCard.click();
  const article = home.locator('page-news-detail');
  await expect(article.getByText('Depois de dois anos de testes')).toBeVisible();
  await expect
    .poll(() => sandbox.notices.countUnreadNotices(sandbox.company.getPersonByUsername('ana.souza'), 'news'))
    .toBe(0);

  sandbox.faults.addFault({ call: 'POST /news/comment', status: 500, times: 1 });
  const messageField = article.getByRole('textbox');
  await messageField.fill('Qual é o preferido, @bruno.lima?');
  await article.getByRole('button', { name: 'Enviar' }).click();
  await expect(messageField).toHaveValue('Qual é o preferido, @bruno.lima?\n');
  await article.getByRole('button', { name: 'Enviar' }).click();
  await expect(
    article.locator('app-comment-row', { hasText: 'Qual é o preferido, Bruno Lima?' }),
  ).toBeVisible();
  await expect(article.locator('app-author-row')).toContainText('2');

  await home.goBack();
  await expect(pastaCard.locator('ion-badge')).toHaveCount(0);
});

test('a manager can see who has read an article', async ({ page: app, sandbox }) => {
  sandbox
    .get(ReadLog)
    .addReaderOfContent('news', 2, sandbox.company.getPersonByUsername(demoUsers.ordinary).id);
  await openAs(app, sandbox, demoUsers.manager, '/news');
  await findCard(app, 'O que muda na política de viagens').click();
  const article = app.locator('page-news-detail');
  await article.getByRole('button', { name: 'Opções' }).click();
  await app.getByRole('button', { name: 'Auditoria' }).click();
  const audit = app.locator('page-news-audit');
  await expect(audit.locator('canvas')).toBeVisible();
  await expect(audit.locator('ion-item').first()).toContainText('Ana Souza');
  await app.goBack();

  await article.getByRole('button', { name: 'Opções' }).click();
  await app.locator('ion-action-sheet').getByRole('button', { name: 'Excluir' }).click();
  const displayedTexts = await article.evaluateHandle((screen) => {
    const texts: string[] = [];
    const recordText = () => texts.push(screen.textContent);
    new MutationObserver(recordText).observe(screen, { childList: true, subtree: true });
    return texts;
  });
  await app.getByRole('button', { name: 'Confirmar Exclusão' }).click();
  await expect(article).toHaveCount(0);
  await expect(findCard(app, 'O que muda na política de viagens')).toHaveCount(0);
  // While the page closes after the deletion, the page must not report the article as missing.
  expect((await displayedTexts.jsonValue()).join()).not.toMatch(/não existe mais|Não foi possível/);
  expect(
    sandbox.get(ArticleStore).hasContentVisibleTo(2, sandbox.company.getPersonByUsername(demoUsers.manager)),
  ).toBe(false);
});

test('opening the push notification of a deleted article shows that the article no longer exists', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/?platform=android');
  await expect.poll(() => sandbox.live.userIdsByPushToken.size).toBe(1);
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const articles = sandbox.get(ArticleStore);
  sandbox.live.sendNotification(ana, 'news', { resourceId: 5 });
  await expect(page.locator('ion-toast')).toContainText('publicou a notícia');
  articles.removeContent(articles.getContentVisibleTo(5, ana));
  await page.locator('ion-toast').getByRole('button', { name: 'Abrir' }).click();
  await expect(page.getByText('Esta notícia não existe mais')).toBeVisible();
});

test('going back from an article that was opened from its notification leads to a list with the article', async ({
  page,
  sandbox,
}) => {
  const articles = sandbox.get(ArticleStore).all;
  const [article] = articles.splice(1, 1);
  await openAs(page, sandbox, demoUsers.ordinary, '/news?platform=android');
  await findCard(page, articles[0].title).waitFor();
  await expect.poll(() => sandbox.live.userIdsByPushToken.size).toBe(1);
  articles.push(article);
  sandbox.live.sendNotification(sandbox.company.people[0], 'news', { resourceId: article.id });
  await page.locator('ion-toast').getByRole('button', { name: 'Abrir' }).click();
  await expect(page.locator('page-news-detail')).toContainText(article.title);
  await page.goBack();
  await expect(findCard(page, article.title)).toBeVisible();
});

test('a deleted article disappears from the list of news when the user returns to the app', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/news?platform=android');
  const article = findCard(page, 'O que muda na política de viagens');
  await article.waitFor();
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(1);
  const articles = sandbox.get(ArticleStore);
  articles.removeContent(
    articles.getContentVisibleTo(2, sandbox.company.getPersonByUsername(demoUsers.ordinary)),
  );
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(article).toHaveCount(0);
});

test('sending a comment on a deleted article shows that the article no longer exists', async ({
  open,
  sandbox,
}) => {
  const page = await open('NewsDetail', { id: 1 });
  const article = page.locator('page-news-detail');
  await article.getByRole('textbox').fill('Parabéns!');
  const articles = sandbox.get(ArticleStore);
  articles.removeContent(
    articles.getContentVisibleTo(1, sandbox.company.getPersonByUsername(demoUsers.ordinary)),
  );
  await article.getByRole('button', { name: 'Enviar' }).click();
  await expect(article.getByText('Esta notícia não existe mais')).toBeVisible();
  await expect(page.locator('ion-toast')).toHaveCount(0, { timeout: 2_000 });
});
