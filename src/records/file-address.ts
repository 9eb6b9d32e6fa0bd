import { settings } from '../settings/settings';
import type { FileTO } from './records';

const officeExtensions = new Set(
  'xls xlsx xlsb xlsm doc docx dotx rtf ppt pptx ppsx pps potx ppsm'.split(' '),
);

/** Removes the signature from a file's address. The server adds a new signature in each response. */
export const removeSignatureFromFileAddress = (address: string): string => address.split('?')[0];

/**
 * Converts a record to a text, to compare two versions of the record. Leaves out empty fields and the signatures of
 * file addresses, because these may differ in each response.
 */
export const toComparableText = (record: unknown): string =>
  JSON.stringify(record, (_, value: unknown) =>
    value === '' || (Array.isArray(value) && !value.length) ? undefined : value,
  ).replace(/(https?:[^\s"<>?\\]+)\?[^\s"<>\\]*/g, '$1');

export const areAddressesOfSameFile = (address = '', otherAddress = ''): boolean =>
  !!otherAddress && removeSignatureFromFileAddress(address) === removeSignatureFromFileAddress(otherAddress);

/**
 * Returns the address at which a stored file opens. If browsers can't display the file, this is the address of a
 * viewer.
 */
export function getFileURI(file: FileTO, usePdfViewer: boolean): string {
  const { name, secureS3Url, url = '', tipo, pasta, nomeZipado } = file;
  const extension = (name || removeSignatureFromFileAddress(url)).split('.').pop() ?? '';
  const isZipped = String(tipo) === '0';
  const address = name ? (secureS3Url ?? '') : isZipped ? `${url}p=${pasta}&a=${nomeZipado}` : url;
  if (officeExtensions.has(extension))
    return `${settings.officeViewerUrl}?src=${encodeURIComponent(address)}`;
  if (extension === 'pdf' && usePdfViewer)
    return `${settings.pdfViewerUrl}?file=${encodeURIComponent(address)}`;
  return address;
}
