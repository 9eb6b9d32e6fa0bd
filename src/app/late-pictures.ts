import { inject, Service } from '@angular/core';
import { Network } from '../platform/network';

const MISSING = 'missing';

/** A picture that could not be loaded leaves its place empty, and comes when the network is back. */
@Service()
export class LatePictures {
  private readonly network = inject(Network);

  watch(): void {
    for (const event of ['error', 'load'])
      document.addEventListener(event, ({ target, type }) => this.mark(target, type === 'error'), {
        capture: true,
      });
    // Those of the first screen may have failed before anybody watched.
    for (const picture of document.images)
      if (picture.src && picture.complete && !picture.naturalWidth) this.askAgain(picture);
    this.network.back.subscribe(() => {
      for (const picture of document.querySelectorAll<HTMLImageElement>(`img.${MISSING}`))
        // One that is on its way again would begin anew.
        if (picture.complete) this.askAgain(picture);
    });
  }

  private askAgain(picture: HTMLImageElement): void {
    picture.setAttribute('src', picture.src);
  }

  private mark(target: EventTarget | null, isMissing: boolean): void {
    // In a text that is being edited, the mark would count as typing.
    if (target instanceof HTMLImageElement && !target.isContentEditable)
      target.classList.toggle(MISSING, isMissing);
  }
}
