import type { Locator, Page } from '@playwright/test';
import { AlbumStore } from '../sandbox/features/photo-book/albums.ts';
import { PodcastStore } from '../sandbox/features/podcast/podcasts.ts';
import { VideoStore } from '../sandbox/features/video/videos.ts';
import { ReadLog } from '../sandbox/read-log.ts';
import { chooseFiles, demoUsers, expect, filePath, openAs, test } from './fixtures';

const findCard = (page: Page, title: string) => page.locator('app-publication-card', { hasText: title });

test('all selected photos reach the album despite a bad connection', async ({ page, sandbox }) => {
  const album = sandbox.get(AlbumStore).getAlbum(3);
  await openAs(page, sandbox, demoUsers.manager, '/photo-book');
  await findCard(page, album.title).click();
  const detail = page.locator('page-photo-book-detail');
  await detail.getByRole('button', { name: 'Clique aqui para adicionar' }).click();

  // After status 502 or 503, the app repeats the call by itself. After status 500, the user has to press the retry
  // button.
  const { faults } = sandbox;
  faults.addFault({ call: 'POST /storage/upload/photoBook', status: 500, times: 1 });
  faults.addFault({ call: 'POST /storage/upload/photoBook', status: 503, times: 2 });
  faults.addFault({ call: 'POST /photoBook/picture/', status: 502, times: 1 });
  faults.addFault({ call: 'POST /storage/upload/photoBook', delay: 300 });
  const openGallery = () => page.getByRole('button', { name: 'Abrir Galeria' }).click();
  await chooseFiles(page, openGallery, Array<string>(8).fill(filePath('photo.jpg')));
  await expect(detail.getByText(/Progresso do Upload \d de 8/)).toBeVisible();
  await page.context().setOffline(true);

  // The uploads continue while the album is closed.
  await page.goBack();
  await page.context().setOffline(false);
  await expect.poll(() => album.pictures.length).toBe(7);
  await findCard(page, album.title).click();
  await expect(detail.getByText('O arquivo não foi enviado')).toBeVisible();
  await detail.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(detail.getByRole('button', { name: /^Foto \d$/ })).toHaveCount(8);
  await expect(detail.getByText('Progresso do Upload')).toHaveCount(0);
  expect(album.pictures).toHaveLength(8);
});

test('a photo whose upload was cancelled is not added to the album', async ({ page, sandbox }) => {
  const album = sandbox.get(AlbumStore).getAlbum(3);
  await openAs(page, sandbox, demoUsers.manager, '/photo-book');
  await findCard(page, album.title).click();
  const firstResponse = page.waitForResponse('**/photoBook/picture/');
  const releaseResponse = sandbox.faults.delayRequestsUntilReleased({
    call: 'POST /photoBook/picture/',
    status: 503,
  });
  await page.getByRole('button', { name: 'Clique aqui para adicionar' }).click();
  const openGallery = () => page.getByRole('button', { name: 'Abrir Galeria' }).click();
  await chooseFiles(page, openGallery, Array<string>(2).fill(filePath('photo.jpg')));
  // The first photo is already being added to the album, so only the second photo can be cancelled.
  await expect(page.locator('app-upload-row')).toHaveCount(2);
  await expect(page.getByRole('button', { name: 'Cancelar envio' })).toHaveCount(1);
  releaseResponse();
  await firstResponse;
  await page.getByRole('button', { name: 'Cancelar envio' }).first().click();
  sandbox.faults.removeAllFaults();
  // Only the second photo is added to the album.
  await expect(page.getByText('Progresso do Upload')).toHaveCount(0);
  expect(album.pictures).toHaveLength(1);
});

test("adding the first photo with the keyboard moves the focus to the album's photos", async ({ open }) => {
  const page = await open('PhotoBookDetail', { id: 3 }, { user: demoUsers.manager });
  await page.getByRole('button', { name: 'Clique aqui para adicionar' }).press('Enter');
  // Wait until the menu has the focus, because it ignores keys while it opens.
  await expect(page.locator('ion-action-sheet')).toBeFocused();
  const openGallery = () => page.getByRole('button', { name: 'Abrir Galeria' }).press('Enter');
  await chooseFiles(page, openGallery, filePath('photo.jpg'));
  await expect(page.locator('section', { hasText: 'Fotos' })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Foto 1' })).toBeFocused();
});

for (const addressKind of ['its upload address', 'a new address'])
  test(`if the app is closed during an upload, each photo is added only once if the server uses ${addressKind}`, async ({
    page,
    sandbox,
  }) => {
    const albums = sandbox.get(AlbumStore);
    const album = albums.getAlbum(3);
    const addPicture = albums.addPicture.bind(albums);
    const isRecognised = addressKind === 'its upload address';
    if (!isRecognised) albums.addPicture = (album) => addPicture(album, '/media/photo-book/bolo-2.jpg');
    await openAs(page, sandbox, demoUsers.manager, '/photo-book');
    await findCard(page, album.title).click();
    sandbox.faults.addFault({ call: 'POST /storage/upload/photoBook', delay: 500 });
    sandbox.faults.addFault({ behind: 2_000 });
    // The server adds each picture, but every second response is lost.
    let callCount = 0;
    let responseCount = 0;
    let isClosing = false;
    await page.context().route('**/photoBook/picture/', async (route) => {
      if (isClosing) return route.abort();
      callCount++;
      const response = await route.fetch().finally(() => responseCount++);
      await (responseCount % 2 ? route.abort('connectionreset') : route.fulfill({ response }));
    });
    await page.getByRole('button', { name: 'Clique aqui para adicionar' }).click();
    const openGallery = () => page.getByRole('button', { name: 'Abrir Galeria' }).click();
    await chooseFiles(page, openGallery, Array<string>(5).fill(filePath('photo.jpg')));
    await expect.poll(() => album.pictures.length).toBeGreaterThan(1);

    const reopenedApp = await page.context().newPage();
    // Wait until the server has finished all calls before the app restarts. The app would repeat unfinished calls.
    isClosing = true;
    await page.close();
    await expect.poll(() => responseCount).toBe(callCount);
    isClosing = false;
    await reopenedApp.goto(`${sandbox.url}/photo-book`);
    await findCard(reopenedApp, album.title).click();
    // Allow 45 seconds, because each lost response delays the upload by three seconds or more.
    await expect.poll(() => album.pictures.length, { timeout: 45_000 }).toBe(5);
    // The app recognises uploaded photos by their address. With a new address, the user decides whether to send the
    // photo again.
    const cancelButtons = reopenedApp.getByRole('button', { name: 'Cancelar envio' });
    if (!isRecognised) {
      await expect(reopenedApp.getByText('O arquivo pode já ter chegado').first()).toBeVisible();
      await expect(reopenedApp.getByRole('button', { name: /^Foto \d$/ })).toHaveCount(5);
    }
    await expect(async () => {
      if (!isRecognised && (await cancelButtons.count())) await cancelButtons.first().click({ timeout: 500 });
      expect(await cancelButtons.count()).toBe(0);
    }).toPass();
    await expect(reopenedApp.getByText('Progresso do Upload')).toHaveCount(0);
    expect(album.pictures).toHaveLength(5);
  });

test('a comment on a photo is counted even if the user closes the comments at once', async ({
  page,
  sandbox,
}) => {
  const album = sandbox.get(AlbumStore).getAlbum(2);
  await openAs(page, sandbox, demoUsers.manager, '/photo-book');
  await findCard(page, album.title).click();
  await page.getByRole('button', { name: 'Foto 1', exact: true }).click();
  const slider = page.locator('page-photo-book-picture-detail');
  await slider.getByRole('button', { name: 'Comentar' }).click();
  const comments = page.locator('page-photo-book-picture-comments');
  await expect(comments.getByText('Não há comentários')).toBeVisible();
  // The arrow key must not move the photos while the dialog covers them.
  await page.keyboard.press('ArrowRight');
  await comments.getByRole('textbox').fill('Que festa!');
  const releaseResponse = sandbox.faults.delayRequestsUntilReleased({
    call: 'POST /photoBook/comment',
    times: 1,
  });
  await comments.getByRole('button', { name: 'Enviar' }).click();
  await page.goBack();
  await comments.waitFor({ state: 'detached' });
  releaseResponse();
  await expect(slider.getByRole('button', { name: '1 Comentário' })).toBeVisible();

  // Another user deletes the comment.
  album.pictures[0].comments = [];
  await slider.getByRole('button', { name: 'Comentar' }).click();
  await expect(comments.getByText('Não há comentários')).toBeVisible();
  await comments.getByRole('button', { name: 'Cancelar' }).click();
  await expect(comments).toHaveCount(0);
  await expect(slider.getByRole('button', { name: '1 Comentário' })).toHaveCount(0);

  // Back in the album, the focus is on the photo that was displayed last.
  await page.keyboard.press('End');
  await slider.getByRole('button', { name: 'Cancelar' }).click();
  await expect(page.getByRole('button', { name: 'Foto 9', exact: true })).toBeFocused();
  await page.getByRole('button', { name: 'Foto 1', exact: true }).click();

  album.pictures.shift();
  await slider.getByRole('button', { name: 'Excluir' }).click();
  await page.getByRole('button', { name: 'Confirmar Exclusão' }).click();
  await expect(slider).toHaveCount(0);
  await expect(page.locator('page-photo-book-detail .grid button')).toHaveCount(8);

  // Another user deletes the photo while it is displayed.
  await page.getByRole('button', { name: 'Foto 1', exact: true }).click();
  album.pictures.shift();
  await slider.getByRole('button', { name: 'Comentar' }).click();
  await expect(page.getByText('Esta foto não existe mais')).toBeVisible();
  await expect(page.locator('page-photo-book-detail .grid button')).toHaveCount(7);
});

test('a video whose upload failed can be sent again', async ({ page, sandbox }) => {
  const manager = sandbox.company.getPersonByUsername(demoUsers.manager);
  const videos = () => sandbox.get(VideoStore).listVideosVisibleTo(manager);
  const before = videos().length;
  sandbox.get(VideoStore).conversionTimeMs = Infinity;
  await openAs(page, sandbox, demoUsers.manager, '/video');
  await page.getByRole('button', { name: 'Publicar vídeo' }).click();
  const form = page.locator('page-video-form');
  await form.getByRole('textbox', { name: 'Pré-Título' }).fill('Copa');
  await form.getByRole('textbox', { name: /^Título/ }).fill('O café de hoje');
  await form
    .getByRole('textbox', { name: 'Descrição' })
    .fill('Fresquinho.\nPara <nome>, com < 3 g de açúcar.');
  const publish = form.getByRole('button', { name: 'Publicar', exact: true });
  await publish.click();
  await expect(page.getByText('Favor adicionar um arquivo de vídeo.')).toBeVisible();

  const openGallery = () => form.getByRole('button', { name: 'Adicionar Escolher da Galeria' }).click();
  await chooseFiles(page, openGallery, [filePath('clip.webm')]);
  await form.getByText('Pronto para enviar').waitFor();
  sandbox.faults.addFault({ call: 'POST /storage/upload/video', status: 500, times: 1 });
  sandbox.faults.addFault({ call: 'POST /storage/upload/video', status: 503, times: 1 });
  await publish.click();
  await expect(form.getByText('O arquivo não foi enviado')).toBeVisible();
  await form.getByRole('textbox', { name: /^Título/ }).fill('O café de amanhã');
  const releaseResponse = sandbox.faults.delayRequestsUntilReleased({ call: 'POST /storage/upload/video' });
  await publish.click();
  // Open a second dialog on top of the form. Publishing the video must close the form and this dialog.
  await form.getByRole('button', { name: 'Adicionar Tags' }).click();
  await expect(page.locator('page-select-tags')).toBeVisible();
  releaseResponse();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await page.getByRole('alertdialog', { name: 'Vídeo criado com sucesso!' }).getByRole('button').click();
  await expect(findCard(page, 'O café de amanhã')).toBeVisible();
  expect(videos()).toHaveLength(before + 1);

  await findCard(page, 'O café de amanhã').click();
  await expect(page.getByText('Este vídeo ainda está sendo processado')).toBeVisible();
  const expectedText = /^Fresquinho\.\nPara <nome>, com < 3 g de açúcar\.$/;
  await expect(page.getByText('Fresquinho.')).toHaveText(expectedText, { useInnerText: true });
});

test('pausing a video and playing it again counts as one view', async ({ home, sandbox }) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  sandbox.live.sendNotification(ana, 'video', { resourceId: 1 });
  await home.goto(`${sandbox.url}/video`);
  await expect(findCard(home, 'Da lavoura ao pote')).toContainText('Novo');
  await findCard(home, 'Da lavoura ao pote').click();
  const video = home.locator('page-video-detail video');
  const countViews = () =>
    sandbox
      .get(ReadLog)
      .listReadEntries('video', 1)
      .filter(({ personId }) => personId === ana.id).length;
  await expect.poll(countViews).toBe(1);
  await expect.poll(() => sandbox.notices.countUnreadNotices(ana, 'video')).toBe(0);
  await video.evaluate(async (element: HTMLVideoElement) => {
    element.pause();
    await element.play();
  });
  await home.goBack();
  await expect(findCard(home, 'Da lavoura ao pote').locator('ion-badge')).toHaveCount(0);
  expect(countViews()).toBe(1);
});

test('a video keeps playing while the user writes a comment', async ({ page, sandbox }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/video');
  await findCard(page, 'Da lavoura ao pote').click();
  const detail = page.locator('page-video-detail');
  const video = detail.locator('video');
  const getPlayedTime = () =>
    video.evaluate(({ paused, currentTime }: HTMLVideoElement) => (paused ? 0 : currentTime));
  await expect.poll(getPlayedTime).toBeGreaterThan(0);
  const refreshResponse = page.waitForResponse(/\/video\/1$/);
  await detail.getByRole('textbox').fill('Que tomates!');
  await detail.getByRole('button', { name: 'Enviar' }).click();
  await refreshResponse;
  await expect(video).not.toBeInViewport();
  const before = await getPlayedTime();
  await expect.poll(getPlayedTime).toBeGreaterThan(before + 0.5);
  await detail.locator('app-comment-row app-avatar').first().click();
  await expect.poll(getPlayedTime).toBe(0);
});

test('the play button starts the selected podcast instead of the previous podcast', async ({
  open,
  sandbox,
}) => {
  sandbox.get(PodcastStore).all[2].description = '<p>Uma conversa com P&D</p>';
  const app = await open('Podcast', {}, { as: 'root' });
  await expect(app.getByText('Uma conversa com P&D', { exact: true })).toBeVisible();
  const playedFiles: string[] = [];
  app.on('request', (request) => {
    if (request.url().includes('/podcast/') && request.resourceType() === 'media')
      playedFiles.push(/[^/?]+\.mp3/.exec(request.url())?.[0] ?? '');
  });
  for (const title of ['Segurança começa em casa', 'Conversas difíceis']) {
    await app.locator('page-podcast ion-card', { hasText: title }).click();
    await app.getByRole('button', { name: 'Reproduzir' }).click();
    await expect(app.getByRole('button', { name: 'Pausar' })).toBeVisible();
    await app.goBack();
    await expect(app.locator('page-podcast-detail')).toHaveCount(0);
  }
  expect([...new Set(playedFiles)]).toEqual(['seguranca.mp3', 'lideranca.mp3']);
});

test('playing a video pauses the podcast', async ({ home, sandbox }) => {
  await home.goto(`${sandbox.url}/podcast`);
  await home.locator('page-podcast ion-card').first().click();
  await home.getByRole('button', { name: 'Reproduzir' }).click();
  await home.goBack();
  await home.getByRole('button', { name: 'Timeline' }).click();
  const post = home.locator('app-nuvra-post-card:has(app-video-player)').first();
  const isPaused = (player: Locator) => player.evaluate((element: HTMLMediaElement) => element.paused);
  expect(await isPaused(home.locator('audio'))).toBe(false);

  await home.route('**/*.mp4?*', (route) => route.abort());
  await post.getByRole('button', { name: 'Reproduzir vídeo' }).click();
  await expect(home.getByText('Não foi possível reproduzir o vídeo')).toBeVisible();
  await home.unroute('**/*.mp4?*');
  await post.getByRole('button', { name: 'Reproduzir vídeo' }).click();
  await expect.poll(() => isPaused(post.locator('video'))).toBe(false);
  expect(await isPaused(home.locator('audio'))).toBe(true);
  await post.getByRole('button', { name: 'Escreva um comentário...' }).click();
  await expect.poll(() => isPaused(post.locator('video'))).toBe(true);
});
