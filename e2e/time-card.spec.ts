import type { Page } from '@playwright/test';
import { TimeCardStore } from '../sandbox/features/time-card/days.ts';
import { TimeCardRequestStore } from '../sandbox/features/time-card/requests.ts';
import {
  demoUsers,
  expect,
  loseNetwork,
  openAs,
  openMenu,
  readStoredDrafts,
  selectOption,
  test,
  typeDate,
  withKeyboard,
} from './fixtures';

test.use(withKeyboard);

const confirmAlert = (page: Page) => page.locator('ion-alert').getByRole('button', { name: 'Sim' }).click();
/** The time card's totals for a day on which the employee was absent. */
const absenceTotals = { falta: '08:48', atraso: '00:00', abono: '00:00' };
async function typeExit(page: Page, time: string) {
  const exit = page.getByRole('textbox', { name: 'Horário de saída' });
  await typeDate(exit, time.replace(':', ''));
  await expect(exit).toHaveValue(time);
}
const findMissingExit = (page: Page) => page.getByRole('button', { name: 'Pedir ajuste da saída' }).last();

test("an employee can add a missing exit time with the manager's approval", async ({
  home,
  sandbox,
  colleague,
}) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  await home.goto(`${sandbox.url}/timecard`);
  // In the first days of a month, the day without an exit time is still in the previous month.
  const list = home.waitForResponse(/timeCard\/list/);
  if (
    sandbox
      .get(TimeCardStore)
      .listDays(ana, sandbox.get(TimeCardStore).listMonths()[0].date)
      .every(({ clockIn1 }) => !clockIn1)
  ) {
    await list;
    await home.getByRole('button', { name: 'Selecione o período' }).click();
    await home.locator('ion-popover ion-item').nth(1).click();
  } else
    await expect(findMissingExit(home), 'the time card opens scrolled to its latest day').toBeInViewport();
  const row = home.locator('tr', { has: findMissingExit(home) }).last();
  const day = await row.locator('th').innerText();
  await findMissingExit(home).click();
  const form = home.locator('page-time-card-batida-form');
  await typeExit(home, '07:00');
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(form.getByText('A hora da batida é menor que')).toBeVisible();
  await typeExit(home, '12:05');
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(home.getByText('Solicitação concluída com Sucesso')).toBeVisible();
  await findMissingExit(home).click();
  await expect(home.getByText('Já foi realizada uma solicitação para esta mesma batida')).toBeVisible();
  await home.getByRole('button', { name: 'OK' }).last().click();

  const leader = sandbox.company.findManagerOf(ana)!;
  const manager = await colleague(leader.username, '/timecard');
  await manager.getByRole('tab', { name: 'Gestão Solicitações' }).click();
  await manager.locator('page-time-card-manager-requests app-person-row', { hasText: 'Ana' }).first().click();
  await expect(manager.locator('page-time-card-batida-detail').getByText('12:05')).toBeVisible();
  await manager.getByRole('button', { name: 'Aprovar' }).click();
  await confirmAlert(manager);
  await expect(manager.getByText('Solicitação aprovada com sucesso')).toBeVisible();

  await home.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(home.locator('tr', { hasText: day.split(/\s/)[0] })).toContainText('12:05');
});

test('correcting a time card request replaces the first request', async ({ open, sandbox }) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const requests = sandbox.get(TimeCardRequestStore);
  const getRequestedTimes = () =>
    requests
      .listRequestsOf(ana)
      .flatMap((request) => (request.kind === 'ALTERAR_BATIDA' ? request.time : []));
  const day = sandbox.get(TimeCardStore).getLastWorkdayBefore();
  const batida = {
    userId: ana.id,
    userManagerId: 2,
    day,
    ordemBatida: '2' as const,
    otherPunchTime: '08:00',
  };
  const page = await open('TimeCardBatidaFormPage', { batida }, { as: 'dialog' });
  const form = page.locator('page-time-card-batida-form');
  const save = async (time: string) => {
    await typeExit(page, time);
    await form.getByRole('button', { name: 'Salvar' }).click();
  };
  for (const time of ['12:05', '12:10']) {
    const reconnect = await loseNetwork(page, '/timeCard/batida/alteracao/');
    await save(time);
    if (time === '12:10') await page.getByRole('button', { name: 'Enviar de novo' }).click();
    await expect(page.getByText('pode ter chegado mesmo assim')).toBeVisible();
    await reconnect();
    await page.locator('ion-toast').getByRole('button').click();
    await expect(page.locator('ion-toast')).toHaveCount(0);
    expect(getRequestedTimes()).toEqual([time]);
  }
  requests.decideRequest(requests.listRequestsOf(ana)[0].id, sandbox.company.findManagerOf(ana)!, 'APPROVED');
  await save('12:15');
  await expect(page.getByText('já chegou, sem as últimas alterações')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await save('12:10');
  await expect(page.getByText('Solicitação concluída com Sucesso')).toBeVisible();
  expect(getRequestedTimes()).toEqual(['12:10']);
});

test('the form for a missing punch shows an error if the user has already requested a punch for this day', async ({
  open,
  sandbox,
}) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const day = sandbox.get(TimeCardStore).getLastWorkdayBefore();
  const batida = {
    userId: ana.id,
    userManagerId: 2,
    day,
    ordemBatida: '2' as const,
    otherPunchTime: '08:00',
  };
  const page = await open('TimeCardBatidaFormPage', { batida }, { as: 'dialog' });
  await typeExit(page, '12:05');
  sandbox
    .get(TimeCardRequestStore)
    .addRequest(ana, { kind: 'ALTERAR_BATIDA', day, order: '2', time: '12:00' });
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Já existe uma solicitação para esta data')).toBeVisible();
});

test("a time that a manager has approved appears in the employee's time card", async ({
  page,
  sandbox,
  colleague,
}) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const [day, otherDay] = ['10', '11'].map(
    (date) => sandbox.get(TimeCardStore).listMonths()[1].date.slice(0, 8) + date,
  );
  const ask = (day: string) => {
    sandbox.get(TimeCardStore).changeTimeCardDay(ana.id, day, { clockIn1: '08:00', clockOut1: '' });
    return sandbox
      .get(TimeCardRequestStore)
      .addRequest(ana, { kind: 'ALTERAR_BATIDA', day, order: '2', time: '12:05' });
  };
  const decide = async (manager: Page, day: string) => {
    await manager
      .locator('page-time-card-manager-requests app-person-row', {
        hasText: day.split('-').reverse().join('/'),
      })
      .click();
    await manager.getByRole('button', { name: 'Aprovar' }).click();
    await confirmAlert(manager);
    await expect(manager.getByText('Solicitação aprovada com sucesso')).toBeVisible();
  };
  await openAs(page, sandbox, demoUsers.ordinary, '/timecard?platform=android');
  await page.getByRole('button', { name: 'Selecione o período' }).click();
  await page.locator('ion-popover ion-item').nth(1).click();
  const requests = page.locator('page-time-card-my-requests');
  await page.getByRole('tab', { name: 'Minhas Solicitações' }).click();

  const managerPhone = await colleague(demoUsers.manager, '/?platform=android');
  await expect.poll(() => sandbox.live.userIdsByPushToken.size).toBe(2);
  ask(day);
  await managerPhone.locator('ion-toast', { hasText: 'Ana Souza pediu' }).getByRole('button').click();
  await decide(managerPhone, day);
  await expect(requests.locator('ion-item').first()).toContainText('Aprovada');
  await page.getByRole('tab', { name: 'Meu Ponto' }).click();
  await page.locator('ion-toast', { hasText: 'Bruno Lima aprovou' }).getByRole('button').click();
  await expect(page.getByRole('tab', { name: 'Minhas Solicitações', selected: true })).toBeVisible();
  // Wait until the previous time card has been removed from the DOM.
  await expect(page.locator('page-time-card-tabs')).toHaveCount(1);
  await expect(requests.locator('ion-item').first()).toContainText('Aprovada');
  await page.getByRole('tab', { name: 'Meu Ponto' }).click();
  await page.getByRole('button', { name: 'Selecione o período' }).click();
  await page.locator('ion-popover ion-item').nth(1).click();
  const row = (day: string) =>
    page.locator('tr', { hasText: day.split('-').reverse().slice(0, 2).join('/') });
  await expect(row(day)).toContainText('12:05');

  ask(otherDay);
  await page.getByRole('tab', { name: 'Minhas Solicitações' }).click();
  const managerBrowser = await colleague(demoUsers.manager);
  await openMenu(managerBrowser);
  await managerBrowser.getByRole('button', { name: 'Notificações' }).click();
  await managerBrowser.locator('page-notifications ion-item', { hasText: 'Ana Souza pediu' }).first().click();
  await decide(managerBrowser, otherDay);
  await expect(requests.locator('ion-item').first()).toContainText('Aprovada');
  // The time card must refresh when the user returns to its tab.
  await page.getByRole('tab', { name: 'Meu Ponto' }).click();
  await expect(row(otherDay)).toContainText('12:05');
});

for (const [username, tab] of [
  [demoUsers.ordinary, 'Minhas Solicitações'],
  // If the team can't be loaded, a manager's notification opens the manager's own time card.
  [demoUsers.manager, 'Meu Ponto'],
]) {
  test(`${username} can open the time card from a push notification`, async ({ page, sandbox }) => {
    sandbox.faults.addFault({ call: 'GET /timeCard/loadTimeCardManagerTeam', status: 403 });
    await openAs(page, sandbox, username, '/?platform=android');
    await expect.poll(() => sandbox.live.userIdsByPushToken.size).toBe(1);
    const [requests, ana] = [
      sandbox.get(TimeCardRequestStore),
      sandbox.company.getPersonByUsername(demoUsers.ordinary),
    ];
    const day = sandbox.get(TimeCardStore).getLastWorkdayBefore();
    const { id } = requests.addRequest(ana, { kind: 'ALTERAR_BATIDA', day, order: '2', time: '12:05' });
    requests.decideRequest(id, sandbox.company.getPersonByUsername(demoUsers.manager), 'APPROVED');
    await page.locator('ion-toast').getByRole('button', { name: 'Abrir' }).click();
    await expect(page.getByRole('tab', { name: tab, selected: true })).toBeVisible();
  });
}

test("an allowance for a medical absence can't be requested without a receipt", async ({
  home,
  sandbox,
  colleague,
}) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const days = sandbox.get(TimeCardStore);
  const [, month] = days.listMonths();
  const day = `${month.date.slice(0, 8)}10`;
  days.changeTimeCardDay(ana.id, day, absenceTotals);
  await home.goto(`${sandbox.url}/timecard`);
  await home.getByRole('button', { name: 'Selecione o período' }).click();
  await home.locator('ion-popover ion-item', { hasText: month.monthYearString }).click();
  await home
    .locator('tr', { hasText: `10/${month.date.slice(5, 7)}` })
    .getByRole('button', { name: 'abono' })
    .click();

  const form = home.locator('page-time-card-abono-form');
  const reason = form.locator('ion-select');
  await selectOption(reason, 'Consulta médica');
  await form.getByLabel('Justificativa').fill('Mudança de casa');
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(form.getByText('É obrigatório ao menos um anexo')).toBeVisible();
  await selectOption(reason, 'Compromisso pessoal');
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(home.getByText('Solicitação concluída com Sucesso')).toBeVisible();
  const [request] = sandbox.get(TimeCardRequestStore).listRequestsOf(ana);
  expect(request).toMatchObject({ kind: 'TIMECARD_ABONO', type: 'FALTA', day, time: undefined });

  const manager = await colleague(sandbox.company.findManagerOf(ana)!.username, '/timecard');
  await manager.getByRole('tab', { name: 'Gestão Solicitações' }).click();
  await manager.locator('page-time-card-manager-requests app-person-row', { hasText: 'Ana' }).first().click();
  await manager.getByRole('button', { name: 'Recusar' }).click();
  await manager.locator('ion-alert input').fill('Avise antes');
  await manager.locator('ion-alert').getByRole('button', { name: 'Salvar' }).click();
  await expect(manager.getByText('Solicitação recusada com sucesso')).toBeVisible();

  await home.getByRole('tab', { name: 'Minhas Solicitações' }).click();
  await home.locator('page-time-card-my-requests ion-item', { hasText: 'Abono' }).first().click();
  await expect(home.locator('page-time-card-abono-detail').getByText('Avise antes')).toBeVisible();
});

test('the form shows an error if another window has already sent a request for this day', async ({
  open,
  sandbox,
}) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const days = sandbox.get(TimeCardStore);
  const day = days.getLastWorkdayBefore();
  days.changeTimeCardDay(ana.id, day, { falta: '00:00', atraso: '00:44', abono: '00:00' });
  const abono = { type: 'ATRASO', day, atraso: '00:44' } as const;
  const page = await open('TimeCardAbonoForm', { abono }, { as: 'dialog' });
  const form = page.locator('page-time-card-abono-form');
  for (const [field, choice] of ['Trânsito ou transporte', '00', '40'].entries())
    await selectOption(form.locator('ion-select').nth(field), choice);
  const comment = 'Ponte fechada';
  await form.getByLabel('Justificativa').fill(comment);
  await page.route('**/insertTimeCardAbono', (route) => route.abort(), { times: 1 });
  const save = form.getByRole('button', { name: 'Salvar' });
  await save.click();
  const failure = page.getByText('Erro ao solicitar abono');
  await expect(failure).toBeVisible();
  await page.locator('ion-toast').getByRole('button').click();
  await expect(failure).toHaveCount(0);
  const otherRequest = { motivoId: 3, time: '00:10', comment, attachments: [] };
  sandbox
    .get(TimeCardRequestStore)
    .addRequest(ana, { kind: 'TIMECARD_ABONO', type: 'ATRASO', day, ...otherRequest });
  await save.click();
  await expect(page.getByText('Já existe uma solicitação para esta data')).toBeVisible();
  await expect(form).toBeVisible();
});

test('the work schedule selected in a request is restored after a reload', async ({ open }) => {
  const user = { id: 1, name: 'Ana Souza', companyId: 1 };
  const page = await open('TimeCardGradeHorarioAtualDetailPage', { user }, { as: 'dialog' });
  await page.getByRole('button', { name: 'Solicitar outra grade de horário' }).click();
  const schedule = page.locator('page-time-card-grade-horario-atual-detail ion-select');
  await selectOption(schedule);
  await expect.poll(() => readStoredDrafts(page)).toContain('gradeHorarioId');
  await page.reload();
  await expect(schedule).toHaveClass(/has-value/);
});

test('no requests can be made for a closed month of the time card', async ({ home, sandbox }) => {
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const month = sandbox.get(TimeCardStore).listMonths()[3];
  sandbox.get(TimeCardStore).changeTimeCardDay(ana.id, `${month.date.slice(0, 8)}10`, absenceTotals);
  await home.goto(`${sandbox.url}/timecard`);
  await home.getByRole('button', { name: 'Selecione o período' }).click();
  await home.locator('ion-popover ion-item', { hasText: month.monthYearString }).click();
  await home.locator('tr', { hasText: '10/' }).getByRole('button', { name: 'abono' }).click();
  await expect(
    home.getByText(`As solicitações para o período ${month.monthYearString} estão encerradas.`),
  ).toBeVisible();
});

test('an open time card changes to the new month when it begins, unless the user has chosen an older one', async ({
  page,
  sandbox,
}) => {
  const store = sandbox.get(TimeCardStore);
  const months = store.listMonths();
  const [newest, middle, oldest] = months.map(({ monthYearString }) => monthYearString);
  const title = page.locator('page-time-card-home ion-title');
  /** The server now has the months from this index on, and the user returns to the app. */
  const changeNewestMonth = async (index: number) => {
    store.listMonths = () => months.slice(index);
    const refreshed = page.waitForResponse(/timeCard\/availableMonths/);
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    await refreshed;
  };
  store.listMonths = () => months.slice(2);
  await openAs(page, sandbox, undefined, '/timecard');
  await expect(title).toHaveText(oldest);
  await expect.poll(() => sandbox.live.listOnlineUsers()).toHaveLength(1);
  await changeNewestMonth(1);
  await expect(title).toHaveText(middle);

  const choice = page.locator('ion-popover ion-item');
  await page.getByRole('button', { name: 'Selecione o período' }).click();
  await choice.filter({ hasText: oldest }).click();
  await expect(title).toHaveText(oldest);
  await changeNewestMonth(0);
  await page.getByRole('button', { name: 'Selecione o período' }).click();
  await expect(choice.first()).toHaveText(newest);
  await expect(title).toHaveText(oldest);
});

test('a payslip can be exported as a document', async ({ page: home, open, sandbox }) => {
  // The menu has no entry for payslips here. Notifications and links must still open payslips.
  const pod = { title: 'Timeline', podTypeForMobile: 'Nuvra', mobileNativeRender: true };
  await home.route(/menuMobile/, (route) => route.fulfill({ json: [{ title: 'Social', podTOs: [pod] }] }));
  await open('Paycheck');
  const newest = home.locator('page-paycheck ion-item').first();
  await expect(newest).toContainText('Novo');
  await newest.click();
  const payslip = home.locator('page-paycheck-details');
  const netPay = await payslip
    .locator('app-fact-row', { hasText: 'Valor Líquido' })
    .locator('ion-text')
    .innerText();
  const exportResponse = home.waitForResponse(/exportPaycheck/);
  await payslip.getByRole('button', { name: 'Exportar' }).click();
  expect((await (await exportResponse).body()).toString('latin1')).toContain(`Valor Líquido: ${netPay}`);
  await home.goBack();
  await expect(newest).not.toContainText('Novo');

  const bruno = sandbox.company.getPersonByUsername(demoUsers.manager);
  const token = await home.evaluate(() => localStorage.getItem('jwt'));
  const foreignPayslip = await home.request.get(`${sandbox.url}/api/timeCard/getPaycheckById/${bruno.id}00`, {
    headers: { authorization: `Bearer ${token}` },
  });
  expect(foreignPayslip.status()).toBe(404);
});
