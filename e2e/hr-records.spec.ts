import type { Locator, Page } from '@playwright/test';
import { HrRequestStore } from '../sandbox/features/hr-records/desk.ts';
import type { Sandbox } from '../sandbox/server.ts';
import type { PageName } from '../src/navigation/page-registry.ts';
import {
  countStepsBack,
  demoUsers,
  expect,
  loseNetwork,
  loseResponse,
  readStoredDrafts,
  test,
} from './fixtures';
import { addReceipt, ana, asked, confirm, pickOption } from './hr-desk';

// The device's clock is one hour ahead of the company's time zone. This must not change the dates that the app sends.
test.use({ timezoneId: 'America/Noronha' });

const decide = (sandbox: Sandbox, status: string, message?: string) =>
  sandbox
    .get(HrRequestStore)
    .decideRequest(
      asked(sandbox)[0].id,
      sandbox.company.getPersonByUsername(demoUsers.administrator),
      status,
      message,
    );

const saveForm = (page: Page) => page.getByRole('button', { name: 'Salvar' }).click();

test.beforeEach(({ sandbox }) => {
  asked(sandbox);
  sandbox.get(HrRequestStore).all.length = 0;
});

test('the hyphen of a postal code stays in its place while the user types', async ({ open }) => {
  const page = await open('ErpUserProfileAddress', {}, { as: 'dialog' });
  const field = page.getByLabel('Código Postal');
  for (const caret of [0, 3, 5, 6, 8]) {
    await field.fill('123456');
    await expect(field).toHaveValue('12345-6');
    await field.evaluate((input: HTMLInputElement, caret) => input.setSelectionRange(caret, caret), caret);
    await field.pressSequentially('98');
    const digitsBefore = '12345-6'.slice(0, caret).replace('-', '');
    const digits = `${digitsBefore}98${'123456'.slice(digitsBefore.length)}`;
    await expect(field).toHaveValue(`${digits.slice(0, 5)}-${digits.slice(5)}`);
  }
  // Some phone keyboards don't report which key was pressed. If the user deletes the hyphen, the digit before the
  // hyphen must disappear, too.
  await field.fill('12345');
  await field.evaluate((input: HTMLInputElement) => {
    input.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }));
    input.value = '12345';
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  });
  await expect(field).toHaveValue('1234');
  // In the middle of the text, too: the user corrects the digit before the hyphen.
  await field.fill('95700068');
  await field.evaluate((input: HTMLInputElement) => input.setSelectionRange(6, 6));
  await page.keyboard.press('Backspace');
  await expect(field).toHaveValue('95700-68');
  await page.keyboard.press('9');
  await expect(field).toHaveValue('95709-068');
});

const forms: {
  screen: PageName;
  path: string;
  asksFirst?: boolean;
  receipts?: string;
  /** The error message for the invalid value that `fill` enters. */
  wrong: string;
  fill: (form: Locator) => Promise<void>;
  mend: (form: Locator) => Promise<void>;
  sent: object;
}[] = [
  {
    screen: 'ErpUserProfilePersonalData',
    path: 'dadosPessoais',
    asksFirst: true,
    wrong: 'Insira um CPF válido',
    fill: async (form) => {
      await form.getByLabel('CPF').fill('123 456 789 10');
      await form.getByLabel('Último Nome').fill('Sá');
      await pickOption(form, 'Estado Civil', 'União Estável');
    },
    mend: (form) => form.getByLabel('CPF').fill('12345678909'),
    sent: { cpf: '12345678909', estadoCivil: 'União Estável', ultimoNome: 'Sá' },
  },
  {
    screen: 'ErpUserProfileAddress',
    path: 'endereco',
    wrong: 'Preencha um CEP válido',
    fill: async (form) => {
      await form.getByLabel('Código Postal').fill('95.020-32');
      await form.getByLabel('Cidade').click();
      const picker = form.page().locator('page-erp-user-profile-select-city');
      await picker.getByRole('searchbox').fill('caxias');
      await picker.getByText('Duque de Caxias').click();
    },
    mend: (form) => form.getByLabel('Código Postal').fill('95.020-320'),
    sent: { cep: '95020320', cidade: 'Duque de Caxias', pais: 'Brasil' },
  },
  {
    screen: 'ErpUserProfileRg',
    path: 'rg',
    asksFirst: true,
    wrong: 'Só pode conter números e o dígito verificador (X) ao final',
    fill: (form) => form.getByLabel('Número').fill('12.345.678'),
    mend: (form) => form.getByLabel('Número').fill('1234567X'),
    sent: { numero: '1234567X', dataEmissao: '1980-12-20T00:00:00-03:00', orgaoEmissor: 'SSP' },
  },
  {
    screen: 'ErpUserProfileElectoralTitle',
    path: 'tituloEleitor',
    wrong: 'Máximo de 14 caracteres',
    fill: async (form) => {
      await form.getByLabel('Número').fill('123456789012345');
      await form.getByLabel('Zona').fill('12a');
      await pickOption(form, 'Estado', 'RS');
    },
    mend: (form) => form.getByLabel('Número').fill('12345678901234'),
    sent: { numero: '12345678901234', zona: '12a', uf: 'RS' },
  },
  {
    screen: 'ErpUserProfileCtps',
    path: 'ctps',
    wrong: 'Preencha o Número da CTPS',
    fill: (form) => form.getByLabel('Número').fill('12a'),
    mend: (form) => form.getByLabel('Número').fill('7654321'),
    sent: { numero: '7654321', dataEmissao: '1980-12-20T00:00:00-03:00' },
  },
  {
    screen: 'ErpUserProfileCnh',
    path: 'cnh',
    wrong: 'Mínimo de 3 caracteres',
    fill: (form) => form.getByLabel('Órgão Emissor').fill('DE'),
    mend: (form) => form.getByLabel('Órgão Emissor').fill('DETRAN'),
    sent: { orgaoEmissor: 'DETRAN', dataPrimeiraCnh: '1983-12-20T00:00:00-03:00' },
  },
  {
    screen: 'ErpUserProfilePassport',
    path: 'passaporte',
    asksFirst: true,
    receipts: 'receipts',
    wrong: 'Mínimo de 3 caracteres',
    fill: (form) => form.getByLabel('Número do Passaporte').fill('FX'),
    mend: (form) => form.getByLabel('Número do Passaporte').fill('FX123456'),
    sent: { id: 1, number: 'FX123456', dateOfIssue: '1984-12-20T00:00:00-03:00' },
  },
];

for (const { screen, path, asksFirst, receipts = 'files', wrong, fill, mend, sent } of forms)
  test(`${screen} shows an error for an invalid value`, async ({ open }) => {
    const page = await open(screen, {}, { as: 'dialog' });
    const form = page.locator('ion-modal').first();
    await fill(form);
    await page.getByRole('button', { name: 'Salvar' }).dblclick();
    if (asksFirst) await confirm(page);
    await expect(form.getByText(wrong)).toBeVisible();
    await expect(form.getByText('É obrigatório ao menos um comprovante')).toBeVisible();
    await mend(form);
    await addReceipt(page);
    const request = page.waitForRequest(`**/api/erp/users/${path}/`);
    await saveForm(page);
    await confirm(page);
    expect((await request).postDataJSON()).toMatchObject({
      userId: 1,
      ...sent,
      [receipts]: [{ id: expect.any(Number) }],
    });
    await expect(page.getByText('Solicitação concluída com Sucesso')).toBeVisible();
    await expect(form).toHaveCount(0);
  });

test('a second request to HR is blocked while the first request is undecided', async ({ open, sandbox }) => {
  const sendRequest = () => {
    const values = {
      numero: '1234567',
      dataEmissao: '2020-01-31T00:00:00-03:00',
      orgaoEmissor: 'SSP',
      uf: 'SC',
    };
    sandbox
      .get(HrRequestStore)
      .addRequest(ana(sandbox), { list: 'USER_PROFILE', kind: 'rg', tipoString: 'RG', values });
  };
  sendRequest();
  const page = await open('ErpUserProfileRequests', {}, { as: 'root' });
  const form = page.locator('ion-modal');
  // After a reload the page is in the DOM twice for a moment.
  const row = page.locator('page-erp-user-profile-requests').last().locator('ion-item');
  await page.getByRole('button', { name: 'Solicitar' }).click();
  await page.getByRole('button', { name: 'RG', exact: true }).dblclick();
  await expect(form.getByText('Já Existe uma Solicitação')).toBeVisible();
  await expect(form.getByRole('button', { name: 'Salvar' })).toHaveCount(0);
  await form.getByRole('button', { name: 'Cancelar' }).click();

  await row.click();
  await expect(form.getByLabel('Número')).toBeDisabled();
  await expect(form.getByLabel('Data de Emissão')).toHaveValue('31 jan 2020');
  await form.getByRole('button', { name: 'Excluir' }).click();
  await confirm(page, 'Excluir');
  await expect(page.getByText('Você não realizou solicitações.')).toBeVisible();
  await expect.poll(() => countStepsBack(page)).toBe(1);

  sendRequest();
  await page.reload();
  await row.click();
  await expect(form.getByLabel('Número')).toHaveValue('1234567');
  decide(sandbox, 'APPROVED');
  await form.getByRole('button', { name: 'Excluir' }).click();
  await confirm(page, 'Excluir');
  await expect(page.getByText('O RH respondeu a esta solicitação antes')).toBeVisible();
  await confirm(page, 'OK');
  await expect(row.getByText('Aprovada')).toBeVisible();
});

test("the address form can't be saved before the current address has loaded", async ({
  open,
  page,
  sandbox,
}) => {
  sandbox.faults.addFault({ call: 'GET /erp/users/endereco/waiting', status: 500, times: 1 });
  await page.route('**/api/erp/users/endereco', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await open('ErpUserProfileAddress', {}, { as: 'dialog' });
  for (const failure of ['Erro ao carregar dados do Endereço', 'Erro ao carregar Endereço']) {
    await expect(page.getByText(failure)).toBeVisible();
    await expect(page.getByRole('button', { name: 'Salvar' })).toBeDisabled();
    await page.getByRole('button', { name: 'Tentar novamente' }).click();
  }
  await expect(page.getByLabel('Bairro', { exact: true })).toHaveValue(/./);
  await expect(page.getByRole('button', { name: 'Salvar' })).toBeEnabled();
});

/** Saves the form while the network fails: the server stores the request, but its response is lost. */
async function saveWithoutResponse(page: Page) {
  const reconnect = await loseNetwork(page, '/erp/users/rg/');
  await saveForm(page);
  await confirm(page);
  await expect(page.getByText('pode ter chegado mesmo assim')).toBeVisible();
  await reconnect();
}

test('sending a corrected request to HR replaces the first request', async ({ open, sandbox }) => {
  const page = await open('ErpUserProfileRg', {}, { as: 'dialog' });
  const number = page.getByLabel('Número');
  await number.fill('11111111');
  await addReceipt(page);
  await saveWithoutResponse(page);
  await number.fill('22222222');
  await saveForm(page);
  await confirm(page);
  await confirm(page, 'Enviar de novo');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  expect(asked(sandbox).map(({ values }) => values)).toMatchObject([{ numero: '22222222' }]);
});

test("a passport request is not sent twice when the server's response was lost", async ({
  open,
  sandbox,
}) => {
  // Add another request first, so that the new request doesn't get the same id as the passport.
  sandbox
    .get(HrRequestStore)
    .addRequest(ana(sandbox), { list: 'USER_PROFILE', kind: 'rg', tipoString: 'RG', values: {} });
  const page = await open('ErpUserProfilePassport', {}, { as: 'dialog' });
  await page.getByLabel('Número do Passaporte').fill('FX123456');
  await addReceipt(page);
  await loseResponse(page, '/erp/users/passaporte/');
  await saveForm(page);
  await confirm(page);
  await expect(page.locator('ion-modal')).toHaveCount(0);
  expect(asked(sandbox)).toHaveLength(2);
});

test('the form shows an error when HR already has a request for the same document', async ({
  open,
  sandbox,
}) => {
  const page = await open('ErpUserProfileRg', {}, { as: 'dialog' });
  await page.getByLabel('Número').fill('11111111');
  await addReceipt(page);
  // The user has sent the same request from another device.
  sandbox
    .get(HrRequestStore)
    .addRequest(ana(sandbox), { list: 'USER_PROFILE', kind: 'rg', tipoString: 'RG', values: {} });
  await saveForm(page);
  await confirm(page);
  await expect(page.getByText('Já existe uma solicitação em andamento')).toBeVisible();
});

test('a request to HR can be sent again after HR has rejected it', async ({ open, sandbox }) => {
  const page = await open('ErpUserProfileRg', {}, { as: 'dialog' });
  await page.getByLabel('Número').fill('11111111');
  await addReceipt(page);
  await saveWithoutResponse(page);
  decide(sandbox, 'REJECTED', '<p>Ilegível</p>');
  await saveForm(page);
  await confirm(page);
  await expect(page.getByText('já foi recusado')).toBeVisible();
  await confirm(page, 'OK');
  await saveForm(page);
  await confirm(page);
  await expect(page.locator('ion-modal')).toHaveCount(0);
  expect(asked(sandbox)).toHaveLength(2);
});

test('the draft of a request to HR is restored when HR rejects the request', async ({ open, sandbox }) => {
  const openForm = () => open('ErpUserProfileRg', {}, { as: 'dialog' });
  const page = await openForm();
  const number = page.getByLabel('Número');
  await number.fill('11111111');
  await expect.poll(() => readStoredDrafts(page)).toContain('11111111');
  await openForm();
  await expect(number).toHaveValue('11111111');

  await addReceipt(page);
  await saveWithoutResponse(page);
  await openForm();
  await expect(page.getByText('Já Existe uma Solicitação')).toBeVisible();
  await expect.poll(() => readStoredDrafts(page)).not.toContain('11111111');
  decide(sandbox, 'REJECTED', '<p>Ilegível</p>');
  await openForm();
  await expect(page.getByText('Ilegível')).toBeVisible();
  await expect(number).toHaveValue('11111111');
  await expect(page.getByText('Comprovantes Válidos')).toBeVisible();
});

test("the draft of a request is kept while another request is waiting for HR's decision", async ({
  open,
  sandbox,
}) => {
  const openForm = () => open('ErpUserProfileRg', {}, { as: 'dialog' });
  const page = await openForm();
  const number = page.getByLabel('Número');
  await number.fill('11111111');
  await addReceipt(page);
  await page.route('**/api/erp/users/rg/', (route) => route.abort(), { times: 1 });
  await saveForm(page);
  await confirm(page);
  await expect(page.getByText('Erro ao atualizar RG')).toBeVisible();
  const values = { numero: '22222222', files: [] };
  sandbox.get(HrRequestStore).addRequest(sandbox.company.getPersonByUsername(demoUsers.ordinary), {
    list: 'USER_PROFILE',
    kind: 'rg',
    tipoString: 'RG',
    values,
  });
  await openForm();
  await expect(page.getByText('Já Existe uma Solicitação')).toBeVisible();
  await page.getByRole('button', { name: 'Cancelar' }).click();
  await expect.poll(() => countStepsBack(page)).toBe(0);
  decide(sandbox, 'REJECTED', '<p>Ilegível</p>');
  await openForm();
  await expect(page.getByText('Ilegível')).toBeVisible();
  await expect(number).toHaveValue('11111111');
});

test('text typed into the passport form is kept until HR has decided on an earlier request', async ({
  open,
  sandbox,
}) => {
  const openForm = () => open('ErpUserProfilePassport', {}, { as: 'dialog' });
  const page = await openForm();
  const number = page.getByLabel('Número do Passaporte');
  const name = page.getByLabel('Nome no Passaporte');
  await number.fill('FX123456');
  await expect.poll(() => readStoredDrafts(page)).toContain('FX123456');

  sandbox.get(HrRequestStore).addRequest(ana(sandbox), {
    list: 'USER_PROFILE',
    kind: 'passaporte',
    tipoString: 'Passaporte',
    values: {},
  });
  await openForm();
  await expect(page.getByText('Há uma solicitação de alteração pendente')).toBeVisible();
  await expect(number).toHaveValue('FX123456');
  await name.fill('ANA SILVA');
  await expect.poll(() => readStoredDrafts(page)).toContain('ANA SILVA');
  await page.getByRole('button', { name: 'Cancelar' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);

  decide(sandbox, 'REJECTED');
  await openForm();
  await expect(page.getByRole('button', { name: 'Salvar' })).toBeVisible();
  await expect(number).toHaveValue('FX123456');
  await expect(name).toHaveValue('ANA SILVA');
});
