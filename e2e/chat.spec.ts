import type { Page } from '@playwright/test';
import { Chats } from '../sandbox/features/chat/chats.ts';
import { findChromium } from '../scripts/chromium.ts';
import {
  chooseFiles,
  choosePerson,
  demoUsers,
  expect,
  filePath,
  loseResponse,
  openAs,
  test,
} from './fixtures';

// Simulates a computer with a microphone. The window is wide enough to show the list and a conversation side by side.
test.use({
  viewport: { width: 1280, height: 800 },
  isMobile: false,
  hasTouch: false,
  permissions: ['microphone'],
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

test.beforeEach(({ page, sandbox }) => openAs(page, sandbox, demoUsers.ordinary, '/message'));

const thread = (page: Page) => page.locator('page-message-detail').last();
const bubbles = (page: Page) => thread(page).locator('app-post-bubble');
const bar = (page: Page) => thread(page).getByRole('textbox', { name: 'Digite a mensagem...' });
const conversation = (page: Page, name: string) => page.locator('app-conversation-row', { hasText: name });

async function openChat(page: Page, name: string) {
  await conversation(page, name).click();
  await expect(bubbles(page).last()).toBeVisible();
}

async function write(page: Page, text: string) {
  await bar(page).fill(text);
  await bar(page).press('Enter');
}

async function attach(page: Page, source: string) {
  await thread(page).getByRole('button', { name: 'Anexar' }).click();
  await page.getByRole('button', { name: source }).click();
}

const attachFile = (page: Page, source: string, file: Parameters<typeof chooseFiles>[2]) =>
  chooseFiles(page, () => attach(page, source), file);

/** Returns the last eight messages from top to bottom: the text of each message, or the kind of its file. */
const order = (page: Page) =>
  bubbles(page).evaluateAll((rows) =>
    rows
      .map(
        (row) =>
          row.querySelector('.activity-description')?.textContent ??
          row.querySelector('app-post-attachment')?.innerHTML.match(/<audio|foto|[\w-]+\.txt/)?.[0],
      )
      .slice(-8),
  );

test('both users see the same messages in the same order after the server was unreachable', async ({
  page: home,
  sandbox,
  colleague,
}) => {
  test.slow();
  const bruno = await colleague(demoUsers.manager, '/message');
  await openChat(home, 'Bruno Lima');
  await openChat(bruno, 'Ana Souza');
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(2);

  await bar(home).pressSequentially('Oi');
  await expect(thread(bruno).getByText('Ana está digitando…')).toBeVisible();
  await write(home, 'Olha a <b>foto</b>:');
  await expect(bubbles(bruno).last()).toContainText('Olha a <b>foto</b>:');
  await attachFile(home, 'Abrir Galeria', filePath('photo.jpg'));
  await expect(bubbles(bruno).last().getByRole('button', { name: 'Abrir foto' })).toBeVisible();
  await expect(bar(home)).toBeFocused();
  await attach(bruno, 'Gravar Áudio');
  const recorder = bruno.locator('app-camera-view');
  await recorder.getByRole('button', { name: 'Gravar Áudio' }).click();
  await expect(recorder.getByRole('timer')).toHaveText(/00:0[1-9]/);
  await recorder.getByRole('button', { name: 'Parar' }).click();
  await expect(bubbles(home).last().locator('audio')).toBeVisible();

  // From here on, the server can't be reached.
  sandbox.faults.addFault({ call: '', status: 503 });
  sandbox.live.closeAllSockets();
  await write(home, 'Chegou?');
  await expect(home.getByText('Erro de conexão ao enviar mensagem')).toBeVisible();
  // The failed message is restored to the message field, with a new line for the user's next text.
  await expect(bar(home)).toHaveValue('Chegou?\n');
  await expect(bubbles(home).filter({ hasText: 'Chegou?' })).toHaveCount(0);
  sandbox.faults.removeAllFaults();
  // The colleague sends a message before the app has reconnected its websocket.
  sandbox.get(Chats).sendChatMessage(1, sandbox.company.people[1], 'Cheguei agora');

  await expect(bubbles(home).filter({ hasText: 'Cheguei agora' })).toBeVisible();
  await bar(home).press('Enter');
  await expect(bubbles(bruno).last()).toContainText('Chegou?');
  await attachFile(bruno, 'Escolher Documento', {
    name: 'pauta.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('1. Piloto'),
  });
  await expect(bubbles(home).last()).toContainText('pauta.txt');
  await expect(bubbles(home).locator('ion-spinner')).toHaveCount(0);
  expect((await order(home)).slice(-6)).toEqual([
    'Olha a <b>foto</b>:',
    'foto',
    '<audio',
    'Cheguei agora',
    'Chegou?',
    'pauta.txt',
  ]);
  expect(await order(bruno)).toEqual(await order(home));
});

test('unsent messages are sent in the same order when the user opens the app again', async ({
  page: home,
  sandbox,
}) => {
  await openChat(home, 'Bruno Lima');
  // The server responds to each message only after 4 seconds.
  sandbox.faults.addFault({ call: 'POST /chat/post', delay: 4_000 });
  for (const text of ['Um', 'Dois', 'Três']) await write(home, text);
  await expect(bubbles(home)).toContainText(['Um', 'Dois', 'Três']);
  await home.goto(`${sandbox.url}/nuvra`);
  sandbox.faults.removeAllFaults();
  const { posts } = sandbox.get(Chats).getChat(1, sandbox.company.getPersonByUsername(demoUsers.ordinary));
  const said = () => posts.slice(-3).map(({ content }) => content);
  await expect.poll(said).toEqual(['Um', 'Dois', 'Três']);
  await home.goto(`${sandbox.url}/message`);
  await openChat(home, 'Bruno Lima');
  await write(home, 'Quatro');
  await expect(bubbles(home).locator('ion-spinner')).toHaveCount(0);
  await expect.poll(said).toEqual(['Dois', 'Três', 'Quatro']);
});

test("if one of two identical messages can't be sent, only one returns to the message field", async ({
  page: home,
  sandbox,
}) => {
  await openChat(home, 'Bruno Lima');
  const release = sandbox.faults.delayRequestsUntilReleased({
    call: 'POST /chat/post',
    status: 503,
    times: 1,
  });
  for (const text of ['Sim', 'Sim']) await write(home, text);
  release();
  await expect(home.getByText('Erro de conexão ao enviar mensagem')).toBeVisible();
  await expect(bubbles(home).locator('ion-spinner')).toHaveCount(0);
  await expect(bubbles(home).getByText('Sim', { exact: true })).toHaveCount(1);
  await expect(bar(home)).toHaveValue('Sim\n');
});

test("the app doesn't send a message twice when the server's response was lost", async ({
  page: home,
  sandbox,
}) => {
  sandbox.faults.addFault({ call: 'GET /chat/1?', status: 503 });
  await conversation(home, 'Bruno Lima').click();
  await expect(thread(home).getByRole('button', { name: 'Tentar novamente' })).toBeVisible();
  sandbox.faults.removeAllFaults();
  await loseResponse(home, '/chat/post');
  await write(home, 'Uma vez');
  await expect(bubbles(home).last()).toContainText('Uma vez');
  await expect(bubbles(home).locator('ion-spinner')).toHaveCount(0);
  await expect(bar(home)).toHaveValue('');
  await home.reload();
  await openChat(home, 'Bruno Lima');
  // Wait for 4 seconds. In this time, the app would send an unsent message again.
  await home.waitForTimeout(4_000);
  await expect(bubbles(home).getByText('Uma vez')).toHaveCount(1);
  await expect(bar(home)).toHaveValue('');
});

test('a conversation keeps the focus when a new message moves it to the top of the list', async ({
  page: home,
  sandbox,
}) => {
  const { company } = sandbox;
  const [ana] = company.people;
  const chats = sandbox.get(Chats);
  const lastChat = chats.listChatsOf(ana).at(-1)!;
  const sender = company.people.find(({ id }) => id !== ana.id && lastChat.memberIds.includes(id))!;
  const rows = home.locator('app-conversation-row');
  const name = await rows.last().locator('h3').textContent();
  const openButton = conversation(home, name!).locator('ion-item button');
  await openButton.focus();
  chats.sendChatMessage(lastChat.id, sender, 'Até já');
  await expect(rows.first()).toContainText('Até já');
  await expect(openButton).toBeFocused();
  await home.keyboard.press('Enter');
  await expect(bar(home)).toBeVisible();
});

test('messages that arrive without a websocket are displayed even if the server first returns stale data', async ({
  page: home,
  sandbox,
}) => {
  sandbox.faults.addFault({ behind: 2_000 });
  await openChat(home, 'Bruno Lima');
  const [ana, bruno] = [demoUsers.ordinary, demoUsers.manager].map((name) =>
    sandbox.company.getPersonByUsername(name),
  );
  const data = {
    chatId: sandbox.get(Chats).findOrCreateChat(ana, [ana, bruno]).id,
    content: 'Você viu?',
    attachment: {},
  };
  const headers = { authorization: `Bearer ${sandbox.sessions.createSession(bruno)}` };
  sandbox.live.closeAllSockets();
  expect((await home.request.post(`${sandbox.url}/api/chat/post`, { headers, data })).ok()).toBe(true);
  await expect(bubbles(home).last()).toContainText('Você viu?');
});

test('the list of conversations shows the latest message while the server returns stale data', async ({
  page: home,
  sandbox,
  colleague,
}) => {
  const [ana, ...others] = sandbox.company.people;
  const newcomer = others.at(-1)!;
  sandbox.get(Chats).findOrCreateChat(newcomer, [newcomer, ana]);
  const newcomerPage = await colleague(newcomer.username, '/message');
  await conversation(newcomerPage, 'Ana Souza').click();
  await expect(conversation(home, 'Bruno Lima')).toBeVisible();
  sandbox.faults.addFault({ behind: 2_000 });
  await write(newcomerPage, 'Cheguei hoje');
  const row = home.locator('app-conversation-row').first();
  await expect(row).toContainText('Cheguei hoje');
  await row.click();
  await write(home, 'Boas-vindas!');
  await expect(row).toContainText('Boas-vindas!');
  // The reply stays in the list while the server returns stale data.
  for (let i = 0; i < 20; i++) {
    await home.waitForTimeout(200);
    expect(await row.textContent()).toContain('Boas-vindas!');
  }
});

for (const network of ['slow', 'offline for a moment'])
  test(`a text about a photo arrives after the photo while the network is ${network}`, async ({
    page: home,
    sandbox,
  }) => {
    const { posts } = sandbox.get(Chats).getChat(1, sandbox.company.getPersonByUsername(demoUsers.ordinary));
    await openChat(home, 'Bruno Lima');
    const finishUpload = sandbox.faults.delayRequestsUntilReleased({
      call: 'POST /storage/uploadChatAttachment',
    });
    await attachFile(home, 'Abrir Galeria', filePath('photo.jpg'));
    await thread(home).locator('app-upload-rows ion-item').waitFor();
    await write(home, 'Foi assim');
    await home.context().setOffline(network !== 'slow');
    await home.waitForTimeout(1_000);
    await home.context().setOffline(false);
    finishUpload();
    await expect
      .poll(() => posts.slice(-2).map(({ content, attachment }) => content || attachment?.mimeType))
      .toEqual(['image', 'Foi assim']);
    await expect(bar(home)).toHaveValue('');
  });

test('the user can send a file again after the first attempt has failed', async ({ page: home, sandbox }) => {
  await openChat(home, 'Bruno Lima');
  sandbox.faults.addFault({ call: 'POST /chat/post', status: 503, delay: 500 });
  await attachFile(home, 'Escolher Documento', {
    name: 'ata.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('1. Piloto'),
  });
  await openChat(home, 'Carla Mendes');
  await expect(home.getByText('Erro de conexão ao enviar mensagem')).toBeVisible();
  sandbox.faults.removeAllFaults();
  await expect(thread(home).getByRole('button', { name: 'Tentar novamente' })).toHaveCount(0);
  await openChat(home, 'Bruno Lima');
  await thread(home).getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(bubbles(home).last()).toContainText('ata.txt');
  await expect(thread(home).locator('app-upload-rows ion-item')).toHaveCount(0);
});

test('without a network, an attached file is displayed until it is sent, and a text is restored at once', async ({
  page: home,
}) => {
  await openChat(home, 'Bruno Lima');
  await thread(home).getByRole('button', { name: 'Anexar' }).click();
  const chooseDocument = home.getByRole('button', { name: 'Escolher Documento' });
  await chooseDocument.waitFor();
  await home.context().setOffline(true);
  await expect(thread(home).getByText('Aguardando Conexão de Rede')).toBeVisible();
  const file = { name: 'ata.txt', mimeType: 'text/plain', buffer: Buffer.from('1. Piloto') };
  await chooseFiles(home, () => chooseDocument.click(), file);
  const waitingFile = thread(home).locator('app-upload-rows').getByText('ata.txt');
  await expect(waitingFile).toBeVisible();
  await write(home, 'Foi assim');
  await expect(home.getByText('Erro de conexão ao enviar mensagem')).toBeVisible({ timeout: 5_000 });
  await expect(bar(home)).toHaveValue(/Foi assim/);
  await home.context().setOffline(false);
  await expect(bubbles(home).last()).toContainText('ata.txt');
  await expect(waitingFile).toHaveCount(0);
});

test('a file that was not sent before the app closed is sent after the next start', async ({
  page: home,
  sandbox,
}) => {
  const attachText = (name: string) =>
    attachFile(home, 'Escolher Documento', {
      name,
      mimeType: 'text/plain',
      buffer: Buffer.from('1. Piloto'),
    });
  await openChat(home, 'Bruno Lima');
  sandbox.faults.addFault({ call: 'POST /storage/uploadChatAttachment', status: 503 });
  await attachText('ata.txt');
  await expect(thread(home).getByText('Sem conexão: o envio continua sozinho')).toBeVisible();
  home.on('dialog', (question) => void question.accept());
  await home.goto(`${sandbox.url}/nuvra`);
  sandbox.faults.removeAllFaults();
  const { posts } = sandbox.get(Chats).getChat(1, sandbox.company.getPersonByUsername(demoUsers.ordinary));
  await expect.poll(() => posts.at(-1)?.attachment?.name).toBe('ata.txt');
  await home.goto(`${sandbox.url}/message`);
  await openChat(home, 'Bruno Lima');
  await expect(bubbles(home).last()).toContainText('ata.txt');

  sandbox.faults.addFault({ call: 'POST /chat/post', delay: 3_000 });
  const sent = home.waitForRequest('**/chat/post');
  await attachText('pauta.txt');
  await sent;
  await home.reload();
  sandbox.faults.removeAllFaults();
  await openChat(home, 'Bruno Lima');
  await expect(bubbles(home).last()).toContainText('pauta.txt');
  await expect(thread(home).locator('app-upload-rows ion-item')).toHaveCount(0);
  await home.waitForTimeout(3_500);
  await expect(bubbles(home).getByText('pauta.txt')).toHaveCount(1);
});

test("a new message doesn't scroll the conversation while the user reads older messages", async ({
  page: home,
  sandbox,
}) => {
  const chats = sandbox.get(Chats);
  const [ana, bruno] = sandbox.company.people;
  for (let i = 0; i < 500; i++) chats.sendChatMessage(1, bruno, `Mensagem ${i}`);
  await openChat(home, 'Bruno Lima');
  await expect(bubbles(home).last()).toContainText('Mensagem 499');
  await expect(bubbles(home).last()).toBeInViewport();

  // When the bar with the favourites appears, the messages move up, away from the mouse.
  await home.getByLabel('Favoritos').waitFor();
  await bubbles(home).last().hover();
  const first = bubbles(home).filter({ hasText: 'Mensagem 460' });
  await expect(async () => {
    await home.mouse.wheel(0, -400);
    await expect(first).toBeInViewport({ timeout: 500 });
  }).toPass();
  await home.waitForTimeout(1_000);
  const place = await first.boundingBox();
  chats.sendChatMessage(1, bruno, 'Está aí?');
  const down = thread(home).getByRole('button', { name: 'Novas mensagens: 1' });
  await expect(down).toBeVisible();
  expect(await first.boundingBox()).toEqual(place);
  await down.click();
  await expect(bubbles(home).last()).toContainText('Está aí?');
  await expect(bubbles(home).last()).toBeInViewport();
  await expect(down).toHaveCount(0);
  await expect.poll(() => chats.countUnreadMessages(chats.getChat(1, ana), ana)).toBe(0);
});

test('messages that arrive while the user is away are marked as new', async ({ page: home, sandbox }) => {
  const chats = sandbox.get(Chats);
  const [, bruno] = sandbox.company.people;
  await openChat(home, 'Bruno Lima');
  await home.context().setOffline(true);
  sandbox.live.closeAllSockets();
  for (const text of ['Chegou?', 'Me avisa']) chats.sendChatMessage(1, bruno, text);
  await home.context().setOffline(false);
  await expect(thread(home).locator('.mark.new + app-post-bubble')).toContainText('Chegou?');
});

test('a new message increases the unread counters of the conversation and of the menu', async ({
  page: home,
  sandbox,
}) => {
  const pod = home.getByRole('navigation', { name: 'Favoritos' }).getByRole('button', { name: 'Mensagens' });
  await expect(conversation(home, 'Bruno Lima').locator('ion-badge')).toHaveText('2');
  await expect(pod).toContainText('5');
  sandbox.get(Chats).sendChatMessage(1, sandbox.company.people[1], 'Mais uma');
  await expect(conversation(home, 'Bruno Lima').locator('ion-badge')).toHaveText('3');
  await expect(pod).toContainText('6');
  await conversation(home, 'Bruno Lima').click();
  await expect(conversation(home, 'Bruno Lima').locator('ion-badge')).toHaveCount(0);
  await expect(pod).toContainText('3');

  await thread(home).getByRole('button', { name: 'Perfil' }).click();
  await expect(home.locator('page-directory-detail')).toBeVisible();
  await conversation(home, 'Bruno Lima').click();
  await expect(home.locator('page-directory-detail')).toHaveCount(0);
  await expect(bar(home)).toBeVisible();
});

test('screen readers announce a message with the same text as the last one, and other conversations', async ({
  page: home,
  sandbox,
}) => {
  const chats = sandbox.get(Chats);
  const [, bruno, carla] = sandbox.company.people;
  await openChat(home, 'Bruno Lima');
  const announcement = home.getByRole('status').locator('span');
  // Only messages from the websocket are announced.
  await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(1);
  chats.sendChatMessage(1, bruno, 'Oi');
  await expect(announcement).toHaveText('Bruno Lima: Oi');
  const first = await announcement.elementHandle();
  chats.sendChatMessage(1, bruno, 'Oi');
  // Screen readers announce new elements, but not an element whose text stays the same.
  await expect.poll(() => first?.evaluate((element) => element.isConnected)).toBe(false);
  await expect(announcement).toHaveText('Bruno Lima: Oi');
  chats.sendChatMessage(2, carla, 'Tudo pronto');
  await expect(announcement.filter({ hasText: 'Carla Mendes: Tudo pronto' })).toHaveCount(1);
});

test("a second window doesn't send the pending messages of the first window again", async ({
  context,
  sandbox,
}) => {
  await context.addInitScript(() => delete (Navigator.prototype as { locks?: LockManager }).locks);
  const page = await context.newPage();
  await openAs(page, sandbox, demoUsers.ordinary, '/message');
  await openChat(page, 'Bruno Lima');
  const release = sandbox.faults.delayRequestsUntilReleased({ call: 'POST /chat/post' });
  await write(page, 'Uma vez');
  const sent = () => sandbox.get(Chats).getChat(1, sandbox.company.people[0]).posts.slice(-2);
  const other = await context.newPage();
  await other.goto(`${sandbox.url}/message`);
  await openChat(other, 'Bruno Lima');
  // Wait for 1.5 seconds. In this time, the second window would send the message, too.
  await other.waitForTimeout(1_500);
  release();
  await expect(bubbles(other).last()).toContainText('Uma vez');
  await other.waitForTimeout(500);
  expect(sent().map(({ content }) => content)).toEqual(['Vamos almoçar e combinar o piloto?', 'Uma vez']);
});

test('the text of a message can be selected with the mouse', async ({ page }) => {
  await openChat(page, 'Bruno Lima');
  await bubbles(page).last().locator('.activity-description').click({ clickCount: 3 });
  expect(await page.evaluate(() => getSelection()?.toString())).toContain('Vamos almoçar');
});

test('a user can create, rename and leave a group', async ({ page: home, colleague }) => {
  const bruno = await colleague(demoUsers.manager, '/message');
  await home.getByRole('button', { name: 'Nova Conversa' }).click();
  const form = home.locator('page-message-form');
  for (const name of ['Bruno Lima', 'Carla Mendes'])
    await choosePerson(form.getByRole('button', { name: 'Adicionar' }), name);
  await home.keyboard.press('Escape');
  await expect(home.getByText('Toque em Cancelar para sair sem salvar')).toBeVisible();
  await expect(form.getByRole('button', { name: 'Salvar' })).toBeDisabled();
  const name = form.getByRole('textbox', { name: 'Nome' });
  await name.fill('Festa junina');
  await loseResponse(home, '/chat/');
  await name.press('Enter');
  await expect(thread(home).getByText('Ana Souza criou a conversa')).toBeVisible();
  await conversation(bruno, 'Festa Junina').click();

  await thread(home).getByRole('button', { name: 'Membros' }).click();
  const members = home.locator('page-message-member-list');
  await members.getByRole('button', { name: 'Editar' }).click();
  await home.getByRole('button', { name: 'Alterar nome da conversa' }).click();
  await home.getByRole('alertdialog').getByRole('textbox').fill('Festa & fogueira');
  await home.getByRole('alertdialog').getByRole('button', { name: 'Salvar' }).click();
  await expect(members.getByText('Festa & Fogueira')).toBeVisible();
  await expect(conversation(home, 'Festa & Fogueira')).toBeVisible();
  await thread(bruno).getByRole('button', { name: 'Membros' }).click();
  const ana = bruno.locator('page-message-member-list').getByText('Ana Souza');
  await ana.waitFor();
  await members.getByRole('button', { name: 'Sair', exact: true }).click();
  await expect(members).toHaveCount(0);
  await expect(conversation(home, 'Bruno Lima')).toBeVisible();
  await expect(conversation(home, 'Festa')).toHaveCount(0);
  await bruno.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(ana).toHaveCount(0);
  await bruno.goBack();
  await expect(thread(bruno).getByText('Ana Souza saiu da conversa', { exact: true })).toBeVisible();
});

test("renaming a group succeeds even if the server's response was lost", async ({ page: home, sandbox }) => {
  await openChat(home, 'Almoço de Sexta');
  await thread(home).getByRole('button', { name: 'Membros' }).click();
  const members = home.locator('page-message-member-list');
  await loseResponse(home, '/chat/*/addUser/*');
  await choosePerson(members.getByRole('button', { name: 'Adicionar' }), 'Rafaela');
  await expect(members.getByText('Rafaela')).toBeVisible();

  await loseResponse(home, '/chat/*/updateName?*');
  await members.getByRole('button', { name: 'Editar' }).click();
  await home.getByRole('button', { name: 'Alterar nome da conversa' }).click();
  await home.getByRole('alertdialog').getByRole('textbox').fill('Feijoada');
  await home.getByRole('alertdialog').getByRole('button', { name: 'Salvar' }).click();
  await expect(members.getByText('Feijoada')).toBeVisible();

  // The response to leaving the group is lost. The app then checks whether the user has left. The first check fails,
  // too.
  await loseResponse(home, '/chat/*/status/EXCLUDED');
  sandbox.faults.addFault({ call: 'GET /chat/list', status: 503, times: 1 });
  await members.getByRole('button', { name: 'Sair', exact: true }).click();
  await expect(members).toHaveCount(0);
  await expect(conversation(home, 'Bruno Lima')).toBeVisible();
  await expect(conversation(home, 'Feijoada')).toHaveCount(0);
});

test.describe('on a phone', () => {
  test.use({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    permissions: ['clipboard-read', 'clipboard-write'],
  });

  test('the button for new messages scrolls to the last message', async ({ page: home, sandbox }) => {
    const say = (first: number, last: number) => {
      for (let i = first; i <= last; i++)
        sandbox.get(Chats).sendChatMessage(1, sandbox.company.people[1], `Mensagem ${i}`);
    };
    const last = (i: number) => bubbles(home).filter({ hasText: `Mensagem ${i}` });
    const lookElsewhere = async (meanwhile: () => void) => {
      await thread(home).getByRole('button', { name: 'Perfil' }).click();
      await home.locator('page-directory-detail ion-back-button').waitFor();
      meanwhile();
      await home.goBack();
    };
    say(1, 70);
    await openChat(home, 'Bruno Lima');
    await last(70).hover();
    await expect(async () => {
      await home.mouse.wheel(0, -450);
      await expect(last(30)).toBeInViewport({ timeout: 300 });
    }).toPass();
    await lookElsewhere(() => say(71, 75));
    const news = thread(home).getByRole('button', { name: 'Novas mensagens: 5' });
    await news.click({ trial: true });
    // Simulates a slow browser, which reports an earlier scroll movement only after the tap on the button.
    await news.evaluate((button: HTMLElement) => {
      const content = document.querySelector('page-message-detail ion-content');
      content?.shadowRoot?.querySelector('.inner-scroll')?.scrollBy({ top: -40, behavior: 'instant' });
      button.click();
    });
    await home.waitForTimeout(1_000);
    await expect(last(75)).toBeInViewport({ ratio: 1 });
    await lookElsewhere(() => say(76, 80));
    await home.waitForTimeout(1_000);
    await expect(last(80)).toBeInViewport({ ratio: 1 });
  });

  test("on an iPhone, older messages don't change the scroll position while a finger moves the list", async ({
    page: home,
    sandbox,
  }) => {
    // Only the browsers of iPhones and iPads support this property.
    await home.addInitScript(() => {
      const supports = CSS.supports.bind(CSS) as (...condition: string[]) => boolean;
      CSS.supports = (...condition: string[]) =>
        condition[0] === '-webkit-touch-callout' || supports(...condition);
    });
    await home.reload();
    for (let i = 1; i <= 60; i++)
      sandbox.get(Chats).sendChatMessage(1, sandbox.company.people[0], `Mensagem ${i}`);
    const release = sandbox.faults.delayRequestsUntilReleased({ call: 'GET /chat/1?first=20' });
    await openChat(home, 'Bruno Lima');
    const message = bubbles(home).filter({ hasText: 'Mensagem 44' });
    const content = thread(home).locator('ion-content');
    const getPositions = async () => ({
      message: Math.round((await message.boundingBox())!.y),
      scrollTop: await content.evaluate(async (element: HTMLIonContentElement) =>
        Math.round((await element.getScrollElement()).scrollTop),
      ),
    });
    await bubbles(home).last().hover();
    await expect(async () => {
      await home.mouse.wheel(0, -300);
      await expect(message).toBeInViewport({ timeout: 300 });
    }).toPass();
    await home.waitForTimeout(1_000);

    const finger = [{ identifier: 0, clientX: 200, clientY: 400 }];
    await message.dispatchEvent('touchstart', {
      touches: finger,
      targetTouches: finger,
      changedTouches: finger,
    });
    const before = await getPositions();
    release();
    await expect(bubbles(home).filter({ hasText: 'Mensagem 35' })).toBeAttached();
    // The page measures the older messages after they were drawn.
    await home.waitForTimeout(500);
    expect(await getPositions()).toEqual(before);
    await message.dispatchEvent('touchend', { changedTouches: finger });
    await expect.poll(async () => (await getPositions()).scrollTop).toBeGreaterThan(before.scrollTop);
    expect((await getPositions()).message).toBe(before.message);
  });

  test('a conversation stays at its end if messages become shorter and then longer', async ({
    page: home,
    sandbox,
  }) => {
    for (let i = 1; i <= 20; i++)
      sandbox.get(Chats).sendChatMessage(1, sandbox.company.people[1], `Mensagem ${i}`);
    await openChat(home, 'Bruno Lima');
    await expect(bubbles(home).last()).toBeInViewport({ ratio: 1 });
    await home.waitForTimeout(1_000);
    // The browser scrolls up because the list becomes shorter, but reports this only after the list has grown again.
    await bubbles(home)
      .nth(-2)
      .evaluate(async (message) => {
        const style = message.parentElement!.style;
        await new Promise(requestAnimationFrame);
        style.height = '0';
        await new Promise((resolve) => setTimeout(resolve));
        style.height = '900px';
      });
    await expect(bubbles(home).last()).toBeInViewport({ ratio: 1 });
  });

  test('a message is displayed when the user returns, even if it was sent after the user had left', async ({
    page: home,
    sandbox,
  }) => {
    sandbox.faults.addFault({ behind: 2_000 });
    await openChat(home, 'Bruno Lima');
    const release = sandbox.faults.delayRequestsUntilReleased({ call: 'POST /chat/post' });
    await bar(home).fill('Já volto');
    await thread(home).getByRole('button', { name: 'Enviar' }).click();
    await home.goBack();
    await expect(thread(home)).toHaveCount(0);
    const response = home.waitForResponse('**/api/chat/post');
    release();
    await response;
    await conversation(home, 'Bruno Lima').click();
    await expect(bubbles(home).last()).toContainText('Já volto');
    await expect(bubbles(home).locator('ion-spinner')).toHaveCount(0);
  });

  test('a long press on a message opens a menu that can copy its text', async ({ page: home }) => {
    await openChat(home, 'Bruno Lima');
    const bubble = bubbles(home).last().locator('.bubble');
    // Wait until the page has stopped sliding in.
    await bubble.click({ trial: true });
    const { x, y } = (await bubble.boundingBox())!;
    const touch = await home.context().newCDPSession(home);
    const touchPoints = [{ x: x + 20, y: y + 20 }];
    await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
    await home.getByRole('button', { name: 'Copiar texto' }).waitFor();
    await home.waitForTimeout(600);
    await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await home.waitForTimeout(200);
    await home.getByRole('button', { name: 'Copiar texto' }).click();
    await expect(home.getByText('Texto copiado')).toBeVisible();
    expect(await home.evaluate(() => navigator.clipboard.readText())).toBe(
      'Vamos almoçar e combinar o piloto?',
    );
  });
});
