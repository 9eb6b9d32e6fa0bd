import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { QrScanner, type ScannedCodeHandler } from '../../../services/qr-scanner';
import { CheckIn, type CheckInResult, createCheckInResult, type PresenceList } from './check-in';

it('if staff choose another session during a check-in, the camera closes and the result is shown as a message', async () => {
  const presentToast = vi.fn();
  const scan = vi.fn((handleCode: ScannedCodeHandler) => handleCode('{"id":7}'));
  TestBed.configureTestingModule({
    providers: [
      { provide: Busy, useValue: {} },
      { provide: Messages, useValue: { presentToast, translate: (phrase: string) => phrase } },
      { provide: QrScanner, useValue: { scan } },
    ],
  });
  const sessionId = signal(1);
  const checkIn = TestBed.runInInjectionContext(() => new CheckIn(sessionId));
  let respond = (_: CheckInResult) => undefined as void;
  const scanning = checkIn.scanBadges(() => new Promise((resolve) => (respond = resolve)));
  sessionId.set(2);
  respond(createCheckInResult('success', 'Confirmação Check-In:', 'Ana'));
  await scanning;
  expect(await scan.mock.results[0].value).toBeUndefined();
  expect(checkIn.lastScanResult()).toBeUndefined();
  expect(presentToast.mock.calls).toEqual([['Confirmação Check-In: Ana', 'success']]);
});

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
  const checkIn = TestBed.runInInjectionContext(() => new CheckIn());
  let isPresent = false;
  const list = {
    guests: { changeRows: vi.fn() },
    getName: () => 'Ana',
    isDone: () => isPresent,
    createRequest: (_: unknown, isDone: boolean) => (isPresent = isDone),
    resultTexts: { done: 'Confirmação', undone: 'Cancelamento', failure: 'Erro' },
  } as unknown as PresenceList<{ id: number }>;
  expect(await checkIn.changePresence(list, { id: 7 })).toMatchObject({ kind: 'danger' });
  clock.mockReturnValue(10_000 + waitingTimeMs);
  await checkIn.changePresence(list, { id: 7 }, scannedIsDone);
  expect(isPresent).toBe(isDoneAtEnd);
});
