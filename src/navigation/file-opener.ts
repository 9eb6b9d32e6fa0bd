import { inject, Service } from '@angular/core';
import { ExternalBrowser, toSafeWebAddress } from '../platform/browser';
import { PLATFORM } from '../platform/platform';
import { removeSignatureFromFileAddress } from '../records/file-address';
import { getFileKind } from '../records/file-kind';
import type { FileTO } from '../records/records';
import { isGenericNameForPictures } from '../services/files/uploader';
import { Messages } from '../services/overlays/messages';
import { settings } from '../settings/settings';
import { PhotoViewer } from './photo-viewer';

const officeExtensions = new Set(
  'xls xlsx xlsb xlsm doc docx dotx rtf ppt pptx ppsx pps potx ppsm'.split(' '),
);

/** Picture formats that only some browsers can display, by media type or file name. */
const rarePictureFormatPattern = /(^image\/|\.)(tiff?|hei[cf]|dwg|dxf|psd|vnd\..+)$/i;

/**
 * Finds a picture's address, which can be in different fields of the record. Only web addresses are accepted, because
 * other users can enter any text.
 */
export const findPictureAddress = ({ secureS3Url, path, url, name }: FileTO): string | undefined =>
  [secureS3Url, path, url, name].map(toSafeWebAddress).find(Boolean);

/**
 * Returns the address at which a stored file opens. If browsers can't display the file, this is the address of a
 * viewer.
 */
export function getFileURI(file: FileTO, usePdfViewer: boolean): string {
  const { name, secureS3Url, url = '', tipo, pasta, nomeZipado } = file;
  const extension = (name || removeSignatureFromFileAddress(url)).split('.').pop() ?? '';
  const isZipped = String(tipo) === '0';
  const address = name ? (secureS3Url ?? url) : isZipped ? `${url}p=${pasta}&a=${nomeZipado}` : url;
  if (officeExtensions.has(extension) && settings.officeViewerUrl)
    return `${settings.officeViewerUrl}?src=${encodeURIComponent(address)}`;
  if (extension === 'pdf' && usePdfViewer && settings.pdfViewerUrl)
    return `${settings.pdfViewerUrl}?file=${encodeURIComponent(address)}`;
  return address;
}

/** Returns whether the app's photo viewer can display a file in every browser. */
export const isDisplayablePicture = ({ mimeType, name, url }: FileTO): boolean =>
  getFileKind({ type: mimeType, name: name ?? url }) === 'image' &&
  ![mimeType, name ?? url].some((text) => rarePictureFormatPattern.test(text ?? ''));

/** Opens stored files: pictures in the app, other files in the browser. */
@Service()
export class FileOpener {
  private readonly browser = inject(ExternalBrowser);
  private readonly messages = inject(Messages);
  private readonly photoViewer = inject(PhotoViewer);
  private readonly isAndroid = inject(PLATFORM) === 'android';

  async open(
    file: FileTO,
    title = file.title ?? (isGenericNameForPictures(file.name) ? '' : file.name),
  ): Promise<void> {
    const address = findPictureAddress(file);
    if (address && isDisplayablePicture(file)) return this.photoViewer.show({ address, title });
    if (!(await this.browser.open(getFileURI(file, this.isAndroid) || address)))
      void this.messages.presentToast('Não foi possível abrir o arquivo', 'danger');
  }
}
