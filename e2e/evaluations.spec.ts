import type { Page } from '@playwright/test';
import { EvaluationStore } from '../sandbox/features/evaluations/evaluations.ts';
import { JobOpeningStore } from '../sandbox/features/job-openings/openings.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { demoUsers, expect, openAs, test } from './fixtures';

/** The manager who evaluates the demo employee. */
const LEADER = demoUsers.manager;
const RUNNING = 2;
const OVER = 1;

const ofAna = (sandbox: Sandbox, cycle: number) => {
  const evaluations = sandbox.get(EvaluationStore);
  const evaluation = evaluations.findEvaluationOf(
    evaluations.getCycle(cycle),
    sandbox.company.getPersonByUsername(demoUsers.ordinary),
  );
  if (!evaluation) throw new Error('Ana is evaluated in each cycle');
  return evaluation;
};

const dialog = (page: Page) => page.locator('ion-modal');

/** Answers the questions from number `first` to number `last`. */
const answer = async (page: Page, first: number, last: number) => {
  const questions = dialog(page).getByRole('radiogroup');
  for (let i = first; i <= last; i++)
    await questions
      .nth(i - 1)
      .getByRole('radio')
      .nth(i % 5)
      .check();
};

test("a manager's evaluation of an employee is saved despite lost connections", async ({
  page,
  sandbox,
  colleague,
}) => {
  test.slow();
  const openQuestionnaire = async () => {
    await openAs(page, sandbox, LEADER, '/adf');
    await page.locator('page-adf ion-item').nth(1).click();
    await page.locator('app-team-evaluations ion-item', { hasText: 'Ana Souza' }).click();
  };
  const save = () => dialog(page).getByRole('button', { name: 'Salvar' }).click();
  const comment = dialog(page).getByRole('textbox', { name: 'Seu Comentário' });

  sandbox.faults.addFault({ call: 'GET /adf/control/revaluation', status: 503, times: 1 });
  await openQuestionnaire();
  await dialog(page).getByRole('button', { name: 'Tentar novamente' }).click();
  await answer(page, 1, 30);
  await expect(dialog(page).getByRole('radio', { checked: true })).toHaveCount(30);

  // The session ends, and the manager opens the app again.
  sandbox.sessions.signOutEverywhere(sandbox.company.getPersonByUsername(LEADER).id);
  sandbox.faults.addFault({ call: 'GET /adf/control/revaluation', status: 503, times: 1 });
  await openQuestionnaire();
  // Closing the dialog before the questions have loaded must not delete the draft.
  await expect(dialog(page).getByRole('button', { name: 'Tentar novamente' })).toBeVisible();
  await dialog(page).getByRole('button', { name: 'Cancelar' }).click();
  await page.locator('app-team-evaluations ion-item', { hasText: 'Ana Souza' }).click();
  await expect(dialog(page).getByRole('radio', { checked: true })).toHaveCount(30);
  await save();
  await expect(page.getByText('O comentário é obrigatório')).toBeVisible();
  await comment.fill('Pronta para mais:\nveja a vaga de Coordenação de Dados.');
  await save();
  await expect(page.getByText('Responda a todas as perguntas da avaliação')).toBeVisible();
  await expect(dialog(page).getByRole('radiogroup').nth(30)).toBeInViewport();
  await answer(page, 31, 50);

  sandbox.faults.addFault({ call: 'POST /adf/control/answer', status: 503, times: 1 });
  await save();
  await expect(page.getByText('Erro de conexão. Cheque sua rede')).toBeVisible();
  expect(ofAna(sandbox, RUNNING).answers).toBeUndefined();
  // The server saves the evaluation, but its response is lost.
  let sent = 0;
  await page.route('**/api/adf/control/answer', async (route) => {
    sent++;
    await route.fetch();
    await route.abort();
  });
  await save();
  await expect(dialog(page)).toHaveCount(0);
  expect(ofAna(sandbox, RUNNING).answers).toHaveLength(50);
  expect(sent).toBe(1);
  const row = page.locator('app-team-evaluations ion-item', { hasText: 'Ana Souza' });
  await expect(row).toContainText('Realizada');

  const ana = await colleague(demoUsers.ordinary, '/adf');
  await ana.locator('page-adf ion-item').nth(1).click();
  await expect(ana.getByText('O resultado ainda não está disponível')).toBeVisible();
  const evaluations = sandbox.get(EvaluationStore);
  evaluations.endCycle(evaluations.getCycle(RUNNING));
  const result = ana.getByText('Resultado', { exact: true });
  // Repeat the focus event, because the app may not listen for it yet.
  await expect(async () => {
    await ana.evaluate(() => window.dispatchEvent(new Event('focus')));
    await expect(result).toBeVisible({ timeout: 5_000 });
  }).toPass();
  await result.click();
  await expect(dialog(ana).locator('spanHTML')).toHaveText(
    'Pronta para mais:\nveja a vaga de Coordenação de Dados.',
    {
      useInnerText: true,
    },
  );
  await dialog(ana).getByRole('textbox').fill('Vou me candidatar!');
  sandbox.faults.addFault({ call: 'GET /adf/control', status: 500 });
  await dialog(ana).getByRole('button', { name: 'Enviar' }).dblclick();
  await expect(dialog(ana).locator('spanHTML').last()).toHaveText('Vou me candidatar!');
  await expect(dialog(ana).getByRole('textbox')).toHaveCount(0);
  await expect(ana.locator('ion-toast')).toHaveCount(0);
  sandbox.faults.removeAllFaults();

  await openAs(ana, sandbox, demoUsers.ordinary, '/job-opportunity');
  const job = ana.locator('page-job-opportunity ion-item', { hasText: 'Coordenação de Dados' });
  await job.click();
  await ana.getByRole('button', { name: 'CANDIDATAR-SE' }).click();
  await ana.locator('ion-alert').getByRole('button', { name: 'Confirmo' }).click();
  await expect(job).toContainText('Sou candidato à vaga');
  expect(sandbox.get(JobOpeningStore).all[0].applicants.has(1)).toBe(true);
});

test("an evaluation can't be saved after the evaluation period has ended", async ({ open, sandbox }) => {
  const { id } = ofAna(sandbox, RUNNING);
  const page = await open('AdfManagerAnswer', { id }, { as: 'dialog', user: LEADER });
  await answer(page, 1, 50);
  const comment = dialog(page).getByRole('textbox');
  await comment.fill('Um ótimo ano');
  const evaluations = sandbox.get(EvaluationStore);
  evaluations.endCycle(evaluations.getCycle(RUNNING));
  await dialog(page).getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Não é possível responder a uma avaliação expirada!')).toBeVisible();
  await expect(comment).toHaveValue('Um ótimo ano');
  await open('AdfManagerAnswer', { id }, { as: 'dialog', user: LEADER });
  await expect(dialog(page).getByText('Não é possível responder a uma avaliação expirada!')).toBeVisible();
  await expect(dialog(page).getByRole('button', { name: 'Salvar' })).toHaveCount(0);
});

test('saving an evaluation asks before it replaces answers from another window', async ({
  open,
  sandbox,
}) => {
  const evaluation = ofAna(sandbox, RUNNING);
  const page = await open('AdfManagerAnswer', { id: evaluation.id }, { as: 'dialog', user: LEADER });
  await answer(page, 1, 50);
  await dialog(page).getByRole('textbox').fill('Um ótimo ano');
  Object.assign(evaluation, { answers: Array(50).fill(5), comment: 'Um ano excelente' });
  const save = dialog(page).getByRole('button', { name: 'Salvar' });
  await save.click();
  await page.locator('ion-alert').getByRole('button', { name: 'Cancelar' }).click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
  expect(evaluation.comment).toBe('Um ano excelente');
  // If saving fails, the app asks again at the next attempt whether to replace the answers.
  await page.route('**/adf/control/answer', (route) => route.abort(), { times: 1 });
  const replace = page.locator('ion-alert').getByRole('button', { name: 'Salvar assim mesmo' });
  await save.click();
  await replace.click();
  await expect(page.getByText('Erro de conexão')).toBeVisible();
  await save.click();
  await replace.click();
  await expect(dialog(page)).toHaveCount(0);
  expect(evaluation.comment).toBe('Um ótimo ano');
});

test('an unchanged comment keeps its mentions when the evaluation is saved again', async ({
  open,
  sandbox,
}) => {
  const evaluation = ofAna(sandbox, RUNNING);
  const comment = 'Um ótimo ano, @ana.souza!\nParabéns';
  Object.assign(evaluation, { answers: Array(50).fill(5), comment });
  const page = await open('AdfManagerAnswer', { id: evaluation.id }, { as: 'dialog', user: LEADER });
  await answer(page, 1, 1);
  await dialog(page).getByRole('button', { name: 'Salvar' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Salvar assim mesmo' }).click();
  await expect(dialog(page)).toHaveCount(0);
  expect(evaluation.comment).toBe(comment);
});

test("the employee's reply to an evaluation stays visible while the server returns stale data", async ({
  open,
  sandbox,
}) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const { id } = ofAna(sandbox, OVER);
  const page = await open('AdfUserResult', { id, userId: ana.id }, { as: 'dialog' });
  await dialog(page).getByRole('textbox').fill('Obrigada!');
  sandbox.faults.addFault({ behind: 2_000 });
  const reply = dialog(page).locator('spanHTML').last();
  const result = page.waitForResponse('**/result/*');
  await dialog(page).getByRole('button', { name: 'Enviar' }).dblclick();
  await expect(reply).toHaveText('Obrigada!');
  await (await result).finished();
  await page.waitForTimeout(300);
  await expect(reply).toHaveText('Obrigada!');
  await expect(page.getByText('Insira um comentário válido')).toHaveCount(0);
});

test('only the manager and the evaluated employee can read the result of an evaluation', async ({
  open,
  sandbox,
}) => {
  const evaluations = sandbox.get(EvaluationStore);
  const { company } = sandbox;
  const ana = company.getPersonByUsername(demoUsers.ordinary);
  const strangers = [
    company.getPersonByUsername('luana.nascimento'),
    company.getPersonByUsername(demoUsers.administrator),
  ];
  const { id, evaluator } = ofAna(sandbox, OVER);
  for (const reader of [ana, evaluator])
    expect(evaluations.getEvaluationResultTO(id, ana.id, reader).value).toBeGreaterThan(0);
  for (const reader of strangers)
    expect(() => evaluations.getEvaluationResultTO(id, ana.id, reader)).toThrow();
  // The employee can't see the manager's comment before the evaluation period is over.
  const running = ofAna(sandbox, RUNNING);
  Object.assign(running, { answers: [5], comment: 'Segredo' });
  expect(evaluations.toEvaluationTO(running, ana).evaluatorComment).toBeNull();

  const page = await open(
    'AdfUserResult',
    { id, userId: ana.id },
    { as: 'dialog', user: strangers[0].username },
  );
  await expect(page.getByText('Não há resultados para exibição')).toBeVisible();
});

test('the list of evaluations refreshes, and keeps its rows when a filter fails to load', async ({
  open,
  sandbox,
}) => {
  const page = await open('AdfTeamManager', {}, { as: 'root', user: LEADER });
  const people = page.locator('page-adf-team-manager app-person-row');
  const done = page.getByText('Realizada');
  await expect(done.first()).toBeVisible();
  const choose = async (name: string) => {
    await page.getByRole('button', { name: 'Filtrar Avaliações' }).click();
    await page.locator('ion-action-sheet').getByRole('button', { name }).click();
  };
  sandbox.faults.addFault({ call: 'GET /adf/2/team/listADFControlByManager', status: 500, times: 1 });
  await choose('Pendentes');
  await expect(page.getByText('Não foi possível carregar')).toBeVisible();
  await expect(done.first()).toBeVisible();
  await choose('Pendentes');
  await expect(done).toHaveCount(0);
  await expect(people.first()).toContainText('Pendente');
  const pendingCount = await people.count();
  ofAna(sandbox, RUNNING).answers = [];
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(people).toHaveCount(pendingCount - 1);
});

test('opening a deleted evaluation shows that the evaluation no longer exists', async ({ open }) => {
  for (const [screen, as] of [['AdfDetail'], ['AdfManagerAnswer', 'dialog']] as const) {
    const page = await open(screen, { id: 999_999 }, { as, user: LEADER });
    await expect(page.getByText('não existe mais')).toBeVisible();
    await expect(page.getByRole('button', { name: 'Tentar novamente' })).toHaveCount(0);
  }
});
