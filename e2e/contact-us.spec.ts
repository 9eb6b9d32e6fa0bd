import type { Page } from '@playwright/test';
import { Reports } from '../sandbox/families/contact-us/reports.ts';
import { demoUsers, enter, expect, test } from './fixtures';

const REPORT = 'Chefe do turno da tarde';

async function fillReport(page: Page, text: string) {
  const form = page.locator('page-contact-us-form');
  await form
    .getByRole('textbox', { name: 'Título' })
    .or(form.getByRole('textbox', { name: 'Denunciado' }))
    .fill(REPORT);
  await form.getByRole('textbox', { name: 'Descrição' }).fill(text);
}

const choose = async (page: Page, field: string, option: string) => {
  await page.locator('page-contact-us-form ion-select').filter({ hasText: field }).last().click();
  await page.locator('ion-alert, ion-action-sheet').getByText(option, { exact: true }).click();
  const done = page.locator('ion-alert').getByRole('button', { name: 'OK' });
  if (await done.isVisible()) await done.click();
  await page.locator('ion-alert, ion-action-sheet').waitFor({ state: 'detached' });
};

test('a manager and the author of an anonymous report talk it through to its end', async ({
  home,
  sandbox,
  browser,
}) => {
  test.slow();
  await home.goto(`${sandbox.url}/contact-us`);
  await home.getByRole('button', { name: 'Criar Manifestação' }).click();
  await choose(home, 'Tipo', 'Denúncia');
  await choose(home, 'Classificação', 'Assédio moral');
  const colleague = sandbox.company.people.find(({ unitId }) => unitId === sandbox.company.units[0].id)!;
  await choose(home, 'Dep. Denunciado', colleague.department);
  await home.getByRole('switch', { name: 'Registro Anônimo' }).click();
  await fillReport(home, 'Ele humilha a equipe.');
  await home.getByRole('button', { name: 'Salvar' }).click();
  await home.locator('page-contact-us-form').waitFor({ state: 'detached' });
  const [{ id, protocol }] = sandbox.of(Reports).of(sandbox.company.named(demoUsers.ordinary));

  const context = await browser.newContext({ baseURL: sandbox.url });
  const desk = await context.newPage();
  const answers: string[] = [];
  desk.on('response', async (response) => {
    if (/\/api\/contactUs\/\d/.test(response.url())) answers.push(await response.text().catch(() => ''));
  });
  await enter(desk, sandbox, demoUsers.manager, '/contact-us');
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

  await home.locator('page-contact-us').getByText(protocol).click();
  await expect(home.getByText('Começamos hoje & com cuidado #1')).toBeVisible();
  await expect(home.getByText('Visualizar Comentários')).toBeHidden();
  await home.getByRole('textbox', { name: 'Responda a pergunta...' }).fill('Na segunda-feira.');
  await home.getByRole('button', { name: 'Enviar' }).click();
  await expect(home.getByRole('textbox', { name: 'Responda a pergunta...' })).toBeHidden();

  await desk.goto(`${sandbox.url}/?screen=ContactUsDetail&with={"id":${id}}`);
  await expect(desk.getByText('Na segunda-feira.')).toBeVisible();
  await desk.getByRole('button', { name: 'Encerrar' }).click();
  const closing = desk.locator('page-contact-us-close-modal');
  for (const field of ['Resposta ao Manifestante', 'Tratativa', 'Conclusão'])
    await closing.getByRole('textbox', { name: field }).fill(`${field} escrita`);
  await closing.getByRole('button', { name: 'Encerrar' }).click();
  await expect(desk.getByText('Conclusão escrita')).toBeVisible();

  const notices = sandbox.notices
    .of(sandbox.company.named(demoUsers.manager))
    .filter(({ kind, resourceId }) => kind === 'contactUs' && resourceId === id);
  expect(notices[0].label).toContain('Há uma resposta');
  answers.push(JSON.stringify(notices));

  expect(answers.length).toBeGreaterThan(4);
  expect(answers.join()).not.toMatch(/ana souza/i);
  await context.close();
});

test('what was written for a report that was closed meanwhile stays in sight', async ({ open, sandbox }) => {
  const report = sandbox
    .of(Reports)
    .of(sandbox.company.named(demoUsers.ordinary))
    .find(({ questions }) => questions.some(({ answer }) => !answer))!;
  const page = await open('ContactUsDetail', { id: report.id });
  const field = page.getByRole('textbox', { name: 'Responda a pergunta...' });
  await field.fill('Foi na terça, com três testemunhas.');
  report.status = 'CLOSED';
  await page.getByRole('button', { name: 'Enviar' }).click();
  await expect(page.getByText('A manifestação já foi encerrada')).toBeVisible();
  await expect(field).toBeHidden();
  await expect(page.getByText('Foi na terça, com três testemunhas.')).toBeVisible();
});
