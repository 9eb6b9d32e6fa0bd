import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import {
  ALL_FORMATS,
  BufferTarget,
  Conversion,
  FilePathSource,
  Input,
  Mp4OutputFormat,
  Output,
} from 'mediabunny';
import { ReportStore } from '../sandbox/features/contact-us/reports.ts';
import type { ContactUsTO } from '../src/pages/contact-us/records.ts';
import {
  chooseFiles,
  demoUsers,
  endSessionBefore,
  expect,
  loseResponse,
  openAs,
  selectOption,
  signIn,
  test,
} from './fixtures';

const REPORT = 'Chefe do turno da tarde';

async function fillReport(page: Page, text: string) {
  const form = page.locator('page-contact-us-form');
  await form
    .getByRole('textbox', { name: 'Título' })
    .or(form.getByRole('textbox', { name: 'Denunciado' }))
    .fill(REPORT);
  await form.getByRole('textbox', { name: 'Descrição' }).fill(text);
}

const choose = (page: Page, field: string, option: string) =>
  selectOption(page.locator('page-contact-us-form ion-select').filter({ hasText: field }).last(), option);

/** Returns a photo with the author's name in its Exif data, as phones store it. */
function signedPhoto(): Buffer {
  const photo = readFileSync('sandbox/media/photo-book/serra-1-small.jpg');
  const signature = Buffer.from('Exif\0\0Câmera de Ana Souza');
  const length = Buffer.alloc(2);
  length.writeUInt16BE(signature.length + 2);
  return Buffer.concat([
    photo.subarray(0, 2),
    Buffer.from([0xff, 0xe1]),
    length,
    signature,
    photo.subarray(2),
  ]);
}

/** Returns a GIF with the author's name in a comment. */
function signedGif(): Buffer {
  const gif = Buffer.from('R0lGODlhAQABAIAAAP///wAAACwAAAAAAQABAAACAkQBADs=', 'base64');
  const comment = Buffer.from('\x21\xfe\x09Ana Souza\0', 'latin1');
  return Buffer.concat([gif.subarray(0, 19), comment, gif.subarray(19)]);
}

/** Returns a video with the author's name in its track titles and in its picture data. */
async function signedClip(): Promise<Buffer> {
  const input = new Input({
    source: new FilePathSource('sandbox/media/nuvra/cafe.mp4'),
    formats: ALL_FORMATS,
  });
  for (const track of await input.getTracks()) track.getName = () => Promise.resolve('Celular de Ana Souza');
  const target = new BufferTarget();
  const output = new Output({ format: new Mp4OutputFormat(), target });
  await (await Conversion.init({ input, output })).execute();
  const clip = Buffer.from(target.buffer!);
  clip.write('Celular de Ana Souza', clip.indexOf('x264 - core'), 'latin1');
  return clip;
}

test("a manager's question about a report is shown even if the server's response was lost", async ({
  open,
  sandbox,
}) => {
  const [report] = sandbox
    .get(ReportStore)
    .listReportsByStatus('INPROGRESS')
    .filter(({ questions }) => !questions.length);
  const desk = await open('ContactUsDetail', { id: report.id }, { user: demoUsers.manager });
  const detail = desk.locator('page-contact-us-detail');
  const releaseResponse = sandbox.faults.delayRequestsUntilReleased({ call: 'POST /contactUs/questions/' });
  await loseResponse(desk, '/contactUs/questions/');
  await detail.getByRole('textbox').fill('Em que dia foi?');
  await detail.getByRole('button', { name: 'Enviar' }).click();
  await expect(detail.getByText('Em que dia foi?')).toBeInViewport();
  await expect(detail.getByRole('textbox')).toHaveCount(0);
  await expect(detail.locator('.sending')).toHaveCount(1);
  releaseResponse();
  await expect(detail.locator('.sending')).toHaveCount(0);
  await expect(detail.getByText('Aguardando a resposta...')).toBeVisible();
  await expect(detail.getByText('Em que dia foi?')).toHaveCount(1);
  await expect(detail.getByText('Seu texto não foi enviado')).toHaveCount(0);
});

test('a question that the user reads on the open report does not stay unread', async ({
  page,
  sandbox,
  colleague,
}) => {
  const [ana] = sandbox.company.people;
  const report = sandbox
    .get(ReportStore)
    .listReportsByStatus('OPEN')
    .find(({ authorId }) => authorId === ana.id)!;
  report.status = 'INPROGRESS';
  const address = `/?platform=android&screen=ContactUsDetail&with={"id":${report.id}}`;
  await openAs(page, sandbox, demoUsers.ordinary, address);
  const manager = await colleague(demoUsers.manager, address);
  await manager.getByRole('textbox').fill('Em que dia foi?');
  await manager.getByRole('button', { name: 'Enviar' }).click();
  await expect(page.getByText('Em que dia foi?')).toBeVisible();
  await expect
    .poll(() =>
      sandbox.notices.listVisibleNotices(ana).filter(({ kind, unread }) => kind === 'contactUs' && unread),
    )
    .toEqual([]);
});

test("a manager's reply to a report is shown even if the server's response was lost", async ({
  open,
  sandbox,
}) => {
  const [{ id, subject }] = sandbox.get(ReportStore).listReportsByStatus('OPEN');
  sandbox.faults.addFault({ call: `GET /contactUs/${id}`, status: 500, times: 1 });
  const desk = await open(
    'ContactUsDetail',
    { selectedContactUs: { id, subject } },
    { user: demoUsers.manager },
  );
  await desk.getByRole('button', { name: 'Tentar novamente' }).click();
  await desk.getByRole('textbox', { name: 'Resposta da Análise' }).fill('Começamos hoje.');
  await loseResponse(desk, '/contactUs/insert/isRead/**');
  await desk.getByRole('button', { name: 'Analisar' }).click();
  await expect(desk.getByText('Sendo Analisada')).toBeVisible();
  await expect(desk.getByText('Começamos hoje.')).toHaveCount(1);
});

test('an anonymous report that failed without network can be sent again', async ({ open, sandbox }) => {
  const page = await open('ContactUsFormPage', {}, { as: 'dialog' });
  const { department } = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  await choose(page, 'Departamento', department);
  await page.getByRole('radio', { name: 'Registro Anônimo' }).click();
  await fillReport(page, 'Chove na doca.');
  await page.getByText('Manifestação Anterior').click();
  const [{ protocol }] = sandbox.get(ReportStore).listReportsByStatus('ALL');
  await page.getByRole('textbox', { name: 'Protocolo' }).fill(protocol);
  const save = page.getByRole('button', { name: 'Salvar' });
  const failure = page.getByText('Erro de conexão. Cheque sua rede');
  // The server can't check whether the earlier report exists.
  sandbox.faults.addFault({ call: 'GET /contactUs/existProtocol', status: 502 });
  await save.click();
  await expect(failure).toBeVisible();
  await page.locator('ion-toast').getByRole('button').click();
  await expect(failure).toHaveCount(0);
  sandbox.faults.removeAllFaults();
  await page.context().setOffline(true);
  await save.click();
  await expect(failure).toBeVisible();
  await page.context().setOffline(false);
  await save.click();
  await expect(page.locator('page-contact-us-form')).toHaveCount(0);
  expect(
    sandbox.get(ReportStore).listReportsByAuthor(sandbox.company.getPersonByUsername(demoUsers.ordinary))[0]
      .text,
  ).toBe('Chove na doca.');
});

test("a manager can't find out from an anonymous report or its files who wrote it", async ({
  home,
  sandbox,
  colleague,
}) => {
  test.slow();
  await home.goto(`${sandbox.url}/contact-us`);
  await home.getByRole('button', { name: 'Criar Manifestação' }).click();
  await choose(home, 'Tipo', 'Denúncia');
  await choose(home, 'Classificação', 'Assédio moral');
  const accused = sandbox.company.people.find(({ unitId }) => unitId === sandbox.company.units[0].id)!;
  await choose(home, 'Dep. Denunciado', accused.department);
  await home.getByRole('radio', { name: 'Registro Anônimo' }).click();
  await fillReport(home, 'Ele humilha a equipe.');
  await home.getByRole('button', { name: 'Adicionar' }).click();
  const photo = { name: 'ana-souza.jpg', mimeType: 'image/jpeg', buffer: signedPhoto() };
  const gallery = home.locator('ion-action-sheet').getByText('Escolher na Galeria');
  const gif = { name: 'ana-souza.gif', mimeType: 'image/gif', buffer: signedGif() };
  const clip = { name: 'ana-souza.mp4', mimeType: 'video/mp4', buffer: await signedClip() };
  await chooseFiles(home, () => gallery.click(), [photo, gif, clip]);
  await expect(home.getByRole('button', { name: 'Excluir' })).toHaveCount(3);
  await home.getByRole('button', { name: 'Salvar' }).click();
  await home.locator('page-contact-us-form').waitFor({ state: 'detached' });
  const [{ id, protocol, files }] = sandbox
    .get(ReportStore)
    .listReportsByAuthor(sandbox.company.getPersonByUsername(demoUsers.ordinary));

  const desk = await colleague();
  const answers: string[] = [];
  desk.on('response', async (response) => {
    if (!response.url().includes('/api/contactUs/')) return;
    const answer = (await response.json().catch(() => ({}))) as { data?: { list?: ContactUsTO[] } } | null;
    const rows = answer?.data?.list?.filter(({ anonymous }) => anonymous);
    answers.push(JSON.stringify(rows ?? answer));
  });
  for (const { secureS3Url = '' } of files)
    answers.push(await (await fetch(sandbox.responses.addSignatureToUrl(secureS3Url))).text());
  await desk.goto(`${sandbox.url}/contact-us`);
  await desk.locator('page-contact-us').getByText(protocol).click();
  await expect(desk.getByText('Manifestação Anônima')).toBeVisible();
  await desk.getByRole('textbox', { name: 'Resposta da Análise' }).fill('Começamos hoje & com cuidado #1');
  await desk.getByRole('button', { name: 'Analisar' }).click();
  await desk.locator('page-contact-us').getByText(protocol).click();
  await desk.getByRole('textbox', { name: 'Digite a pergunta...' }).fill('Quando foi?');
  await desk.getByRole('button', { name: 'Enviar' }).click();
  await expect(desk.getByText('Aguardando a resposta...')).toBeVisible();
  await desk.getByText('Visualizar Comentários').click();
  await desk.getByRole('textbox', { name: 'Digite o comentário...' }).fill('Só entre nós');
  await desk.getByRole('button', { name: 'Enviar' }).click();
  await expect(desk.locator('page-contact-us-manager-comments spanHTML')).toHaveText('Só entre nós');
  await desk.goBack();

  await home.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(home.locator('page-contact-us ion-item', { hasText: protocol })).toContainText(
    'Responder Pergunta',
  );
  await home.locator('page-contact-us').getByText(protocol).click();
  await expect(home.getByText('Começamos hoje & com cuidado #1')).toBeVisible();
  await expect(home.getByText('Visualizar Comentários')).toBeHidden();
  await home.getByRole('textbox', { name: 'Responda à pergunta...' }).fill('Na segunda-feira.');
  await home.getByRole('button', { name: 'Enviar' }).dblclick();
  await expect(home.getByRole('textbox', { name: 'Responda à pergunta...' })).toBeHidden();
  await expect(home.getByText('A pergunta já foi respondida')).toBeHidden();

  // The manager returns to the app's window, which refreshes the page.
  await desk.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(desk.getByText('Na segunda-feira.')).toBeVisible();
  await desk.getByRole('button', { name: 'Encerrar' }).click();
  const closing = desk.locator('page-contact-us-close-modal');
  for (const field of ['Resposta ao Manifestante', 'Tratativa', 'Conclusão'])
    await closing.getByRole('textbox', { name: field }).fill(`${field} escrita`);
  await closing.getByRole('button', { name: 'Encerrar' }).click();
  await expect(desk.locator('page-contact-us-detail').getByText('Conclusão escrita')).toBeVisible();

  const notices = sandbox.notices
    .listVisibleNotices(sandbox.company.getPersonByUsername(demoUsers.manager))
    .filter(({ kind, resourceId }) => kind === 'contactUs' && resourceId === id);
  expect(notices[0].label).toContain('Há uma resposta');
  answers.push(JSON.stringify(notices));

  expect(answers.length).toBeGreaterThan(4);
  expect(answers.join()).not.toMatch(/ana souza/i);
});

test("the user's answer stays visible when the report was closed before the answer was sent", async ({
  open,
  sandbox,
}) => {
  const report = sandbox
    .get(ReportStore)
    .listReportsByAuthor(sandbox.company.getPersonByUsername(demoUsers.ordinary))
    .find(({ questions }) => questions.some(({ answer }) => !answer))!;
  const page = await open('ContactUsDetail', { id: report.id });
  const field = page.getByRole('textbox', { name: 'Responda à pergunta...' });
  await field.fill('Foi na terça, com três testemunhas.');
  // Hide from the page that the report is closed, until the page has sent the answer.
  const sent = page.waitForRequest('**/contactUs/questions/');
  await page.route(`**/contactUs/${report.id}`, (route) => sent.then(() => route.continue()));
  report.status = 'CLOSED';
  await page.getByRole('button', { name: 'Enviar' }).click();
  await expect(page.getByText('A manifestação já foi encerrada')).toBeVisible();
  await expect(field).toBeHidden();
  await expect(page.getByText('Foi na terça, com três testemunhas.')).toBeVisible();
});

test("a manager can't see that an anonymous report and a report with a name have the same author", ({
  sandbox,
}) => {
  const reports = sandbox.get(ReportStore);
  const [author, manager] = [demoUsers.ordinary, demoUsers.manager].map((name) =>
    sandbox.company.getPersonByUsername(name),
  );
  const [sample] = reports.listReportsByAuthor(author);
  const [named, anonymous] = [false, true].map((anonymous) => reports.addReport({ ...sample, anonymous }));
  const link = (earlier: typeof sample, isAnonymous: boolean) => {
    const report = reports.addReport({
      ...sample,
      anonymous: isAnonymous,
      relatedProtocol: earlier.protocol,
    });
    return [author, manager].map((reader) => reports.toContactUsTO(report, reader).relatedProtocol);
  };
  expect(link(named, true)).toEqual([named.protocol, undefined]);
  expect(link(anonymous, false)).toEqual([anonymous.protocol, undefined]);
  expect(link(anonymous, true)).toEqual([anonymous.protocol, anonymous.protocol]);

  reports.notifyAuthor(anonymous, manager, `fez uma pergunta sobre ${anonymous.protocol}`);
  const [{ label, createdBy }] = sandbox.notices.listVisibleNotices(author);
  expect([label, createdBy]).toEqual(['Há novidades na <b>Ouvidoria</b>', undefined]);
});

test('the draft of an anonymous report is restored after the user has signed in again', async ({
  home,
  sandbox,
}) => {
  const form = home.locator('page-contact-us-form');
  const [anonymous, text] = [
    form.getByRole('radio', { name: 'Registro Anônimo' }),
    form.getByRole('textbox', { name: 'Descrição' }),
  ];
  const begin = async () => {
    await home.goto(`${sandbox.url}/contact-us`);
    await home.getByRole('button', { name: 'Criar Manifestação' }).click();
  };
  await begin();
  await anonymous.click();
  await text.fill('Começou em março.');
  await endSessionBefore(home, '/department/list*', sandbox, 1);
  await choose(home, 'Unidade', sandbox.company.units[1].departmentName);
  await home.locator('ion-alert').getByRole('button', { name: 'OK' }).click();
  await signIn(home);
  await begin();
  await expect(text).toHaveValue('Começou em março.');
  await expect(anonymous).toBeChecked();
  await form.getByRole('button', { name: 'Cancelar' }).click();
  await form.waitFor({ state: 'detached' });
  await begin();
  await expect(text).toHaveValue('');
  await expect(anonymous).not.toBeChecked();
});

test('the End key scrolls to the last of 500 comments', async ({ open, page }) => {
  const messages = Array.from({ length: 500 }, (_, i) => ({
    id: i + 1,
    message: i < 15 ? 'palavra '.repeat(150) : `Linha ${i}`,
  }));
  await page.route('**/api/contactUs/messages/list/*', (route) => route.fulfill({ json: messages }));
  await open('ContactUsManagerCommentsPage', { selectedContactUs: { id: 1 } }, { user: demoUsers.manager });
  const thread = page.locator('page-contact-us-manager-comments');
  await expect(thread.locator('ion-item').first()).toBeVisible();
  await expect(thread.locator('ion-title')).toBeFocused();
  await page.keyboard.press('End');
  await expect(thread.getByText('Linha 499')).toBeInViewport();
  await page.waitForTimeout(500);
  await expect(thread.getByText('Linha 499')).toBeInViewport();
});
