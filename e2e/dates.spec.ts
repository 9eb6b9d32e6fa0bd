import { getYearInCompanyTime } from '../sandbox/clock.ts';
import { AgendaStore } from '../sandbox/features/events/agenda.ts';
import { ArticleStore } from '../sandbox/features/news/articles.ts';
import { expectAccessible } from './accessible';
import { demoUsers, expect, readStoredDrafts, test, typeDate, withKeyboard } from './fixtures';

test.use(withKeyboard);

const nextYear = getYearInCompanyTime() + 1;

test('a typed date stays in its field when the user continues with the next date field', async ({ open }) => {
  const page = await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  const [start, end] = ['Início', 'Término'].map((name) => page.getByRole('textbox', { name }));
  await start.click();
  await page.keyboard.type(`24/3/${nextYear}`);
  await page.keyboard.press('Enter');
  await page.keyboard.type(`2 abr ${nextYear}`);
  await page.keyboard.press('Tab');
  await expect(start).toHaveValue(`24 mar ${nextYear}`);
  await expect(end).toHaveValue(`2 abr ${nextYear}`);
});

test("an event can't be published while a date field contains an invalid date", async ({ open, sandbox }) => {
  const page = await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  await page.getByRole('textbox', { name: 'Título' }).fill('Planejamento');
  await page.getByRole('textbox', { name: 'Descrição' }).fill('Com café');
  const end = page.getByRole('textbox', { name: 'Término' });
  const publish = page.getByRole('button', { name: 'Publicar', exact: true });
  await expect(publish).toBeEnabled();
  for (const [wrong, error] of [
    [`31/2/${nextYear}`, 'Esta data não existe'],
    ['12:03', /Digite uma data, como 31\/12\/\d{4}$/],
    ['1/1/2020', /Digite uma data entre .* e 31 dez 2099/],
    ['amanhã', /Digite uma data, como 31\/12\/\d{4}$/],
  ] as const) {
    await typeDate(end, wrong);
    await expect(end).toHaveValue(wrong);
    await expect(page.getByText(error)).toBeVisible();
    await expect(publish).toBeDisabled();
  }
  await expectAccessible(page, 'typed dates');
  // The user corrects the date and presses the button without leaving the field first.
  await end.selectText();
  await page.keyboard.type(`28/2/${nextYear}`);
  await publish.click();
  await expect(publish).toHaveCount(0);
  expect(sandbox.get(AgendaStore).all.at(-1)).toMatchObject({ title: 'Planejamento' });
});

test('an article keeps its expiry date when the user mistypes the date, and its hour when only the day is corrected', async ({
  open,
  sandbox,
}) => {
  const { all: articles } = sandbox.get(ArticleStore);
  const { id } = articles.find(({ groupId }) => !groupId)!;
  const getArticle = () => articles.find((article) => article.id === id)!;
  getArticle().expireDate = Date.parse(`${nextYear}-03-12T14:30:00-03:00`);
  const page = await open('NewsFormPage', { id }, { as: 'dialog', user: demoUsers.manager });
  const expiry = page.getByRole('textbox', { name: 'Expirar em' });
  await expect(expiry).toHaveValue(`12 mar ${nextYear} 14:30`);
  await page.getByRole('textbox', { name: 'Título', exact: true }).fill('Novo refeitório');
  await typeDate(expiry, `31/2/${nextYear}`);
  await expect(page.getByText('Esta data não existe')).toBeVisible();
  await expect.poll(() => readStoredDrafts(page)).toContain('Novo refeitório');
  await page.reload();
  await expect(expiry).toHaveValue(`12 mar ${nextYear} 14:30`);

  await typeDate(expiry, 'amanhã');
  await expiry.selectText();
  await page.keyboard.press('Backspace');
  await page.keyboard.type(`28 fev ${nextYear}`, { delay: 30 });
  await page.getByRole('button', { name: 'Publicar', exact: true }).click();
  await expect.poll(getArticle).toMatchObject({
    title: 'Novo refeitório',
    expireDate: Date.parse(`${nextYear}-02-28T14:30:00-03:00`),
  });
});

test('the end of an event moves with its start, until the user has chosen an end', async ({ open }) => {
  const page = await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  const [start, end] = ['Início', 'Término'].map((name) => page.getByRole('textbox', { name }));
  await typeDate(start, `24/3/${nextYear + 1} 10:00`);
  await expect(end).toHaveValue(`24 mar ${nextYear + 1}`);
  await page.getByRole('switch', { name: 'Dia Inteiro' }).click();
  await typeDate(start, `24/3/${nextYear} 14:00`);
  await expect(end).toHaveValue(`24 mar ${nextYear} 14:30`);
  await typeDate(end, `26/3/${nextYear}`);
  await typeDate(start, `28/3/${nextYear}`);
  const error = page.getByText('O término não pode ser antes do início');
  await expect(error).toBeVisible();
  await typeDate(start, `25/3/${nextYear}`);
  await expect(error).toBeHidden();
  await expect(end).toHaveValue(`26 mar ${nextYear} 14:30`);
});

for (const { end, typedEnd, displayedEnd = `26 mar ${nextYear}`, isPublished, reloadsApp } of [
  { end: 'an invalid end, so that the user notices the error', typedEnd: '31/2', displayedEnd: '31/2' },
  {
    end: 'an end that was typed before the app was reloaded',
    typedEnd: `26/3/${nextYear}`,
    reloadsApp: true,
  },
  { end: 'the end of a published event', isPublished: true },
])
  test(`correcting the start of an event keeps ${end}`, async ({ open, sandbox }) => {
    const [event] = sandbox.get(AgendaStore).all.filter(({ kind, groupId }) => !kind && !groupId);
    const [firstDay, lastDay] = [24, 26].map((day) => Date.parse(`${nextYear}-03-${day}T00:00:00-03:00`));
    Object.assign(event, { dayEvent: true, start: firstDay, end: lastDay });
    const eventId = isPublished ? event.id : undefined;
    const page = await open('EventsFormPage', { eventId }, { as: 'dialog', user: demoUsers.manager });
    const [start, end] = ['Início', 'Término'].map((name) => page.getByRole('textbox', { name }));
    if (!isPublished) await typeDate(start, `24/3/${nextYear}`);
    if (typedEnd) await typeDate(end, typedEnd);
    if (reloadsApp) {
      await expect.poll(() => readStoredDrafts(page)).toContain(`${nextYear}-03-26`);
      await page.reload();
    }
    await expect(start).toHaveValue(`24 mar ${nextYear}`);
    await typeDate(start, `25/3/${nextYear}`);
    await expect(start).toHaveValue(`25 mar ${nextYear}`);
    await expect(end).toHaveValue(displayedEnd);
  });

test('a published event keeps its end after a mistyped start, and never ends when it starts', async ({
  open,
  sandbox,
}) => {
  const [trip, meeting] = sandbox.get(AgendaStore).all.filter(({ kind, groupId }) => !kind && !groupId);
  const at = (day: number, hour = '00:00') => Date.parse(`${nextYear}-03-${day}T${hour}:00-03:00`);
  Object.assign(trip, { dayEvent: true, start: at(24), end: at(26) });
  Object.assign(meeting, { dayEvent: false, start: at(24, '10:00'), end: at(24, '11:00') });
  for (const { event, ends } of [
    { event: trip, ends: { '26/3': '26 mar', '30/3': '1 abr', '25/3': '26 mar' } },
    { event: meeting, ends: { '24/3': '24 mar', '25/3': '25 mar' } },
  ]) {
    const page = await open(
      'EventsFormPage',
      { eventId: event.id },
      { as: 'dialog', user: demoUsers.manager },
    );
    const [start, end] = ['Início', 'Término'].map((name) => page.getByRole('textbox', { name }));
    await expect(start).toHaveValue(/^24 mar/);
    const [startHour, endHour] = event === meeting ? [' 11:00', ' 12:00'] : ['', ''];
    for (const [typedStart, displayedEnd] of Object.entries(ends)) {
      await typeDate(start, `${typedStart}/${nextYear}${startHour}`);
      await expect(end).toHaveValue(`${displayedEnd} ${nextYear}${endHour}`);
    }
  }
});

test('an event within one day moves to another day as a whole, with the hours that the user has typed', async ({
  open,
}) => {
  const page = await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  const [start, end] = ['Início', 'Término'].map((name) => page.getByRole('textbox', { name }));
  await page.getByRole('switch', { name: 'Dia Inteiro' }).click();
  await typeDate(start, `24/3/${nextYear} 14:00`);
  await typeDate(end, `24/3/${nextYear} 18:00`);
  await typeDate(start, `24/3/${nextYear} 15:00`);
  await expect(end).toHaveValue(`24 mar ${nextYear} 18:00`);
  await typeDate(start, `25/3/${nextYear}`);
  await expect(end).toHaveValue(`25 mar ${nextYear} 18:00`);
});

test("a document's date of issue is never after today, and can be typed in the English order", async ({
  open,
  sandbox,
}) => {
  sandbox.company.getPersonByUsername(demoUsers.ordinary).preferredLocale = 'en-US';
  const page = await open('ErpUserProfileRg', {}, { as: 'dialog' });
  const issued = page.getByRole('textbox', { name: 'Date of issue' });
  await typeDate(issued, `12/20/${nextYear}`);
  await expect(page.getByText(/Enter a date between 1 Jan 1900 and/)).toBeVisible();
  await typeDate(issued, '12/20/1964');
  await expect(issued).toHaveValue('20 Dec 1964');
});

test('after a click, the next typed date replaces one that the form has refused', async ({ open }) => {
  const page = await open('ErpUserProfileCnh', {}, { as: 'dialog' });
  const expiry = page.getByRole('textbox', { name: 'Data de Vencimento' });
  await typeDate(expiry, '1/1/2020');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(expiry).toBeFocused();
  await expiry.click();
  await page.keyboard.type(`5/3/${nextYear}`);
  await page.keyboard.press('Tab');
  await expect(expiry).toHaveValue(`5 mar ${nextYear}`);
});

for (const [kind, typed, displayed] of [
  ['a valid date', `12/3/${nextYear}`, new RegExp(`^12 mar ${nextYear} \\d\\d:\\d\\d$`)],
  ['an invalid date', `31/2/${nextYear}`, `31/2/${nextYear}`],
] as const)
  test(`pressing Escape after typing ${kind} keeps the date and doesn't close the form`, async ({ open }) => {
    const page = await open('NewsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
    const expiry = page.getByRole('textbox', { name: 'Expirar em' });
    await expiry.click();
    await page.keyboard.type(typed);
    await page.keyboard.press('Escape');
    await expect(expiry).toHaveValue(displayed);
    await page.keyboard.press('Escape');
    await expect(page.getByText('Toque em Cancelar para sair sem salvar')).toBeVisible();
  });
