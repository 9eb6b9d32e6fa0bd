import { fileURLToPath } from 'node:url';
import type { Locator, Page } from '@playwright/test';
import { createComment } from '../sandbox/comments.ts';
import { Chats } from '../sandbox/features/chat/chats.ts';
import { AgendaStore } from '../sandbox/features/events/agenda.ts';
import { PostStore } from '../sandbox/features/feed/posts.ts';
import { ArticleStore } from '../sandbox/features/news/articles.ts';
import { TicketStore } from '../sandbox/features/service-desk/desk.ts';
import { VacationStore } from '../sandbox/features/vacations/vacations.ts';
import { demoUsers, expect, openAs, signIn, test as base } from './fixtures';
import { becomePhone, type Platform } from './phone';

const files = {
  'photo.jpg': new URL('./files/photo.jpg', import.meta.url),
  'video.mp4': new URL('../sandbox/media/nuvra/cafe.mp4', import.meta.url),
};

const userAgents = {
  ios: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148',
  android:
    'Mozilla/5.0 (Linux; Android 15; Pixel 7; wv) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/140.0.0.0 Mobile Safari/537.36',
};

const test = base.extend<{ platform: Platform; phone: Page }>({
  platform: ['ios', { option: true }],
  userAgent: ({ platform }, use) => use(userAgents[platform]),
  /** The installed app on a simulated phone, at its login page. */
  phone: async ({ page, platform, sandbox }, use) => {
    const refused: string[] = [];
    page.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) refused.push(message.text());
    });
    await becomePhone(page, platform);
    // Remove "http:" from the content security policy, because an iPhone doesn't load the app's files over http.
    if (platform === 'ios')
      await page.route(`${sandbox.url}/`, async (route) => {
        const response = await route.fetch();
        await route.fulfill({ response, body: (await response.text()).replaceAll(' http:', '') });
      });
    for (const [name, path] of Object.entries(files))
      await page.route(`**/_capacitor_file_/cache/${name}`, (route) =>
        route.fulfill({ path: fileURLToPath(path) }),
      );
    await page.goto(sandbox.url);
    await use(page);
    expect(refused).toEqual([]);
  },
});

const calls = (page: Page, name: string) =>
  page.evaluate(
    (name) => window.nativeCalls.filter(([call]) => call === name).map(([, options]) => options),
    name,
  );

test('a photo and a video can be posted on an iPhone with iOS 17', async ({ phone }) => {
  test.slow();
  await signIn(phone);
  for (const [button, picture] of [
    ['Tirar Foto', 'Foto'],
    ['Gravar Vídeo', 'Vídeo'],
  ]) {
    await phone.getByRole('button', { name: 'Criar Postagem' }).first().click();
    await phone.getByRole('button', { name: button }).click();
    await phone.getByText('Pronto para enviar').waitFor();
    const preview = phone.getByRole('img', { name: picture });
    await expect(preview).toHaveJSProperty('complete', true);
    await expect(preview).not.toHaveJSProperty('naturalWidth', 0);
    await phone.getByRole('button', { name: 'Compartilhar' }).click();
    await expect(phone.locator('page-nuvra-form')).toHaveCount(0);
  }
  await expect(phone.getByRole('alertdialog', { name: 'Envio Completo!' })).toBeVisible();
});

test("several files from the phone's gallery can be added to a report", async ({ phone, sandbox }) => {
  await signIn(phone);
  await phone.goto(`${sandbox.url}/?screen=ContactUsFormPage&as=dialog`);
  const add = async (source: string) => {
    await phone.getByRole('button', { name: 'Adicionar' }).click();
    await phone.locator('ion-action-sheet').getByText(source).click();
    await phone.locator('ion-action-sheet').waitFor({ state: 'detached' });
  };
  await phone.evaluate(() => (window.chosen = ['photo.jpg', 'photo.jpg', 'video.mp4']));
  await add('Escolher na Galeria');
  await expect(phone.getByRole('button', { name: 'Excluir' })).toHaveCount(3);

  const refusals = [
    ['OS-PLUG-CAMR-0006', 'Couldn’t take photo because the process was canceled.'],
    ['OS-PLUG-CAMR-0003', 'Couldn’t access camera. Check your camera permissions and try again.'],
  ];
  for (const [code, message] of refusals) {
    await expect(phone.locator('ion-toast')).toHaveCount(0);
    await phone.evaluate((error) => (window.failures = { 'Camera.takePhoto': error }), { code, message });
    await add('Tirar Foto');
  }
  await expect(phone.locator('ion-toast')).toContainText('Permita o uso da câmera nas configurações');
  await expect(phone.getByRole('button', { name: 'Excluir' })).toHaveCount(3);
});

test("the phone's notch and keyboard don't cover any part of a page", async ({ phone, sandbox }) => {
  const [top, bottom] = [59, 34];
  const open = async (address: string) => {
    await phone.goto(sandbox.url + address);
    const content = `:root { --safe-area-inset-top: ${top}px; --safe-area-inset-bottom: ${bottom}px }`;
    await phone.addStyleTag({ content });
  };
  const edges = async (place: Locator) => {
    const box = await place.boundingBox();
    return box ? [box.y >= top, box.y + box.height <= phone.viewportSize()!.height - bottom] : [];
  };
  await signIn(phone);
  await open('/service-desk-root');
  await expect.poll(() => edges(phone.getByRole('heading', { name: 'Meus Chamados' }))).toEqual([true, true]);
  await expect.poll(() => edges(phone.getByRole('tab').first())).toEqual([true, true]);
  await open('/?screen=ContactUsFormPage&as=dialog');
  const content = phone.locator('page-contact-us-form ion-content');
  await expect
    .poll(async () => {
      await content.evaluate((content: HTMLIonContentElement) => content.scrollToBottom(0));
      return edges(content.locator('ion-item').last());
    })
    .toEqual([true, true]);

  const field = phone.getByRole('textbox', { name: 'Descrição' });
  await field.click();
  await phone.setViewportSize({ width: 390, height: 440 });
  await expect(field).toBeInViewport({ ratio: 1 });
});

const conversation = '/?screen=MessageDetailPage&with={"idChat":1}';
const article = '/?screen=NewsDetail&with={"id":2}';

for (const { place, address, distanceFromEnd } of [
  { place: 'the middle of a conversation', address: conversation, distanceFromEnd: 1_000 },
  { place: 'the end of a conversation', address: conversation, distanceFromEnd: 150 },
  { place: 'the comments on an article', address: article, distanceFromEnd: 150 },
])
  test(`the same lines are visible again after the keyboard has closed: ${place}`, async ({
    phone,
    sandbox,
  }) => {
    const [, bruno] = sandbox.company.people;
    const { comments } = sandbox.get(ArticleStore).all.find(({ id }) => id === 2)!;
    for (let i = 1; i <= 40; i++) {
      sandbox.get(Chats).sendChatMessage(1, bruno, `Linha ${i}`);
      if (i > 30) comments.push(createComment(bruno.id, `Linha ${i}`));
    }
    await openAs(phone, sandbox, demoUsers.ordinary, address);
    const lines = phone.getByText(/^Linha \d+$/);
    const listVisibleLines = () =>
      lines.evaluateAll((found) => {
        // Rows that have just left the list are still among the found elements.
        const displayed = found.filter(({ isConnected }) => isConnected);
        const page = displayed[0].closest('ion-content')!.getBoundingClientRect();
        return displayed
          .map((line) => ({ text: line.textContent, box: line.getBoundingClientRect() }))
          .filter(({ box }) => box.top >= page.top && box.bottom <= page.bottom)
          .map(({ text, box }) => ({ text, top: Math.round(box.top) }));
      });
    await expect(lines.last()).toBeAttached();
    const content = phone.locator('ion-content').last();
    await expect(async () => {
      await content.evaluate((content: HTMLIonContentElement) => content.scrollToBottom(0));
      await expect(lines.last()).toBeInViewport({ ratio: 1, timeout: 300 });
    }).toPass();
    await content.evaluate(
      (content: HTMLIonContentElement, distance) => content.scrollByPoint(0, -distance, 0),
      distanceFromEnd,
    );
    // Wait until the rows that have scrolled into view are measured.
    await phone.waitForTimeout(1_000);
    const before = await listVisibleLines();
    expect(before).not.toHaveLength(0);

    const { width, height } = phone.viewportSize()!;
    await phone.getByRole('textbox').click();
    await phone.setViewportSize({ width, height: height - 300 });
    await expect(phone.getByText(before.at(-1)!.text, { exact: true })).toBeInViewport({ ratio: 1 });
    await phone.setViewportSize({ width, height });
    await expect.poll(listVisibleLines).toEqual(before);
  });

for (const platform of ['ios', 'android'] as const) {
  test.describe(`on ${platform}`, () => {
    test.use({ platform });

    test("a link to another website opens in the phone's browser", async ({ phone, sandbox }) => {
      const clock = async () => (await calls(phone, 'SystemBars.setStyle')).at(-1)?.style;
      await expect.poll(clock).toBe('DARK');
      const [ana] = sandbox.company.people;
      const posts = sandbox.get(PostStore);
      const video = posts.addFeedPost({ authorId: ana.id, text: 'Ensaio da linha' });
      const [url, thumb] = ['/media/nuvra/cafe.mp4', '/media/nuvra/cafe.jpg'];
      posts.attachPhotoOrVideo(video.id, ana, { mimeType: 'video/mp4', url, previewUrl: thumb });
      posts.addFeedPost({
        authorId: ana.id,
        text: 'Receita',
        link: { id: 1, title: 'Nhoque', url: 'https://receitas.example.com/nhoque' },
      });
      await signIn(phone);
      await expect.poll(clock).toBe('LIGHT');

      await phone.getByRole('button', { name: 'Nhoque' }).click();
      await expect
        .poll(() => calls(phone, 'Browser.open'))
        .toMatchObject([{ url: 'https://receitas.example.com/nhoque' }]);

      const post = phone.getByRole('article').filter({ hasText: 'Ensaio da linha' });
      await post.getByText('Escreva um comentário...').click();
      await phone.locator('page-nuvra-detail').getByRole('button', { name: 'Compartilhar' }).click();
      const path = 'file:///cache/shared/video.mp4';
      await expect.poll(() => calls(phone, 'Share.share')).toMatchObject([{ files: [path] }]);
      const address = expect.stringContaining(sandbox.url + url);
      expect(await calls(phone, 'FileTransfer.downloadFile')).toEqual([{ url: address, path }]);

      await phone.locator('page-nuvra-detail ion-back-button').click();
      await phone.getByRole('button', { name: 'Menu' }).first().click();
      await expect.poll(clock).toBe('DARK');

      const message = { msg: { createdBy: { name: 'Ana' }, attachment: { s3FileName: sandbox.url + url } } };
      const query = new URLSearchParams({ screen: 'MessageVideoPlayPage', as: 'dialog' });
      await phone.goto(`${sandbox.url}/?${query}&with=${JSON.stringify(message)}`);
      await expect(phone.locator('page-message-video-play')).toBeVisible();
      await expect.poll(clock).toBe('DARK');
    });
  });
}

test.describe('on an Android phone', () => {
  test.use({ platform: 'android' });

  test("the phone's Back button closes the open page first, and then the app", async ({ phone }) => {
    await signIn(phone);
    expect(await calls(phone, 'App.backButton')).toHaveLength(1);
    const back = () => phone.evaluate(() => window.Capacitor.triggerEvent?.('backbutton', 'document'));
    await phone.getByText('Escreva um comentário...').first().click();
    const detail = phone.locator('page-nuvra-detail');
    await expect(detail.getByRole('heading').first()).toBeVisible();
    // Show the page in full screen, as users do with videos.
    await detail.evaluate((page) => page.requestFullscreen());
    await back();
    await expect.poll(() => phone.evaluate(() => document.fullscreenElement)).toBeNull();
    await expect(detail).toBeVisible();
    await back();
    await expect(detail).toHaveCount(0);
    expect(await calls(phone, 'App.minimizeApp')).toEqual([]);
    await back();
    await expect.poll(() => calls(phone, 'App.minimizeApp')).toHaveLength(1);
  });

  test('an exported document is deleted from the phone when the user signs out', async ({
    phone,
    sandbox,
  }) => {
    await signIn(phone);
    const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
    const approved = sandbox
      .get(VacationStore)
      .listRequestsOf(ana)
      .find(({ status }) => status === 'APPROVED');
    const query = new URLSearchParams({ screen: 'VacationsAviso', as: 'dialog' });
    await phone.goto(`${sandbox.url}/?${query}&with={"feriasDataId":${approved!.id * 10}}`);
    await phone.getByRole('button', { name: 'Exportar' }).click();
    const path = 'shared/Aviso-de-Ferias.pdf';
    await expect
      .poll(() => calls(phone, 'Share.share'))
      .toMatchObject([{ title: 'Aviso de Férias', files: [`file:///cache/${path}`] }]);
    const [{ data }] = await calls(phone, 'Filesystem.writeFile');
    expect(atob(data)).toMatch(/^%PDF/);
    await phone.goto(sandbox.url);
    await phone.getByRole('button', { name: 'Menu' }).first().click();
    // Signing out reloads the page, which clears the recorded plugin calls. So write the calls to the console.
    await phone.evaluate(() => {
      window.nativeCalls.push = ([name, { path }]) => (console.debug(name, path), 0);
    });
    const removed = phone.waitForEvent('console', (message) => message.text() === 'Filesystem.rmdir shared');
    await phone.locator('ion-menu').getByText('Sair').click();
    await removed;
  });

  test('a photo is added to its form even if Android has closed the app to open the camera', async ({
    phone,
    sandbox,
  }) => {
    await signIn(phone);
    for (const [screen, button, picture] of [
      ['NuvraFormPage', 'Tirar Foto', 'img[alt="Foto"]'],
      ['ContactUsFormPage', 'Adicionar', 'ion-thumbnail img'],
    ] as const) {
      const address = `${sandbox.url}/?screen=${screen}&as=dialog`;
      await phone.goto(address);
      const form = phone.locator('ion-modal').first();
      const field = form.getByRole('textbox').last();
      await field.fill('O chão escorrega.');
      await phone.evaluate(() => (window.isShort = true));
      await form.getByRole('button', { name: button }).click();
      if (screen === 'ContactUsFormPage') await phone.getByRole('button', { name: 'Tirar Foto' }).click();
      await expect.poll(() => calls(phone, 'Camera.getPhoto')).toHaveLength(1);
      await phone.goto(address);
      await expect(field).toHaveValue('O chão escorrega.');
      await expect(form.locator(picture)).toBeVisible();
    }
  });

  test('a photo is sent to its conversation, ticket or album even if Android has closed the app to open the camera', async ({
    phone,
    sandbox,
  }) => {
    test.slow();
    const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
    ana.operations.push('MANAGER_PHOTOBOOK');
    await signIn(phone);
    const [{ id, status }] = sandbox.get(TicketStore).listTicketsOf(ana);
    const selectedService = { id, taskId: id, number: `${id}`, title: '', category: '', status };
    for (const [screen, params, uploadPath, button] of [
      ['MessageDetailPage', { idChat: 1 }, 'uploadChatAttachment', 'Anexar'],
      ['ServiceDeskDetailPage&as=dialog', { selectedService }, 'upload/serviceDesk/', 'Anexar'],
      ['PhotoBookDetail', { id: 3 }, 'upload/photoBook', 'Clique aqui para adicionar'],
    ] as const) {
      const address = `${sandbox.url}/?screen=${screen}&with=${JSON.stringify(params)}`;
      await phone.goto(address);
      await phone.getByRole('button', { name: button }).click();
      await phone.evaluate(() => (window.isShort = true));
      await phone.getByRole('button', { name: 'Tirar Foto' }).click();
      await expect.poll(() => calls(phone, 'Camera.getPhoto')).toHaveLength(1);
      const upload = phone.waitForResponse(`**/api/storage/${uploadPath}`);
      await phone.goto(address);
      expect((await upload).ok()).toBe(true);
    }
  });

  test('the app notifies Android when a podcast starts and stops playing', async ({ phone, sandbox }) => {
    await signIn(phone);
    await phone.goto(`${sandbox.url}/podcast`);
    await phone.getByRole('button', { name: 'Ver Mais' }).first().click();
    await phone.getByRole('button', { name: 'Reproduzir' }).click();
    const title = await phone.locator('page-podcast-detail h1').textContent();
    await expect.poll(() => calls(phone, 'Playback.start')).toEqual([{ title }]);
    expect(await calls(phone, 'Playback.stop')).toEqual([]);
    await phone.getByRole('button', { name: 'Pausar' }).click();
    await expect.poll(() => calls(phone, 'Playback.stop')).toHaveLength(1);
  });

  test('the badge scanner reads several badges one after the other', async ({ phone, sandbox }) => {
    await signIn(phone, demoUsers.manager);
    // The first badge stays in front of the camera for longer, so the scanner reads it twice.
    const [ana, carla] = ['{"id":1,"name":"Ana"}', '{"id":3,"name":"Carla"}'];
    await phone.evaluate((codes) => (window.codes = codes), [ana, ana, carla]);
    await phone.getByRole('button', { name: 'Menu' }).first().click();
    await phone.getByRole('button', { name: 'Gestão de Eventos' }).click();
    await phone.locator('page-event-participant ion-select').click();
    await phone.getByRole('radio', { name: 'Café com a diretoria' }).click();
    await phone.getByRole('button', { name: 'OK' }).click();
    await phone.getByRole('button', { name: 'Scan' }).click();
    await expect(phone.getByRole('heading', { name: 'Carla' })).toBeVisible();
    await expect(phone.getByRole('alertdialog')).toContainText('Erro ao ler o QR Code!');
    const event = sandbox.get(AgendaStore).all.find(({ title }) => title === 'Café com a diretoria');
    expect(event?.present).toEqual(new Set([1, 3]));
    await expect(phone.getByText('Minha Contagem: 2')).toBeVisible();
  });

  test('the result of a scanned badge is not displayed below an event that staff choose meanwhile', async ({
    phone,
    sandbox,
  }) => {
    await signIn(phone, demoUsers.manager);
    await phone.goto(`${sandbox.url}/event-participant`);
    await expect(phone.locator('ion-title:focus')).toBeVisible();
    const chooseEvent = async (index: number) => {
      await phone.locator('page-event-participant ion-select').click();
      await phone.getByRole('radio').nth(index).click();
      await phone.getByRole('button', { name: 'OK' }).click();
      await phone.locator('ion-alert').waitFor({ state: 'detached' });
    };
    await chooseEvent(0);
    await phone.evaluate(() => (window.codes = ['{"id":3,"name":"Carla"}']));
    const respond = sandbox.faults.delayRequestsUntilReleased({ call: 'PUT /events' });
    await phone.getByRole('button', { name: 'Scan' }).click();
    const status = phone.locator('page-event-participant h2', { hasText: 'Status' });
    await expect(status).toBeVisible();
    await chooseEvent(1);
    respond();
    await expect(phone.locator('ion-toast')).toContainText('CONVIDADO CONFIRMADO: Carla');
    await expect(status).toHaveCount(0);
  });

  test('the loading indicator stays visible during a check-in until the server responds', async ({
    phone,
    sandbox,
  }) => {
    await signIn(phone, demoUsers.manager);
    await phone.goto(`${sandbox.url}/meeting-host-conference`);
    await phone.locator('app-staff-row').first().waitFor();
    await phone.clock.install();
    await phone.evaluate(() => (window.codes = ['{"id":3,"name":"Carla"}']));
    const respond = sandbox.faults.delayRequestsUntilReleased({
      call: 'PUT /meeting/host/conference/presence',
    });
    await phone.getByRole('button', { name: 'Scan' }).click();
    await expect(phone.getByRole('dialog', { name: 'Carregando' })).toBeVisible();
    await phone.clock.fastForward(20_000);
    await expect(phone.getByRole('dialog', { name: 'O servidor está demorando' })).toBeVisible();
    respond();
    await expect(phone.locator('app-scan-bar')).toContainText('Confirmação Check-In:');
  });
});
