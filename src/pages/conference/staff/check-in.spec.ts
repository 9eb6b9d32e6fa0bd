import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { QrScanner, type ScannedCodeHandler } from '../../../services/qr-scanner';
import { CheckIn, type CheckInResult, createCheckInResult } from './check-in';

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
