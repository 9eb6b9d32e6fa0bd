import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ShareSheet } from './share';

const share = vi.fn<(data: ShareData) => Promise<void>>(() => Promise.resolve());
const sheet = () => TestBed.inject(ShareSheet);

beforeEach(() => {
  share.mockClear();
  vi.stubGlobal('navigator', { share, canShare: () => true });
  vi.stubGlobal('URL', Object.assign(URL, { createObjectURL: () => 'blob:1', revokeObjectURL: vi.fn() }));
});
afterEach(() => vi.unstubAllGlobals());

it.each([
  ['Holerite 12.2026', 'application/pdf', 'Holerite 12.2026.pdf'],
  ['Recibo de Férias.PDF', 'application/pdf', 'Recibo de Férias.PDF'],
  ['praia.jpg', 'image/jpeg', 'praia.jpg'],
  ['Ensaio 2.0', 'video/quicktime', 'Ensaio 2.0.mov'],
  ['Ata.docx', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document', 'Ata.docx'],
])('the file "%s" of the type %s is shared as "%s"', async (name, type, passedOn) => {
  await sheet().share({ file: { content: new Blob(['%'], { type }), name } });
  expect(share.mock.lastCall?.[0].files?.[0].name).toBe(passedOn);
});

it('a shared file without a media type gets the extension from its address', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(new Blob(['%']))));
  await sheet().shareFile('https://files.example/ab12.xlsx?key=1', 'Horas 12.2026');
  expect(share.mock.lastCall?.[0].files?.[0].name).toBe('Horas 12.2026.xlsx');
});

it('sharing fails if the file storage returns an error instead of the file', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('<Error>Expired</Error>', { status: 403 })));
  await expect(sheet().shareFile('https://files.example/a.pdf')).rejects.toThrow('403');
  expect(share).not.toHaveBeenCalled();
});

it('a file is saved if the browser refuses to open the share sheet', async () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => undefined);
  share.mockRejectedValueOnce(Object.assign(new Error(), { name: 'NotAllowedError' }));
  expect(await sheet().share({ file: { content: new Blob(['%']), name: 'a.pdf' } })).toBe('saved');
  expect(click).toHaveBeenCalledOnce();
});
