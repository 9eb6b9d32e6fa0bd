import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PLATFORM, type PlatformName } from '../platform/platform';
import { ShareSheet } from '../platform/share';
import { Busy } from './overlays/busy';
import { PdfPresenter } from './pdf-presenter';

const open = vi.fn<(address: string) => object | null>(() => ({}));
const sheet = { share: vi.fn(), save: vi.fn() };

const show = (platform: PlatformName) => {
  TestBed.configureTestingModule({
    providers: [
      { provide: PLATFORM, useValue: platform },
      { provide: ShareSheet, useValue: sheet },
      { provide: Busy, useValue: { run: () => Promise.resolve({ ok: true, value: new Blob(['%PDF']) }) } },
    ],
  });
  return TestBed.inject(PdfPresenter).loadAndShowPdf(of(new Blob()), 'Holerite 12.2026');
};

beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('open', open);
  vi.stubGlobal('URL', Object.assign(URL, { createObjectURL: ({ type }: Blob) => `blob:${type}` }));
});
afterEach(() => vi.unstubAllGlobals());

it('on desktop, a PDF is saved if the browser blocks the new window', async () => {
  await show('core');
  expect(open.mock.lastCall?.[0]).toBe('blob:application/pdf');
  expect(sheet.save).not.toHaveBeenCalled();
  open.mockReturnValueOnce(null);
  TestBed.resetTestingModule();
  await show('core');
  expect(sheet.save).toHaveBeenCalledWith(expect.objectContaining({ name: 'Holerite 12.2026' }));
});

it('on a phone, a PDF opens in the share sheet', async () => {
  await show('ios');
  expect(sheet.share).toHaveBeenCalledOnce();
  expect(open).not.toHaveBeenCalled();
});
