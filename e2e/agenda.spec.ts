import type { Page } from '@playwright/test';
import { toYear } from '../sandbox/clock.ts';
import { Agenda } from '../sandbox/features/events/agenda.ts';
import { badge, BadgeCamera } from './badges';
import { demoUsers, expect, loseResponse, openAs, test } from './fixtures';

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
test.afterAll(() => camera.remove());

test('an organiser invites two people, who accept and are let in by their badges', async ({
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
    const { name } = sandbox.company.getByUsername(username);
    await audience.getByRole('searchbox').fill(name);
    await audience.getByRole('checkbox', { name }).click();
  }
  await audience.getByRole('button', { name: 'Concluir' }).click();
  await form.getByRole('button', { name: 'Publicar', exact: true }).click();
  await expect(page.locator('app-agenda-row', { hasText: 'Almoço de boas-vindas' })).toBeVisible();

  const event = sandbox.get(Agenda).all.at(-1)!;
  for (const username of guests) {
    await openAs(page, sandbox, username, '/events');
    await page.locator('app-agenda-row', { hasText: 'Almoço de boas-vindas' }).click();
    await expect(page.getByText('Com sobremesa <b>&</b> café')).toBeVisible();
    // That it has worked is found out, too, where the answer gets lost.
    if (username === guests[0]) await loseResponse(page, '/events/*/sheduleConnect/**');
    await page.getByRole('button', { name: 'Aceitar Convite' }).click();
    await expect(page.getByText('O convite da reunião foi ACEITO com sucesso.')).toBeVisible();
    await expect(page.getByRole('button', { name: 'Aceitar Convite' })).toHaveCount(0);
  }
  expect([...event.participants.values()]).toEqual(['ACCEPTED', 'ACCEPTED']);

  camera.show(guests.map((username) => badge(sandbox, username)));
  await openAs(page, sandbox, demoUsers.manager, '/event-participant');
  await chooseEvent(page, 'Almoço de boas-vindas');
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  for (const username of guests)
    await expect(view).toContainText(sandbox.company.getByUsername(username).name);
  await expect(view).toContainText('CONVIDADO CONFIRMADO');
  await view.getByRole('button', { name: 'Fechar' }).click();
  await expect(page.getByText('Minha Contagem: 2')).toBeVisible();
  expect(event.present).toEqual(
    new Set(guests.map((username) => sandbox.company.getByUsername(username).id)),
  );

  await chooseEvent(page, 'Café com a diretoria');
  await expect
    .poll(() => sandbox.outbox.messages.map(({ text }) => text))
    .toEqual([expect.stringContaining('Almoço de boas-vindas')]);
});

test('an event of next year can be made, and changed later with its text as it was', async ({
  open,
  page,
  sandbox,
}) => {
  const { all: items } = sandbox.get(Agenda);
  const publish = page.getByRole('button', { name: 'Publicar', exact: true });
  await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  await page.getByRole('textbox', { name: 'Descrição' }).fill('a < b & c');
  await expect(publish).toBeDisabled();
  await page.getByRole('textbox', { name: 'Título' }).fill('Planejamento');
  await page.getByRole('textbox', { name: 'Início' }).click();
  const nextYear = String(toYear() + 1);
  await page.locator('ion-picker-column-option', { hasText: nextYear }).click();
  await page.getByRole('button', { name: 'Selecionar' }).click();
  await expect(page.getByRole('textbox', { name: 'Término' })).toHaveValue(new RegExp(nextYear));
  await publish.click();
  // On its way out, the form goes back in the browser's history.
  await expect(publish).toHaveCount(0);
  expect(items.at(-1)!.title).toBe('Planejamento');

  const { id } = items.at(-1)!;
  // The company's web pages know other limits.
  const description = `<p>${'Traga <b>ideias</b>. '.repeat(40)}</p>`;
  Object.assign(items.at(-1)!, { description });
  await open('EventsFormPage', { eventId: id }, { as: 'dialog', user: demoUsers.manager });
  await page.getByRole('textbox', { name: 'Local' }).fill('Sala 204');
  await publish.click();
  await expect.poll(() => items.at(-1)).toMatchObject({ id, description, location: 'Sala 204' });
});

test('a foreign code lets nobody in, and neither does a door without network', async ({ page, sandbox }) => {
  camera.show(['https://example.com/']);
  await openAs(page, sandbox, demoUsers.manager, '/event-participant');
  await expect(page.getByRole('button', { name: 'Scan' })).toBeDisabled();
  await chooseEvent(page, 'Café com a diretoria');
  await page.getByRole('button', { name: 'Scan' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('Erro ao ler o QR Code!');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.locator('app-qr-view')).toHaveCount(0);

  camera.show([badge(sandbox, demoUsers.ordinary)]);
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  await expect(view).toContainText('ERRO AO CONFIRMAR CONVIDADO, TENTE NOVAMENTE');
  await page.context().setOffline(false);
  // The badge is shown again.
  await expect(view).toContainText('CONVIDADO CONFIRMADO');

  await page.context().setOffline(true);
  await view.getByRole('button', { name: 'Fechar' }).click();
  await chooseEvent(page, 'Semana da Segurança');
  expect(sandbox.outbox.messages).toEqual([]);
  await page.context().setOffline(false);
  const sent = () => sandbox.outbox.messages.map(({ text }) => text);
  await expect.poll(sent).toEqual([expect.stringContaining('Café com a diretoria')]);
});

test('an event cancelled while somebody accepts it is gone, and the agenda goes on to what comes', async ({
  home,
  sandbox,
}) => {
  await home.goto(`${sandbox.url}/events`);
  await home.locator('app-agenda-row', { hasText: 'Como vocês medem' }).click();
  const accept = home.getByRole('button', { name: 'Aceitar Convite' });
  await expect(accept).toBeVisible();
  const agenda = sandbox.get(Agenda);
  for (const item of agenda.list(sandbox.company.getByUsername(demoUsers.ordinary), true))
    agenda.remove(item);
  await accept.click();
  await expect(home.getByText('Este evento não existe mais')).toBeVisible();
  await home.goBack();
  await expect(home.getByRole('tab', { name: 'Próximos' })).toHaveAttribute('aria-selected', 'true');
  await expect(home.locator('app-agenda-row', { hasText: 'Como vocês medem' })).toHaveCount(0);
});

test("after a night the agenda on show is the new day's", async ({ home, sandbox }) => {
  await home.goto(`${sandbox.url}/events?platform=android`);
  const breakfast = home.locator('app-agenda-row', { hasText: 'Café com a diretoria' });
  await expect(breakfast).toBeVisible();
  const agenda = sandbox.get(Agenda);
  agenda.remove(agenda.all.find(({ title }) => title === 'Café com a diretoria')!);
  await home.clock.setFixedTime(Date.now() + 86_400_000);
  await home.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(breakfast).toHaveCount(0);
});

test.describe('far from the company', () => {
  test.use({ timezoneId: 'Asia/Tokyo' });

  test('days stay days, and hours are those of the clock here', async ({ open, page, sandbox }) => {
    const find = (title: string) => sandbox.get(Agenda).all.find((item) => item.title.startsWith(title))!;
    const day = (time: number, timeZone: string) => new Date(time).toLocaleDateString('pt-BR', { timeZone });
    const detail = page.locator('page-events-detail');

    // From ten in the evening until two.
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
