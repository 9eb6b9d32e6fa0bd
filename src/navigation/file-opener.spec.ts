import { expect, it } from 'vitest';
import type { FileTO } from '../records/records';
import { settings } from '../settings/settings';
import { getFileURI, isDisplayablePicture } from './file-opener';

const address = 'https://files.example/a?b=1';
const encoded = encodeURIComponent(address);

it.each<[FileTO, string]>([
  [{ name: 'a.b.pdf', secureS3Url: address }, `${settings.pdfViewerUrl}?file=${encoded}`],
  [{ name: 'plano.xlsx', secureS3Url: address, url: 'x' }, `${settings.officeViewerUrl}?src=${encoded}`],
  [{ name: 'PLANO.XLSX', secureS3Url: address }, address],
  [{ name: 'leia-me', secureS3Url: address }, address],
  [
    { url: 'https://a.example/a.pdf?b=1' },
    `${settings.pdfViewerUrl}?file=${encodeURIComponent('https://a.example/a.pdf?b=1')}`,
  ],
  [{ url: 'https://a.example/x.png', tipo: '1' }, 'https://a.example/x.png'],
  [
    { url: 'https://a.example/zip?', tipo: 0, pasta: 'rh', nomeZipado: 'b.txt' },
    'https://a.example/zip?p=rh&a=b.txt',
  ],
])('the file %o opens at %s', (file, uri) => {
  expect(getFileURI(file, true)).toBe(uri);
});

it("a PDF opens at its own address, without the company's PDF viewer, if the browser can display PDFs", () => {
  expect(getFileURI({ name: 'a.pdf', secureS3Url: address }, false)).toBe(address);
});

it.each<[FileTO, boolean]>([
  [{ name: 'certificado.JPG' }, true],
  [{ name: 'foto', mimeType: 'image/png' }, true],
  [{ name: 'contrato.tif', mimeType: 'application/octet-stream' }, false],
  [{ name: 'planta.dwg', mimeType: 'image/vnd.dwg' }, false],
])('whether the photo viewer displays %o in every browser: %s', (file, isDisplayable) => {
  expect(isDisplayablePicture(file)).toBe(isDisplayable);
});
