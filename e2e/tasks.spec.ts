import type { Page } from '@playwright/test';
import { TaskStore } from '../sandbox/features/task/tasks.ts';
import { chooseFiles, demoUsers, expect, filePath, loseResponse, test } from './fixtures';

const findButton = (page: Page, name: string) =>
  page.locator('page-task-detail').getByRole('button', { name, exact: true });

/** Refreshes the page at once, as when the user returns to the window. */
const refreshPage = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event('focus')));

test('the requester of a task sees when the assigned colleague has finished the task', async ({
  home,
  sandbox,
  colleague,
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

  // Create the task directly on the server, with a valid deadline.
  const [ana, bruno] = [demoUsers.ordinary, demoUsers.manager].map((name) =>
    sandbox.company.getPersonByUsername(name),
  );
  const headers = { authorization: `Bearer ${sandbox.sessions.createSession(ana)}` };
  const data = {
    id: 0,
    title: 'Comprar café',
    priorityString: 'Alta',
    limitDate: new Date(Date.now() + 86_400_000).toISOString(),
    serviceTask: true,
    description: 'Acabou na copa: café < 1 kg.',
    assignedTo: { id: bruno.id },
    viewers: [],
    attachedDocs: [],
  };
  expect((await home.request.post(`${sandbox.url}/api/task/`, { headers, data })).ok()).toBe(true);
  const id = sandbox.get(TaskStore).all.at(-1)?.id;

  const task = sandbox.get(TaskStore).getContentVisibleTo(id!, ana);
  // The page must show the description as the user has typed it, including "<".
  await home.locator('page-task').getByText('Solicitei').click();
  await refreshPage(home);
  await home.locator('page-task ion-item', { hasText: 'Comprar café' }).click();
  await expect(home.getByText('Acabou na copa: café < 1 kg.')).toBeVisible();

  const managerPage = await colleague(demoUsers.manager, `/?screen=TaskDetailPage&with={"id":${id}}`);
  await findButton(managerPage, 'Iniciar').click();
  await findButton(managerPage, 'Finalizar').click();
  await expect(managerPage.getByText('Terminada')).toBeVisible();
  await refreshPage(home);
  await expect(home.getByText('Concluiu em')).toBeVisible();
  await findButton(home, 'Reabrir').click();
  await expect(home.getByText('Aberta').last()).toBeVisible();
  await refreshPage(managerPage);
  await findButton(managerPage, 'Iniciar').waitFor();

  // The task has already been started on another device. Pressing "Iniciar" must not finish the task.
  task.status = 'INPROGRESS';
  await findButton(managerPage, 'Iniciar').click();
  await expect(managerPage.getByText('A tarefa já mudou de status')).toBeVisible();
  await findButton(managerPage, 'Finalizar').waitFor();
  expect(task.status).toBe('INPROGRESS');
});

test('the date picker returns the selected day even while the picker is still scrolling', async ({
  open,
}) => {
  const page = await open('TaskFormPage', {}, { as: 'dialog' });
  const deadline = page.getByRole('textbox', { name: 'Prazo' });
  const before = await deadline.inputValue();
  await deadline.click();
  await page.locator('ion-popover ion-picker-column').first().hover();
  await page.mouse.wheel(0, 100);
  await page.locator('ion-popover').getByRole('button', { name: 'Selecionar' }).click();
  await expect(deadline).not.toHaveValue(before);
});

test('editing a task keeps a file that another user has attached meanwhile', async ({ open, sandbox }) => {
  const task = sandbox.get(TaskStore).all.find(({ status, fromId }) => status === 'OPEN' && fromId === 1)!;
  task.description = 'Um &lt; dois<br>Três';
  const page = await open('TaskFormPage', { id: task.id }, { as: 'dialog' });
  const form = page.locator('page-task-form');
  await expect(form.getByLabel('Descrição')).toHaveValue('Um < dois\nTrês');
  await form.getByLabel('Descrição').fill('Um < dois\nQuatro');
  const attachedFile = sandbox.files.storeFile({
    name: 'a.txt',
    type: 'text/plain',
    content: Buffer.from('a'),
  });
  task.files = [attachedFile];
  await form.getByRole('button', { name: 'Publicar' }).click();
  await form.waitFor({ state: 'detached' });
  expect(task).toMatchObject({ description: 'Um &lt; dois<br>Quatro', files: [{ id: attachedFile.id }] });
});

test('members see all tasks of their work group', async ({ open, sandbox }) => {
  const { groupId } = sandbox
    .get(TaskStore)
    .all.find(({ title }) => title.startsWith('Marcar o treinamento'))!;
  const page = await open('Task', { workGroupId: groupId }, { as: 'root' });
  const tasks = page.locator('page-task ion-item');
  await expect(tasks).toHaveCount(2);
  await page.locator('page-task').getByText('Solicitei').click();
  await expect(tasks).toHaveText([/Marcar o treinamento/]);
});

test('a file that could not be added to a task can be added again', async ({ open, sandbox }) => {
  const task = sandbox.get(TaskStore).all[0];
  sandbox.faults.addFault({ behind: 2_000 });
  const page = await open('TaskDetailPage', { id: task.id });
  sandbox.faults.addFault({ call: 'PUT /task/addFile', status: 500, times: 1 });
  await chooseFiles(page, () => findButton(page, 'Adicionar').click(), filePath('photo.jpg'));
  await expect(page.getByText('Erro.')).toBeVisible();
  expect(task.files).toHaveLength(0);
  await loseResponse(page, '/task/addFile/*');
  const retry = page.getByRole('button', { name: 'Tentar novamente' });
  await retry.click();
  await expect.poll(() => task.files.length).toBe(1);
  await expect(retry).toHaveCount(0);
});
