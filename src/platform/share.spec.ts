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
])('passes on "%s" of the type %s as "%s"', async (name, type, passedOn) => {
  await sheet().share({ file: { content: new Blob(['%'], { type }), name } });
  expect(share.mock.lastCall?.[0].files?.[0].name).toBe(passedOn);
});

it('names a stored file by its address where its type says nothing', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(new Blob(['%']))));
  await sheet().shareFile('https://files.example/ab12.xlsx?key=1', 'Horas 12.2026');
  expect(share.mock.lastCall?.[0].files?.[0].name).toBe('Horas 12.2026.xlsx');
});

it('does not take the storage’s refusal for the file', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('<Error>Expired</Error>', { status: 403 })));
  await expect(sheet().shareFile('https://files.example/a.pdf')).rejects.toThrow('403');
  expect(share).not.toHaveBeenCalled();
});

it('saves a file that the browser does not let it share', async () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => undefined);
  share.mockRejectedValueOnce(Object.assign(new Error(), { name: 'NotAllowedError' }));
  expect(await sheet().share({ file: { content: new Blob(['%']), name: 'a.pdf' } })).toBe('saved');
  expect(click).toHaveBeenCalledOnce();
});
