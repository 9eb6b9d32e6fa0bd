import type { Page } from '@playwright/test';
import { getHrRecords } from '../sandbox/features/hr-records/records.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { expect, loseNetwork, loseResponse, test } from './fixtures';
import { addReceipt, ana, asked, confirm, pickOption } from './hr-desk';

/** Approves or rejects the latest request, as HR would do. */
const decide = async (page: Page, sandbox: Sandbox, status: string, message?: string) => {
  const [{ id }] = asked(sandbox);
  const answer = await page.request.post(`${sandbox.url}/sandbox/hr`, { data: { id, status, message } });
  expect(answer.ok()).toBe(true);
};
const take = (page: Page, name: string) =>
  page.locator('ion-action-sheet').last().getByRole('button', { name, exact: true }).click();

test('a change of address that HR has rejected can be sent again', async ({ open, sandbox }) => {
  const page = await open('ErpUserProfileRequests', {}, { as: 'root' });
  const rows = page.locator('page-erp-user-profile-requests ion-item');
  const form = page.locator('page-erp-user-profile-address');
  const ask = async () => {
    await page.getByRole('button', { name: 'Solicitar' }).click();
    await take(page, 'Endereço');
  };
  const send = async () => {
    await addReceipt(page);
    await form.getByRole('button', { name: 'Salvar' }).click();
    await confirm(page);
  };
  await ask();
  await form.getByLabel('Rua', { exact: true }).fill('das Araucárias');
  await form.getByLabel('Código Postal').fill('95700068');
  await send();
  await expect(rows.first()).toContainText(/Endereço.*Solicitada/);

  await decide(page, sandbox, 'REJECTED', '<p>A foto está <b>tremida</b></p>');
  await page.reload();
  await rows.first().click();
  await expect(form.getByText('A foto está tremida')).toBeVisible();
  await form.getByRole('button', { name: 'Cancelar' }).click();
  await ask();
  await expect(form.getByLabel('Rua', { exact: true })).toHaveValue('das Araucárias');
  await send();
  await expect(rows.first()).toContainText(/Endereço.*Solicitada/);

  await decide(page, sandbox, 'APPROVED');
  await open('DirectoryDetail', { selectedUser: { id: 1 } });
  await expect(page.getByText('das Araucárias')).toBeVisible();
});

test("a new child appears among the user's dependents when HR has approved the request", async ({
  open,
  sandbox,
}) => {
  const page = await open('ErpUserProfileRequests', {}, { as: 'root' });
  await page.getByRole('button', { name: 'Solicitar' }).click();
  await take(page, 'Dependentes');
  const list = page.locator('page-erp-user-profile-dependents');
  const form = page.locator('page-erp-user-profile-dependents-form');
  await list.getByRole('button', { name: 'Adicionar Dependente' }).first().click();
  await form.getByLabel('Nome', { exact: true }).fill('Luna Souza');
  await form.getByLabel('CPF').fill('12345678900');
  await pickOption(form, 'Sexo', 'Feminino');
  await expect(form.getByText('Incluir Plano de Saúde')).toHaveCount(0);
  await pickOption(form, 'Grau de Parentesco', 'Filho(a) Válido');
  await pickOption(form, 'Estado Civil', 'Solteiro');
  await form.getByLabel('Nome da Mãe').fill('Ana Souza');
  await form.getByText('Incluir Plano de Saúde').click();
  await expect(form.getByText('Para plano de Saúde UNIMED')).toBeVisible();
  await addReceipt(page);
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.locator('ion-toast').getByText('Insira um CPF válido')).toBeVisible();
  await form.getByLabel('CPF').fill('12345678909');
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(form).toHaveCount(0);
  expect(asked(sandbox)[0].values).toMatchObject({
    type: 'INCLUIR',
    dataNascimento: null,
    incluirPlanoOdonto: false,
  });
  await open('ErpUserProfileRequests', {}, { as: 'root' });
  await page.locator('page-erp-user-profile-requests ion-item').first().click();
  await expect(form.getByLabel('Nome da Mãe')).toHaveValue('Ana Souza');
  await expect(form.getByText(/Data de Casamento|Incluir Plano/)).toHaveCount(0);

  await decide(page, sandbox, 'APPROVED');
  await open('ErpUserProfileDependents');
  await expect(list.getByText('Luna Souza')).toBeVisible();
  await list.getByRole('button', { name: 'Remover Luna Souza' }).click();
  await confirm(page);
  await expect(page.getByText('Já Existe uma solicitação de Alteração')).toBeVisible();

  await open('ErpBenefits', {}, { as: 'root' });
  await page.locator('page-erp-benefits ion-item').first().click();
  const detail = page.locator('page-erp-requests-detail');
  await expect(detail.getByText('Plano de Saúde Dependente')).toBeVisible();
  await expect(detail.getByText('Luna Souza')).toBeVisible();
});

test("the form for another child opens empty if the response to the first child's request was lost", async ({
  open,
  sandbox,
}) => {
  const openForm = () => open('ErpUserProfileDependentsForm', {}, { as: 'dialog' });
  const page = await openForm();
  const form = page.locator('page-erp-user-profile-dependents-form');
  const [name, cpf] = ['Nome', 'CPF'].map((label) => form.getByLabel(label, { exact: true }));
  const save = async (child: string) => {
    await name.fill(child);
    await pickOption(form, 'Sexo', 'Feminino');
    await pickOption(form, 'Grau de Parentesco', 'Filho(a) Válido');
    await pickOption(form, 'Estado Civil', 'Solteiro');
    await form.getByLabel('Nome da Mãe').fill('Ana Souza');
    await addReceipt(page);
    await form.getByRole('button', { name: 'Salvar' }).click();
  };
  await cpf.fill('12345678909');
  const reconnect = await loseNetwork(page, '/erp/users/dependentes/');
  await save('Luna Souza');
  await expect(page.getByText('pode ter chegado mesmo assim')).toBeVisible();
  await reconnect();
  await openForm();
  await name.fill('Clara Souza');
  await expect(cpf).toHaveValue('');
  await cpf.fill('98765432100');
  await save('Clara Souza');
  await expect(form).toHaveCount(0);
  expect(asked(sandbox).map(({ values }) => values.nome)).toEqual(['Clara Souza', 'Luna Souza']);
});

test('removing a dependent asks the user for a reason', async ({ open, sandbox }) => {
  const [dependent] = (getHrRecords(ana(sandbox)).dependentes = [
    {
      id: 101,
      nome: 'Bento Souza',
      sexo: 'Masculino',
      grauParentesco: 'Filho(a) Válido',
      estadoCivil: 'Solteiro',
      nomeMae: 'Ana Souza',
      numero: '77',
      cartorio: null,
      incluirPlanoSaude: true,
      dtInicio: '2024-03-01T00:00:00-03:00',
      files: [],
    },
  ]);
  const page = await open('ErpUserProfileDependents');
  const form = page.locator('page-erp-user-profile-dependents-form');
  await page.getByRole('button', { name: 'Editar Bento Souza' }).click();
  await form.getByText('Universitário').click();
  await expect(form.getByText('Incluir Plano de Saúde')).toHaveCount(0);
  await addReceipt(page);
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(form).toHaveCount(0);
  expect(asked(sandbox)[0]).toMatchObject({
    dependentId: dependent.id,
    values: {
      type: 'ALTERAR',
      nome: 'Bento Souza',
      universitario: true,
      numero: '77',
      incluirPlanoSaude: true,
    },
  });

  await decide(page, sandbox, 'APPROVED');
  await page.getByRole('button', { name: 'Remover Bento Souza' }).click();
  await confirm(page);
  await page.locator('ion-alert input').fill('Saiu de casa & casou? 100% + feliz');
  await confirm(page, 'Salvar');
  await expect(page.getByText('Aguarde a aprovação do RH')).toBeVisible();
  expect(asked(sandbox)[0].values).toMatchObject({
    type: 'REMOVER',
    reason: 'Saiu de casa & casou? 100% + feliz',
  });
});

test("requesting a badge succeeds when HR has received the request but the server's response was lost", async ({
  open,
  sandbox,
}) => {
  const page = await open('ErpRequests', {}, { as: 'root' });
  await loseResponse(page, '/erp/request/cracha/');
  await page.getByRole('button', { name: 'Solicitar' }).click();
  await take(page, 'Crachá');
  await take(page, 'Apenas o Crachá');
  await confirm(page, 'Solicitar');
  await expect(page.getByText('Solicitação concluída com Sucesso')).toBeVisible();
  expect(asked(sandbox)[0].values).toEqual({ kitCracha: false });
});

test("a badge can be requested while the list of earlier requests can't be loaded", async ({
  open,
  sandbox,
}) => {
  const page = await open('ErpRequests', {}, { as: 'root' });
  sandbox.faults.addFault({ call: 'GET /erp/users/list', status: 500 });
  await page.getByRole('button', { name: 'Solicitar' }).click();
  await take(page, 'Crachá');
  await take(page, 'Apenas o Crachá');
  await confirm(page, 'Solicitar');
  await expect(page.getByText('Solicitação concluída com Sucesso')).toBeVisible();
  expect(asked(sandbox)[0].values).toEqual({ kitCracha: false });
});

test("a user can't request a second badge while the first request is open", async ({ open, sandbox }) => {
  const page = await open('ErpRequests', {}, { as: 'root' });
  const askForBadge = async () => {
    await page.getByRole('button', { name: 'Solicitar' }).click();
    await take(page, 'Crachá');
    await take(page, 'Kit Crachá');
    await confirm(page, 'Solicitar');
  };
  await askForBadge();
  await expect(page.locator('page-erp-requests ion-item').first()).toContainText('Solicitada');
  expect(asked(sandbox)[0].values).toEqual({ kitCracha: true });
  await askForBadge();
  await expect(page.getByText('Verifique se você já possui uma solicitação de crachá')).toBeVisible();
  await confirm(page, 'OK');

  await page.locator('page-erp-requests ion-item').first().click();
  await page.route('**/api/erp/request/cracha/delete', async (route) => {
    await route.fetch();
    await route.abort();
  });
  await page.getByRole('button', { name: 'Excluir' }).dblclick();
  await confirm(page, 'Excluir');
  await expect(page.locator('page-erp-requests ion-item').first()).not.toContainText('Solicitada');
});

test('an employment declaration opens in a new window', async ({ open }) => {
  const page = await open('ErpRequests', {}, { as: 'root' });
  const want = async () => {
    await page.getByRole('button', { name: 'Solicitar' }).click();
    await take(page, 'Declaração Funcionário');
    await take(page, 'Com salário discriminado');
  };
  const [shown] = await Promise.all([page.waitForEvent('popup'), want()]);
  await expect(shown.locator('img')).toHaveJSProperty('naturalWidth', 794);
  await page.route('**/api/erp/users/docs/**', (route) =>
    route.fulfill({ status: 400, json: { message: 'Falta o seu PIS' } }),
  );
  await want();
  await expect(page.locator('ion-alert').getByText('Falta o seu PIS')).toBeVisible();
});

test('a request for transport vouchers lists each bus line with its quantity', async ({ open, sandbox }) => {
  const page = await open('ErpBenefits', {}, { as: 'root' });
  const form = page.locator('page-erp-benefits-vale-transporte');
  await page.getByRole('button', { name: 'Solicitar' }).click();
  await take(page, 'Auxílio Vale Transporte');
  await form.getByRole('button', { name: 'Adicionar' }).click();
  await expect(form.getByText('Selecione uma linha.')).toBeVisible();
  await expect(form.getByText('Digite uma quantidade maior que zero.')).toBeVisible();
  await expect(form.getByRole('button', { name: 'Salvar' })).toBeDisabled();
  await pickOption(form, 'Linha', 'Centro / Matriz');
  await form.getByLabel('Qtd.').fill('44');
  await form.getByRole('button', { name: 'Adicionar' }).click();
  await form.getByLabel('Qtd.').fill('2');
  await form.getByRole('button', { name: 'Salvar' }).click();
  await page.getByRole('button', { name: 'Adicionar e salvar' }).click();
  await expect(form).toHaveCount(0);
  expect(asked(sandbox)[0].values.rotas).toEqual([
    { erpRotaId: { linha: 'Centro / Matriz' }, qtd: 44 },
    { erpRotaId: { linha: 'Centro / Matriz' }, qtd: 2 },
  ]);
});

test('the user can close the dialog of a request while the request is still loading', async ({
  page,
  open,
}) => {
  await page.route('**/api/erp/request/**', () => undefined);
  await open('ErpBenefits', {}, { as: 'root' });
  await page.getByText('Seguro de Vida').click();
  await page.getByRole('button', { name: 'Fechar' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test("confirming that a paper form is in HR's drop box changes the status of the request", async ({
  open,
}) => {
  const page = await open('ErpBenefits', {}, { as: 'root' });
  const row = page.locator('page-erp-benefits ion-item', { hasText: 'Previdência Privada' });
  await expect(row).toContainText('Aguardando Você');
  await row.click();
  await expect(page.getByText('formulario.pdf')).toBeVisible();
  await page.getByRole('button', { name: 'Depositei na urna' }).click();
  await confirm(page);
  await expect(row).toContainText('Na Urna');
});

test("a request for childcare benefits can't be sent without a receipt", async ({ open, sandbox }) => {
  const receipt = sandbox.files.storeFile({
    name: 'certidao.pdf',
    type: 'application/pdf',
    content: Buffer.from(''),
    owner: ana(sandbox),
  });
  const { dependentes } = getHrRecords(ana(sandbox));
  dependentes.splice(0, Infinity, {
    id: 101,
    nome: 'Bento Souza',
    sexo: 'Masculino',
    grauParentesco: 'Filho(a) Válido',
    estadoCivil: 'Solteiro',
    dtInicio: '2024-03-01T00:00:00-03:00',
    files: [receipt],
  });
  const page = await open('ErpRequestsFormPage', { requestType: 'planoOdonto/dependente' }, { as: 'dialog' });
  const form = page.locator('page-erp-requests-form');
  const send = form.getByRole('button', { name: 'Enviar' });
  await expect(send).toBeDisabled();
  await pickOption(form, 'Dependente', 'Bento Souza');
  await expect(form.getByText('certidao.pdf')).toBeVisible();
  await expect(form.getByRole('button', { name: 'Excluir' })).toHaveCount(0);
  await send.click();
  await take(page, 'Sim');
  await expect(form).toHaveCount(0);
  expect(asked(sandbox)[0]).toMatchObject({
    dependentId: 101,
    values: { files: [{ name: 'certidao.pdf' }] },
  });

  await open('ErpRequestsFormPage', { requestType: 'creche' }, { as: 'dialog' });
  await expect(send).toBeDisabled();
  await addReceipt(page);
  await send.click();
  await take(page, 'Sim');
  await expect(form).toHaveCount(0);
  expect(asked(sandbox)[0]).toMatchObject({
    kind: 'creche',
    values: { files: [{ id: expect.any(Number) }] },
  });
  await open(
    'ErpRequestsDetail',
    { tipoString: 'Auxílio Creche', id: asked(sandbox)[0].id },
    { as: 'dialog' },
  );
  await expect(page.locator('page-erp-requests-detail').getByRole('button', { name: 'Foto' })).toBeVisible();
});
