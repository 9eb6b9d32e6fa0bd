import type { Page } from '@playwright/test';
import { DAY_MS } from '../sandbox/clock.ts';
import { canVacationStartOn, toUtcIsoDate, VacationStore } from '../sandbox/features/vacations/vacations.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { demoUsers, expect, loseResponse, openAs, openMenu, test, typeDate, withKeyboard } from './fixtures';
import { settle } from './tour';

test.use(withKeyboard);

/** Returns the next day on which a vacation may start, at least `days` days from today, as "YYYY-MM-DD". */
function findStartDay(days: number): string {
  let day = Date.now() + days * DAY_MS;
  while (!canVacationStartOn(day)) day += DAY_MS;
  return toUtcIsoDate(day);
}
const addDays = (day: string, days: number) => toUtcIsoDate(Date.parse(day) + days * DAY_MS);

/** Returns the demo employee's vacation requests, the newest first. */
const listOwnRequests = (sandbox: Sandbox) =>
  sandbox.get(VacationStore).listRequestsOf(sandbox.company.getPersonByUsername(demoUsers.ordinary));
const findWaitingRequest = (sandbox: Sandbox) =>
  listOwnRequests(sandbox).find(({ status }) => status === 'WAITING_REQUEST');
const getLeaderUsername = ({ company }: Sandbox) =>
  company.findManagerOf(company.getPersonByUsername(demoUsers.ordinary))!.username;

const typeDay = (page: Page, field: number, day: string) =>
  typeDate(
    page.locator('page-vacations-form app-date-field input').nth(field),
    day.split('-').reverse().join('/'),
  );

async function sendForm(page: Page) {
  await page.getByRole('button', { name: 'Salvar' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Sim' }).click();
  await expect(page.locator('page-vacations-form')).toHaveCount(0);
}

async function decideRequest(page: Page, button: string, reason?: string) {
  await page.getByRole('tab', { name: 'Gestão Férias' }).click();
  await page.locator('app-requester-row', { hasText: 'Ana Souza' }).click();
  await page.getByRole('button', { name: button }).click();
  if (reason) {
    await expect(page.locator('ion-alert input')).toBeFocused();
    await page.keyboard.type(reason);
    await page.keyboard.press('Enter');
  } else await page.locator('ion-alert').getByRole('button', { name: 'Sim' }).click();
  await expect(page.locator('page-vacations-detail')).toHaveCount(0);
  await expect(page.locator('app-requester-row', { hasText: 'Ana Souza' })).toHaveCount(0);
}

test('a rejected vacation can be requested again and approved', async ({ page, sandbox, colleague }) => {
  const [first, second] = [findStartDay(45), findStartDay(75)];
  await openAs(page, sandbox, demoUsers.ordinary, '/vacations');
  await page.getByText('Aguardando Solicitação').click();
  await page.getByRole('button', { name: 'Solicitar Agora' }).click();

  const form = page.locator('page-vacations-form');
  const fillAndSendForm = async () => {
    await form.getByText('Abono Pecuniário').click();
    await form.getByText('Deseja dividir').click();
    await typeDay(page, 0, first);
    await typeDay(page, 1, addDays(first, 9));
    await expect(form.getByText('Dias disponíveis: 10 de 20')).toBeVisible();
    await typeDay(page, 2, second);
    await typeDay(page, 3, addDays(second, 8));
    await expect(form.getByText('A quantidade de dias selecionados é menor que 20')).toBeVisible();
    await typeDay(page, 3, addDays(second, 9));
    await expect(form.getByText('Dias disponíveis: 0 de 20')).toBeVisible();
    await sendForm(page);
  };
  await fillAndSendForm();
  const detail = page.locator('page-vacations-detail');
  await expect(detail.getByText('Solicitada')).toBeVisible();

  const manager = await colleague(getLeaderUsername(sandbox), '/vacations');
  // The server saves the rejection, but its response is lost. The app must find out that the request was rejected.
  await loseResponse(manager, '/erp/request/manager/ferias/rejected');
  await decideRequest(manager, 'Recusar', 'Neste mês não dá');

  await detail.getByRole('button', { name: 'Fechar' }).click();
  await page.locator('page-vacations-home').getByText('Reprovada').click();
  await expect(detail.getByText('Neste mês não dá')).toBeVisible();
  await detail.getByRole('button', { name: 'Solicitar Novamente' }).click();
  await fillAndSendForm();
  await expect(detail.getByText('Solicitada')).toBeVisible();
  expect(listOwnRequests(sandbox)[0]).toMatchObject({
    periods: [
      { days: 10, sold: 10 },
      { days: 10, sold: 0 },
    ],
  });

  await manager.reload();
  await loseResponse(manager, '/erp/request/manager/ferias/*/approved');
  await decideRequest(manager, 'Aprovar');
  await manager.getByRole('tab', { name: 'Minha Equipe' }).click();
  await manager.getByRole('button', { name: 'Abrir' }).click();
  await expect(manager.getByRole('treeitem', { name: 'Ana Souza' })).toBeVisible();

  await detail.getByRole('button', { name: 'Fechar' }).click();
  // Wait until the list has refreshed. The old list contains another approved vacation, which the test must not open.
  await expect(page.getByText('Solicitada', { exact: true })).toHaveCount(0);
  await page.getByText('Aprovada').first().click();
  for (const document of ['Aviso', 'Recibo']) {
    await detail.getByRole('button', { name: 'Emitir' }).click();
    // Use the keyboard, because a click could miss the options while they slide in.
    await page.getByRole('button', { name: `Emitir ${document} de Férias` }).press('Enter');
    await page.getByRole('button', { name: '2º Período' }).press('Enter');
    await page.getByRole('button', { name: 'Confirmar' }).click();
    await expect(page.getByText('Você já leu e concordou')).toBeVisible();
    await page.getByRole('button', { name: 'Fechar' }).last().click();
    await expect(page.getByText('Você já leu e concordou')).toHaveCount(0);
  }
  expect(listOwnRequests(sandbox)[0].periods[1]).toMatchObject({
    isNoticeAccepted: true,
    isReceiptAccepted: true,
  });
});

test('a cancelled vacation request links to the request that replaces it', async ({ page, sandbox }) => {
  const start = findStartDay(45);
  const ana = sandbox.company.getPersonByUsername(demoUsers.ordinary);
  const period = {
    dtInicio: `${start}T00:00:00-03:00`,
    dtFim: `${addDays(start, 29)}T00:00:00-03:00`,
    nroDiasAbono: 0,
    paga1aParc13: false,
  };
  const { id } = sandbox
    .get(VacationStore)
    .requestVacationPeriods(findWaitingRequest(sandbox)!.id, ana, [period]);
  await openAs(page, sandbox, demoUsers.ordinary, '/vacations');
  await page.getByText('Solicitada').click();
  const cancelButton = page.getByRole('button', { name: 'Cancelar Solicitação' });
  await expect(cancelButton).toBeVisible();
  // The manager approves the request meanwhile. The user must see the new status before cancelling the vacation.
  sandbox.get(VacationStore).decideRequest(id, sandbox.company.findManagerOf(ana)!, 'APPROVED');
  await cancelButton.click();
  await expect(page.getByText('A solicitação mudou')).toBeVisible();
  await expect(page.locator('page-vacations-detail').getByText('Aprovada')).toBeVisible();
  await cancelButton.click();
  await page.locator('ion-alert').getByRole('button', { name: 'Sim' }).click();
  const newStart = findStartDay(60);
  await typeDay(page, 0, newStart);
  await typeDay(page, 1, addDays(newStart, 29));
  // The server saves the new request, but its response is lost. The app must find the request on the server.
  await loseResponse(page, '/**/cancelar/*');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Sim' }).click();
  await expect(page.locator('page-vacations-detail').getByText('Solicitada')).toBeVisible();
  await expect(page.getByText(newStart.split('-').reverse().join('/'))).toBeVisible();
  await page.getByRole('button', { name: 'Fechar' }).click();

  sandbox.faults.addFault({ call: `GET /erp/request/ferias/${listOwnRequests(sandbox)[0].id}`, status: 500 });
  await page.getByText('Cancelada').click();
  await settle(page);
  await page.getByRole('button', { name: 'Solicitação Seguinte' }).click();
  const following = page.locator('page-vacations-detail').last();
  await expect(following.getByText('Não foi possível carregar')).toBeVisible();
  await expect(following.getByText('Cancelada')).toHaveCount(0);
  sandbox.faults.removeAllFaults();
  await following.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(following.getByText('Solicitada')).toBeVisible();
  expect(sandbox.get(VacationStore).getContentVisibleTo(id, ana).status).toBe('CANCELLED');
});

test("a vacation can't start on a Sunday", async ({ page, sandbox, colleague }) => {
  await openAs(page, sandbox, demoUsers.ordinary, '/vacations');
  await page.getByText('Aguardando Solicitação').click();
  await page.getByRole('button', { name: 'Solicitar Agora' }).click();
  let sunday = Date.now() + 45 * DAY_MS;
  while (new Date(sunday).getUTCDay()) sunday += DAY_MS;
  await typeDay(page, 0, toUtcIsoDate(sunday));
  const errorMessage = 'A data de início não pode iniciar antes de finais de semana e feriados.';
  await expect(page.getByText(errorMessage)).toBeVisible();
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Selecione o período que deseja tirar as férias').first()).toBeVisible();
  await expect(page.getByText(errorMessage)).toBeVisible();
  await typeDay(page, 0, findStartDay(45));
  await expect(page.getByText(errorMessage)).toHaveCount(0);

  const leaderUsername = getLeaderUsername(sandbox);
  const manager = await colleague(leaderUsername, '/vacations');
  await manager.getByRole('tab', { name: 'Gestão Férias' }).click();
  await manager.locator('app-requester-row').first().click();
  const approve = manager.getByRole('button', { name: 'Aprovar' });
  await expect(approve).toBeVisible();
  const { company } = sandbox;
  const vacations = sandbox.get(VacationStore);
  for (const { id, status, userId } of vacations.all)
    if (
      status === 'REQUESTED' &&
      company.findManagerOf(company.findPerson(userId)!) === company.getPersonByUsername(leaderUsername)
    )
      vacations.decideRequest(id, company.getPersonByUsername(leaderUsername), 'REJECTED', 'Não');
  await approve.click();
  await expect(manager.getByText('A solicitação mudou')).toBeVisible();
  await expect(manager.locator('page-vacations-detail').getByText('Reprovada')).toBeVisible();
  await expect(approve).toHaveCount(0);
});

test("a vacation request isn't sent if another window has already sent a request", async ({
  page,
  sandbox,
}) => {
  const start = findStartDay(45);
  await openAs(page, sandbox, demoUsers.ordinary, '/vacations');
  await page.getByText('Aguardando Solicitação').click();
  await page.getByRole('button', { name: 'Solicitar Agora' }).click();
  await typeDay(page, 0, start);
  await typeDay(page, 1, addDays(start, 29));
  await page.route('**/erp/request/ferias/', (route) => route.abort(), { times: 1 });
  const save = page.getByRole('button', { name: 'Salvar' });
  await save.click();
  await page.locator('ion-alert').getByRole('button', { name: 'Sim' }).click();
  await expect(page.getByText('Erro ao solicitar férias')).toBeVisible();
  const period = {
    dtInicio: `${start}T00:00:00-03:00`,
    dtFim: `${addDays(start, 19)}T00:00:00-03:00`,
    nroDiasAbono: 10,
    paga1aParc13: false,
  };
  sandbox
    .get(VacationStore)
    .requestVacationPeriods(
      findWaitingRequest(sandbox)!.id,
      sandbox.company.getPersonByUsername(demoUsers.ordinary),
      [period],
    );
  await save.click();
  await expect(page.getByText('A solicitação mudou')).toBeVisible();
  await expect(page.locator('page-vacations-detail').getByText('Solicitada')).toBeVisible();
});

test('the date picker keeps the selected day while the user changes the month', async ({ open }) => {
  const vacation = {
    id: 6,
    minRequestDate: Date.parse('2027-10-05T03:00:00Z'),
    fimPeriodogozo: Date.parse('2028-05-31T03:00:00Z'),
  };
  const page = await open('VacationsFormPage', { vacation }, { as: 'dialog' });
  await expect(page.locator('page-vacations-form ion-title')).toBeFocused();
  await settle(page);
  const start = page.getByRole('textbox', { name: 'Início' });
  for (const [day, clickedOptions] of Object.entries({
    '20 jan 2028': ['20', '2028', 'janeiro'],
    '31 mar 2028': ['31', 'fevereiro', 'março'],
  })) {
    await start.press('ArrowDown');
    await expect(page.getByRole('slider', { name: 'Dia' })).toBeFocused();
    for (const optionText of clickedOptions) {
      const option = page.locator('ion-picker-column-option').getByText(optionText, { exact: true });
      await option.click();
      await expect(option).toHaveClass(/option-active/);
    }
    await page.getByRole('button', { name: 'Selecionar' }).click();
    await expect(start).toHaveValue(day);
    await expect(page.getByRole('slider')).toHaveCount(0);
  }
});

test('the vacations page shows a message to a user who has no manager', async ({ page, sandbox }) => {
  const mockResponse = (call: string, body: unknown) =>
    page.route(`**/api${call}`, (route) => route.fulfill({ json: body }));
  await mockResponse('/timeCard/hasManagerByUserId', false);
  await mockResponse('/operation/MANAGER_ERP_FERIAS_ALL/list/users', []);
  await openAs(page, sandbox, demoUsers.ordinary, '/vacations');
  await expect(page.getByText('Você não possui Gerente cadastrado')).toBeVisible();
});

test('the current page stays open when the vacations page fails to load', async ({ home, sandbox }) => {
  const openVacations = async () => {
    await openMenu(home);
    await home.locator('ion-menu').getByText('Férias', { exact: true }).click();
  };
  sandbox.faults.addFault({ call: 'GET /timeCard/isUserManager', status: 500 });
  await openVacations();
  await expect(home.getByText('Erro ao carregar dados')).toBeVisible();
  await expect(home.locator('page-nuvra')).toBeVisible();
  sandbox.faults.removeAllFaults();
  await openVacations();
  await expect(home.getByText('Minhas Solicitações')).toBeVisible();
});

test.describe("in a time zone far ahead of the company's time zone", () => {
  test.use({ timezoneId: 'Pacific/Auckland' });

  test('the app sends the same vacation days that the user has selected', async ({ page, sandbox }) => {
    const start = findStartDay(45);
    await openAs(page, sandbox, demoUsers.ordinary, '/vacations');
    await page.getByText('Aguardando Solicitação').click();
    await page.getByRole('button', { name: 'Solicitar Agora' }).click();
    await typeDay(page, 0, start);
    await typeDay(page, 1, addDays(start, 29));
    const request = page.waitForRequest('**/api/erp/request/ferias/');
    await sendForm(page);
    expect((await request).postDataJSON()).toMatchObject({
      feriasDatas: [{ dtInicio: `${start}T00:00:00-03:00`, dtFim: `${addDays(start, 29)}T00:00:00-03:00` }],
    });
    const displayedDate = start.split('-').reverse().join('/');
    await expect(page.locator('page-vacations-detail').getByText(displayedDate)).toBeVisible();
  });
});
