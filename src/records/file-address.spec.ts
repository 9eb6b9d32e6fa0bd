import { expect, it } from 'vitest';
import { settings } from '../settings/settings';
import { getFileURI, toComparableText } from './file-address';
import type { FileTO } from './records';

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

it.each([
  [
    'a new signature in a file address makes no difference',
    { photo: 'https://a.example/x.jpg?signature=1', team: '' },
    { photo: 'https://a.example/x.jpg?signature=2' },
    true,
  ],
  [
    'another photo makes a difference',
    { photo: 'https://a.example/x.jpg?1' },
    { photo: 'https://a.example/y.jpg?1' },
    false,
  ],
  ['another text makes a difference', { text: 'Vamos? Sim!' }, { text: 'Vamos? Não!' }, false],
])('when records are compared, %s', (_, record, otherRecord, isSame) => {
  expect(toComparableText(record) === toComparableText(otherRecord)).toBe(isSame);
});
