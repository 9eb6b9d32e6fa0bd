import type { Locator, Page } from '@playwright/test';
import { usersWithoutPasswordRecovery } from '../sandbox/features/recovery/forgetful.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { demoUsers, expect, loseResponse, signIn, test } from './fixtures';

/** Waits until the server has sent a verification code, and returns the latest one. */
async function waitForCode({ sentMessages }: Sandbox): Promise<string> {
  await expect.poll(() => sentMessages.messages.length).toBeGreaterThan(0);
  return /^\d{6}/.exec(sentMessages.messages.at(-1)?.text ?? '')?.[0] ?? '';
}

async function searchUser(app: Page, identifier: string) {
  await app.getByRole('button', { name: 'Esqueci a senha' }).click();
  await submitText(app.getByLabel('Email, CPF ou Matrícula'), identifier);
}

async function submitText(field: Locator, text: string) {
  await field.fill(text);
  await field.press('Enter');
}

async function setPassword(app: Page, password: string) {
  const form = app.locator('page-change-password, page-signup-detail');
  await form.getByLabel('Senha', { exact: true }).fill(password);
  await form.getByLabel('Repita sua Senha').fill(password);
  await form.getByLabel('Repita sua Senha').press('Enter');
}

async function expectSignedIn(app: Page, name: string) {
  await app.locator('page-login').waitFor({ state: 'detached' });
  await expect(app.locator('ion-modal, ion-alert')).toHaveCount(0);
  await expect(app.locator('ion-menu').getByText(name)).toBeAttached();
}

test.describe('with identity questions', () => {
  async function confirmIdentity(
    app: Page,
    { company, faults }: Sandbox,
    identifier: 'email' | 'cpf' | 'externalCode',
  ) {
    const ana = company.people[0];
    // The date picker selects this date by default.
    ana.birthday = '1990-01-01';
    // The search by employee number takes 30 seconds here. A search by email or CPF must not take as long.
    if (identifier !== 'externalCode')
      faults.addFault({ call: 'GET /directory/getUserByExternalCode', delay: 30_000 });
    const identifierText = ana[identifier];
    await searchUser(
      app,
      identifier === 'cpf' ? identifierText.replace(/(...)(...)(...)/, '$1.$2.$3-') : identifierText,
    );
    await app.getByRole('button', { name: 'Seguir para confirmação de dados' }).click();

    await expect(app.locator('page-forgot-modal ion-title')).toBeFocused();
    await app.keyboard.press('Escape');
    await app.locator('ion-toast', { hasText: 'Toque em Cancelar' }).getByRole('button').click();
    const step = app.locator('app-identity-step');
    // Repeat the key press, because the page ignores keys while it slides in.
    await expect(async () => {
      await step.getByLabel('Data de nascimento').press('Enter');
      await app.getByRole('button', { name: 'Selecionar' }).click({ timeout: 5_000 });
    }).toPass();
    await expect(app.locator('ion-popover:not(.overlay-hidden)')).toHaveCount(0);
    if (identifier === 'cpf') await expect(step.getByLabel('CPF')).toHaveCount(0);
    else await step.getByLabel('CPF').pressSequentially(ana.cpf);
    const verificationRequest = app.waitForRequest('**/verifyUserData');
    await step.getByRole('button', { name: 'Confirmar dados' }).click();
    // Some servers compare every field of the request, even empty ones. So the app must leave out empty fields.
    expect(Object.values((await verificationRequest).postDataJSON() as object)).not.toContain('');
    await expect(app.getByText('Seus dados foram confirmados com sucesso')).toBeVisible();
  }

  for (const identifier of ['cpf', 'externalCode'] as const)
    test(`a user found by ${identifier} can confirm their identity`, async ({ app, sandbox }) => {
      await confirmIdentity(app, sandbox, identifier);
    });

  test('a user who has forgotten the password can set a new one with a code sent by SMS', async ({
    app,
    sandbox,
  }) => {
    test.slow();
    await confirmIdentity(app, sandbox, 'email');
    const phone = app.getByLabel('Telefone Celular');
    await phone.pressSequentially('+55 54 91234-5678');
    await expect(phone).toHaveValue('+55 54 91234-5678');
    await phone.press('Enter');
    await app.getByRole('button', { name: 'SMS para (**) *****-5678' }).click();
    await submitText(app.getByLabel('Código de Verificação'), await waitForCode(sandbox));
    await setPassword(app, 'uma senha nova');
    await app.locator('ion-alert').getByRole('button', { name: 'Ok' }).click();
    await expectSignedIn(app, 'Ana Souza');
  });

  test("password recovery shows an error if the company doesn't know the user's birthday", async ({
    app,
    sandbox,
  }) => {
    const person = sandbox.company.people.find(
      ({ username }) => username === usersWithoutPasswordRecovery.incomplete,
    );
    await searchUser(app, person?.email ?? '');
    await expect(app.getByText('Não é possível recuperar sua senha')).toBeVisible();
  });

  test('password recovery shows a connection error while the device is offline', async ({ app, sandbox }) => {
    await searchUser(app, '');
    await app.context().setOffline(true);
    const field = app.getByLabel('Email, CPF ou Matrícula');
    await submitText(field, sandbox.company.people[0].email);
    await expect(app.getByRole('alert').getByText('Erro de conexão. Cheque sua rede.')).toBeVisible();
    await app.context().setOffline(false);
    // Wait until the loading indicator no longer covers the page.
    await expect(app.locator('ion-loading')).toHaveCount(0);
    await field.press('Enter');
    await expect(app.getByText('Seguir para confirmação de dados')).toBeVisible();
  });
});

test.describe('without identity questions', () => {
  test.use({ company: { community: true } });

  test('a user can set a new password even if some server calls fail at first', async ({ app, sandbox }) => {
    test.slow();
    await searchUser(app, sandbox.company.people[0].email);
    sandbox.faults.addFault({
      call: 'PUT /userdata/forgotPasswordSNS/sendVerifyCode',
      status: 500,
      times: 1,
    });
    await app.getByRole('button', { name: 'E-mail para a******@serraclara.example' }).click();
    await expect(app.getByText('Erro ao enviar código. Por favor, tente novamente')).toBeVisible();
    await app.getByRole('button', { name: 'E-mail para' }).click();

    const field = app.getByLabel('Código de Verificação');
    await submitText(field, 'wrong');
    const wrongCodeMessage = app.getByText('O código inserido é diferente do enviado');
    await expect(wrongCodeMessage).toBeVisible();
    await expect(field).toHaveValue('wrong');
    sandbox.faults.addFault({
      call: 'GET /userdata/forgotPasswordSNS/getUserByForgot',
      status: 503,
      times: 1,
    });
    await submitText(field, ` ${await waitForCode(sandbox)}`);
    await app.getByRole('button', { name: 'Tentar novamente' }).click();
    await expect(wrongCodeMessage).toHaveCount(0, { timeout: 1_000 });

    const form = app.locator('page-change-password');
    await expect(form.getByText('Ana Souza')).toBeVisible();
    await form.getByLabel('Senha', { exact: true }).pressSequentially('ação');
    await expect(form.getByText('até 30 letras, números e espaços, sem acentos')).toBeVisible();
    await form.getByLabel('Senha', { exact: true }).fill('acao');
    await form.getByLabel('Repita sua Senha').fill('acao');
    await form.getByLabel('Senha', { exact: true }).fill('acao 2');
    await expect(form.getByText('As senhas devem ser iguais')).toBeVisible();
    await expect(form.getByRole('button', { name: 'Salvar' })).toBeDisabled();
    await setPassword(app, 'acao 3');
    sandbox.faults.addFault({ call: 'POST /userdata/login', status: 500, times: 1 });
    await app.locator('ion-alert').getByRole('button', { name: 'Ok' }).click();
    await expect(form).toHaveCount(0);
    await signIn(app, demoUsers.ordinary, 'acao 3');
    await expectSignedIn(app, 'Ana Souza');
  });

  test("saving the new password again works when the server's first response was lost", async ({
    app,
    sandbox,
  }) => {
    await searchUser(app, sandbox.company.people[0].email);
    await app.getByRole('button', { name: 'SMS para' }).click();
    await submitText(app.getByLabel('Código de Verificação'), await waitForCode(sandbox));
    await loseResponse(app, '/userdata/forgotPasswordSNS/updatePassword');
    await setPassword(app, 'senha nova');
    await expect(app.getByText('Por favor, tente novamente')).toBeVisible();
    await app.getByRole('button', { name: 'Salvar' }).click();
    await expectSignedIn(app, 'Ana Souza');
  });

  test('the user can request a new verification code when the old code has expired', async ({
    app,
    sandbox,
  }) => {
    await app.clock.install();
    await searchUser(app, sandbox.company.people[0].email);
    await app.getByRole('button', { name: 'SMS para' }).click();
    await expect(app.getByRole('button', { name: 'Confirmar Código' })).toBeVisible();
    await app.clock.fastForward('02:00');
    await app.getByRole('button', { name: 'Solicitar Novo Código' }).click();
    await expect(app.locator('ion-modal')).toHaveCount(0);
    await expect(app.getByRole('button', { name: 'Esqueci a senha' })).toBeVisible();
  });

  for (const [userState, errorMessage] of [
    ['inactive', 'O usuário está inativo.'],
    ['unreachable', 'Não é possível recuperar sua senha'],
  ] as const)
    test(`password recovery shows an error to a user who is ${userState}`, async ({ app, sandbox }) => {
      const person = sandbox.company.people.find(
        ({ username }) => username === usersWithoutPasswordRecovery[userState],
      );
      await searchUser(app, person?.externalCode ?? '');
      await expect(app.getByText(errorMessage)).toBeVisible();
    });

  async function openSignupForm(app: Page, address: string) {
    await app.getByRole('button', { name: 'Criar Conta' }).click();
    await submitText(app.locator('page-signup').getByLabel('E-mail'), address);
    const form = app.locator('page-signup-detail');
    // Wait until the dialog has the focus, because Ionic takes the focus away from all fields while a dialog opens.
    await expect(app.locator('ion-modal:focus-within', { has: form })).toBeAttached();
    return form;
  }

  test('if the first login after a sign-up fails, saving the sign-up form again signs the new user in', async ({
    app,
    sandbox,
  }) => {
    const form = await openSignupForm(app, 'JOAO@mail.example');
    await expect(form.getByText('joao@mail.example')).toBeVisible();
    await form.getByLabel('Primeiro Nome').fill('João');
    await form.getByLabel('Último Nome').fill("D'Ávila");
    sandbox.faults.addFault({ call: 'POST /userdata/login', status: 500, times: 1 });
    await setPassword(app, 'senha');
    await app
      .getByRole('alertdialog', { name: 'Seja bem-vindo a Serra Clara !' })
      .getByRole('button')
      .click();
    await app.getByRole('alertdialog', { name: 'Erro' }).getByRole('button').click();
    await form.getByRole('button', { name: 'Salvar' }).click();
    await expectSignedIn(app, "João D'ávila");
  });

  test("a lost server response during the sign-up doesn't create a second account", async ({
    app,
    sandbox,
  }) => {
    const form = await openSignupForm(app, 'joao@mail.example');
    await form.getByLabel('Primeiro Nome').fill('João');
    await form.getByLabel('Último Nome').fill('Melo');
    await loseResponse(app, '/directory/');
    await setPassword(app, 'senha');
    await app.getByRole('alertdialog', { name: 'Erro' }).getByRole('button').click();
    await form.getByRole('button', { name: 'Salvar' }).click();
    await expectSignedIn(app, 'João Melo');
    expect(sandbox.company.people.filter(({ email }) => email === 'joao@mail.example')).toHaveLength(1);
  });

  test('signing up with an email address that is in use leads to password recovery', async ({
    app,
    sandbox,
  }) => {
    await app.getByRole('button', { name: 'Criar Conta' }).click();
    await submitText(app.locator('page-signup').getByLabel('E-mail'), sandbox.company.people[0].email);
    await app.getByRole('button', { name: 'Recuperar Senha' }).click();
    await expect(app.getByLabel('Email, CPF ou Matrícula')).toBeVisible();
    await expect(app.locator('page-signup')).toHaveCount(0);
  });
});

test("the password can't be recovered before the user has confirmed their identity", async ({
  request,
  sandbox,
}) => {
  const ana = sandbox.company.people[0];
  const baseUrl = `${sandbox.url}/api/userdata/forgotPasswordSNS`;
  const id = (await (
    await request.post(`${baseUrl}/request`, { data: { userId: ana.id } })
  ).json()) as number;
  const record = { id, userId: ana.id, sendSms: true, mobilePhone: '5554900000000', tokenNumber: '000000' };

  expect((await request.put(`${baseUrl}/updateCellPhone`, { data: record })).status()).toBe(403);
  expect((await request.put(`${baseUrl}/sendVerifyCode`, { data: record })).status()).toBe(403);
  expect((await request.post(`${baseUrl}/verifyTokenNumber`, { data: record })).status()).toBe(410);
  expect(await (await request.get(`${baseUrl}/getUserByForgot/${id}`)).text()).toBe('');
  const passwordChange = { id, userId: ana.id, newPassword: 'mine now' };
  expect((await request.put(`${baseUrl}/updatePassword`, { data: passwordChange })).status()).toBe(403);

  const guesses = Array.from({ length: 5 }, () =>
    request.post(`${baseUrl}/verifyUserData`, { data: record }),
  );
  expect((await Promise.all(guesses)).map((response) => response.status()).sort()).toEqual([
    200, 200, 200, 200, 429,
  ]);
  const correctData = { ...record, birthday: ana.birthday, cpf: ana.cpf };
  expect((await request.post(`${baseUrl}/verifyUserData`, { data: correctData })).status()).toBe(404);
});
