import { Service } from '@angular/core';

const FEATURES =
  'width=800,height=1000,scrollbars=no,menubar=no,toolbar=no,location=no,status=no,titlebar=no';

/** Shows pictures and PDF documents in a window of their own, in a browser at a desk. */
@Service()
export class PrintService {
  /**
   * A picture is printed at once; a document has a print button of its own.
   * Answers whether there is a window: browsers refuse one that comes long after the tap.
   */
  printToBrowser(file: Blob): boolean {
    // The window needs this address for as long as it is open.
    const address = URL.createObjectURL(file);
    if (file.type === 'application/pdf') return !!window.open(address, '_blank', FEATURES);
    const shown = window.open('', '_blank', FEATURES);
    if (!shown) return false;
    const { body } = shown.document;
    body.style.margin = '0';
    const picture = shown.document.createElement('img');
    picture.onload = () => shown.print();
    picture.src = address;
    body.append(picture);
    return true;
  }
}
