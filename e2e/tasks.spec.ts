import type { Page } from '@playwright/test';
import { Tasks } from '../sandbox/families/task/index.ts';
import { demoUsers, enter, expect, test } from './fixtures';

const step = (page: Page, name: string) =>
  page.locator('page-task-detail').getByRole('button', { name, exact: true });

test('a task goes from request to done between two people, each step seen by the other', async ({
  home,
  sandbox,
  browser,
}) => {
  test.slow();
  await home.goto(`${sandbox.url}/task`);
  await home.getByRole('button', { name: 'Opções' }).click();
  await home.getByText('Criar Tarefa').click();
  const form = home.locator('page-task-form');
  await form.getByLabel('Título').fill('Comprar café');
  await form.getByLabel('Descrição').fill('Acabou na copa.');
  await form.getByRole('button', { name: 'Publicar' }).click();
  await expect(home.getByText('O prazo deve ser maior que a data atual.')).toBeVisible();
  await home.keyboard.press('Escape');
  await expect(form.getByLabel('Título')).toHaveValue('Comprar café');
  await form.getByRole('button', { name: 'Cancelar' }).click();

  // What the form sends once its wheels stand on a later day.
  const [ana, bruno] = [demoUsers.ordinary, demoUsers.manager].map((name) => sandbox.company.named(name));
  const headers = { authorization: `Bearer ${sandbox.sessions.open(ana)}` };
  const data = {
    id: 0,
    title: 'Comprar café',
    priorityString: 'Alta',
    limitDate: new Date(Date.now() + 86_400_000).toISOString(),
    serviceTask: true,
    description: 'Acabou na copa.',
    assignedTo: { id: bruno.id },
    viewers: [],
    attachedDocs: [],
  };
  expect((await home.request.post(`${sandbox.url}/api/task/`, { headers, data })).ok()).toBe(true);
  const id = sandbox.of(Tasks).all.at(-1)?.id;

  const other = await (await browser.newContext({ locale: 'pt-BR' })).newPage();
  await enter(other, sandbox, demoUsers.manager, `/?screen=TaskDetailPage&with={"id":${id}}`);
  await step(other, 'Iniciar').click();
  await step(other, 'Finalizar').click();
  await expect(other.getByText('Terminada')).toBeVisible();

  await enter(home, sandbox, demoUsers.ordinary, `/?screen=TaskDetailPage&with={"id":${id}}`);
  await expect(home.getByText('Concluiu em')).toBeVisible();
  await step(home, 'Reabrir').click();
  await expect(home.getByText('Aberta').last()).toBeVisible();

  // Seen as it was before: the step is refused, and the screen catches up.
  await other.reload();
  await step(other, 'Iniciar').waitFor();
  sandbox.of(Tasks).find(id!, ana).status = 'CLOSED';
  await step(other, 'Iniciar').click();
  await expect(other.getByText('A tarefa já mudou de status')).toBeVisible();
  await expect(step(other, 'Iniciar')).toHaveCount(0);
});

test('a file joins the task only when the server has both', async ({ open, sandbox }) => {
  const task = sandbox.of(Tasks).all[0];
  const page = await open('TaskDetailPage', { id: task.id });
  sandbox.faults.add({ call: 'PUT /task/addFile', status: 500, times: 1 });
  const chooser = page.waitForEvent('filechooser');
  await page.locator('page-task-detail').getByRole('button', { name: 'Adicionar' }).click();
  await (await chooser).setFiles('e2e/files/photo.jpg');
  await expect(page.getByText('Error.')).toBeVisible();
  expect(task.files).toHaveLength(0);
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect.poll(() => task.files.length).toBe(1);
});
