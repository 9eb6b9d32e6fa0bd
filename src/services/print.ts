import { Service } from '@angular/core';

const PRINT_WINDOW_FEATURES =
  'width=800,height=1000,scrollbars=no,menubar=no,toolbar=no,location=no,status=no,titlebar=no';

/** Opens pictures and PDF documents in a new window, in a desktop browser. */
@Service()
export class PrintService {
  /**
   * Opens the file in a new window, and the print dialog if the file is a picture. Returns false if the browser blocks
   * the window, for example because the user's tap was too long ago.
   */
  printToBrowser(file: Blob): boolean {
    // This address is never revoked, because the new window needs it as long as it is open.
    const address = URL.createObjectURL(file);
    if (file.type === 'application/pdf') return !!window.open(address, '_blank', PRINT_WINDOW_FEATURES);
    const newWindow = window.open('', '_blank', PRINT_WINDOW_FEATURES);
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
