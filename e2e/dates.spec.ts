import { toYear } from '../sandbox/clock.ts';
import { Agenda } from '../sandbox/features/events/agenda.ts';
import { demoUsers, expect, test, typeDate, withKeyboard } from './fixtures';

test.use(withKeyboard);

test('dates typed one after the other each land in their own field, and the next word in the next field', async ({
  open,
}) => {
  const page = await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  const [start, end] = ['Início', 'Término'].map((name) => page.getByRole('textbox', { name }));
  const year = toYear() + 1;
  await start.click();
  await page.keyboard.type(`24/3/${year}`);
  await page.keyboard.press('Enter');
  await page.keyboard.type(`2 abr ${year}`);
  await page.keyboard.press('Tab');
  await expect(start).toHaveValue(`24 mar ${year}`);
  await expect(end).toHaveValue(`2 abr ${year}`);
});

test('a typed text that is no allowed date stays, says which days are allowed, and is not sent', async ({
  open,
  sandbox,
}) => {
  const page = await open('EventsFormPage', {}, { as: 'dialog', user: demoUsers.manager });
  await page.getByRole('textbox', { name: 'Título' }).fill('Planejamento');
  await page.getByRole('textbox', { name: 'Descrição' }).fill('Com café');
  const end = page.getByRole('textbox', { name: 'Término' });
  const publish = page.getByRole('button', { name: 'Publicar', exact: true });
  await expect(publish).toBeEnabled();
  const year = toYear() + 1;
  for (const wrong of [`31/2/${year}`, '1/1/2020', 'amanhã']) {
    await typeDate(end, wrong);
    await expect(end).toHaveValue(wrong);
    await expect(page.getByText(/Digite uma data entre .* e 31 dez 2099/)).toBeVisible();
    await expect(publish).toBeDisabled();
  }
  // The button can be pressed at once, without leaving the corrected field first.
  await end.selectText();
  await page.keyboard.type(`28/2/${year}`);
  await publish.click();
  await expect(publish).toHaveCount(0);
  expect(sandbox.get(Agenda).all.at(-1)).toMatchObject({ title: 'Planejamento' });
});
