import type { Page } from '@playwright/test';
import { getYearInCompanyTime } from '../sandbox/clock.ts';
import { AgendaStore } from '../sandbox/features/events/agenda.ts';
import { BadgeCamera, createBadgeCode } from './badges';
import { chooseDate, demoUsers, expect, loseResponse, openAs, test } from './fixtures';

const camera = new BadgeCamera('agenda');

const chooseEvent = async (page: Page, title: string) => {
  await page.locator('page-event-participant ion-select').click();
  await page.getByRole('radio', { name: title }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'OK' }).click();
};

test.use({
  permissions: ['camera'],
  launchOptions: camera.launchOptions,
});
test.afterAll(() => camera.removeFilm());

test('guests are checked in at the entrance of an event when their badges are scanned', async ({
  page,
  sandbox,
}) => {
  const guests = [demoUsers.ordinary, demoUsers.administrator] as const;
  await openAs(page, sandbox, demoUsers.manager, '/events');
  await page.getByRole('button', { name: 'Criar Evento' }).click();
  const form = page.locator('page-events-form');
  await form.getByRole('textbox', { name: 'Título' }).fill('Almoço de boas-vindas');
  await form.getByRole('textbox', { name: 'Descrição' }).fill('Com sobremesa <b>&</b> café');
  await form.getByRole('switch', { name: 'Publicar Para Todos' }).click();
  await form.locator('app-audience-field').getByRole('button', { name: 'Adicionar' }).click();
  const audience = page.locator('page-form-update-entity');
  for (const username of guests) {
    const { name } = sandbox.company.getPersonByUsername(username);
    await audience.getByRole('searchbox').fill(name);
    await audience.getByRole('checkbox', { name }).click();
  }
  await audience.getByRole('button', { name: 'Concluir' }).click();
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await expect(page.locator('app-agenda-row', { hasText: 'Almoço de boas-vindas' })).toBeVisible();

  const event = sandbox.get(AgendaStore).all.at(-1)!;
  for (const username of guests) {
    await openAs(page, sandbox, username, '/events');
    await page.locator('app-agenda-row', { hasText: 'Almoço de boas-vindas' }).click();
    await expect(page.getByText('Com sobremesa <b>&</b> café')).toBeVisible();
    // For the first guest, the server's response is lost. The app must then ask the server whether the guest has
    // accepted.
    if (username === guests[0]) await loseResponse(page, '/events/*/sheduleConnect/**');
    await page.getByRole('button', { name: 'Aceitar Convite' }).click();
    await expect(page.getByText('O convite da reunião foi ACEITO com sucesso.')).toBeVisible();
    await expect(page.getByRole('button', { name: 'Aceitar Convite' })).toHaveCount(0);
  }
  expect([...event.participants.values()]).toEqual(['ACCEPTED', 'ACCEPTED']);

  camera.showCodes(guests.map((username) => createBadgeCode(sandbox, username)));
  await openAs(page, sandbox, demoUsers.manager, '/event-participant');
  await chooseEvent(page, 'Almoço de boas-vindas');
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  for (const username of guests)
    await expect(view).toContainText(sandbox.company.getPersonByUsername(username).name);
  await expect(view).toContainText('CONVIDADO CONFIRMADO');
  await view.getByRole('button', { name: 'Fechar' }).click();
  await expect(page.getByText('Minha Contagem: 2')).toBeVisible();
  expect(event.present).toEqual(
    new Set(guests.map((username) => sandbox.company.getPersonByUsername(username).id)),
  );

  await chooseEvent(page, 'Café com a diretoria');
  await expect
    .poll(() => sandbox.sentMessages.messages.map(({ text }) => text))
    .toEqual([expect.stringContaining('Almoço de boas-vindas')]);
});

test("changing the place of an event keeps the event's description", async ({ open, page, sandbox }) => {
  const { all: items } = sandbox.get(AgendaStore);
  const publish = page.getByRole('button', { name: 'Publicar', exact: true });
  await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  await page.getByRole('textbox', { name: 'Descrição' }).fill('a < b & c');
  await expect(publish).toBeDisabled();
  await page.getByRole('textbox', { name: 'Título' }).fill('Planejamento');
  const nextYear = String(getYearInCompanyTime() + 1);
  await chooseDate(page.getByRole('textbox', { name: 'Início' }), { Ano: nextYear });
  await expect(page.getByRole('textbox', { name: 'Término' })).toHaveValue(new RegExp(nextYear));
  await publish.click();
  // Wait until the form has closed, because closing the form also goes back in the browser's history.
  await expect(publish).toHaveCount(0);
  expect(items.at(-1)!.title).toBe('Planejamento');

  const { id } = items.at(-1)!;
  // The company's website allows longer descriptions than the app.
  const description = `<p>${'Traga <b>ideias</b>. '.repeat(40)}</p>`;
  Object.assign(items.at(-1)!, { description });
  await open('EventsFormPage', { eventId: id }, { as: 'dialog', user: demoUsers.manager });
  await page.getByRole('textbox', { name: 'Local' }).fill('Sala 204');
  await publish.click();
  await expect.poll(() => items.at(-1)).toMatchObject({ id, description, location: 'Sala 204' });
});

test('the event entrance shows an error when the scanned QR code is not a badge', async ({
  page,
  sandbox,
}) => {
  camera.showCodes(['https://example.com/']);
  await openAs(page, sandbox, demoUsers.manager, '/event-participant');
  await expect(page.getByRole('button', { name: 'Scan' })).toBeDisabled();
  await chooseEvent(page, 'Café com a diretoria');
  await page.getByRole('button', { name: 'Scan' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('Erro ao ler o QR Code!');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.locator('app-qr-view')).toHaveCount(0);

  camera.showCodes([createBadgeCode(sandbox, demoUsers.ordinary)]);
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  await expect(view).toContainText('ERRO AO CONFIRMAR CONVIDADO, TENTE NOVAMENTE');
  await page.context().setOffline(false);
  // The device is online again, and the camera reads the badge a second time.
  await expect(view).toContainText('CONVIDADO CONFIRMADO');

  await page.context().setOffline(true);
  await view.getByRole('button', { name: 'Fechar' }).click();
  await chooseEvent(page, 'Semana da Segurança');
  expect(sandbox.sentMessages.messages).toEqual([]);
  await page.context().setOffline(false);
  const sent = () => sandbox.sentMessages.messages.map(({ text }) => text);
  await expect.poll(sent).toEqual([expect.stringContaining('Café com a diretoria')]);
});

test('accepting an event that has been cancelled removes the event from the agenda', async ({
  home,
  sandbox,
}) => {
  await home.goto(`${sandbox.url}/events`);
  await home.locator('app-agenda-row', { hasText: 'Como vocês medem' }).click();
  const accept = home.getByRole('button', { name: 'Aceitar Convite' });
  await expect(accept).toBeVisible();
  const agenda = sandbox.get(AgendaStore);
  for (const item of agenda.listTodaysOrLaterEvents(
    sandbox.company.getPersonByUsername(demoUsers.ordinary),
    true,
  ))
    agenda.removeContent(item);
  await accept.click();
  await expect(home.getByText('Este evento não existe mais')).toBeVisible();
  await home.goBack();
  await expect(home.getByRole('tab', { name: 'Próximos' })).toHaveAttribute('aria-selected', 'true');
  await expect(home.locator('app-agenda-row', { hasText: 'Como vocês medem' })).toHaveCount(0);
});

test('the agenda updates when the user returns to the app on the next day', async ({ home, sandbox }) => {
  await home.goto(`${sandbox.url}/events?platform=android`);
  const breakfast = home.locator('app-agenda-row', { hasText: 'Café com a diretoria' });
  await expect(breakfast).toBeVisible();
  const agenda = sandbox.get(AgendaStore);
  agenda.removeContent(agenda.all.find(({ title }) => title === 'Café com a diretoria')!);
  await home.clock.setFixedTime(Date.now() + 86_400_000);
  await home.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(breakfast).toHaveCount(0);
});

test.describe('in another time zone', () => {
  test.use({ timezoneId: 'Asia/Tokyo' });

  test("the hours of an event are shown in the device's time zone", async ({ open, page, sandbox }) => {
    const find = (title: string) =>
      sandbox.get(AgendaStore).all.find((item) => item.title.startsWith(title))!;
    const day = (time: number, timeZone: string) => new Date(time).toLocaleDateString('pt-BR', { timeZone });
    const detail = page.locator('page-events-detail');

    // The event lasts from 22:00 to 2:00 in the company's time zone, which is 10:00 to 14:00 in Tokyo.
    const night = find('Inventário noturno');
    await open('EventsDetailPage', { id: night.id });
    await expect(detail).toContainText('10:00 - 14:00');
    await expect(detail).toContainText(day(night.start, 'Asia/Tokyo'));

    const days = find('Vacinação');
    const { start, end } = days;
    await open('EventsDetailPage', { id: days.id });
    await expect(detail).toContainText(
      [start, end].map((time) => day(time, 'America/Sao_Paulo')).join(' - '),
    );

    await open('EventsFormPage', { eventId: days.id }, { as: 'dialog', user: demoUsers.manager });
    await page.getByRole('textbox', { name: 'Local' }).fill('Ambulatório 2');
    await page.getByRole('button', { name: 'Publicar', exact: true }).click();
    await expect.poll(() => days.location).toBe('Ambulatório 2');
    expect(days).toMatchObject({ start, end, audience: [], description: expect.stringContaining('<p>') });
  });
});
