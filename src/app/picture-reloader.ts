import { inject, Service } from '@angular/core';
import { Subject, throttleTime } from 'rxjs';
import { Network } from '../platform/network';
import { removeSignatureFromFileAddress } from '../records/file-address';
import { AppEvents } from '../services/app-events';

/**
 * After a refresh, all pictures have new addresses. If one still can't be loaded, its file no longer exists, and another
 * refresh would not help.
 */
const MIN_INTERVAL_BETWEEN_REFRESHES_MS = 5 * 60_000;

const MISSING_PICTURE_CSS_CLASS = 'missing';

/**
 * Hides pictures that could not be loaded, and loads them again when the network is back. Hidden pictures keep their
 * space on the page.
 *
 * If the network works, the signature in the picture's address may have expired. The page is then refreshed, and the
 * server returns a new address.
 */
@Service()
export class PictureReloader {
  private readonly events = inject(AppEvents);
  private readonly network = inject(Network);
  private readonly addressExpired = new Subject<void>();

  reloadMissingPicturesWhenOnline(): void {
    for (const eventName of ['error', 'load'])
      document.addEventListener(
        eventName,
        ({ target, type }) => this.markPictureAsMissing(target, type === 'error'),
        {
          capture: true,
        },
      );
    this.addressExpired
      .pipe(throttleTime(MIN_INTERVAL_BETWEEN_REFRESHES_MS))
      .subscribe(() => this.events.publish('doRefresh'));
    // Pictures of the first page may have failed before this code was loaded.
    for (const picture of document.images)
      if (picture.src && picture.complete && !picture.naturalWidth) this.reloadPicture(picture);
    this.network.reconnected.subscribe(() => {
      for (const picture of document.querySelectorAll<HTMLImageElement>(`img.${MISSING_PICTURE_CSS_CLASS}`))
        // Leaves out pictures that are already loading, because they would start from the beginning.
        if (picture.complete) this.reloadPicture(picture);
    });
  }

  private reloadPicture(picture: HTMLImageElement): void {
    picture.setAttribute('src', picture.src);
  }

  private markPictureAsMissing(target: EventTarget | null, isMissing: boolean): void {
    // In a rich-text field, the added class would count as a change to the text.
    if (!(target instanceof HTMLImageElement) || target.isContentEditable) return;
    target.classList.toggle(MISSING_PICTURE_CSS_CLASS, isMissing);
    const hasSignature = target.src !== removeSignatureFromFileAddress(target.src);
    if (isMissing && hasSignature && navigator.onLine) this.addressExpired.next();
  }
}
