import type { Page } from '@playwright/test';
import { ALL_FORMATS, BufferSource, Input } from 'mediabunny';
import { PostStore } from '../sandbox/features/feed/posts.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { chooseFiles, demoUsers, endSessionBefore, expect, filePath, openAs, signIn, test } from './fixtures';

const openComposer = async (page: Page) => {
  await page.getByRole('button', { name: 'Criar Postagem' }).first().click();
  await expect(page.getByRole('textbox', { name: 'Texto' })).toBeFocused();
};

const attach = (page: Page, files: Parameters<typeof chooseFiles>[2]) =>
  chooseFiles(page, () => page.getByRole('button', { name: 'Abrir Galeria' }).click(), files);

const share = (page: Page) => page.getByRole('button', { name: 'Compartilhar' }).click();
const composer = (page: Page) => page.locator('page-nuvra-form');
const post = (page: Page, text: string) => page.locator('app-nuvra-post-card').filter({ hasText: text });

const everyPost = (sandbox: Sandbox) => sandbox.get(PostStore).listPostsVisibleTo(sandbox.company.people[0]);
const postsWithUploads = (sandbox: Sandbox) => everyPost(sandbox).filter(({ file }) => file?.uploadedOn);

const devices = {
  'a phone': {},
  desktop: { viewport: { width: 1280, height: 800 }, isMobile: false, hasTouch: false },
};
for (const [device, options] of Object.entries(devices)) {
  test.describe(`on ${device}`, () => {
    test.use(options);

    test('a colleague sees the texts, photos, videos and links that a user has posted', async ({
      home,
      colleague,
    }) => {
      await openComposer(home);
      await home.keyboard.type('Obrigada pela ajuda, @brun');
      await home.getByRole('option', { name: 'Bruno Lima' }).click();
      await home.keyboard.type('!');
      await home.keyboard.press('Control+Enter');
      await expect(composer(home)).toHaveCount(0);

      await openComposer(home);
      await home.keyboard.type('A vista do escritório');
      await attach(home, filePath('photo.jpg'));
      await expect(home.getByRole('img', { name: 'Foto' })).toBeVisible();
      await share(home);
      await expect(composer(home)).toHaveCount(0);

      await openComposer(home);
      await home.keyboard.type('A linha nova em movimento');
      await attach(home, filePath('clip.webm'));
      await share(home);
      await home.getByRole('alertdialog', { name: 'Envio Completo!' }).getByRole('button').click();

      await openComposer(home);
      await home.keyboard.type('Receita para o domingo');
      await home.getByRole('button', { name: 'Inserir Link' }).click();
      await home
        .getByRole('textbox', { name: 'Link' })
        .fill('https://receitas.example.com/nhoque?porcoes=4&forno=1');
      await home.keyboard.press('Enter');
      await home.getByRole('button', { name: 'Salvar' }).click();
      await share(home);
      await expect(composer(home)).toHaveCount(0);

      const bruno = await colleague();
      await expect(post(bruno, 'Obrigada pela ajuda').locator('.directory-mention')).toHaveText('Bruno Lima');
      await expect(post(bruno, 'A vista do escritório').locator('img[src*="/media/files/"]')).toBeVisible();
      await expect(post(bruno, 'A linha nova').locator('video')).toBeAttached();
      await expect(post(bruno, 'Receita para o domingo')).toContainText('receitas.example.com');
    });
  });
}

test('a posted video is converted to a small MP4 with sound', async ({ home, sandbox }) => {
  await openComposer(home);
  await attach(home, filePath('clip.webm'));
  await share(home);
  await home.getByRole('alertdialog').waitFor();

  const [{ file: stored }] = postsWithUploads(sandbox);
  const source = new BufferSource(
    await (await fetch(sandbox.responses.addSignatureToUrl(stored?.url ?? ''))).arrayBuffer(),
  );
  using video = new Input({ source, formats: ALL_FORMATS });
  const [picture, sound] = [await video.getPrimaryVideoTrack(), await video.getPrimaryAudioTrack()];
  expect(await video.getMimeType()).toMatch(/^video\/mp4; codecs="avc1.*mp4a/);
  expect([await picture?.getDisplayWidth(), await picture?.getDisplayHeight()]).toEqual([640, 480]);
  expect([await sound?.getNumberOfChannels(), await sound?.getSampleRate()]).toEqual([2, 44_100]);
  expect(await video.computeDuration()).toBeCloseTo(2, 0);
});

test('text typed while the form for a new post is opening appears in the form', async ({ home }) => {
  await home.getByRole('button', { name: 'Criar Postagem' }).first().click();
  await home.keyboard.type('Bom dia a todos!');
  await expect(home.getByRole('textbox', { name: 'Texto' })).toHaveValue('Bom dia a todos!');
});

test('the form keeps the text and the photo when the server rejects the post', async ({ home, sandbox }) => {
  sandbox.faults.addFault({ call: 'POST /nuvra/createTextPost', status: 500, times: 1 });
  await openComposer(home);
  await home.keyboard.type('Bom dia!');
  await attach(home, filePath('photo.jpg'));
  await share(home);
  await expect(home.getByText('Erro ao publicar')).toBeVisible();
  await expect(home.getByRole('textbox', { name: 'Texto' })).toHaveValue('Bom dia!');
  await share(home);
  await expect(composer(home)).toHaveCount(0);
  expect(postsWithUploads(sandbox)).toMatchObject([{ text: 'Bom dia!' }]);
});

test('the user can remove a photo or video from a new post', async ({ home, sandbox }) => {
  await openComposer(home);
  await home.keyboard.type('Bom dia!');
  await attach(home, filePath('clip.webm'));
  await home.getByRole('button', { name: 'Remover Vídeo' }).click();
  await attach(home, filePath('photo.jpg'));
  await home.getByRole('button', { name: 'Remover Foto' }).click();
  await expect(home.getByRole('button', { name: 'Abrir Galeria' })).toBeVisible();
  await share(home);
  await expect(composer(home)).toHaveCount(0);
  expect(everyPost(sandbox)[0]).toMatchObject({ text: 'Bom dia!' });
  expect(postsWithUploads(sandbox)).toHaveLength(0);
});

test('the draft of a post is restored after the user has signed in again', async ({ home, sandbox }) => {
  const [ana] = sandbox.company.people;
  await openComposer(home);
  await home.keyboard.type('Bom dia!');
  await endSessionBefore(home, '/nuvra/createTextPost', sandbox, ana.id);
  await share(home);
  await home.locator('ion-alert').getByRole('button', { name: 'OK' }).click();
  await signIn(home);
  await openComposer(home);
  await expect(home.getByRole('textbox', { name: 'Texto' })).toHaveValue('Bom dia!');

  await openAs(home, sandbox, demoUsers.manager);
  await openComposer(home);
  await expect(home.getByRole('textbox', { name: 'Texto' })).toHaveValue('');
});

test("sharing again after a failed photo upload doesn't create a second post", async ({ home, sandbox }) => {
  const before = everyPost(sandbox).length;
  sandbox.faults.addFault({ call: 'POST /storage/upload/nuvraMedia', status: 500, times: 2 });
  const failToShare = async () => {
    await openComposer(home);
    await attach(home, filePath('photo.jpg'));
    await share(home);
    await expect(home.getByText('O arquivo não foi enviado')).toBeVisible();
    expect(everyPost(sandbox)).toHaveLength(before + 1);
  };

  await failToShare();
  await home.getByRole('button', { name: 'Cancelar' }).click();
  await expect(composer(home)).toHaveCount(0);
  expect(everyPost(sandbox)).toHaveLength(before);

  await failToShare();
  await share(home);
  await expect(composer(home)).toHaveCount(0);
  expect(everyPost(sandbox)).toHaveLength(before + 1);
  expect(postsWithUploads(sandbox)).toHaveLength(1);
});

for (const [name, message] of [
  ['FILME.MP4', 'Erro ao converter o vídeo'],
  ['removido.jpg', 'Não foi possível ler a imagem'],
]) {
  test(`attaching the damaged file ${name} shows an error`, async ({ home }) => {
    await openComposer(home);
    await home.keyboard.type('Olhem isto');
    await attach(home, { name, mimeType: '', buffer: Buffer.from('no picture at all') });
    await expect(home.getByText(message)).toBeVisible();
    await expect(home.getByRole('textbox', { name: 'Texto' })).toHaveValue('Olhem isto');
    await expect(home.getByRole('button', { name: 'Abrir Galeria' })).toBeVisible();
  });
}

test('a BMP picture is converted to JPEG', async ({ home, sandbox }) => {
  const bitmap = 'Qk06AAAAAAAAADYAAAAoAAAAAQAAAAEAAAABABgAAAAAAAQAAAATCwAAEwsAAAAAAAAAAAAA////AA==';
  await openComposer(home);
  await attach(home, { name: 'ponto.bmp', mimeType: '', buffer: Buffer.from(bitmap, 'base64') });
  await share(home);
  await expect(composer(home)).toHaveCount(0);
  const [{ file: stored }] = postsWithUploads(sandbox);
  const answer = await fetch(sandbox.responses.addSignatureToUrl(stored?.url ?? ''));
  expect(
    Buffer.from(await answer.arrayBuffer())
      .subarray(0, 3)
      .toString('hex'),
  ).toBe('ffd8ff');
});

test("a link without a preview can't be added to a post", async ({ home }) => {
  await openComposer(home);
  await home.getByRole('button', { name: 'Inserir Link' }).click();
  const [address, save] = [
    home.getByRole('textbox', { name: 'Link' }),
    home.getByRole('button', { name: 'Salvar' }),
  ];
  await address.fill('https://jornal.example.com/');
  await home.getByRole('button', { name: 'Validar' }).click();
  await expect(save).toBeEnabled();
  await address.fill('javascript:alert(1)');
  await home.getByRole('button', { name: 'Validar' }).click();
  await expect(home.getByText('Não foi possível obter informações do link')).toBeVisible();
  await expect(save).toBeDisabled();
});
