import { Service } from '@angular/core';

const WINDOW_FEATURES =
  'width=800,height=1000,scrollbars=no,menubar=no,toolbar=no,location=no,status=no,titlebar=no';

/** Opens pictures and PDF documents in a new window, in a desktop browser. */
@Service()
export class PrintService {
  /**
   * Opens the print dialog for a picture; a PDF viewer has its own print button. Returns whether the window could be
   * opened: browsers block one that opens long after the tap.
   */
  printToBrowser(file: Blob): boolean {
    // This address is never revoked, because the new window needs it as long as it is open.
    const address = URL.createObjectURL(file);
    if (file.type === 'application/pdf') return !!window.open(address, '_blank', WINDOW_FEATURES);
    const newWindow = window.open('', '_blank', WINDOW_FEATURES);
    if (!newWindow) return false;
    const { body } = newWindow.document;
    body.style.margin = '0';
    const picture = newWindow.document.createElement('img');
    picture.onload = () => newWindow.print();
    picture.src = address;
    body.append(picture);
    return true;
  }
}
