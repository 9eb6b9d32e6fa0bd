import { Service } from '@angular/core';
import { webAddress } from '../platform/browser';
import { dataURItoBlob } from '../records/bytes';

const FEATURES =
  'width=800,height=1000,scrollbars=no,menubar=no,toolbar=no,location=no,status=no,titlebar=no';

/** Shows pictures and PDF documents in a window of their own, in a browser at a desk. */
@Service()
export class PrintService {
  /**
   * Takes the address of a picture, or the file itself, also as a data address. Pictures are printed at once
   * unless told not to; a document has a print button of its own.
   * Answers whether there is a window: browsers refuse one that comes long after the tap.
   */
  printToBrowser(source: string | Blob, noPrint = false): boolean {
    const file = typeof source === 'string' && source.startsWith('data:') ? dataURItoBlob(source) : source;
    if (file instanceof Blob) {
      const isDocument = file.type === 'application/pdf';
      if (!isDocument && !/^image\/(jpeg|png)$/.test(file.type)) return false;
      // The window needs this address for as long as it is open.
      const address = URL.createObjectURL(file);
      return isDocument ? !!window.open(address, '_blank', FEATURES) : this.showPicture(address, noPrint);
    }
    const address = webAddress(file);
    return !!address && this.showPicture(address, noPrint);
  }

  /** The window shares the app's rights: its content is built, never written as markup. */
  private showPicture(address: string, noPrint: boolean): boolean {
    const shown = window.open('', '_blank', FEATURES);
    if (!shown) return false;
    const { body } = shown.document;
    body.style.margin = '0';
    const picture = shown.document.createElement('img');
    if (!noPrint) picture.onload = () => shown.print();
    picture.src = address;
    body.append(picture);
    return true;
  }
}
