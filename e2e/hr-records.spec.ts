import type { Locator, Page } from '@playwright/test';
import { RecordChanges } from '../sandbox/families/hr-records/index.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { choose, demoUsers, expect, file, test } from './fixtures';

/** What Ana has asked HR for, the newest first. */
const asked = (sandbox: Sandbox) => sandbox.of(RecordChanges).of(sandbox.company.named(demoUsers.ordinary));
const decide = (sandbox: Sandbox, status: string, message?: string) =>
  sandbox
    .of(RecordChanges)
    .decide(asked(sandbox)[0].id, sandbox.company.named(demoUsers.administrator), status, message);

const addReceipt = (page: Page) => {
  const pick = async () => {
    await page.getByRole('button', { name: 'Adicionar' }).click();
    await page.getByRole('button', { name: 'Escolher na Galeria' }).click();
  };
  return choose(page, pick, file('photo.jpg'));
};
const send = async (page: Page) => {
  await page.getByRole('button', { name: 'Salvar' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Confirmar' }).click();
};
const loseAnswer = (page: Page) =>
  page.route(
    '**/api/erp/users/rg/',
    async (route) => {
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );

const forms: {
  screen: string;
  path: 'rg' | 'tituloEleitor';
  asksFirst?: boolean;
  fill: (form: Locator) => Promise<void>;
  sent: object;
}[] = [
  {
    screen: 'ErpUserProfileRg',
    path: 'rg',
    asksFirst: true,
    fill: (form) => form.getByLabel('Número').fill('1234567X'),
    sent: { numero: '1234567X', dataEmissao: '1980-12-20T00:00:00-03:00', orgaoEmissor: 'SSP' },
  },
  {
    screen: 'ErpUserProfileElectoralTitle',
    path: 'tituloEleitor',
    fill: async (form) => {
      await form.getByLabel('Número').fill('12345678901234');
      await form.getByLabel('Zona').fill('12a');
      await form.getByLabel('Seção').fill('34');
      await form.getByLabel('Data de Emissão').click();
      await form.page().getByRole('button', { name: 'Selecionar' }).click();
      await form.locator('ion-select').click();
      await form.page().locator('ion-popover ion-item').filter({ hasText: 'RS' }).click();
    },
    sent: { numero: '12345678901234', zona: '12a', secaoEleitoral: '34', uf: 'RS' },
  },
];

for (const { screen, path, asksFirst, fill, sent } of forms)
  test(`${screen}: a request needs a receipt, waits for HR, is refused and can be taken back`, async ({
    open,
    sandbox,
  }) => {
    const show = (params = {}) => open(screen, params, { as: 'dialog' });
    const page = await show();
    const form = page.locator('ion-modal');
    await fill(form);
    await expect(form.getByRole('button', { name: 'Salvar' })).toBeEnabled();
    if (asksFirst) await send(page);
    else await form.getByRole('button', { name: 'Salvar' }).click();
    await expect(form.getByText('É obrigatório ao menos um comprovante')).toBeVisible();
    await addReceipt(page);
    const request = page.waitForRequest(`**/api/erp/users/${path}/`);
    await send(page);
    expect((await request).postDataJSON()).toMatchObject({
      userId: 1,
      ...sent,
      files: [{ id: expect.any(Number) }],
    });
    await expect(form).toHaveCount(0);

    await show();
    await expect(form.getByText('Já Existe uma Solicitação')).toBeVisible();
    await expect(form.getByRole('button', { name: 'Salvar' })).toHaveCount(0);

    const [{ id }] = asked(sandbox);
    await show({ id, statusString: 'REQUESTED' });
    await expect(form.getByLabel('Número')).toBeDisabled();
    await form.getByRole('button', { name: 'Excluir' }).click();
    await page.locator('ion-alert').getByRole('button', { name: 'Excluir' }).click();
    await expect(form).toHaveCount(0);
    expect(asked(sandbox)).toEqual([]);

    sandbox.of(RecordChanges).ask(sandbox.company.named(demoUsers.ordinary), path, sent);
    decide(sandbox, 'REJECTED', '<p>Ilegível</p>');
    await show({ id: asked(sandbox)[0].id, statusString: 'REJECTED' });
    await expect(form.getByText('Ilegível')).toBeVisible();
    await expect(form.getByRole('button', { name: 'Excluir' })).toHaveCount(0);
  });

test('a request whose answer got lost is there once, as it was written last', async ({ open, sandbox }) => {
  const page = await open('ErpUserProfileRg', {}, { as: 'dialog' });
  const number = page.getByLabel('Número');
  await number.fill('11111111');
  await addReceipt(page);
  await loseAnswer(page);
  await send(page);
  await expect(page.getByText('Erro ao atualizar RG')).toBeVisible();
  await number.fill('22222222');
  await send(page);
  await page.locator('ion-alert').getByRole('button', { name: 'Enviar de novo' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  expect(asked(sandbox).map(({ values }) => values)).toMatchObject([{ numero: '22222222' }]);
});

test('what was written survives a reload, beside what HR has changed since, until the request has arrived', async ({
  open,
  sandbox,
}) => {
  const show = () => open('ErpUserProfileRg', {}, { as: 'dialog' });
  const page = await show();
  const number = page.getByLabel('Número');
  await number.fill('11111111');
  const values = {
    numero: '99999999',
    dataEmissao: '2020-01-31T00:00:00-03:00',
    orgaoEmissor: 'DETRAN',
    uf: 'SC',
  };
  sandbox.of(RecordChanges).ask(sandbox.company.named(demoUsers.ordinary), 'rg', values);
  decide(sandbox, 'APPROVED');
  await show();
  await expect(page.getByLabel('Orgão Emissor')).toHaveValue('DETRAN');
  await expect(number).toHaveValue('11111111');

  await addReceipt(page);
  await loseAnswer(page);
  await send(page);
  await expect(page.getByText('Erro ao atualizar RG')).toBeVisible();
  await show();
  await expect(page.getByText('Já Existe uma Solicitação')).toBeVisible();
  decide(sandbox, 'REJECTED');
  await show();
  await expect(number).toHaveValue('99999999');
  await expect(page.getByText('Comprovantes Válidos')).toBeVisible();
});
