import { chromium, type Page } from '@playwright/test';
import { getDayStart } from '../sandbox/clock.ts';
import { ConferenceTravels } from '../sandbox/features/logistic/index.ts';
import { Conference } from '../sandbox/features/meeting/conference.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { BadgeCamera, createBadgeCode } from './badges';
import { countStepsBack, demoUsers, expect, loseNetwork, loseResponse, openAs, test } from './fixtures';

/** The test scans this many badges, half of them at each of two doors. */
const QUEUE_LENGTH = 6;

const cameras = [new BadgeCamera('door'), new BadgeCamera('other-door')] as const;

test.use({ permissions: ['camera'], launchOptions: cameras[0].launchOptions });
test.afterAll(() => cameras.forEach((camera) => camera.removeFilm()));

const getStageSession = (sandbox: Sandbox) =>
  sandbox.get(Conference).sessions.find(({ talk }) => talk.title.startsWith('Da lavoura'))!;

const createBadgeCodeOf = (sandbox: Sandbox, personId: number) =>
  createBadgeCode(sandbox, sandbox.company.findPerson(personId)!.username);

const findStaffRow = (page: Page, name: string) => page.locator('app-staff-row', { hasText: name });

/** Taps the button of the row at this position as soon as the row shows this guest and is in the viewport. */
const tapRowOnceItShows = (page: Page, position: number, name: string) =>
  page.evaluate(
    async ({ position, name }) => {
      const findTappedElement = () => {
        const row = document.querySelectorAll('app-staff-row')[position] as Element | undefined;
        if (!row?.textContent.includes(name)) return null;
        const { x, y, width, height } = row.querySelector('ion-button')!.getBoundingClientRect();
        return document.elementFromPoint(x + width / 2, y + height / 2) as HTMLElement | null;
      };
      let tapped = findTappedElement();
      for (; !tapped; tapped = findTappedElement()) await new Promise(requestAnimationFrame);
      tapped.click();
    },
    { position, name },
  );

test('two devices can check in the guests of the same session at the same time', async ({
  page,
  sandbox,
  colleague,
}) => {
  test.setTimeout(60_000 + QUEUE_LENGTH * 6_000);
  const { appointments } = getStageSession(sandbox);
  const guests = appointments.slice(0, QUEUE_LENGTH);
  const other = await chromium.launch(cameras[1].launchOptions);
  const otherPage = await other.newPage({ permissions: ['camera'], locale: 'pt-BR' });
  const doors = [page, otherPage] as const;
  const queues = doors.map((_, door) => guests.filter((_, place) => place % 2 === door));
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  await openAs(otherPage, sandbox, demoUsers.administrator, '/meeting-host-conference');

  const isIn = () => guests.filter(({ isPresent }) => isPresent).length;
  for (const [door, camera] of cameras.entries()) {
    // The first QR code is not a badge. The scanner must continue with the next code.
    const codes = [
      'https://example.com/',
      ...queues[door].map(({ personId }) => createBadgeCodeOf(sandbox, personId)),
    ];
    camera.showCodes(codes, 1);
    await doors[door].getByRole('button', { name: 'Scan' }).click();
  }
  await expect.poll(isIn, { timeout: QUEUE_LENGTH * 6_000 + 20_000 }).toBe(QUEUE_LENGTH);
  // The fake camera shows the same badges again. The second scan must not cancel the check-in.
  await page.waitForTimeout(4_000);
  for (const door of doors) await door.getByRole('button', { name: 'Fechar' }).click();
  expect(appointments.filter(({ isPresent }) => isPresent)).toEqual(guests);

  // Both devices show all guests as present.
  for (const door of doors) {
    await door.evaluate(() => dispatchEvent(new Event('focus')));
    await expect(door.locator('app-staff-row', { hasText: 'Presente' })).toHaveCount(QUEUE_LENGTH);
  }
  await other.close();

  const visitor = await colleague(demoUsers.ordinary, '/meeting-avaliation');
  await visitor.locator('ion-item', { hasText: 'Da lavoura à mesa' }).click();
  await visitor.locator('app-star-field label').nth(3).click();
  await visitor.getByRole('textbox', { name: 'Comentários' }).fill('Vou olhar tomates de outro jeito.');
  await visitor.getByRole('button', { name: 'Salvar' }).click();
  await expect(visitor.locator('ion-item', { hasText: 'Da lavoura à mesa' })).toContainText(
    'Avaliação Realizada',
  );
  expect(getStageSession(sandbox).ratings.get(1)).toEqual({
    stars: 4,
    note: 'Vou olhar tomates de outro jeito.',
  });

  await visitor.locator('ion-item', { hasText: 'Vento Claro Energia' }).click();
  // Select the first answer with the keyboard.
  const answers = visitor.getByRole('radio');
  const save = visitor.getByRole('button', { name: 'Salvar' });
  await expect(answers.first()).toBeVisible();
  await expect(save).toBeEnabled();
  await save.focus();
  for (const key of ['Tab', 'ArrowDown', 'ArrowUp']) await visitor.keyboard.press(key);
  await expect(visitor.getByRole('radio', { name: 'Excelente' })).toBeChecked();
  await save.click();
  await visitor.getByRole('button', { name: 'OK' }).click();
  await visitor.getByRole('radio', { name: 'Excelente' }).focus();
  await visitor.keyboard.press('Tab');
  await visitor.keyboard.press('Space');
  await expect(visitor.getByRole('radio', { name: 'Vamos fechar negócio' })).toBeChecked();
  await save.click();
  await expect(visitor.getByText('Aguardando Patrocinador')).toHaveCount(2);
  await visitor.getByRole('button', { name: 'Gráficos' }).click();
  const given = visitor.locator('app-answer-charts').first();
  await given.getByRole('button', { name: 'Excelente 2' }).click();
  await expect(given.locator('app-person-row')).toHaveText([/Embalagens Araucária/, /Vento Claro Energia/]);
});

test('scanning a badge shows an error while the device is offline', async ({ page, sandbox }) => {
  const guest = getStageSession(sandbox).appointments[3];
  cameras[0].showCodes(['https://example.com/']);
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  await expect(view).toContainText('Erro ao ler o QR Code. Por favor, tente novamente!');
  await view.getByRole('button', { name: 'Fechar' }).click();

  cameras[0].showCodes([createBadgeCodeOf(sandbox, guest.personId)]);
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Scan' }).click();
  await expect(view).toContainText('Erro ao realizar check-in. Tente novamente');
  await page.context().setOffline(false);
  await expect(view).toContainText('Confirmação Check-In:');
  await view.getByRole('button', { name: 'Fechar' }).click();
  expect(guest.isPresent).toBe(true);
  await page.locator('app-scan-bar').getByRole('button', { name: 'Desfazer' }).click();
  await expect(page.locator('app-scan-bar')).toContainText('Cancelamento Check-In:');
  expect(guest.isPresent).toBe(false);
});

test("scanning a checked-in guest's badge cancels the check-in, and a second scan checks the guest in again", async ({
  page,
  sandbox,
}) => {
  const guest = getStageSession(sandbox).appointments[3];
  guest.isPresent = true;
  cameras[0].showCodes([createBadgeCodeOf(sandbox, guest.personId)]);
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  await expect(view).toContainText('Cancelamento Check-In:');
  await expect(view).toContainText('Confirmação Check-In:');
  await view.getByRole('button', { name: 'Fechar' }).click();
  expect(guest.isPresent).toBe(true);

  // The result of the last scan disappears when staff choose another session.
  const told = page.locator('app-scan-bar [role=status]');
  await expect(told).toBeVisible();
  await page.getByRole('button', { name: 'Selecione o Conteúdo' }).click();
  await page.locator('ion-popover').getByText('Conversas difíceis').click();
  await expect(told).toBeHidden();
});

test('a scan checks a guest in whose check-in was cancelled at another door after the camera was opened', async ({
  page,
  sandbox,
}) => {
  const guest = getStageSession(sandbox).appointments[3];
  guest.isPresent = true;
  cameras[0].showCodes(['https://example.com/', createBadgeCodeOf(sandbox, guest.personId)], 1);
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  await expect(view).toContainText('Erro ao ler o QR Code');
  guest.isPresent = false;
  await expect(view).toContainText(/(Confirmação|Cancelamento) Check-In:/);
  expect(guest.isPresent).toBe(true);
});

const firstSponsorMeeting = (sandbox: Sandbox) => sandbox.get(Conference).sponsorMeetings[0];

for (const { place, path, call, tab, getGuest, isDone } of [
  {
    place: 'the door of a session',
    path: '/meeting-host-conference',
    call: '/meeting/host/conference/presence/**',
    getGuest: (sandbox: Sandbox) => getStageSession(sandbox).appointments[3],
    isDone: (sandbox: Sandbox) => getStageSession(sandbox).appointments[3].isPresent,
  },
  {
    place: "a sponsor's desk",
    path: '/meeting-host-appointment',
    call: '/meeting/host/appointment/presence/**',
    tab: 'Check-In',
    getGuest: firstSponsorMeeting,
    isDone: (sandbox: Sandbox) => firstSponsorMeeting(sandbox).isPresent,
  },
  {
    place: "the check-out of a sponsor's desk",
    path: '/meeting-host-appointment',
    call: '/meeting/host/appointment/checkout/**',
    tab: 'Check-Out',
    getGuest: (sandbox: Sandbox) => Object.assign(firstSponsorMeeting(sandbox), { isPresent: true }),
    isDone: (sandbox: Sandbox) => !!firstSponsorMeeting(sandbox).leftOn,
  },
  {
    place: 'the airport',
    path: '/logistic-change-flight',
    call: '/logistic/user/confirmations/*',
    getGuest: (sandbox: Sandbox) =>
      Object.assign(sandbox.get(ConferenceTravels).passengers[0], { isConfirmed: false }),
    isDone: (sandbox: Sandbox) => sandbox.get(ConferenceTravels).passengers[0].isConfirmed,
  },
])
  test(`tapping again after an error does not reverse the change at ${place}`, async ({ page, sandbox }) => {
    const { firstName, lastName } = sandbox.company.findPerson(getGuest(sandbox).personId)!;
    await openAs(page, sandbox, demoUsers.manager, path);
    if (tab) await page.getByRole('tab', { name: tab }).click();
    const row = page
      .locator('app-staff-row:visible', { hasText: new RegExp(`${firstName} .*${lastName}`) })
      .first();
    const [confirm, undo] = ['Confirmar', 'Desfazer'].map((name) => row.getByRole('button', { name }));
    const error = page.getByText(/Erro ao realizar check-/i);

    // If only the response is lost, staff see no error.
    await loseResponse(page, call);
    await confirm.click();
    await expect(undo).toBeVisible();
    expect(isDone(sandbox)).toBe(true);
    await expect(error).toHaveCount(0);

    // The button ignores taps right after it has changed.
    await page.waitForTimeout(1_100);
    const reconnect = await loseNetwork(page, call);
    await undo.click();
    await expect(error).toBeVisible({ timeout: 15_000 });
    expect(isDone(sandbox)).toBe(false);
    await reconnect();
    await page.evaluate(() => dispatchEvent(new Event('online')));
    await expect(confirm).toBeVisible();
    await page.waitForTimeout(1_100);
    await confirm.click();
    await expect(error).toHaveCount(0);
    expect(isDone(sandbox)).toBe(false);
    await expect(confirm).toBeVisible();
  });

test('if a conference track has no current sessions, the page switches to another track', async ({
  page,
  sandbox,
}) => {
  let empty = 1;
  await page.route(/whatson\/\d+\/conference/, (route) =>
    route.request().url().includes(`/whatson/${empty}/`) ? route.fulfill({ json: [] }) : route.continue(),
  );
  await page.clock.install();
  // The app ignores the window's focus event until it has sent this request.
  const started = page.waitForRequest(/welcomeScreen/);
  await openAs(page, sandbox, demoUsers.ordinary, '/meeting-whats-on');
  const [first, second] = [1, 2].map((track) => {
    const [{ talk }] = sandbox.get(Conference).listRunningSessions(track);
    return page.locator('page-meeting-whats-on ion-item', { hasText: talk.title });
  });
  const nothing = page.getByText('Esta trilha não possui eventos acontecendo agora');
  await expect(nothing).toBeVisible();
  await page.clock.fastForward(6_000);
  await expect(second).toBeVisible();
  await started;
  empty = 2;
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(nothing).toBeVisible();
  await page.clock.fastForward(6_000);
  await expect(first).toBeVisible();

  await page.getByRole('button', { name: 'Selecione o Evento' }).click();
  await expect(page.getByRole('radio', { checked: true })).toHaveCount(1);
});

test('users can choose another conference track when the current one has failed to load', async ({
  page,
  sandbox,
}) => {
  const tracks = sandbox.get(Conference).meetings;
  const title = (track: number) => sandbox.get(Conference).listRunningSessions(track)[0].talk.title;
  sandbox.faults.addFault({ call: 'GET /meeting/whatson/1/conference', status: 500, times: 1 });
  await openAs(page, sandbox, demoUsers.ordinary, '/meeting-whats-on');
  const change = async (name?: string) => {
    await page.getByRole('button', { name: 'Selecione o Evento' }).click();
    await page.getByRole('radio', { name }).click();
    await page.getByRole('button', { name: 'Selecionar', exact: true }).click();
  };
  await expect(page.getByText('Não foi possível carregar')).toBeVisible();
  await change(tracks[1].title);
  await expect(page.getByText(title(2))).toBeVisible();
  const answer = sandbox.faults.delayRequestsUntilReleased({ call: 'GET /meeting/whatson/' });
  await change(tracks[0].title);
  await expect(page.locator('page-meeting-whats-on ion-list-header')).toHaveText(tracks[0].title!);
  await expect(page.getByText(title(2))).toBeHidden();
  answer();
  await expect(page.getByText(title(1))).toBeVisible();
});

test('the selected session stays selected when the list of sessions refreshes', async ({ page, sandbox }) => {
  const conference = sandbox.get(Conference);
  const { id, appointments, extras } = getStageSession(sandbox);
  const extra = sandbox.company.findPerson(conference.freePersonIds[0])!;
  // The server lists this guest twice: among the guests with a seat and among the guests without a seat.
  conference.freePersonIds.push(appointments[3].personId);
  cameras[0].showCodes([createBadgeCodeOf(sandbox, appointments[3].personId)]);
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  const extraRow = findStaffRow(page, `${extra.firstName} ${extra.lastName}`).last();
  await extraRow.getByRole('button').click();
  await expect(extraRow).toContainText('Presente');
  await page.getByRole('button', { name: 'Scan' }).click();
  await expect.poll(() => appointments[3].isPresent).toBe(true);

  const hours = conference.listSessionTimeSlots().slice(1);
  await page.route('**/slot/list', (route) => route.fulfill({ json: hours }));
  const renamed = { id, meetingConferenceType: { title: 'Da lavoura à mesa em um dia' } };
  await page.route('**/hourGroup/*/list', (route) => route.fulfill({ json: [renamed] }));
  sandbox.faults.delayRequestsUntilReleased({ call: `GET /meeting/host/conference/${id}` });
  const refreshed = ['slot/list', 'hourGroup/', 'invitee/list'].map((call) =>
    page.waitForResponse((response) => response.url().includes(call)),
  );
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await Promise.all(refreshed);
  // The fake camera shows the same badge again.
  await page.waitForResponse(/presence/);
  await page.getByRole('button', { name: 'Fechar' }).click();
  await expect(page.locator('app-fact-row').last()).toContainText('em um dia');
  await expect(extraRow).toContainText('Presente');
  expect([...extras]).toEqual([extra.id]);
});

test('a guest without a reserved seat is checked in to the session that staff have selected', async ({
  page,
  sandbox,
}) => {
  const conference = sandbox.get(Conference);
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  const name = sandbox.company.findPerson(conference.freePersonIds[0])!;
  await page.getByRole('button', { name: 'Selecione o Conteúdo' }).click();
  const answer = sandbox.faults.delayRequestsUntilReleased({
    call: 'GET /meeting/host/conference/9',
    times: 1,
  });
  await page.locator('ion-popover').getByText('Conversas difíceis').click();
  // Staff can't check anybody in until the session's guests have loaded.
  await expect(findStaffRow(page, 'Ana Souza')).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Scan' })).toBeDisabled();
  answer();
  await findStaffRow(page, `${name.firstName} ${name.lastName}`).first().getByRole('button').click();
  await expect(page.getByText('Confirmação Check-In:')).toBeVisible();
  const extras = conference.sessions.filter(({ extras }) => extras.has(name.id)).map(({ id }) => id);
  expect(extras).toContain(9);
  expect(extras).not.toContain(8);
});

test('the scanner checks a guest in as soon as the guest list has loaded', async ({ page, sandbox }) => {
  const [guestId] = sandbox.get(Conference).freePersonIds;
  cameras[0].showCodes([createBadgeCodeOf(sandbox, guestId)]);
  sandbox.faults.addFault({ call: 'GET /meeting/host/invitee/list', status: 503 });
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  await expect(view).toContainText('Erro ao carregar lista de convidados livres');
  sandbox.faults.removeAllFaults();
  await page.evaluate(() => dispatchEvent(new Event('online')));
  await expect(view).toContainText('Confirmação Check-In:');
});

test('scanning works again after the code that reads QR codes could not be downloaded', async ({
  page,
  sandbox,
}) => {
  const guest = getStageSession(sandbox).appointments[3];
  cameras[0].showCodes([createBadgeCodeOf(sandbox, guest.personId)]);
  const requestedHosts = new Set<string>();
  page.on('request', (request) => requestedHosts.add(new URL(request.url()).origin));
  await page.route('**/*.wasm*', (route) => route.abort());
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  const scan = page.getByRole('button', { name: 'Scan' });
  await scan.click();
  await expect(page.getByText('Não foi possível usar a câmera')).toBeVisible();

  await page.unroute('**/*.wasm*');
  await scan.click();
  await expect(page.locator('app-qr-view')).toContainText('Confirmação Check-In:');
  expect([...requestedHosts]).toEqual([sandbox.url]);
});

test('scanning a badge twice counts as one visit to the sponsor', async ({ page, sandbox }) => {
  const conference = sandbox.get(Conference);
  const [sponsor] = conference.sponsors;
  const [visitor] = conference.freePersonIds;
  conference.areUnscheduledVisitsAllowed = false;
  cameras[0].showCodes([createBadgeCodeOf(sandbox, visitor)]);
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-free-business');
  await expect(page.getByText('Você está fora da faixa de horário permitida')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Scan' })).toBeDisabled();

  conference.areUnscheduledVisitsAllowed = true;
  await page.reload();
  await page.locator('app-staff-row').first().waitFor();
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  await expect(view).toContainText('Presença em Reunião de negócios para:');
  // The fake camera shows the same badge again.
  await page.waitForTimeout(5_000);
  await view.getByRole('button', { name: 'Fechar' }).click();
  expect([...sponsor.visits]).toEqual([[visitor, 1]]);

  // The time for visits ends while the page is open.
  conference.areUnscheduledVisitsAllowed = false;
  await page.locator('app-staff-row').getByRole('button').first().click();
  const closed = 'Você está fora da faixa de horário permitida';
  const refusal = page.getByRole('alertdialog', { name: 'Atenção' });
  await expect(refusal).toContainText(closed);
  await refusal.getByRole('button', { name: 'OK' }).click();
  await expect(page.locator('app-empty-card')).toContainText(closed);
});

test('tapping a guest again and again while the visit is being sent counts one visit', async ({
  page,
  sandbox,
}) => {
  const [{ visits }] = sandbox.get(Conference).sponsors;
  // The loading indicator appears only if the server needs some time.
  sandbox.faults.addFault({ call: 'GET /meeting/admin/free/appointment/check/three', delay: 600 });
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-free-business');
  await page
    .locator('app-staff-row ion-button')
    .first()
    .evaluate(async (button) => {
      const { x, y, width, height } = button.getBoundingClientRect();
      while (button.isConnected) {
        (document.elementFromPoint(x + width / 2, y + height / 2) as HTMLElement).click();
        // The time between two loading indicators may be shorter than a frame.
        await scheduler.postTask(() => undefined);
      }
    });
  // A second visit would be counted after a second check.
  await page.waitForTimeout(1_000);
  expect([...visits.values()]).toEqual([1]);
});

test('if the response to a visit was lost, staff decide whether to count the visit again', async ({
  page,
  sandbox,
}) => {
  const conference = sandbox.get(Conference);
  const [{ visits }] = conference.sponsors;
  const visitorId = conference.freePersonIds.pop()!;
  cameras[0].showCodes(['https://example.com/', createBadgeCodeOf(sandbox, visitorId)], 1);
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-free-business');
  await loseResponse(page, '/meeting/host/appointment/*/presence/**');
  await page.getByRole('button', { name: 'Scan' }).click();
  const view = page.locator('app-qr-view');
  await expect(view).toContainText('Erro ao ler o QR Code');
  // The guest is invited while the camera is open.
  conference.freePersonIds.push(visitorId);
  await expect(view).toContainText('O servidor não respondeu. A presença pode ter sido contada.');
  // The fake camera shows the same badge again.
  const question = page.getByRole('alertdialog', { name: 'Atenção' });
  await expect(question).toContainText('Deseja contar mais uma vez?');
  expect([...visits]).toEqual([[visitorId, 1]]);
  await question.getByRole('button', { name: 'Sim' }).click();
  await expect(view).toContainText('Presença em Reunião de negócios para:');
  expect([...visits]).toEqual([[visitorId, 2]]);
});

test('staff are asked before they count a visit again that was still being sent when they reloaded the page', async ({
  page,
  sandbox,
}) => {
  const [{ visits }] = sandbox.get(Conference).sponsors;
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-free-business');
  const guest = page.getByRole('button', { name: /^Confirmar: / }).first();
  await loseResponse(page, '/meeting/host/appointment/*/presence/**', () => page.waitForEvent('load'));
  await guest.click();
  await expect.poll(() => visits.size).toBe(1);
  await page.reload();
  await guest.click();
  const question = page.getByRole('alertdialog', { name: 'Atenção' });
  await question.getByRole('button', { name: 'Não' }).click();
  await expect(question).toBeHidden();
  expect([...visits.values()]).toEqual([1]);
});

test('staff can check the guests of a sponsor in and out', async ({ page, sandbox, colleague }) => {
  const [first, second] = sandbox.get(Conference).sponsors;
  const meetings = sandbox.get(Conference).sponsorMeetings;
  meetings[0].isPresent = true;
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-appointment');
  const [arrivals, departures] = ['check-in', 'check-out'].map((side) =>
    page.locator(`page-meeting-host-appointment-${side}`),
  );
  // While the page opens, it shows the Check-Out tab for a moment before the Check-In tab. Staff don't expect this, so the
  // buttons on the Check-Out tab are disabled.
  await expect(departures).toBeVisible();
  const enabledButtons = await departures.evaluate(async (tab) => {
    const found = new Set<Element>();
    while (tab.checkVisibility()) {
      tab
        .querySelectorAll('app-staff-row ion-button:not(.button-disabled)')
        .forEach((each) => found.add(each));
      await new Promise(requestAnimationFrame);
    }
    return found.size;
  });
  expect(enabledButtons).toBe(0);
  meetings[0].isPresent = false;
  await expect(arrivals).toBeVisible();
  await arrivals.getByRole('button', { name: 'Selecione o Patrocinador' }).click();
  await page.locator('ion-popover').getByText('Embalagens Araucária').click();
  await expect(arrivals.locator('app-fact-row').first()).toContainText('Embalagens Araucária');
  const atOtherDesk = await colleague(demoUsers.administrator, '/meeting-host-appointment');
  const otherArrivals = atOtherDesk.locator('page-meeting-host-appointment-check-in');
  const firstGuest = otherArrivals.locator('app-staff-row').first();
  await firstGuest.waitFor();
  meetings.find(({ sponsorId }) => sponsorId === first.id)!.isPresent = true;
  await expect(firstGuest).toContainText('Ausente');
  await expect(async () => {
    await atOtherDesk.evaluate(() => dispatchEvent(new Event('focus')));
    await expect(firstGuest).toContainText('Presente', { timeout: 1_000 });
  }).toPass();
  meetings.find(({ sponsorId }) => sponsorId === first.id)!.isPresent = false;
  const guest = meetings.find(({ sponsorId, isPresent }) => sponsorId === second.id + 1 && !isPresent)!;
  const { firstName, lastName } = sandbox.company.findPerson(guest.personId)!;
  const name = `${firstName} ${lastName}`;
  await arrivals.getByRole('button', { name: `Confirmar: ${name}` }).click();
  await expect(findStaffRow(arrivals.page(), name).first()).toContainText('Presente');
  await page.getByRole('tab', { name: 'Check-Out' }).click();
  await departures.getByRole('button', { name: `Confirmar: ${name}` }).click();
  await expect(departures.locator('app-staff-row', { hasText: name })).toContainText('Finalizou a Reunião');
  expect(guest).toMatchObject({ isPresent: true, leftOn: expect.any(Number) });
  expect(meetings.some(({ sponsorId, isPresent }) => sponsorId === first.id && isPresent)).toBe(false);
});

test('the check-in page for sponsors keeps the selected hour when the page refreshes', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-appointment');
  const desk = page.locator('page-meeting-host-appointment-check-in');
  await desk.getByRole('button', { name: 'Selecione o Horário' }).click();
  const hour = page.locator('ion-popover ion-item').nth(1);
  const label = (await hour.innerText()).trim();
  await hour.click();
  const chosen = desk.locator('app-fact-row', { hasText: 'Horário:' });
  await expect(chosen).toContainText(label);
  const refreshed = page.waitForResponse(/\/sponsor\/list$/);
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await refreshed;
  await page.waitForTimeout(1_000);
  await expect(chosen).toContainText(label);
});

test('the conference programme shows its other days when one day fails to load', async ({
  page,
  sandbox,
}) => {
  const date = getDayStart(0, getStageSession(sandbox).start);
  const place = sandbox.get(Conference).listSessionDays(1).indexOf(date);
  sandbox.faults.addFault({ call: `GET /meeting/1/conference/list?date=${date}`, status: 500 });
  await openAs(page, sandbox, demoUsers.ordinary, '/meeting-conference-catalog');
  await page
    .locator('ion-segment-button')
    .nth(place - 1)
    .click();
  await expect(page.locator('app-programme-day:visible ion-item').first()).toBeVisible();
  await page.locator('ion-segment-button').nth(place).click();
  await expect(page.getByText('Não foi possível carregar')).toBeVisible();
  sandbox.faults.removeAllFaults();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await page.getByText('Da lavoura à mesa em 48 horas').click();
  const favorite = page.getByRole('button', { name: 'Favorito' });
  const reconnect = await loseNetwork(page, '/meeting/conference/*/favorite');
  await favorite.click();
  await expect(page.getByText('Erro! Tente novamente.')).toBeVisible();
  await reconnect();
  await expect(page.getByRole('button', { name: 'Favorito', pressed: true })).toBeVisible();
  await page.goto(`${sandbox.url}/event-favorite`);
  await expect(page.getByText('Da lavoura à mesa em 48 horas')).toBeVisible();
});

test('a session can be marked as a favourite while it is still loading', async ({ page, sandbox, open }) => {
  const { id } = getStageSession(sandbox);
  const respond = sandbox.faults.delayRequestsUntilReleased({ call: `GET /meeting/1/conference/${id}` });
  await open('MeetingConferenceDetailPage', {
    selectedConference: { id, conferenceDate: '2026-12-24T22:00:00-03:00' },
    selectedMeeting: { id: 1 },
  });
  await expect(page.getByText('qui - 24 de dez de 2026')).toBeVisible();
  await page.getByRole('button', { name: 'Favorito' }).click();
  await expect(page.getByRole('button', { name: 'Favorito', pressed: true })).toBeVisible();
  respond();
  await expect(page.getByRole('heading', { name: 'Palestrantes' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Favorito', pressed: true })).toBeVisible();
});

test('scanning the badge of a person who is not on the guest list shows an alert', async ({
  page,
  sandbox,
}) => {
  cameras[0].showCodes(['{"id":99999}']);
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  await page.getByRole('button', { name: 'Scan' }).click();
  const alert = page.getByRole('alertdialog', { name: 'Usuário não encontrado' });
  await alert.getByRole('button', { name: 'OK' }).click();
  await expect(page.locator('app-qr-view')).toContainText('O usuário não faz parte da lista de convidados');
});

test('the names of companies keep their capital letters', async ({ page, sandbox, open }) => {
  const { company } = sandbox;
  company.companies.find(({ name }) => name === 'Vento Claro Energia')!.name = 'ABC do Brasil S/A';
  await openAs(page, sandbox, demoUsers.ordinary, '/meeting-avaliation');
  const name = page.getByRole('heading', { name: 'ABC do Brasil S/A', exact: true });
  await name.click();
  await expect(page.locator('page-meeting-one-to-one-avaliation').locator(name)).toBeVisible();

  const speakers = [{ id: 3, name: '', firstName: 'CARLA', lastName: 'DE SOUZA' }];
  await open('MeetingWhatsOnDetail', { conference: { id: 8, speakers } });
  await expect(page.getByRole('heading', { name: 'Carla de Souza', exact: true })).toBeVisible();
});

test('staff can check in a guest at the hotel without a check-in at the airport', async ({
  page,
  sandbox,
}) => {
  const { passengers, hotelGuestIds } = sandbox.get(ConferenceTravels);
  const passenger = passengers.find(({ isConfirmed }) => !isConfirmed)!;
  const { fullName } = sandbox.company.findPerson(passenger.personId)!;
  cameras[0].showCodes([createBadgeCodeOf(sandbox, passenger.personId)]);
  await openAs(page, sandbox, demoUsers.manager, '/logistic-host');
  await page.getByRole('button', { name: 'Scan' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sim' }).click();
  await expect(page.locator('app-qr-view')).toContainText(fullName);
  expect([...hotelGuestIds]).toEqual([passenger.personId]);
  await page.getByRole('button', { name: 'Fechar' }).click();
  await expect(page.getByText('Check-In Confirmado!!')).toBeVisible();
  await expect.poll(() => countStepsBack(page)).toBe(0);

  await page.goto(`${sandbox.url}/logistic-change-flight`);
  await page.getByRole('searchbox').fill(fullName);
  const found = page.locator('app-staff-row');
  await expect(found).toHaveCount(1);
  // A colleague has already confirmed this passenger. Each call to the server reverses the confirmation, so the app
  // must call twice.
  passenger.isConfirmed = true;
  await found.getByRole('button').click();
  await expect(found.getByRole('button', { name: 'Desfazer' })).toBeVisible();
  expect(passenger.isConfirmed).toBe(true);
});

test('a tap right after new search results appear does not check in the wrong passenger', async ({
  page,
  sandbox,
}) => {
  const { passengers } = sandbox.get(ConferenceTravels);
  passengers.forEach((passenger) => (passenger.isConfirmed = false));
  await openAs(page, sandbox, demoUsers.manager, '/logistic-change-flight');
  const search = page.getByPlaceholder('Buscar Passageiros');
  const [passengerBefore, passengerAfter] = ['Beatriz Vieira', 'Marcelo Castro'];
  const firstRow = page.locator('app-staff-row').first();
  await search.fill('ma');
  await expect(firstRow).toContainText(passengerBefore);

  await search.fill('mar');
  await tapRowOnceItShows(page, 0, passengerAfter);
  await page.waitForTimeout(500);
  expect(passengers.filter(({ isConfirmed }) => isConfirmed)).toEqual([]);

  await firstRow.getByRole('button', { name: 'Confirmar' }).click();
  await expect(firstRow.getByRole('button', { name: 'Desfazer' })).toBeVisible();
  expect(passengers.filter(({ isConfirmed }) => isConfirmed)).toHaveLength(1);
});

test('a tap right after a new guest has moved the other rows down does not check in the wrong guest', async ({
  page,
  sandbox,
}) => {
  const { appointments } = getStageSession(sandbox);
  const { firstName } = sandbox.company.findPerson(appointments[0].personId)!;
  await openAs(page, sandbox, demoUsers.manager, '/meeting-host-conference');
  const secondButton = page.locator('app-staff-row').nth(1).getByRole('button');
  // Wait until the rows accept taps. They ignore taps just after they have appeared, too.
  await secondButton.click({ trial: true });
  // While the rows ignore taps, Playwright scrolls the list. In a scrolled list, a new row doesn't move visible rows.
  const list = page.locator('page-meeting-host-conference ion-content');
  await list.evaluate((content: HTMLIonContentElement) => content.scrollToTop());
  appointments.unshift({ id: 1, personId: sandbox.get(Conference).freePersonIds[0], isPresent: false });
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await tapRowOnceItShows(page, 1, firstName);
  await page.waitForTimeout(500);
  expect(appointments.filter(({ isPresent }) => isPresent)).toEqual([]);

  await secondButton.click();
  await expect.poll(() => appointments[1].isPresent).toBe(true);
});

test('only staff can check guests in', async ({ sandbox, request }) => {
  const call = async (username: string, method: string, path: string) => {
    const headers = {
      authorization: `Bearer ${sandbox.sessions.createSession(sandbox.company.getPersonByUsername(username))}`,
    };
    return (await request.fetch(`${sandbox.url}/api${path}`, { method, headers })).status();
  };
  for (const [method, path] of [
    ['PUT', '/meeting/host/conference/presence/confirm/800'],
    ['GET', '/meeting/host/invitee/list'],
    ['GET', '/meeting/admin/free/appointment/check/list'],
    ['PUT', '/logistic/7/user/1/confirmations/hotel?forceCheckIn=true'],
  ]) {
    expect(await call(demoUsers.ordinary, method, path)).toBe(403);
    expect(await call(demoUsers.manager, method, path)).toBe(200);
  }
  expect(await call(demoUsers.ordinary, 'GET', '/meeting/host/conference/8')).toBe(200);
});
