import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { Key, until, type WebElement } from 'selenium-webdriver';
import { BlogStore } from '../sandbox/features/blog/blogs.ts';
import { Chats } from '../sandbox/features/chat/chats.ts';
import { ArticleStore } from '../sandbox/features/news/articles.ts';
import { hasWebKit } from '../scripts/webkit.ts';
import { demoUsers, expect, filePath } from './fixtures';
import { type Safari, test } from './safari';

// What works in Chromium, but is easily broken in Safari.

test.skip(
  !hasWebKit(),
  'This computer has no WebKitWebDriver. "npx node scripts/webkit.ts" installs it on Linux.',
);

const conversation = '/?screen=MessageDetailPage&with={"idChat":1}';

const getDistanceToEnd = ({ driver }: Safari, scroller: WebElement) =>
  driver.executeScript<number>(
    (element: Element) => element.scrollHeight - element.scrollTop - element.clientHeight,
    scroller,
  );

test('in Safari, a photo and a document can be sent in a conversation', async ({ safari, sandbox }) => {
  const document = fileURLToPath(new URL('../README.md', import.meta.url));
  await safari.open(conversation);
  await safari.tap('button', 'Anexar');
  await safari.chooseFile('ion-action-sheet button', 'Abrir Galeria', filePath('photo.jpg'));
  await safari.tap('button', 'Anexar');
  await safari.chooseFile('ion-action-sheet button', 'Escolher Documento', document);
  const { posts } = sandbox.get(Chats).getChat(1, sandbox.company.people[0]);
  await expect
    .poll(() => posts.slice(-2).map(({ attachment }) => attachment?.mimeType))
    .toEqual(['image', 'document']);
});

test('in Safari, the text of a message can be copied', async ({ safari }) => {
  await safari.open(conversation);
  await safari.tap('app-post-bubble app-action-menu ion-button');
  await safari.tap('ion-action-sheet button', 'Copiar texto');
  await safari.tap('page-message-detail textarea');
  await safari.type(Key.chord(Key.CONTROL, 'v'));
  const messageField = await safari.find('page-message-detail textarea');
  expect(await messageField.getAttribute('value')).toBe('Vamos almoçar e combinar o piloto?');
});

test('in Safari, an external link in the side menu opens in a new window', async ({ safari }) => {
  await safari.open('/');
  await safari.tap('button', 'Menu');
  await safari.tap('ion-menu button', 'Portal de Benefícios');
  await expect.poll(() => safari.driver.getAllWindowHandles()).toHaveLength(2);
});

test('in Safari, the button for new messages scrolls to the end', async ({ safari, sandbox }) => {
  const bruno = sandbox.company.people[1];
  const chats = sandbox.get(Chats);
  for (let i = 1; i <= 50; i++) chats.sendChatMessage(1, bruno, `Mensagem ${i}`);
  await safari.open(conversation);
  await safari.find('app-post-bubble', 'Mensagem 50');
  const scroller = await safari.find('.inner-scroll');
  // A conversation that is still opening scrolls back to its end.
  await expect(async () => {
    await safari.driver.executeScript((element: Element) => element.scrollBy(0, -700), scroller);
    await safari.driver.sleep(1_000);
    expect(await getDistanceToEnd(safari, scroller)).toBeGreaterThan(500);
  }).toPass();
  chats.sendChatMessage(1, bruno, 'Está aí?');
  await safari.tap('button', 'Novas mensagens: 1');
  await expect.poll(() => getDistanceToEnd(safari, scroller)).toBeLessThan(5);
});

test("in Safari, the user's new message is visible after reading back, also below a voice message", async ({
  safari,
  sandbox,
}) => {
  const bruno = sandbox.company.people[1];
  const chats = sandbox.get(Chats);
  const sendMessages = (text: string, count: number) => {
    for (let i = 1; i <= count; i++) chats.sendChatMessage(1, bruno, `${text} ${i}`);
  };
  const content = await readFile(new URL('../sandbox/media/chat/sinal.wav', import.meta.url));
  const sound = sandbox.files.storeFile({ name: 'audio.wav', type: 'audio/wav', content, owner: bruno });
  sendMessages('Antiga', 40);
  chats.sendChatMessage(1, bruno, '', sound.id);
  sendMessages('Nova', 12);
  await safari.open(conversation);
  await safari.find('app-post-bubble', 'Nova 12');
  const scroller = await safari.find('.inner-scroll');
  for (const text of ['Voltei', 'Tudo bem', 'Até já']) {
    await safari.driver.sleep(1_000);
    await safari.driver.executeScript((element: Element) => (element.scrollTop = 0), scroller);
    await safari.driver.sleep(1_000);
    await safari.tap('page-message-detail textarea');
    await safari.type(text);
    await safari.tap('button', 'Enviar');
    await safari.driver.sleep(2_000);
    await expect.poll(() => getDistanceToEnd(safari, scroller)).toBeLessThan(5);
  }
});

test('in Safari, the text of an article is beside a picture that arrives later than the text', async ({
  safari,
  sandbox,
}) => {
  const articles = sandbox.get(ArticleStore);
  articles.saveArticle({
    ...articles.getContentVisibleTo(6, sandbox.company.getPersonByUsername(demoUsers.manager)),
    description: '<p><img src="/media/medium/m1.jpg" style="float: left; width: 90px">Armazém</p>',
  });
  sandbox.faults.addFault({ call: 'GET /media/medium/m1.jpg', delay: 1000 });
  await safari.open('/?screen=NewsDetail&with={"id":6}', demoUsers.manager);
  const paragraph = await safari.find('.activity-description p', 'Armazém');
  const measure = (element: Element) => {
    const picture = element.querySelector('img')!.getBoundingClientRect();
    const text = new Range();
    text.selectNode(element.lastChild!);
    return picture.height > 0 && text.getBoundingClientRect().left >= picture.right;
  };
  await expect.poll(() => safari.driver.executeScript(measure, paragraph)).toBe(true);
});

test('in Safari, a page that was still loading loads again when the user returns from another website', async ({
  safari,
  sandbox,
}) => {
  sandbox.faults.addFault({ call: 'GET /news', delay: 5_000 });
  await safari.open('/');
  await safari.tap('button', 'Menu');
  await safari.tap('ion-menu button', 'Notícias');
  await safari.find('page-news app-loading-shape');
  await safari.driver.get(`${sandbox.url}/media/logo.svg`);
  await safari.driver.wait(until.urlContains('logo.svg'));
  await safari.driver.navigate().back();
  await safari.find('page-news app-publication-card');
});

test('in Safari, a form with formatted text and a picture can be saved', async ({ safari, sandbox }) => {
  await safari.open('/?screen=BlogPostForm&with={"blogId":1}&as=dialog', demoUsers.manager);
  await safari.tap('page-blog-post-form label', 'Pré-Título');
  await safari.type('Fábrica');
  await safari.tap('page-blog-post-form label', 'Título');
  await safari.type('As obras começam');
  await safari.tap('page-blog-post-form [role=textbox]');
  await safari.type('Até ');
  await safari.tap('page-blog-post-form button', 'Negrito');
  await safari.type('sexta');
  await safari.tap('app-file-field:first-of-type ion-button', 'Adicionar');
  await safari.chooseFile('ion-action-sheet button', 'Escolher na Galeria', filePath('photo.jpg'));
  await safari.tap('page-blog-post-form ion-button', 'Publicar');
  await expect
    .poll(() => sandbox.get(BlogStore).getBlog(1).posts.at(-1))
    .toMatchObject({
      preTitle: 'Fábrica',
      title: 'As obras começam',
      content: '<p>Até <b>sexta</b></p>',
      image: { mimeType: 'image/jpeg' },
    });
});
