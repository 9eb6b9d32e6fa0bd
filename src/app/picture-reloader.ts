import { inject, Service } from '@angular/core';
import { Network } from '../platform/network';

const MISSING_PICTURE_CSS_CLASS = 'missing';

/**
 * Hides pictures that could not be loaded, and loads them again when the network is back. Hidden pictures keep their
 * space on the page.
 */
@Service()
export class PictureReloader {
  private readonly network = inject(Network);

  reloadMissingPicturesWhenOnline(): void {
    for (const eventName of ['error', 'load'])
      document.addEventListener(
        eventName,
        ({ target, type }) => this.markPictureAsMissing(target, type === 'error'),
        {
          capture: true,
        },
      );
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
    if (target instanceof HTMLImageElement && !target.isContentEditable)
      target.classList.toggle(MISSING_PICTURE_CSS_CLASS, isMissing);
  }
}
