import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { QrScanner } from '../../../services/qr-scanner';
import { CheckIn } from './check-in';
import { PresenceChanger, type PresenceList } from './presence-changer';

it.each([
  ['a scan repeats the check-in, even a minute later', 60_000, false, true],
  ['a tap repeats the check-in while the error message is displayed', 3_000, undefined, true],
  ['a later tap cancels the check-in, as the button says', 60_000, undefined, false],
])('after a check-in whose response was lost, %s', async (_, waitingTimeMs, scannedIsDone, isDoneAtEnd) => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(10_000);
  vi.spyOn(console, 'error').mockReturnValue();
  const run = vi.fn().mockResolvedValue({ ok: true }).mockResolvedValueOnce({ ok: false });
  TestBed.configureTestingModule({
    providers: [
      { provide: Busy, useValue: { run } },
      { provide: Messages, useValue: {} },
      { provide: QrScanner, useValue: {} },
    ],
  });
  const presenceChanger = TestBed.runInInjectionContext(() => new PresenceChanger(new CheckIn()));
  let isPresent = false;
  const list = {
    guests: { changeRows: vi.fn() },
    getName: () => 'Ana',
    isDone: () => isPresent,
    createRequest: (_: unknown, isDone: boolean) => (isPresent = isDone),
    resultTexts: { done: 'Confirmação', undone: 'Cancelamento', failure: 'Erro' },
  } as unknown as PresenceList<{ id: number }>;
  expect(await presenceChanger.changePresence(list, { id: 7 })).toMatchObject({ kind: 'danger' });
  clock.mockReturnValue(10_000 + waitingTimeMs);
  await presenceChanger.changePresence(list, { id: 7 }, scannedIsDone);
  expect(isPresent).toBe(isDoneAtEnd);
});
