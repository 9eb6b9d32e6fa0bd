import { AgendaStore } from '../sandbox/features/events/agenda.ts';
import { MeetingRequests } from '../sandbox/features/meeting-request.ts';
import { chooseDate, expect, selectOption, test } from './fixtures';

// The device's clock is one hour behind the company's time zone.
test.use({ timezoneId: 'America/Manaus' });

test('the page of an interest lists the people and contents with this interest', async ({
  home,
  sandbox,
}) => {
  await home.goto(`${sandbox.url}/keyword`);
  await home.getByRole('searchbox').fill('qualidade');
  await home.locator('page-keyword ion-item', { hasText: 'qualidade' }).click();
  const detail = home.locator('page-keyword-detail');
  await expect(detail.locator('app-person-row').first()).toBeVisible();
  sandbox.faults.addFault({ call: 'POST /keyword/count/content', status: 500, times: 1 });
  await detail.getByText('Conteúdos:').click();
  await expect(detail.getByRole('button', { name: 'Tentar novamente' })).toBeVisible();
  await detail.getByText('Pessoas:').click();
  await detail.getByText('Conteúdos:').click();
  for (const [pod, content, pageSelector] of [
    ['Blog', '', 'page-blog-post-detail'],
    ['Documentos', '', 'page-cms-detail'],
    ['Manual da Empresa', 'Viagens a trabalho', 'page-wiki-detail'],
    ['Notícias', '', 'page-news-detail'],
    ['Vídeos', '', 'page-video-detail'],
  ]) {
    await detail.locator('ion-item', { hasText: pod }).click();
    await home.locator('page-keyword-result ion-item', { hasText: content }).first().click();
    await home.locator(pageSelector).waitFor();
    await home.goBack();
    await home.locator(pageSelector).waitFor({ state: 'detached' });
    await home.goBack();
    await home.locator('page-keyword-result').waitFor({ state: 'detached' });
  }
  // The app must reload the list of people, because another user may have added the interest.
  const waitForPeople = () => home.waitForRequest(/list\/users/);
  await Promise.all([waitForPeople(), detail.getByText('Pessoas:').click()]);
  await detail.getByRole('button', { name: 'Agendar Reunião' }).first().click();
  const meeting = home.locator('page-keyword-schedule-meeting');
  await Promise.all([waitForPeople(), meeting.getByRole('button', { name: 'Cancelar' }).click()]);
});

test("a meeting can't be booked at a time that was just taken", async ({ open, sandbox }) => {
  const [, bruno] = sandbox.company.people;
  const [keyword] = sandbox.company.keywords;
  const page = await open(
    'KeywordScheduleMeetingPage',
    { selectedUser: sandbox.company.toUserTO(bruno), selectedKeyword: keyword },
    { as: 'dialog' },
  );
  const form = page.locator('page-keyword-schedule-meeting');
  await form.getByLabel('Título').fill('Café com dados');
  await form.getByLabel('Descrição').fill('Trocar ideias');
  const requests = sandbox.get(MeetingRequests);
  requests.listFreeHours = () => [{ startHourString: '14:00', endHourString: '14:30' }];
  await chooseDate(form.getByLabel('Data'));
  await selectOption(form.locator('ion-select'), '14:00 até 14:30');
  requests.listFreeHours = () => [{ startHourString: '15:00', endHourString: '15:30' }];
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Este horário acabou de ser ocupado')).toBeVisible();
  await expect(form.getByLabel('Título')).toHaveValue('Café com dados');
  // The user must select another time before saving.
  await expect(form.getByRole('button', { name: 'Salvar' })).toBeDisabled();
  await selectOption(form.locator('ion-select'), '15:00 até 15:30');
  await form.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Reunião solicitada com sucesso')).toBeVisible();
  const { start } = sandbox.get(AgendaStore).all.at(-1)!;
  expect(new Date(start).toLocaleTimeString('pt-BR', { timeZone: 'America/Sao_Paulo' })).toBe('15:00:00');
});
