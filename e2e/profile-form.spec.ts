import type { Page } from '@playwright/test';
import { getProfile } from '../sandbox/features/directory/profiles.ts';
import { PostStore } from '../sandbox/features/feed/posts.ts';
import { chooseFiles, endSessionBefore, expect, filePath, loseResponse, signIn, test } from './fixtures';

const anaId = 1;

async function openEditor(page: Page, subject: 'Perfil' | 'Senha') {
  await page.getByRole('button', { name: 'Editar' }).click();
  await page.getByRole('button', { name: `Atualizar ${subject}` }).click();
  return page.locator('page-directory-form, page-directory-update-password');
}

async function choosePhoto(page: Page, name: string, kind = 'Foto de Perfil') {
  await page.getByRole('button', { name: 'Editar Fotos' }).click();
  await page.getByRole('button', { name: kind }).click();
  await chooseFiles(
    page,
    () => page.getByRole('button', { name: 'Escolher na Galeria' }).click(),
    filePath(name),
  );
}

async function pickOrganisation(page: Page, item: string, text: string) {
  await page.locator('page-directory-form ion-item').filter({ hasText: item }).click();
  await page.getByRole('searchbox').last().fill(text);
  await page.locator('app-organisation-picker ion-item').first().click();
  await expect(page.locator('app-organisation-picker')).toHaveCount(0);
}

test('other windows stay signed in after the user has saved the profile', async ({ open, sandbox }) => {
  const home = await open('DirectoryDetail', { id: anaId });
  const otherWindow = await home.context().newPage();
  await otherWindow.goto(`${sandbox.url}/directory`);
  await otherWindow.getByRole('searchbox').fill('Bruno');
  const form = await openEditor(home, 'Perfil');
  await form.getByLabel('Ramal').fill('4321');
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(form).toHaveCount(0);
  const profileRequest = otherWindow.waitForRequest(/directory\/full/);
  await otherWindow.locator('app-directory-row').first().click();
  const token = await home.evaluate(() => localStorage.getItem('jwt'));
  expect((await profileRequest).headers().authorization).toBe(`Bearer ${token}`);
  await expect(otherWindow.getByRole('heading', { name: 'Bruno' }).first()).toBeVisible();
});

test('a changed name and photo appear on the profile, in the menu and in the feed', async ({
  open,
  sandbox,
}) => {
  sandbox.get(PostStore).addFeedPost({ authorId: anaId, text: 'Alguém viu meu crachá?' });
  const home = await open('DirectoryDetail', { id: anaId });
  const person = sandbox.company.findPerson(anaId)!;
  const { birthday, mobilePhone, email } = person;
  const form = await openEditor(home, 'Perfil');
  await form.getByLabel('Primeiro Nome').fill('Inês');
  await form.getByLabel('Ramal').fill('4321');
  await pickOrganisation(home, 'Empresa', 'logística');
  await expect(form.getByText('Escolha a Unidade...')).toBeVisible();
  await expect(form.getByText('Departamento', { exact: true })).toHaveCount(0);
  await pickOrganisation(home, 'Unidade', 'pelotas');
  await pickOrganisation(home, 'Departamento', 'logís');

  await choosePhoto(home, 'photo.jpg');
  await home.locator('app-photo-crop').getByRole('button', { name: 'Concluir' }).click();
  await expect(form.locator('app-avatar img')).toHaveAttribute('src', /^data:image/);
  await expect(home.locator('ion-menu app-avatar img')).toHaveAttribute('src', /\/media\/files\//);
  // The upload of the photo must not reset the selected unit.
  await expect(form.getByText('Armazém Pelotas')).toBeVisible();
  await form.locator('ion-select').first().click();
  await home.getByRole('radio', { name: 'English' }).click();
  await home.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);

  const profile = home.locator('page-directory-detail');
  await expect(profile.getByRole('heading', { level: 1 })).toContainText('Inês');
  await expect(profile.getByText('Armazém Pelotas')).toBeVisible();
  await expect(profile.locator('app-avatar img')).toHaveAttribute('src', /\/media\/files\//);
  expect(person).toMatchObject({ birthday, mobilePhone, email, department: 'Logística' });
  expect(getProfile(person)).toMatchObject({ telephone_extension: '4321', countryCode: 'BR' });
  await expect(profile.getByText('Extension')).toBeVisible();
  await home.goBack();
  const post = home.getByRole('article').filter({ hasText: 'Alguém viu meu crachá?' });
  await expect(post).toContainText('Inês');
  await expect(post.locator('app-avatar img').first()).toHaveAttribute('src', /\/media\/files\//);
});

test('a cropped photo fills its frame even if the user rotates the phone while cropping', async ({
  open,
}) => {
  const home = await open('DirectoryDetail', { id: anaId });
  const form = await openEditor(home, 'Perfil');
  const { width, height } = home.viewportSize()!;
  await home.setViewportSize({ width: height, height: width });
  await choosePhoto(home, 'photo.jpg');
  const doneButton = home.locator('app-photo-crop').getByRole('button', { name: 'Concluir' });
  await expect(doneButton).toBeEnabled();
  await home.setViewportSize({ width, height });
  await expect
    .poll(() => home.locator('cropper-canvas').evaluate((canvas) => canvas.clientWidth))
    .toBeGreaterThan(width - 10);
  await doneButton.click();
  const photo = form.locator('app-avatar img');
  await expect(photo).toHaveAttribute('src', /^data:image/);
  const corners = await photo.evaluate(async (image: HTMLImageElement) => {
    const bitmap = await createImageBitmap(await (await fetch(image.src)).blob());
    const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
    context.drawImage(bitmap, 0, 0);
    const end = bitmap.width - 2;
    return [1, end].flatMap((x) =>
      [1, end].map((y) => Math.max(...context.getImageData(x, y, 1, 1).data.slice(0, 3))),
    );
  });
  // The corners would be black if the photo didn't fill its frame.
  expect(Math.min(...corners)).toBeGreaterThan(50);
});

test('the profile form keeps its input when saving fails', async ({ open, sandbox }) => {
  const home = await open('DirectoryDetail', { id: anaId });
  sandbox.faults.addFault({ call: 'PUT /directory/', status: 500 });
  const form = await openEditor(home, 'Perfil');
  await form.getByLabel('E-mail').fill('bruno.lima@serraclara.example');
  await expect(form.getByText('O e-mail já está em uso')).toBeVisible();
  await form.getByLabel('E-mail').fill('ana@serraclara.example');
  await expect(form.getByText('O e-mail já está em uso')).toHaveCount(0);
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(home.getByText('Erro ao atualizar perfil')).toBeVisible();
  await expect(form.getByLabel('E-mail')).toHaveValue('ana@serraclara.example');

  await form.locator('ion-select').first().click();
  await home.getByRole('radio', { name: 'Español' }).click();
  await home.keyboard.press('Escape');
  await home.getByRole('button', { name: 'Cancelar', exact: true }).click();
  await expect(form).toHaveCount(0);
  await expect(home.getByText('Resumo Pessoal')).toBeVisible();
});

test('unsaved profile changes are restored after the user has signed in again', async ({
  open,
  page,
  sandbox,
}) => {
  await open('DirectoryDetail', { id: anaId });
  const form = await openEditor(page, 'Perfil');
  await form.getByLabel('Ramal').fill('5151');
  await endSessionBefore(page, `/directory/full/${anaId}`, sandbox, anaId);
  await page.getByRole('button', { name: 'Salvar' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'OK' }).click();
  await signIn(page);
  getProfile(sandbox.company.findPerson(anaId)!).telephoneNumber = '5433331111';
  await open('DirectoryDetail', { id: anaId });
  await openEditor(page, 'Perfil');
  await expect(form.getByLabel('Ramal')).toHaveValue('5151');
  await expect(form.getByLabel('Telefone Corporativo')).toHaveValue('5433331111');
});

test('a second change to the profile keeps the first change', async ({ open, sandbox }) => {
  const home = await open('DirectoryDetail', { id: anaId });
  const form = await openEditor(home, 'Perfil');
  await form.getByLabel('Ramal').fill('7777');
  await home.route('**/api/directory/', (route) => {
    sandbox.faults.addFault({ call: `GET /directory/full/${anaId}`, status: 500, times: 1 });
    return route.continue();
  });
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(form).toHaveCount(0);
  await home.unroute('**/api/directory/');

  await openEditor(home, 'Perfil');
  await form.getByLabel('Telefone Corporativo').fill('5433330000');
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(form).toHaveCount(0);
  expect(getProfile(sandbox.company.findPerson(anaId)!)).toMatchObject({
    telephone_extension: '7777',
    telephoneNumber: '5433330000',
  });
});

test('editing the personal summary keeps its line breaks', async ({ open, sandbox }) => {
  const profile = getProfile(sandbox.company.findPerson(anaId)!);
  profile.description = 'Trilhas\ne café';
  const home = await open('DirectoryDetail', { id: anaId });
  const form = await openEditor(home, 'Perfil');
  await form.getByRole('textbox', { name: 'Resumo Pessoal' }).click();
  await home.keyboard.press('Control+End');
  await home.keyboard.type(' forte');
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(form).toHaveCount(0);
  expect(profile.description).toMatch(/Trilhas<.+>e café forte/);
});

test("the profile photo doesn't change when the selected file is not an image", async ({ open, sandbox }) => {
  const home = await open('DirectoryDetail', { id: anaId });
  const form = await openEditor(home, 'Perfil');
  const displayedPhoto = form.locator('app-avatar img');
  const oldAddress = (await displayedPhoto.getAttribute('src'))!;
  await choosePhoto(home, '../fixtures.ts');
  await expect(home.getByText('Não foi possível ler a imagem')).toBeVisible();

  sandbox.faults.addFault({ call: 'POST /storage/mobileBackgroundPhoto', status: 500, times: 1 });
  await choosePhoto(home, 'photo.jpg', 'Foto de Capa');
  await expect(home.getByText('Erro ao enviar imagem')).toBeVisible();
  await expect(displayedPhoto).toHaveAttribute('src', oldAddress);
  await form.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(form.locator('img.cover')).toHaveAttribute('src', /^data:image/);
});

test('saving the profile right after uploading a photo keeps the photo while the server returns stale data', async ({
  open,
  sandbox,
}) => {
  sandbox.faults.addFault({ behind: 2_000 });
  const home = await open('DirectoryDetail', { id: anaId });
  const form = await openEditor(home, 'Perfil');
  await choosePhoto(home, 'photo.jpg', 'Foto de Capa');
  await expect(form.locator('img.cover')).toHaveAttribute('src', /^data:image/);
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(form).toHaveCount(0);
  expect(getProfile(sandbox.company.findPerson(anaId)!).photoBackgroundS3).toContain('/media/files/');
});

test('the app stays in the new language after saving the profile while the server returns stale data', async ({
  open,
  sandbox,
}) => {
  sandbox.company.findPerson(anaId)!.preferredLocale = 'pt-BR';
  sandbox.faults.addFault({ behind: 2_000 });
  const home = await open('DirectoryDetail', { id: anaId });
  const form = await openEditor(home, 'Perfil');
  await form.locator('ion-select').first().click();
  await home.getByRole('radio', { name: 'English' }).click();
  const userLoaded = home.waitForResponse(/loggedUserMobile/);
  await home.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);
  await userLoaded;
  // Wait until the app has applied the language of the loaded user.
  await home.waitForTimeout(500);
  await expect(home.locator('html')).toHaveAttribute('lang', 'en');
});

test("interests are added to the profile even if the server's response was lost", async ({
  open,
  sandbox,
}) => {
  const home = await open('DirectoryDetail', { id: anaId });
  const getInterests = () => getProfile(sandbox.company.findPerson(anaId)!).keywords?.map(({ name }) => name);
  const form = await openEditor(home, 'Perfil');
  await form.getByRole('button', { name: 'Adicionar' }).click();
  const editor = home.locator('page-directory-update-tags');
  await loseResponse(home, '/directory/keyword/*');
  for (const name of getInterests() ?? []) {
    await editor.getByRole('button', { name: `Remover ${name}` }).click();
    await expect(editor.getByRole('button', { name: `Remover ${name}` })).toHaveCount(0);
  }
  await editor.getByRole('searchbox').fill(' xadrez ');
  await editor.getByRole('button', { name: 'Criar Interesse' }).waitFor();
  // The field must keep the space at the end, because the user may want to type another word.
  await expect(editor.getByRole('searchbox')).toHaveValue(' xadrez ');
  await loseResponse(home, '/directory/keyword/*');
  await editor.getByRole('button', { name: 'Criar Interesse' }).click();
  await expect(editor.getByRole('button', { name: 'Remover xadrez' })).toBeVisible();
  await expect(editor.getByRole('searchbox')).toHaveValue('');
  await home.keyboard.press('Escape');
  await expect(editor).toHaveCount(0);
  await expect(form.getByText('#xadrez')).toBeVisible();
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(form).toHaveCount(0);
  expect(getInterests()).toEqual(['xadrez']);
});

test('changing the password requires the current password', async ({ open, sandbox }) => {
  const home = await open('DirectoryDetail', { id: anaId });
  const person = sandbox.company.findPerson(anaId)!;
  person.password = 'çà-velha!';
  const form = await openEditor(home, 'Senha');
  await form.getByLabel('Senha atual').fill('intranet');
  await form.getByLabel('Senha', { exact: true }).fill('nova senha');
  await form.getByLabel('Repita sua Senha').fill('nova senha');
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(form.getByText('A senha inserida é diferente da cadastrada')).toBeVisible();
  expect(person.password).toBe('çà-velha!');

  // The server stores the new password, but its response is lost. Saving again must succeed although the old password
  // is no longer valid.
  await loseResponse(home, '/directory/updatePassword');
  await form.getByLabel('Senha atual').fill('çà-velha!');
  await home.getByRole('button', { name: 'Salvar' }).click();
  await expect(home.getByText('Por favor, tente novamente')).toBeVisible();
  await home.getByRole('button', { name: 'Salvar' }).click();
  await home.getByRole('button', { name: 'Ok', exact: true }).click();
  await expect(home.locator('page-nuvra')).toBeAttached();
  expect(person.password).toBe('nova senha');
});

test.describe('in a company where users sign up by themselves', () => {
  test.use({ company: { community: true } });

  test('the form offers to create a company only if no company has the entered name', async ({
    open,
    sandbox,
  }) => {
    const app = await open('DirectoryDetail', { id: anaId });
    const form = await openEditor(app, 'Perfil');
    await form.locator('ion-item').filter({ hasText: 'Empresa' }).click();
    const picker = app.locator('app-organisation-picker');
    const createOffer = picker.getByText('Empresa não cadastrada, clique para cadastrar');
    sandbox.faults.addFault({ call: 'GET /company/search/all', status: 500, times: 1 });
    await picker.getByRole('searchbox').fill('Padaria Lua');
    await expect(picker.getByRole('button', { name: 'Tentar novamente' })).toBeVisible();
    await expect(createOffer).toHaveCount(0);
    await picker.getByRole('button', { name: 'Tentar novamente' }).click();
    await createOffer.waitFor();
    // The new company's name must include the letters typed after the search.
    await picker.getByRole('searchbox').press('End');
    await app.keyboard.type(' Nova');
    await createOffer.click();
    await expect(form.getByText('Padaria Lua Nova')).toBeVisible();
  });
});
