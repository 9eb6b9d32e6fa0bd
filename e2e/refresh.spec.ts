import type { Page } from '@playwright/test';
import { DAY_MS } from '../sandbox/clock.ts';
import { AgendaStore } from '../sandbox/features/events/agenda.ts';
import { PostStore } from '../sandbox/features/feed/posts.ts';
import { TicketStore } from '../sandbox/features/service-desk/desk.ts';
import { TimeCardStore } from '../sandbox/features/time-card/days.ts';
import { TimeCardRequestStore } from '../sandbox/features/time-card/requests.ts';
import { canVacationStartOn, VacationStore } from '../sandbox/features/vacations/vacations.ts';
import type { Sandbox } from '../sandbox/server.ts';
import { choosePerson, demoUsers, expect, loseNetwork, openAs, test } from './fixtures';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();
const ana = ({ company }: Sandbox) => company.getPersonByUsername(demoUsers.ordinary);

interface Case {
  user?: (sandbox: Sandbox) => string;
  to: string;
  prepare?: (sandbox: Sandbox) => unknown;
  run: (page: Page, sandbox: Sandbox) => Promise<unknown>;
}

/**
 * In each case the user changes something, and the page must show the change although the server returns stale data for
 * two seconds.
 */
const cases: Record<string, Case> = {
  "a new member of a group sees the group's posts": {
    to: '/work-group',
    prepare: ({ company, faults }) => {
      company.findGroupByName('Caronas Caxias – Bento')!.memberIds.delete(1);
      // The server rejects the first request, because it doesn't know about the new member yet.
      faults.addFault({ call: 'GET /nuvra/timeline/workGroup', status: 403, times: 1 });
    },
    run: async (page) => {
      await page.getByText('Caronas Caxias').click();
      await button(page, 'Participar').click();
      await expect(page.getByText('Saio da matriz às 17h30')).toBeVisible();
    },
  },
  "removing a member lowers a group's member count": {
    to: '/work-group',
    run: async (page) => {
      await page.getByText('Projeto Novo ERP').click();
      const members = page.locator('app-group-block .members ion-label');
      const count = parseInt(await members.innerText());
      await members.click();
      await button(page, /^Remover/).click();
      await button(page, 'Confirmar').click();
      await page.getByText(/O membro .* foi removido/).waitFor();
      await page.goBack();
      await expect(members).toContainText(`${count - 1} `);
    },
  },
  'an approved vacation disappears from the requests': {
    user: (sandbox) => sandbox.company.findManagerOf(ana(sandbox))!.username,
    to: '/vacations',
    prepare: (sandbox) => {
      const vacations = sandbox.get(VacationStore);
      const { id } = vacations
        .listRequestsOf(ana(sandbox))
        .find(({ status }) => status === 'WAITING_REQUEST')!;
      let start = Date.now() + 60 * DAY_MS;
      while (!canVacationStartOn(start)) start += DAY_MS;
      const day = (time: number) => `${new Date(time).toISOString().slice(0, 10)}T00:00:00-03:00`;
      const period = {
        dtInicio: day(start),
        dtFim: day(start + 29 * DAY_MS),
        nroDiasAbono: 0,
        paga1aParc13: false,
      };
      vacations.requestVacationPeriods(id, ana(sandbox), [period]);
    },
    run: async (page) => {
      await page.getByRole('tab', { name: 'Gestão Férias' }).click();
      const request = page.locator('app-requester-row', { hasText: 'Ana Souza' });
      const pending = page.getByRole('tab', { name: 'Gestão Férias' }).locator('ion-badge');
      const count = Number(await pending.innerText());
      await request.click();
      await button(page, 'Aprovar').click();
      await page.locator('ion-alert').getByRole('button', { name: 'Sim' }).click();
      await expect(request).toHaveCount(0);
      await expect(pending).toHaveText(String(count - 1));
    },
  },
  'an approved punch disappears from the requests': {
    user: () => demoUsers.manager,
    to: '/timecard',
    prepare: (sandbox) => {
      const day = `${sandbox.get(TimeCardStore).listMonths()[1].date.slice(0, 8)}10`;
      sandbox
        .get(TimeCardStore)
        .changeTimeCardDay(ana(sandbox).id, day, { clockIn1: '08:00', clockOut1: '' });
      sandbox
        .get(TimeCardRequestStore)
        .addRequest(ana(sandbox), { kind: 'ALTERAR_BATIDA', day, order: '2', time: '12:05' });
    },
    run: async (page) => {
      await page.getByRole('tab', { name: 'Gestão Solicitações' }).click();
      const requests = page.locator('page-time-card-manager-requests app-person-row');
      await requests.filter({ hasText: 'Ana Souza' }).first().waitFor();
      const count = await requests.count();
      await requests.filter({ hasText: 'Ana Souza' }).first().click();
      await button(page, 'Aprovar').click();
      await page.locator('ion-alert').getByRole('button', { name: 'Sim' }).click();
      await expect(requests).toHaveCount(count - 1);
    },
  },
  "accepting a ticket's solution closes the ticket": {
    to: '/service-desk-root',
    run: async (page, sandbox) => {
      const { id } = sandbox
        .get(TicketStore)
        .listTicketsOf(ana(sandbox))
        .find(({ status }) => status === 'RE')!;
      const ticket = page.locator('page-service-desk app-ticket-row', { hasText: String(id) });
      await ticket.click();
      await button(page, 'Alterar Status').click();
      await button(page, 'Solução OK').click();
      await expect(ticket).toContainText('Fechado');
    },
  },
  'a new request for a badge appears in the list': {
    to: '/?screen=ErpRequests&as=root',
    run: async (page) => {
      const requests = page.locator('page-erp-requests ion-item');
      await button(page, 'Solicitar').click();
      await page.getByRole('button', { name: 'Crachá', exact: true }).click();
      await page.getByRole('button', { name: 'Kit Crachá' }).click();
      await page.locator('ion-alert').getByRole('button', { name: 'Solicitar' }).click();
      await expect(requests.first()).toContainText('Solicitada');
    },
  },
  "reading an article lowers the menu's unread counter": {
    to: '/news',
    run: async (page) => {
      const unread = page
        .getByLabel('Favoritos')
        .getByRole('button', { name: /Notícias/ })
        .locator('ion-badge');
      await expect(unread).toHaveText('1');
      await page.getByText('Nova linha de massas').click();
      await page.getByText('Depois de dois anos de testes').waitFor();
      await page.waitForResponse(/pod\/list\/favorite/);
      await page.goBack();
      await expect(unread).toHaveCount(0);
    },
  },
  'an event that was just edited can be corrected': {
    user: () => demoUsers.manager,
    to: '/?screen=EventsDetailPage&with={"id":1}&as=root',
    run: async (page) => {
      const form = page.locator('page-events-form');
      const title = form.getByRole('textbox', { name: 'Título' });
      const edit = async () => {
        await page.locator('page-events-detail app-action-menu ion-button').click();
        await button(page, 'Editar').click();
      };
      await edit();
      await title.fill('Café com a diretora');
      await form.getByRole('button', { name: 'Publicar' }).click();
      await expect(form).toHaveCount(0);
      await edit();
      await expect(title).toHaveValue('Café com a diretora');
    },
  },
  'an event can be removed from the favourites': {
    to: '/?screen=MyFavoriteEvents&as=root',
    run: async (page) => {
      const events = page.locator('page-event-favorite ion-item');
      await events.first().waitFor();
      const count = await events.count();
      await events.first().click();
      await button(page, 'Remover dos Favoritos').click();
      await button(page, 'Adicionar aos Favoritos').waitFor();
      await page.goBack();
      await expect(events).toHaveCount(count - 1);
    },
  },
  "a deleted post doesn't return to the feed": {
    to: '/',
    prepare: (sandbox) => sandbox.get(PostStore).addFeedPost({ authorId: 1, text: 'Alguém viu meu crachá?' }),
    run: async (page) => {
      const post = page.getByRole('article').filter({ hasText: 'Alguém viu meu crachá?' });
      await post.getByText('Escreva um comentário...').click();
      await page.locator('page-nuvra-detail').getByRole('button', { name: 'Excluir' }).first().click();
      const feed = page.waitForResponse(/nuvra\/timeline/);
      await button(page, 'Confirmar Exclusão').click();
      await feed;
      await page.getByText('Bom dia, pessoal!').waitFor();
      expect(await post.count()).toBe(0);
    },
  },
  'a post liked in the feed is also liked on its own page': {
    to: '/',
    run: async (page) => {
      const post = page.locator('page-nuvra').getByRole('article').first();
      const detail = page.locator('page-nuvra-detail');
      const open = () => post.getByText('Escreva um comentário...').click();
      const like = detail.getByRole('button', { name: 'Curtir', exact: true });
      const isLoaded = () => page.waitForResponse(/nuvra\/\d+$/);
      await Promise.all([isLoaded(), open()]);
      await page.goBack();
      await expect(detail).toHaveCount(0);
      await post.getByRole('button', { name: 'Curtir', exact: true }).click();
      await Promise.all([isLoaded(), open()]);
      await expect(like).toHaveAttribute('aria-pressed', 'true');
    },
  },
  'a new conversation appears in the list': {
    to: '/message',
    run: async (page) => {
      await button(page, 'Nova Conversa').click();
      await choosePerson(button(page, 'Adicionar'), 'Rafael');
      await button(page, 'Salvar').click();
      await page.getByRole('textbox', { name: 'Digite a mensagem...' }).fill('Tudo bem?');
      await button(page, 'Enviar').click();
      await page.locator('app-post-bubble', { hasText: 'Tudo bem?' }).waitFor();
      await page.goBack();
      await expect(page.locator('app-conversation-row', { hasText: 'Tudo bem?' })).toBeVisible();
    },
  },
};

for (const [title, { user, to, prepare, run }] of Object.entries(cases))
  test(`${title} while the server returns stale data`, async ({ page, sandbox }) => {
    prepare?.(sandbox);
    sandbox.faults.addFault({ behind: 2_000 });
    await openAs(page, sandbox, user?.(sandbox), to);
    await run(page, sandbox);
  });

/** Each button changes its meaning when the server has made the change. A second click would then undo the change. */
const changes = [
  {
    title: 'joining a group',
    to: '/work-group',
    open: (page: Page) => page.getByText('Caronas Caxias').click(),
    call: '/group/workGroup/join/**',
    names: ['Participar', 'Sair'],
    prepare: ({ company }: Sandbox) => company.findGroupByName('Caronas Caxias – Bento')!.memberIds.delete(1),
  },
  {
    title: 'adding an event to the favourites',
    to: '/?screen=EventsDetailPage&with={"id":2}&as=root',
    call: '/events/favorite/mark/*',
    names: ['Adicionar aos Favoritos', 'Remover dos Favoritos'],
  },
  {
    title: 'starting a task',
    to: '/?screen=TaskDetailPage&with={"id":1}&as=root',
    call: '/task/assignChangeStatus/*',
    names: ['Iniciar', 'Finalizar'],
  },
];

for (const { title, to, open, call, names, prepare } of changes)
  for (const isResponseLost of [false, true])
    test(`a hurried second click does not undo ${title}${isResponseLost ? ' after an error' : ''}`, async ({
      page,
      sandbox,
    }) => {
      prepare?.(sandbox);
      await openAs(page, sandbox, undefined, to);
      await open?.(page);
      const [before, after] = names.map((name) => button(page, new RegExp(`^${name}$`)));
      const error = page.locator('ion-toast.toast-danger');
      const restoreNetwork = isResponseLost ? await loseNetwork(page, call) : undefined;
      await before.click();
      if (restoreNetwork) {
        await error.waitFor();
        await restoreNetwork();
        await page.evaluate(() => window.dispatchEvent(new Event('focus')));
      }
      // Clicks as soon as the button has changed. Playwright's own `click` would wait until the app accepts clicks.
      await after.waitFor();
      const { x, y, width, height } = (await after.boundingBox())!;
      await page.mouse.click(x + width / 2, y + height / 2);
      await expect(error).toHaveCount(0);
      await page.waitForTimeout(1_500);
      await expect(after).toBeVisible();
      await expect(before).toHaveCount(0);
    });

for (const { title, to, photo, call } of [
  { title: 'the feed', to: '/nuvra', photo: 'serra-524.jpg', call: '/nuvra/timeline?' },
  {
    title: 'a conversation',
    to: '/?screen=MessageDetailPage&with={"idChat":2}&as=root',
    photo: 'loja-720.jpg',
    call: '/chat/2?',
  },
  {
    title: 'an article',
    to: '/?screen=NewsDetail&with={"id":2}&as=root',
    photo: 'caminhao-720.jpg',
    call: '/news/2',
  },
])
  test(`refreshing ${title} loads a photo again only if the photo had failed to load`, async ({
    page,
    sandbox,
  }) => {
    // The server returns a new address for the photo with each response. The first addresses never work.
    const brokenAddresses = new Set<string>();
    let isBroken = true;
    let loadCount = 0;
    await page.route(`**/media/nuvra/${photo}?*`, (route) => {
      const address = route.request().url();
      if (isBroken) brokenAddresses.add(address);
      if (brokenAddresses.has(address)) return route.abort();
      loadCount++;
      return route.continue();
    });
    const refresh = async () => {
      const refreshed = page.waitForResponse((response) => response.url().includes(`/api${call}`), {
        timeout: 15_000,
      });
      await page.evaluate(() => window.dispatchEvent(new Event('focus')));
      await refreshed;
    };
    await openAs(page, sandbox, undefined, to);
    await expect.poll(() => brokenAddresses.size).toBeGreaterThan(0);
    await expect.poll(() => sandbox.live.listOnlineUsers().length).toBe(1);
    isBroken = false;
    await refresh();
    await expect(page.locator(`img[src*="${photo}"]`)).not.toHaveJSProperty('naturalWidth', 0);
    const loadCountBefore = loadCount;
    await refresh();
    // Wait for half a second. In this time, the browser would load the photo again.
    await page.waitForTimeout(500);
    expect(loadCount).toBe(loadCountBefore);
  });

test('when the user returns to a list, it shows what others have changed meanwhile', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, undefined, '/events');
  const events = page.locator('app-agenda-row');
  await events.first().click();
  await page.locator('page-events-detail').getByRole('heading').first().waitFor();
  for (const event of sandbox.get(AgendaStore).all) event.title = 'Adiado';
  await page.goBack();
  await expect(events.first()).toContainText('Adiado');
});

test('a photo whose address has expired is loaded from a new address', async ({ page, sandbox }) => {
  let expiredAddress: string | undefined;
  await page.route('**/media/nuvra/serra-524.jpg?*', (route) => {
    const address = route.request().url();
    expiredAddress ??= address;
    return address === expiredAddress ? route.fulfill({ status: 403 }) : route.continue();
  });
  await openAs(page, sandbox, undefined, '/nuvra');
  await expect(page.locator('img[src*="serra-524.jpg"]')).not.toHaveJSProperty('naturalWidth', 0);
});

test("a photo whose file no longer exists doesn't cause a second refresh after each refresh", async ({
  page,
  sandbox,
}) => {
  const addresses = new Set<string>();
  await page.clock.install();
  await page.route('**/media/nuvra/serra-524.jpg?*', (route) => {
    addresses.add(route.request().url());
    return route.fulfill({ status: 404 });
  });
  await openAs(page, sandbox, undefined, '/nuvra');
  await expect.poll(() => addresses.size).toBe(2);
  // The next refresh gives the photo another address, which fails, too.
  await page.clock.fastForward(5_000);
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.clock.fastForward(2_000);
  await expect.poll(() => addresses.size).toBe(3);
  await page.waitForTimeout(1_000);
  expect(addresses.size).toBe(3);
});
