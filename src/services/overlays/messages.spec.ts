import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Messages } from './messages';
import { Overlays } from './overlays';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('a repeated error does not open a second toast', async () => {
  const create = vi.fn(() => {
    let close = (): void => undefined;
    const closed = new Promise<void>((resolve) => (close = resolve));
    return {
      addEventListener: vi.fn(),
      present: vi.fn(),
      dismiss: () => close(),
      onDidDismiss: () => closed,
    };
  });
  const toasts = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ create });
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: Overlays, useValue: { getToastController: toasts } }],
  });
  const messages = TestBed.inject(Messages);
  const fail = () => messages.presentToast('Erro', 'danger');
  await expect(fail()).rejects.toThrow('offline');
  for (const pause of [0, 3_000, 3_000]) {
    await vi.advanceTimersByTimeAsync(pause);
    await fail();
  }
  expect(create).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(5_000);
  await fail();
  expect(create).toHaveBeenCalledTimes(2);
  // The success message covers the error message, so the same error must open a new toast.
  await messages.presentToast('Pronto', 'success');
  await fail();
  expect(create).toHaveBeenCalledTimes(4);
});
