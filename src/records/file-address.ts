import { settings } from '../settings/settings';
import type { FileTO } from './records';

const officeExtensions = new Set(
  'xls xlsx xlsb xlsm doc docx dotx rtf ppt pptx ppsx pps potx ppsm'.split(' '),
);

/** What stays of an address that is signed anew each time. */
export const removeSignature = (address: string): string => address.split('?')[0];

/**
 * What a record says, for telling it from others. The server may sign the addresses in it anew each time, and write or
 * leave out what is empty.
 */
export const toComparableText = (record: unknown): string =>
  JSON.stringify(record, (_, value: unknown) =>
    value === '' || (Array.isArray(value) && !value.length) ? undefined : value,
  ).replace(/(https?:[^\s"<>?\\]+)\?[^\s"<>\\]*/g, '$1');

export const isSameFile = (address = '', other = ''): boolean =>
  !!other && removeSignature(address) === removeSignature(other);

/** The address at which a stored file opens: its own, or that of a viewer for what browsers do not show. */
export function getFileURI(file: FileTO, usePdfViewer: boolean): string {
  const { name, secureS3Url, url = '', tipo, pasta, nomeZipado } = file;
  const extension = (name || removeSignature(url)).split('.').pop() ?? '';
  const isZipped = String(tipo) === '0';
  const address = name ? (secureS3Url ?? '') : isZipped ? `${url}p=${pasta}&a=${nomeZipado}` : url;
  if (officeExtensions.has(extension))
    return `${settings.officeViewerUrl}?src=${encodeURIComponent(address)}`;
  if (extension === 'pdf' && usePdfViewer)
    return `${settings.pdfViewerUrl}?file=${encodeURIComponent(address)}`;
  return address;
}
