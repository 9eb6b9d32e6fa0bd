import { fileURLToPath } from 'node:url';
import { devices, type Locator, type Page } from '@playwright/test';
import { BlogStore } from '../sandbox/features/blog/blogs.ts';
import { ArticleStore } from '../sandbox/features/news/articles.ts';
import {
  chooseFiles,
  demoUsers,
  endSessionBefore,
  expect,
  loseResponse,
  openAs,
  signIn,
  test,
} from './fixtures';

const picturePath = (name: string) =>
  fileURLToPath(new URL(`../sandbox/media/nuvra/${name}-720.jpg`, import.meta.url));

/** Adds pictures from the gallery to a section of the form. */
async function addPictures(page: Page, section: Locator, names: string[]) {
  for (const name of names) {
    const before = await section.locator('ion-list > ion-item:has(.open)').count();
    await section.getByRole('button', { name: 'Adicionar' }).click();
    await chooseFiles(page, () => page.getByRole('button', { name: /Galeria/ }).click(), picturePath(name));
    await expect(section.locator('ion-list > ion-item:has(.open)')).toHaveCount(before + 1);
  }
}

async function fillForm(form: Locator, preTitle: string, title: string, text: string) {
  await form.getByRole('textbox', { name: 'Pré-Título' }).fill(preTitle);
  await form.getByRole('textbox', { name: /^Título/ }).fill(title);
  await form.locator('[role=textbox]').click();
  await form.page().keyboard.type(text);
}

const pasteInto = (editor: Locator) => (type: string, data: string) =>
  editor.evaluate(
    async (field, [type, data]) => {
      // Wait until the browser has reported the new cursor position. The editor needs this position before the paste.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      const clipboardData = new DataTransfer();
      clipboardData.setData(type, data);
      field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
    },
    [type, data],
  );

test('only the employees of the selected company can see an article', async ({
  page: manager,
  sandbox,
  colleague,
}) => {
  test.slow();
  const title = 'Turno da manhã muda no depósito';
  const driver = sandbox.company.people.find(({ companyId, active }) => active && companyId === 2)!;
  const driverPage = await colleague(driver.username, '/?platform=android');
  await expect.poll(() => sandbox.live.userIdsByPushToken.size).toBe(1);

  await openAs(manager, sandbox, demoUsers.manager, '/news');
  await manager.getByRole('button', { name: 'Criar notícia' }).click();
  const form = manager.locator('page-news-form');
  await fillForm(form, 'Escala', title, 'A partir de segunda, às 7h.');
  await form.getByText('Publicar Para Todos').click();
  const publish = form.getByRole('button', { name: 'Publicar', exact: true });
  await expect(publish).toBeDisabled();
  await form.locator('app-audience-field').getByRole('button', { name: 'Adicionar' }).click();
  const audience = manager.locator('page-form-update-entity');
  await audience.getByPlaceholder('Digite o público-alvo...').fill('Serra Clara Log');
  await audience.locator('ion-item', { hasText: 'Serra Clara Logística' }).locator('ion-checkbox').click();
  await audience.getByRole('button', { name: 'Concluir' }).click();
  await addPictures(manager, form.locator('app-file-field'), ['caminhao', 'equipe']);
  const mainPictureButton = form.getByRole('button', { name: 'Principal' }).last();
  await mainPictureButton.press('Space');
  await expect(mainPictureButton).toBeFocused();
  await expect(form.getByText('Imagem Principal')).toHaveCount(1);

  sandbox.faults.addFault({ call: 'POST /news/', status: 500, times: 1 });
  await publish.click();
  await expect(manager.getByText('Erro ao criar/atualizar Notícia')).toBeVisible();
  await publish.click();
  await expect(form).toHaveCount(0);
  await expect(manager.locator('app-publication-card', { hasText: title }).locator('img')).toBeVisible();

  await driverPage.locator('ion-toast').getByRole('button', { name: 'Abrir' }).click();
  const article = driverPage.locator('page-news-detail');
  await expect(article.getByText('A partir de segunda, às 7h.')).toBeVisible();
  await expect(article.locator('app-picture-slider img')).toHaveCount(1);
  await article.getByRole('textbox').fill('E a escala de sábado, @bruno.lima?');
  await article.getByRole('button', { name: 'Enviar' }).click();
  await expect(article.locator('.directory-mention')).toHaveText('Bruno Lima');

  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  expect(sandbox.get(ArticleStore).listArticlesVisibleTo(ana)).not.toContainEqual(
    expect.objectContaining({ title }),
  );
  expect(sandbox.notices.listVisibleNotices(ana).filter(({ label }) => label.includes(title))).toEqual([]);

  await manager.locator('app-publication-card', { hasText: title }).click();
  await manager.locator('page-news-detail').getByRole('button', { name: 'Opções' }).click();
  await manager.getByRole('button', { name: 'Auditoria' }).click();
  await expect(manager.locator('page-news-audit')).toContainText(`${driver.firstName} ${driver.lastName}`);
});

test('editing the title of an article keeps all other fields', async ({ open, sandbox }) => {
  const bruno = sandbox.company.getPersonByUsername(demoUsers.manager);
  const before = structuredClone(sandbox.get(ArticleStore).getContentVisibleTo(6, bruno));
  const params = { id: 6 };
  const page = await open('NewsFormPage', params, { as: 'dialog', user: demoUsers.manager });
  const form = page.locator('page-news-form');
  await form.getByRole('textbox', { name: /^Título/ }).fill('Novo armazém: escala final');
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await expect(form).toHaveCount(0);
  const after = sandbox.get(ArticleStore).getContentVisibleTo(6, bruno);
  expect(after).toMatchObject({
    title: 'Novo armazém: escala final',
    description: before.description,
    audience: before.audience,
    sponsors: before.sponsors,
    comments: before.comments,
    headline: { name: before.headline?.name },
  });
  expect(after.pictures).toHaveLength(before.pictures.length);
  expect(Math.abs(after.publishDate - before.publishDate)).toBeLessThan(1_000);

  sandbox.faults.addFault({ call: 'GET /news/6', status: 500, times: 1 });
  await open('NewsFormPage', params, { as: 'dialog', user: demoUsers.manager });
  await expect(page.getByText('Erro ao carregar dados')).toBeVisible();
  await expect(form).toHaveCount(0);
});

test("an article can't be published if the upload of a picture has failed", async ({ open, sandbox }) => {
  const page = await open('NewsFormPage', { id: 7 }, { as: 'dialog', user: demoUsers.manager });
  const form = page.locator('page-news-form');
  await expect(form.getByRole('textbox', { name: /^Título/ })).not.toHaveValue('');
  sandbox.faults.addFault({ call: 'POST /storage/upload/news', status: 500, times: 1 });
  await form.locator('app-file-field').getByRole('button', { name: 'Adicionar' }).click();
  await chooseFiles(page, () => page.getByRole('button', { name: /Galeria/ }).click(), picturePath('loja'));
  const retryButton = form.getByRole('button', { name: 'Tentar novamente' });
  await expect(retryButton).toBeVisible();
  const publish = form.getByRole('button', { name: 'Publicar', exact: true });
  await publish.click();
  await expect(page.locator('ion-toast', { hasText: 'O arquivo não foi enviado' })).toBeVisible();
  await retryButton.click();
  await expect(retryButton).toHaveCount(0);
  await publish.click();
  await expect(form).toHaveCount(0);
  const article = sandbox
    .get(ArticleStore)
    .getContentVisibleTo(7, sandbox.company.getPersonByUsername(demoUsers.manager));
  expect(article.headline).toBeDefined();
});

test('pressing Escape while selecting the tags or the audience of an article keeps the selection', async ({
  open,
}) => {
  const page = await open('NewsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  await page.getByRole('button', { name: 'Adicionar Tags' }).click();
  await page.getByRole('checkbox', { name: 'bem-estar' }).click();
  await page.keyboard.press('Escape');
  await expect(page.locator('app-keyword-badge')).toHaveText('#bem-estar');

  await page.getByRole('switch', { name: 'Publicar Para Todos' }).click();
  await page.getByRole('button', { name: 'Adicionar Público' }).click();
  await page.getByRole('searchbox').fill('tecno');
  await page.getByRole('checkbox').first().click();
  await page.keyboard.press('Escape');
  await expect(
    page.locator('ion-toast', { hasText: 'Toque em Cancelar para sair sem salvar' }),
  ).toBeVisible();
  await expect(page.getByRole('checkbox').first()).toBeChecked();
});

test('the owner of a blog can write, edit and delete its first post', async ({ open, sandbox }) => {
  const { id, title, ownerIds } = sandbox.get(BlogStore).all.find(({ posts }) => !posts.length)!;
  const app = await open('Blog', {}, { as: 'root', user: sandbox.company.findPerson(ownerIds[0])!.username });
  const card = app.locator('page-blog .card', { hasText: title });
  await card.click();
  const blog = app.locator('page-blog-detail');
  await blog.getByRole('button', { name: 'Criar Postagem' }).click();
  const form = app.locator('page-blog-post-form');
  await fillForm(form, 'Dica', 'Como fixar uma conversa', 'Toque e segure.');
  const publish = form.getByRole('button', { name: 'Publicar', exact: true });
  await expect(publish).toBeDisabled();
  await addPictures(app, form.locator('app-file-field').first(), ['loja']);
  await publish.click();
  await expect(form).toHaveCount(0);

  await expect(blog.getByText('Como fixar uma conversa')).toBeVisible();
  await app.goBack();
  await card.getByText('Como fixar uma conversa').click();
  const post = app.locator('page-blog-post-detail');
  await expect(post.getByText('Toque e segure.')).toBeVisible();
  await post.getByRole('button', { name: 'Opções' }).click();
  await app.getByRole('button', { name: 'Editar' }).click();
  await form.getByText('Aberto para comentários').click();
  await publish.click();
  await expect(post.locator('app-comment-thread')).toHaveCount(0);
  expect(sandbox.get(BlogStore).getBlog(id).posts.at(-1)).toMatchObject({ isOpen: false });

  await post.getByRole('button', { name: 'Opções' }).click();
  await app.getByRole('button', { name: 'Excluir' }).click();
  await app.getByRole('button', { name: 'Confirmar Exclusão' }).click();
  await expect(post).toHaveCount(0);
  await expect(card).toContainText('Esse Blog ainda não possui postagens');
});

test("an article is not published twice when the server's response was lost", async ({ open, sandbox }) => {
  const page = await open('News', {}, { as: 'root', user: demoUsers.manager });
  await page.getByRole('button', { name: 'Criar notícia' }).click();
  const form = page.locator('page-news-form');
  await fillForm(form, 'Aviso', 'Refeitório fechado', 'Só na sexta-feira.');
  await loseResponse(page, '/news/');
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await expect(form).toHaveCount(0);
  await expect(page.locator('app-publication-card', { hasText: 'Refeitório fechado' })).toHaveCount(1);
  const articles = sandbox
    .get(ArticleStore)
    .listArticlesVisibleTo(sandbox.company.getPersonByUsername(demoUsers.manager));
  expect(articles.filter(({ title }) => title === 'Refeitório fechado')).toHaveLength(1);
});

test("the form asks before it replaces a colleague's text in an article", async ({ open, page, sandbox }) => {
  const form = page.locator('page-news-form');
  const openForm = async () => {
    await open('NewsFormPage', { id: 6 }, { as: 'dialog', user: demoUsers.manager });
    await expect(form.locator('ion-title')).toBeFocused();
  };
  const [preTitle, title] = [/^Pré-Título/, /^Título/].map((name) => form.getByRole('textbox', { name }));
  const getArticle = () =>
    sandbox.get(ArticleStore).getContentVisibleTo(6, sandbox.company.getPersonByUsername(demoUsers.manager));
  await openForm();
  await expect(title).not.toHaveValue('');
  await title.fill('Escrito pela metade');
  await endSessionBefore(page, '/news/6', sandbox, 2);
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'OK' }).click();
  await signIn(page, demoUsers.manager);
  sandbox.get(ArticleStore).saveArticle({ ...getArticle(), preTitle: 'Mudou' });

  await openForm();
  await expect(title).toHaveValue('Escrito pela metade');
  await expect(preTitle).toHaveValue('Mudou');
  sandbox
    .get(ArticleStore)
    .saveArticle({ ...getArticle(), title: 'Da colega', description: '<p>Outro texto</p>' });
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  const conflictAlert = page.locator('ion-alert');
  await conflictAlert.getByRole('button', { name: 'Cancelar' }).click();
  await conflictAlert.waitFor({ state: 'detached' });
  expect(getArticle().title).toBe('Da colega');
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await conflictAlert.getByRole('button', { name: 'Salvar assim mesmo' }).click();
  await expect(form).toHaveCount(0);
  expect(getArticle()).toMatchObject({ title: 'Escrito pela metade', description: '<p>Outro texto</p>' });

  await openForm();
  await title.fill('Desistido');
  await form.getByRole('button', { name: 'Cancelar' }).click();
  await expect(form).toHaveCount(0);
  await openForm();
  await expect(title).toHaveValue('Escrito pela metade');
  sandbox.get(ArticleStore).removeContent(getArticle());
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await expect(conflictAlert).toContainText('Outra pessoa excluiu este texto');
});

test('the picture slider of a blog post is not rebuilt when the post refreshes', async ({ open, page }) => {
  let signature = 0;
  await page.route(/blog\/post/, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replace(/\.(jpg|png|webp|svg)"/g, `.$1?signature=${++signature}"`);
    await route.fulfill({ response, body });
  });
  await open('BlogPostDetail', { id: 1, blogId: 1 });
  const slides = page.locator('app-picture-slider .swiper');
  const before = await slides.elementHandle();
  const picture = slides.locator('img').first();
  const address = (await picture.getAttribute('src'))!;
  await page.locator('page-blog-post-detail').getByRole('textbox').fill('Que fotos!');
  await page.getByRole('button', { name: 'Enviar' }).click();
  await expect(picture).not.toHaveAttribute('src', address);
  expect(await before.evaluate((element) => element.isConnected)).toBe(true);
});

test('text typed after an inserted link is not part of the link', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  const insertLink = async (address: string) => {
    await page.getByRole('button', { name: 'Link', exact: true }).click();
    await page.locator('ion-alert input').fill(address);
    await page.locator('ion-alert').getByRole('button', { name: 'Adicionar' }).click();
    await page.locator('ion-alert').waitFor({ state: 'detached' });
  };
  await editor.click();
  await page.keyboard.type('Veja ');
  await insertLink('https://example.org/a');
  await page.keyboard.type(' e escreva a ');
  await insertLink('rh@example.org');
  await page.keyboard.type('s');
  await expect(editor).toHaveText('Veja example.org/a e escreva a rh@example.orgs');
  await expect(editor.locator('a')).toHaveText(['example.org/a', 'rh@example.org']);
  await expect(editor.locator('a').last()).toHaveAttribute('href', 'mailto:rh@example.org');
});

test('a typed web address becomes a link', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  const expectLink = async (address: string) => {
    await expect(editor.locator('a')).toHaveText([address]);
    await expect(editor.locator('a')).toHaveAttribute('href', address);
  };
  await editor.click();
  await page.keyboard.type('Sala: https://example.org/a-b.');
  await expectLink('https://example.org/a-b');
  for (const key of ['ArrowLeft', 'Backspace', 'c']) await page.keyboard.press(key);
  await expectLink('https://example.org/a-c');
  await page.keyboard.press('Shift+Home');
  await page.keyboard.type('Nova: https://example.org/d-e');
  await expectLink('https://example.org/d-e');
  await expect(editor).toHaveText('Nova: https://example.org/d-e.');
});

test("an article shows a colleague's change after the user has cancelled their own edit", async ({
  open,
  sandbox,
}) => {
  const page = await open('NewsDetail', { id: 6 }, { user: demoUsers.manager });
  await page.getByRole('button', { name: 'Opções' }).click();
  await page.getByRole('button', { name: 'Editar' }).click();
  const form = page.locator('page-news-form');
  await form.getByRole('textbox', { name: /^Título/ }).fill('Meu título');
  const article = sandbox
    .get(ArticleStore)
    .getContentVisibleTo(6, sandbox.company.getPersonByUsername(demoUsers.manager));
  sandbox.get(ArticleStore).saveArticle({ ...article, title: 'Da colega' });
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Cancelar' }).click();
  await page.locator('ion-alert').waitFor({ state: 'detached' });
  await form.getByRole('button', { name: 'Cancelar' }).click();
  await expect(page.locator('page-news-detail').getByText('Da colega')).toBeVisible();
});

test('the text on the next line is not bold after the user has switched off bold', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  await editor.click();
  await page.keyboard.press('Control+b');
  await page.keyboard.type('Título');
  await page.keyboard.press('Control+b');
  await page.keyboard.press('Enter');
  await page.keyboard.type('texto');
  await expect(editor.locator('p')).toHaveCount(2);
  await expect(editor.locator('b')).toHaveText(['Título']);

  // The user undoes one change and presses redo twice. The second redo must do nothing.
  for (const key of ['z', 'Shift+z', 'Shift+z']) await page.keyboard.press(`Control+${key}`);
  await expect(editor.locator('p').last()).toHaveText('texto');
});

test('pasted text takes on the font and the colours of the text around it', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  const paste = pasteInto(editor);
  await editor.click();
  // HTML as other apps put it on the clipboard.
  const darkStyle = 'color: rgb(238, 238, 238); background-color: rgb(31, 31, 31); font-style: normal';
  await paste(
    'text/html',
    `<h2 style="${darkStyle}; font-weight: 700">Bom dia</h2>
    <p style="${darkStyle}">É na <b style="${darkStyle}">sexta</b></p>
    <p style="${darkStyle}; white-space: pre-wrap">Local\nHora</p>
    <b style="font-weight: normal"><p><font color="#eeeeee">a <span style="font-weight: 700">todos</span></font></p></b>`,
  );
  await page.keyboard.press('Enter');
  await paste('text/plain', 'Um\r\nDois\r\n\r\nTrês');
  await expect(editor.locator('b')).toHaveText(['sexta', 'todos']);
  await expect(editor.locator('font, [style*=color], [style*=font]')).toHaveCount(0);
  await expect(editor.locator('p', { hasText: 'Local' }).locator('br')).toHaveCount(1);
  await expect(editor.locator('p')).toHaveText(['É na sexta', 'LocalHora', 'a todos', 'UmDois', 'Três']);
});

test('lists pasted from a word processor stay lists', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  const paste = pasteInto(editor);
  await editor.click();
  const toListItem = (marker: string, level: number, words: string) =>
    `<p class=MsoListParagraph style='mso-list:l0 level${level} lfo1'><![if !supportLists]><span style='font-family:Symbol'>` +
    `<span style='mso-list:Ignore'>${marker}<span>&nbsp;&nbsp; </span></span></span><![endif]>${words}</p>`;
  await paste(
    'text/html',
    `<div class="card" style="white-space: pre">Levar:</div>
    ${toListItem('·', 1, 'Luvas')}${toListItem('o', 2, 'de couro')}${toListItem('·', 1, 'Botas')}${toListItem('3.', 1, 'Passo')}<p>Total:</p>`,
  );
  await paste('text/html', '<table><tr><td>R$ 25,00</td></tr></table>');
  await expect(editor.locator('> ul > li')).toHaveText(['Luvasde couro', 'Botas']);
  await expect(editor.locator('li li')).toHaveText('de couro');
  await expect(editor.locator('ol[start="3"] > li')).toHaveText('Passo');
  await expect(editor.locator('> p').last()).toHaveText('Total:R$ 25,00');
  await expect(editor.locator('.card, [style*="pre;"]')).toHaveCount(0);
});

test('a large picture is scaled down when it is pasted into an article', async ({ open }) => {
  const page = await open('NewsFormPage', { id: 6 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-news-form [role=textbox]');
  await editor.click();
  await editor.evaluate(async (field) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 2560, height: 1000 });
    canvas.getContext('2d');
    const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File([picture!], 'image.png', { type: 'image/png' }));
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
  });
  const picture = editor.locator('img[src^=data]');
  await expect(picture).toHaveJSProperty('naturalWidth', 1280);
  await expect(picture).toHaveJSProperty('naturalHeight', 500);

  await page.route('**/api/news/', (route) => route.fulfill({ status: 413 }));
  await page.getByRole('button', { name: 'Publicar', exact: true }).click();
  await expect(page.getByText('O texto é longo demais')).toBeVisible();
});

test("typing, deleting and pasting don't break up a table", async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  const paste = pasteInto(editor);
  await editor.click();
  await page.getByRole('button', { name: 'Lista', exact: true }).click();
  await page.keyboard.type('Levar: ');
  await paste('text/plain', 'luvas\r\n\r\nbotas\r\ncapacete\r\n');
  await expect(editor.locator('li')).toHaveText(['Levar: luvas', 'botas', 'capacete']);

  await page.keyboard.press('Control+a');
  await paste('text/html', '<p>Antes</p><table><tr><td>Um</td><td>Dois</td></tr></table><p>Depois</p>');
  const cells = editor.locator('td');
  await expect(cells).toHaveText(['Um', 'Dois']);
  await page.keyboard.press('Home');
  await page.keyboard.press('Backspace');
  await page.keyboard.type('E ');
  await expect(editor.locator('p').last()).toHaveText('E Depois');
  await cells.last().click();
  await page.keyboard.press('Home');
  await page.keyboard.press('Backspace');
  await page.keyboard.press('End');
  await page.keyboard.press('Backspace');
  await expect(cells).toHaveText(['Um', 'Doi']);
  // On Android, the editor notices a deletion only after up to 50 ms. No user pastes that quickly.
  await page.waitForTimeout(100);
  await paste('text/plain', 's\r\nTrês');
  await expect(cells).toHaveText(['Um', 'DoisTrês']);
  await expect(editor.locator('table')).toHaveCount(1);

  await page.keyboard.press('Control+a');
  await paste('text/html', '<table><tr><td>Um</td><td>Dois</td></tr></table><p>Depois</p>');
  await expect(cells).toHaveText(['Um', 'Dois']);
  await cells.first().click();
  await page.keyboard.press('End');
  await page.keyboard.press('Shift+ArrowRight');
  await page.keyboard.press('Shift+ArrowRight');
  await page.keyboard.press('Enter');
  await expect(cells).toHaveText(['Um', 'Dois']);
  await page.keyboard.press('Control+Home');
  await paste('text/html', '<table><tr><td>Ze</td><td>ro</td></tr></table>');
  await expect(editor.locator('table')).toHaveText(['Zero', 'UmDois']);
  await page.keyboard.press('Control+a');
  await page.keyboard.type('Só texto');
  await expect(editor.locator('table')).toHaveCount(0);
  await expect(editor).toHaveText('Só texto');

  await page.keyboard.press('Enter');
  await page.keyboard.type('Fim');
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('End');
  await paste('text/html', '<table><tr><td>Um</td><td>Dois</td></tr></table>');
  await page.keyboard.type('Três');
  await expect(cells).toHaveText(['Um', 'Dois']);
});

test('pasting a table over all cells of another table replaces the other table', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  const paste = pasteInto(editor);
  await editor.click();
  await paste('text/html', '<p>Antes</p><table><tr><td>Um</td><td>Dois</td></tr></table><p>Depois</p>');
  for (const [first, last, lines] of [
    ['Um', 'Dois', ['Antes', 'Depois']],
    ['Antes', 'Dois', ['Depois']],
    ['Um', 'Depois', ['']],
  ] as const) {
    await editor.evaluate(
      (field, [first, last]) => {
        const lines = [...field.querySelectorAll('p')];
        const [start, end] = [first, last].map((text) => lines.find((line) => line.textContent === text)!);
        getSelection()!.setBaseAndExtent(start, 0, end, end.childNodes.length);
      },
      [first, last],
    );
    await paste('text/html', '<table><tr><td>Um</td></tr><tr><td>Dois</td></tr></table>');
    await expect(editor.locator('table')).toHaveCount(1);
    await expect(editor.locator('tr')).toHaveText(['Um', 'Dois']);
    await expect(editor.locator('> p')).toHaveText(lines);
  }
});

test('deleting text at the edge of a table cell keeps the cell', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  await editor.click();
  await pasteInto(editor)(
    'text/html',
    '<p>Antes</p><p id="inicio">Início</p><table><tr><td>Um dois</td><td>Três</td></tr></table><p>Fim aqui</p>',
  );
  const cells = editor.locator('td');
  await editor.evaluate((field) => {
    const findText = (line: string) => field.querySelector(line)!.firstChild!;
    getSelection()!.setBaseAndExtent(findText('td:last-child p'), 2, findText('table + p'), 4);
  });
  await page.keyboard.press('Delete');
  await expect(cells).toHaveText(['Um dois', 'Tr']);
  await expect(editor.locator('table + p')).toHaveText('aqui');

  // Simulates an on-screen keyboard, which doesn't report which key was pressed.
  const keyboard = await page.context().newCDPSession(page);
  const key = { type: 'rawKeyDown', key: 'Unidentified', windowsVirtualKeyCode: 229 } as const;
  await cells.first().click();
  await page.keyboard.press('End');
  for (let letter = 0; letter < 9; letter++)
    await keyboard.send('Input.dispatchKeyEvent', { ...key, commands: ['deleteBackward'] });
  await keyboard.send('Input.insertText', { text: 'Novo' });
  await expect(cells).toHaveText(['Novo', 'Tr']);

  await editor.locator('#inicio').click();
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Nova');
  await expect(editor.locator('> p').nth(2)).toHaveText('Nova');
  await expect(editor.locator('#inicio')).toHaveText(['Início']);
});

test("text typed after a tap on a picture doesn't replace the picture", async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  await editor.click();
  await pasteInto(editor)(
    'text/html',
    '<p>Antes</p><p><img src="/media/medium/m1.jpg" alt="Equipe"></p><p>Fim</p>',
  );
  await editor.getByRole('img', { name: 'Equipe' }).tap();
  await page.keyboard.type('Nós');
  await expect(editor.locator('> p')).toHaveText(['Antes', 'Nós', 'Fim']);
  await expect(editor.getByRole('img', { name: 'Equipe' })).toBeVisible();
});

test.describe('on desktop', () => {
  // On desktop, the editor handles each key at once. On phones, it waits for the keyboard to change the text.
  test.use({ userAgent: devices['Desktop Chrome'].userAgent });

  test('headings stay headings when they are cut and pasted', async ({ open }) => {
    const page = await open('WikiFormPage', { id: 1 }, { as: 'dialog', user: demoUsers.manager });
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
    const editor = page.locator('page-wiki-form [role=textbox]');
    const heading = editor.locator('h2');
    const { keyboard } = page;
    await heading.click();
    await keyboard.press('Home');
    await keyboard.press('Enter');
    await keyboard.press('Backspace');
    await keyboard.press('Shift+End');
    await keyboard.press('Control+x');
    await expect(heading).toHaveText('');
    await keyboard.press('Backspace');
    await expect(heading).toHaveCount(0);
    await editor
      .locator('p')
      .first()
      .click({ position: { x: 2, y: 8 } });
    await keyboard.press('Home');
    await keyboard.press('Enter');
    // Without this pause the next key would come faster than any user can type.
    await page.waitForTimeout(100);
    await keyboard.press('ArrowUp');
    await keyboard.press('Control+v');
    await expect(editor.locator('> *').first()).toHaveText('Limites por dia');
    await expect(heading).toHaveCount(1);
    await heading.click();
    await keyboard.press('Home');
    await keyboard.press('Shift+ArrowRight');
    await keyboard.press('Enter');
    await expect(heading).toHaveText('imites por dia');
    await keyboard.press('End');
    await keyboard.press('Shift+Home');
    await keyboard.press('Control+x');
    await keyboard.press('Control+End');
    await keyboard.press('Enter');
    await keyboard.press('Control+v');
    await expect(heading.last()).toHaveText('imites por dia');
    await heading.last().click({ clickCount: 3 });
    await keyboard.press('Control+v');
    await expect(heading).toHaveText(['', 'imites por dia']);

    const item = editor.locator('li', { hasText: 'Preencha a Solicitação de Viagem' });
    await item.locator('b').dblclick({ position: { x: 5, y: 5 } });
    await keyboard.press('Shift+ArrowRight');
    await keyboard.press('Control+x');
    await keyboard.press('Control+v');
    await expect(item).toHaveText(/^Preencha\sa\sSolicitação\sde\sViagem,\sabaixo/);
  });

  test('correcting the text of a link keeps the link', async ({ open }) => {
    const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
    const editor = page.locator('page-blog-post-form [role=textbox]');
    const link = editor.locator('a');
    const { keyboard } = page;
    await editor.click();
    await pasteInto(editor)(
      'text/html',
      '<p>O <a href="/a">manuall</a></p><p><img src="/media/medium/m1.jpg" alt="Equipe"> Nós</p>',
    );
    await link.dblclick();
    await keyboard.type('manual das viajens');
    for (let letter = 0; letter < 4; letter++) await keyboard.press('Backspace');
    await keyboard.type('gens, já');
    await expect(link).toHaveText('manual');
    await expect(editor.locator('p').first()).toHaveText('O manual das viagens, já');

    // Simulates an on-screen keyboard, which replaces the whole word after each letter.
    const onScreenKeyboard = await page.context().newCDPSession(page);
    await link.dblclick();
    for (const word of ['G', 'Gu', 'Guia'])
      await onScreenKeyboard.send('Input.imeSetComposition', {
        text: word,
        selectionStart: word.length,
        selectionEnd: word.length,
      });
    await onScreenKeyboard.send('Input.insertText', { text: 'Guia' });
    await expect(link).toHaveText('Guia');
    await expect(editor.locator('p').first()).toHaveText('O Guia das viagens, já');

    const picture = editor.getByRole('img', { name: 'Equipe' });
    await picture.click();
    await keyboard.press('Control+x');
    await expect(picture).toHaveCount(0);
    await editor.locator('p').first().click();
    await keyboard.press('Control+v');
    await expect(editor.locator('p').first().getByRole('img')).toHaveCount(1);
    await picture.click();
    await keyboard.press('Delete');
    await expect(picture).toHaveCount(0);
    await expect(editor.locator('p').last()).toHaveText('Nós');
  });

  test('a numbered list stays one list when items are removed, cut or pasted', async ({ open }) => {
    const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
    const editor = page.locator('page-blog-post-form [role=textbox]');
    const items = editor.locator('ol:only-of-type > li');
    const { keyboard } = page;
    await editor.click();
    await pasteInto(editor)('text/html', '<ol><li>Um</li><li>Dois</li><li>Três</li><li>Quatro</li></ol>');
    await editor.getByText('Dois').click();
    for (let time = 0; time < 2; time++) await page.getByRole('button', { name: 'Lista numerada' }).click();
    await expect(items).toHaveText(['Um', 'Dois', 'Três', 'Quatro']);
    await keyboard.press('Home');
    for (const key of ['Shift+End', 'Backspace', 'Backspace', 'Backspace']) await keyboard.press(key);
    await expect(items).toHaveText(['Um', 'Três', 'Quatro']);
    await editor.getByText('Um').click();
    for (const key of ['Home', 'Shift+ArrowDown', 'Control+x']) await keyboard.press(key);
    await expect(items).toHaveText(['Três', 'Quatro']);
    await editor.getByText('Quatro').click();
    for (const key of ['Home', 'Control+v']) await keyboard.press(key);
    await expect(items).toHaveText(['Três', 'Um', 'Quatro']);

    // If a list and other lines are selected, the list button turns all lines into one list. The next press removes the
    // list.
    await keyboard.press('Control+Home');
    await page.getByRole('button', { name: 'Lista numerada' }).click();
    await expect(items).toHaveText(['Um', 'Quatro']);
    for (const list of [['Três', 'Um', 'Quatro'], []]) {
      await keyboard.press('Control+a');
      await page.getByRole('button', { name: 'Lista numerada' }).click();
      await expect(editor.locator('li')).toHaveText(list);
    }
    await keyboard.press('Control+c');
    expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('Três\nUm\nQuatro');
  });
});

test('undoing a change moves the cursor to the place of the change', async ({ open }) => {
  const page = await open('WikiFormPage', { id: 1 }, { as: 'dialog', user: demoUsers.manager });
  const item = page.locator('page-wiki-form [role=textbox] li').last();
  await item.click({ position: { x: 4, y: (await item.boundingBox())!.height - 4 } });
  await page.keyboard.press('End');
  await page.keyboard.type(' Já');
  await page.keyboard.press('Control+z');
  await expect(item).not.toContainText('Já');
  await page.keyboard.type(' Certo?');
  await expect(item).toHaveText(/Certo\?$/);
});

test('the line with the cursor stays visible while the user types', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  const editor = page.locator('page-blog-post-form [role=textbox]');
  await editor.click();
  for (let line = 0; line < 40; line++) await page.keyboard.press('Enter');
  await expect(editor.locator('p').last()).toBeInViewport();
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Backspace');
  await expect(page.locator('page-blog-post-form legend')).toBeInViewport({ ratio: 1 });
});

test('after the user has created a tag, the text field is empty for the next tag', async ({ open }) => {
  const page = await open('BlogPostForm', { blogId: 1 }, { as: 'dialog', user: demoUsers.manager });
  await page.getByRole('button', { name: 'Adicionar Tags' }).click();
  const tags = page.locator('page-select-tags');
  await tags.getByRole('textbox').fill('safra');
  await expect(tags.getByRole('button', { name: 'Adicionar' })).toBeEnabled();
  await page.keyboard.press('Enter');
  await tags.getByRole('checkbox', { name: 'safra' }).waitFor();
  await page.keyboard.type('moagem');
  await tags.getByRole('button', { name: 'Adicionar' }).click();
  await tags.getByRole('checkbox', { name: 'moagem' }).waitFor();
  await tags.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.locator('app-keyword-badge')).toHaveText(['#safra', '#moagem']);
});
