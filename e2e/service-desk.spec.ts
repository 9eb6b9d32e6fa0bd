import type { Locator, Page } from '@playwright/test';
import { Chats } from '../sandbox/features/chat/chats.ts';
import { catalogue } from '../sandbox/features/service-desk/catalogue.ts';
import { TicketStore } from '../sandbox/features/service-desk/desk.ts';
import {
  chooseFiles,
  demoUsers,
  expect,
  filePath,
  loseNetwork,
  loseResponse,
  readStoredDrafts,
  test,
} from './fixtures';

async function chooseOption(page: Page, field: string, option: string) {
  await page.locator('page-service-desk-form ion-select', { hasText: field }).last().click();
  const alert = page.locator('ion-alert');
  await alert.getByText(option, { exact: true }).click();
  await alert.getByRole('button', { name: 'Selecionar' }).click();
  await alert.waitFor({ state: 'detached' });
}

async function describeFile(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Descrição do Anexo' }).fill(text);
  await page.locator('ion-alert').getByRole('button', { name: 'Enviar' }).click();
}

const openTicket = (list: Locator, ticket: string) =>
  list.locator('app-ticket-row', { hasText: ticket }).click();

test('a user can create, close and rate a ticket', async ({ home, sandbox, colleague }) => {
  test.slow();
  const tickets = sandbox.get(TicketStore);
  await home.goto(`${sandbox.url}/service-desk-root`);
  await home.getByRole('button', { name: 'Solicitar' }).click();
  await chooseOption(home, 'Serviço', 'Tecnologia');
  await chooseOption(home, 'Serviço/opção', 'Equipamentos');
  await chooseOption(home, 'Categoria 1', 'Notebook');
  const form = home.locator('page-service-desk-form');
  await form.getByRole('button', { name: 'Enviar' }).click();
  await home.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(form.getByRole('button', { name: 'Categoria 2' })).toBeFocused();
  await chooseOption(home, 'Categoria 2', 'Novo equipamento');
  // Selecting the same category again must not reset the subcategory.
  await chooseOption(home, 'Categoria 1', 'Notebook');
  await expect(form.locator('.select-text', { hasText: 'Novo equipamento' })).toBeVisible();
  await form
    .getByRole('textbox', { name: 'Descrição do chamado' })
    .fill('Prazo < 5 dias e valor > 10 <b>mil</b>');
  await form.getByRole('button', { name: 'Enviar' }).click();
  await home.locator('ion-alert').getByText('Preencha todos os campos obrigatórios').waitFor();
  await home.getByRole('button', { name: 'OK', exact: true }).click();
  await form.getByText('Padrão').click();
  await form.getByRole('textbox', { name: 'Em que unidade' }).fill('Matriz');

  sandbox.faults.addFault({ call: 'POST /storage/upload/serviceDesk/', status: 500, times: 1 });
  await form.getByRole('button', { name: 'Adicionar' }).click();
  await chooseFiles(home, () => home.getByText('Escolher na Galeria').click(), filePath('photo.jpg'));
  const retryButton = form.getByRole('button', { name: 'Tentar novamente' });
  await retryButton.waitFor();
  // The form must not send the ticket while the upload of its file has failed.
  await form.getByRole('button', { name: 'Enviar' }).click();
  await retryButton.click();
  await describeFile(home, 'O atual');
  await expect(form.getByText('O atual')).toBeVisible();
  sandbox.faults.addFault({ call: 'POST /system/jsonParse', status: 500, times: 1 });
  await form.getByRole('button', { name: 'Enviar' }).click();
  await home.getByText('Erro ao inserir solicitação').waitFor();
  await form.getByRole('button', { name: 'Enviar' }).click();
  await form.waitFor({ state: 'detached' });
  const [ticket] = tickets.listTicketsOf(sandbox.company.getPersonByUsername(demoUsers.ordinary));
  expect(ticket).toMatchObject({
    description: 'Prazo < 5 dias e valor > 10 mil',
    files: [{ descricao: 'O atual' }],
    status: 'APP',
  });

  const managerPage = await colleague(demoUsers.manager, '/service-desk-root');
  await managerPage.getByRole('tab', { name: 'Aprovações Pendentes' }).click();
  await openTicket(managerPage.locator('page-service-desk-pending-solicitation'), String(ticket.id));
  await managerPage.getByRole('button', { name: 'Alterar Status' }).click();
  await managerPage.getByRole('button', { name: 'Aprovar' }).click();
  await managerPage.locator('ion-alert').getByRole('button', { name: 'Enviar' }).click();
  await expect.poll(() => ticket.status).toBe('OP');

  ticket.status = 'RE';
  const approver = sandbox.company.getPersonByUsername(demoUsers.manager);
  expect(() => tickets.changeTicketStatus(ticket, approver, 'CL', '')).toThrow('Sem permissão');
  await home.goto(`${sandbox.url}/service-desk-root`);
  const list = home.locator('page-service-desk');
  await openTicket(list, String(ticket.id));
  await home.getByRole('button', { name: 'Alterar Status' }).click();
  await loseResponse(home, '/system/jsonParse**json=**');
  await home.getByRole('button', { name: 'Solução OK' }).click();
  await home.getByText('Status alterado com sucesso.').waitFor();
  // The row shows the link to the rating only after the list has refreshed.
  const row = list.locator('app-ticket-row', { hasText: String(ticket.id) });
  await row.getByText('Avaliação disponível').click();
  await home.getByRole('button', { name: 'Realizar Pesquisa' }).click();
  const survey = home.locator('page-service-desk-avaliation');
  for (let i = 0; i < 3; i++) await survey.getByRole('radio', { name: 'Ótimo' }).nth(i).click();
  await loseResponse(home, '/system/jsonParse**json=**');
  await survey.getByRole('button', { name: 'Enviar' }).click();
  await expect(home.getByText('Avaliação enviada com sucesso.')).toBeVisible();
  expect(ticket).toMatchObject({ status: 'CL', isRated: true });
});

test('a survey counts as sent if the network fails before the response, and the user sends it again', async ({
  open,
  sandbox,
}) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const [ticket] = sandbox.get(TicketStore).listTicketsOf(ana);
  Object.assign(ticket, { status: 'CL', isRated: false });
  const { id, surveyKind } = ticket;
  const page = await open(
    'ServiceDeskAvaliationPage',
    {
      selectedService: { id, taskId: id, number: `${id}`, title: '', category: '', status: 'CL', surveyKind },
    },
    { as: 'dialog' },
  );
  const survey = page.locator('page-service-desk-avaliation');
  for (let i = 0; i < 3; i++) await survey.getByRole('radio', { name: 'Ótimo' }).nth(i).click();
  const reconnect = await loseNetwork(page, '/system/jsonParse**json=**');
  await survey.getByRole('button', { name: 'Enviar' }).click();
  await expect(page.getByText('O servidor não respondeu')).toBeVisible();
  await reconnect();
  await survey.getByRole('button', { name: 'Enviar' }).click();
  await expect(page.getByText('Avaliação enviada com sucesso.')).toBeVisible();
  expect(ticket.isRated).toBe(true);
});

test("changing a ticket's status updates the list of tickets", async ({ home, sandbox }) => {
  const tickets = sandbox
    .get(TicketStore)
    .listTicketsOf(sandbox.company.getPersonByUsername(demoUsers.ordinary));
  const ticket = tickets.find(({ status }) => status === 'RE')!;
  await home.goto(`${sandbox.url}/service-desk-root`);
  const list = home.locator('page-service-desk');
  const row = list.locator('app-ticket-row', { hasText: String(ticket.id) });
  await row.click();
  await home.getByRole('button', { name: 'Alterar Status' }).click();
  const releaseResponse = sandbox.faults.delayRequestsUntilReleased({ call: 'POST /system/jsonParse' });
  await home.getByRole('button', { name: 'Solução OK' }).click();
  await home.locator('ion-loading').waitFor();
  await home.evaluate(() => history.back());
  releaseResponse();
  await expect(home.getByText('Status alterado com sucesso.')).toBeVisible();
  await expect(row).toContainText('Fechado');

  const waitingTicket = tickets.find(({ status }) => status === 'AEUR')!;
  await openTicket(list, String(waitingTicket.id));
  await home.getByRole('button', { name: 'Alterar Status' }).click();
  await home.getByRole('button', { name: 'Informar ao Analista' }).click();
  waitingTicket.status = 'RE';
  await home.locator('ion-alert').getByRole('button', { name: 'Enviar' }).click();
  await expect(home.getByText('O status do chamado já tinha mudado.')).toBeVisible();
  await expect(list.locator('app-ticket-row', { hasText: String(waitingTicket.id) })).toContainText(
    'Resolvido',
  );

  await openTicket(list, String(waitingTicket.id));
  const detail = home.locator('page-service-desk-detail');
  await expect(detail.locator('app-status-badge')).toHaveText('Resolvido');
  // Wait until the page is visible, because hidden pages don't refresh.
  await expect(detail.locator('ion-badge').first()).toBeInViewport();
  waitingTicket.status = 'CL';
  await home.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(detail.locator('app-status-badge')).toHaveText('Fechado');
});

test("if changing a ticket's status fails, the comment on the change is restored to the message field", async ({
  home,
  sandbox,
}) => {
  const tickets = sandbox
    .get(TicketStore)
    .listTicketsOf(sandbox.company.getPersonByUsername(demoUsers.ordinary));
  const waitingTicket = tickets.find(({ status }) => status === 'AEUR')!;
  await home.goto(`${sandbox.url}/service-desk-root`);
  await openTicket(home.locator('page-service-desk'), String(waitingTicket.id));
  const informAnalyst = async (text: string, beforeSending: () => unknown) => {
    await home.getByRole('button', { name: 'Alterar Status' }).click();
    await home.getByRole('button', { name: 'Informar ao Analista' }).click();
    await home.locator('ion-alert input').fill(text);
    await beforeSending();
    await home.locator('ion-alert').getByRole('button', { name: 'Enviar' }).click();
  };
  await informAnalyst('Pode ser às nove?', () => (waitingTicket.status = 'RE'));
  await expect(home.getByText('O status do chamado já tinha mudado.')).toBeVisible();
  const messageField = home.getByRole('textbox', { name: 'Digite seu comentário...' });
  await expect(messageField).toHaveValue('Pode ser às nove?');
  await expect(home.locator('page-service-desk-detail app-status-badge')).toHaveText('Resolvido');

  waitingTicket.status = 'AEUR';
  await home.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(home.locator('page-service-desk-detail app-status-badge')).toHaveText(
    'Aguardando resposta Cliente',
  );
  sandbox.faults.addFault({ behind: 2_000 });
  await informAnalyst('Combinado!', () => loseResponse(home, '/system/jsonParse**json=**'));
  await expect(home.getByText('Status alterado com sucesso.')).toBeVisible();
  expect(waitingTicket.comments.filter(({ text }) => text === 'Combinado!')).toHaveLength(1);
});

test("a manager can't approve a ticket that was already approved on another device", async ({
  colleague,
  sandbox,
}) => {
  const [ticket] = sandbox
    .get(TicketStore)
    .listTicketsToApprove(sandbox.company.getPersonByUsername(demoUsers.manager));
  const page = await colleague(demoUsers.manager, '/service-desk-root');
  await page.getByRole('tab', { name: 'Aprovações Pendentes' }).click();
  await openTicket(page.locator('page-service-desk-pending-solicitation'), String(ticket.id));
  await page.getByRole('button', { name: 'Alterar Status' }).click();
  await page.getByRole('button', { name: 'Aprovar' }).click();
  await page.locator('ion-alert input').fill('Pode comprar');
  ticket.status = 'OP';
  await page.locator('ion-alert').getByRole('button', { name: 'Enviar' }).click();
  await expect(page.getByText('O status do chamado já tinha mudado.')).toBeVisible();
  await expect(page.getByRole('textbox', { name: 'Digite seu comentário...' })).toHaveValue('Pode comprar');
  await expect(page.getByRole('button', { name: 'Alterar Status' })).toHaveCount(0);
});

test('the typed reason for a rejection is kept when a chat message is opened or the app is closed', async ({
  colleague,
  sandbox,
}) => {
  const [ana, bruno] = sandbox.company.people;
  const [ticket] = sandbox.get(TicketStore).listTicketsToApprove(bruno);
  const page = await colleague(demoUsers.manager, '/service-desk-root');
  await page.getByRole('tab', { name: 'Aprovações Pendentes' }).click();
  await openTicket(page.locator('page-service-desk-pending-solicitation'), String(ticket.id));
  const reason = page.locator('ion-alert input');
  const startRejecting = async () => {
    await page.getByRole('button', { name: 'Alterar Status' }).click();
    await page.getByRole('button', { name: 'Rejeitar' }).click();
  };
  await startRejecting();
  await reason.fill('Sem verba');
  sandbox.get(Chats).sendChatMessage(1, ana, 'Tem um minuto?');
  await page.getByRole('button', { name: 'VER' }).click();
  await expect(page.locator('page-message-detail').getByText('Tem um minuto?')).toBeVisible();
  await expect(reason).toHaveCount(0);
  await page.goBack();
  await startRejecting();
  await expect(reason).toHaveValue('Sem verba');

  // The text is also kept if the app is closed in the middle of typing.
  await reason.fill('Sem verba neste ano');
  await expect.poll(() => readStoredDrafts(page)).toContain('Sem verba neste ano');
  await page.reload();
  await page.getByRole('tab', { name: 'Aprovações Pendentes' }).click();
  await openTicket(page.locator('page-service-desk-pending-solicitation'), String(ticket.id));
  await startRejecting();
  await expect(reason).toHaveValue('Sem verba neste ano');
});

test("a ticket's comments stay visible when the server returns an empty response", async ({
  home,
  sandbox,
}) => {
  const tickets = sandbox
    .get(TicketStore)
    .listTicketsOf(sandbox.company.getPersonByUsername(demoUsers.ordinary));
  const { id, comments } = tickets.find(({ status }) => status === 'AEUR')!;
  const respondWith = (json: unknown) =>
    home.route(/list_(comments|attachment)/, (route) => route.fulfill({ json }));
  const comment = home.locator('page-service-desk-detail').getByText(comments[0].text);
  await home.goto(`${sandbox.url}/service-desk-root`);
  await respondWith(null);
  await openTicket(home.locator('page-service-desk'), String(id));
  await expect(home.getByText('Não há comentários')).toBeVisible();
  await expect(home.getByText('Não há anexos')).toBeVisible();
  await home.unrouteAll();
  await expect.poll(() => sandbox.live.listOnlineUsers()).toHaveLength(1);
  await home.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(comment).toBeVisible();
  await respondWith({ result: null });
  const commentsResponse = home.waitForResponse(/list_comments/);
  await home.evaluate(() => window.dispatchEvent(new Event('focus')));
  await (await commentsResponse).finished();
  await home.waitForTimeout(300);
  await expect(comment).toBeVisible();
});

test('an arrow key selects the next option in a list of choices that is still opening', async ({
  open: openPage,
}) => {
  const page = await openPage('ServiceDeskFormPage', {}, { as: 'dialog' });
  await chooseOption(page, 'Serviço', 'Tecnologia');
  await page.evaluate(() => {
    const arrow = new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true });
    const pressArrow = () => document.activeElement?.dispatchEvent(arrow);
    document.addEventListener('ionAlertDidPresent', pressArrow, { capture: true, once: true });
  });
  await page.getByRole('button', { name: 'Serviço, Tecnologia' }).press('Enter');
  const focused = page.locator('ion-alert [role="radio"]:focus');
  await expect(focused).not.toHaveText('Tecnologia');
  await expect(focused).toBeChecked();
});

test('a list of 300 tickets renders only the rows near the viewport', async ({ home, sandbox }) => {
  const tickets = sandbox.get(TicketStore);
  const person = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  for (let i = 0; i < 300; i++) tickets.open(catalogue[0], { creator: person, affected: person }, '', []);
  await home.goto(`${sandbox.url}/service-desk-root`);
  const rows = home.locator('page-service-desk app-ticket-row');
  await rows.first().waitFor();
  expect(await rows.count()).toBeLessThan(60);
});

test('the list of tickets shows an error while the service desk is unavailable', async ({
  home,
  sandbox,
}) => {
  sandbox.faults.addFault({ call: 'GET /system/jsonParse', status: 502, times: 1 });
  await home.goto(`${sandbox.url}/service-desk-root`);
  await expect(home.getByText('apresentou um erro para listar os chamados')).toBeVisible();
  await home.getByRole('button', { name: 'Tentar novamente' }).click();
  await openTicket(home.locator('page-service-desk'), 'Conserto');
  const messageField = home.getByRole('textbox', { name: 'Digite seu comentário...' });
  sandbox.faults.addFault({ call: 'POST /system/jsonParse', status: 500, times: 1 });
  await messageField.fill('Pode ser às nove?');
  await home.getByRole('button', { name: 'Enviar' }).click();
  await expect(home.getByText('Erro ao inserir comentário')).toBeVisible();
  await expect(messageField).toHaveValue('Pode ser às nove?\n');

  await home.getByRole('button', { name: 'Anexar' }).click();
  await chooseFiles(home, () => home.getByText('Abrir Galeria').click(), filePath('photo.jpg'));
  sandbox.faults.addFault({ call: 'POST /system/jsonParse', status: 500, times: 1 });
  await describeFile(home, 'A tela');
  await home.getByRole('button', { name: 'Tentar novamente' }).click();
  await home.locator('ion-item', { hasText: 'A tela' }).click();
  await expect(home.locator('ion-modal.photo-viewer')).toBeVisible();
});

test("a comment on a ticket is shown even if the server's response was lost", async ({
  home: page,
  sandbox,
}) => {
  await page.goto(`${sandbox.url}/service-desk-root`);
  await openTicket(page.locator('page-service-desk'), 'Conserto');
  const messageField = page.getByRole('textbox', { name: 'Digite seu comentário...' });
  const send = page.getByRole('button', { name: 'Enviar' });
  await messageField.fill('Bom dia!');
  await send.click();
  await page.getByText('Comentário adicionado').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.locator('ion-toast')).toHaveCount(0);
  await loseResponse(page, '/system/jsonParse**json=**');
  await messageField.fill('Pode ser às nove?');
  await send.click();
  await expect(page.getByText('Comentário adicionado')).toBeVisible();
  await expect(messageField).toHaveValue('');
  await expect(page.getByText('Pode ser às nove?')).toHaveCount(1);
});

test("leaving a ticket while a comment is being sent doesn't send the comment twice", async ({
  home,
  sandbox,
}) => {
  await home.goto(`${sandbox.url}/service-desk-root`);
  const list = home.locator('page-service-desk');
  const detail = home.locator('page-service-desk-detail');
  await openTicket(list, 'Conserto');
  const releaseResponse = sandbox.faults.delayRequestsUntilReleased({
    call: 'POST /system/jsonParse',
    times: 1,
  });
  const messageField = detail.getByRole('textbox', { name: 'Digite seu comentário...' });
  await messageField.fill('Pode ser às nove?');
  await detail.getByRole('button', { name: 'Enviar' }).click();
  await home.goBack();
  await detail.waitFor({ state: 'detached' });
  await openTicket(list, 'Conserto');
  const sentComment = detail.locator('.text.row', { hasText: 'Pode ser às nove?' });
  await expect(sentComment).toHaveClass(/sending/);
  await messageField.pressSequentially('Ou às dez?');
  releaseResponse();
  await expect(sentComment).not.toHaveClass(/sending/);
  await expect(detail.getByText('Pode ser às nove?')).toHaveCount(1);
  await expect(messageField).toHaveValue('Ou às dez?');
});

test('a file that could not be added to a new ticket can be sent again', async ({ open, sandbox }) => {
  const page = await open('ServiceDeskFormPage', {}, { as: 'dialog' });
  const form = page.locator('page-service-desk-form');
  const text = form.getByRole('textbox', { name: 'Descrição do chamado' });
  const forMeSwitch = form.getByText('Solicitar para mim');
  await forMeSwitch.click();
  await expect.poll(() => readStoredDrafts(page)).toContain('isForMe');
  await forMeSwitch.click();
  await chooseOption(page, 'Serviço', 'Tecnologia');
  await chooseOption(page, 'Serviço/opção', 'Acessos');
  await chooseOption(page, 'Categoria 1', 'Senha bloqueada');
  await text.fill('Bloqueou outra vez.');
  await expect.poll(() => readStoredDrafts(page)).toContain('Bloqueou outra vez.');
  await page.reload();
  await expect(text).toHaveValue('Bloqueou outra vez.');

  await form.getByRole('button', { name: 'Adicionar' }).click();
  await chooseFiles(page, () => page.getByText('Escolher na Galeria').click(), filePath('photo.jpg'));
  await describeFile(page, 'A mensagem');
  await expect(form.getByText('A mensagem')).toBeVisible();
  let attempts = 0;
  await page.route(/insert_attachment/, async (route) => {
    // The first attempt doesn't reach the server. The second attempt does, but the server's response is lost.
    if (attempts++) await route.fetch();
    await route.abort();
  });
  await form.getByRole('button', { name: 'Enviar' }).click();
  await page.getByText('mas sem estes anexos').waitFor();
  sandbox.faults.addFault({ behind: 2_000 });
  await page.reload();
  // Allow 30 seconds, because the app waits twice until the server no longer returns stale data.
  await expect(page.getByText('enviada com sucesso')).toBeVisible({ timeout: 30_000 });
  expect(attempts).toBe(2);
  const tickets = sandbox
    .get(TicketStore)
    .listTicketsOf(sandbox.company.getPersonByUsername(demoUsers.ordinary));
  expect(tickets.filter(({ description }) => description === 'Bloqueou outra vez.')).toMatchObject([
    { files: [{ descricao: 'A mensagem' }] },
  ]);
  await page.reload();
  await expect(form.getByText('Selecione um grupo de serviços', { exact: true })).toBeVisible();
});

test('a new ticket gets its files after a reload if the connection was lost before they were attached', async ({
  open,
  sandbox,
}) => {
  const page = await open('ServiceDeskFormPage', {}, { as: 'dialog' });
  const form = page.locator('page-service-desk-form');
  const send = form.getByRole('button', { name: 'Enviar' });
  await chooseOption(page, 'Serviço', 'Tecnologia');
  await chooseOption(page, 'Serviço/opção', 'Acessos');
  await chooseOption(page, 'Categoria 1', 'Senha bloqueada');
  await form.getByRole('textbox', { name: 'Descrição do chamado' }).fill('Bloqueou outra vez.');
  await form.getByRole('button', { name: 'Adicionar' }).click();
  await chooseFiles(page, () => page.getByText('Escolher na Galeria').click(), filePath('photo.jpg'));
  await describeFile(page, 'A mensagem');
  await expect(form.getByText('A mensagem')).toBeVisible();
  const reconnect = await loseNetwork(page, '/system/jsonParse**json=**');
  await send.click();
  await expect(page.getByText('pode ter chegado mesmo assim')).toBeVisible();
  await reconnect();
  await page.reload();
  await expect(form.getByText('A mensagem')).toBeVisible();
  await send.click();
  await expect(page.getByText('enviada com sucesso')).toBeVisible();
  const tickets = sandbox
    .get(TicketStore)
    .listTicketsOf(sandbox.company.getPersonByUsername(demoUsers.ordinary));
  expect(tickets.filter(({ description }) => description === 'Bloqueou outra vez.')).toMatchObject([
    { files: [{ descricao: 'A mensagem' }] },
  ]);
});
