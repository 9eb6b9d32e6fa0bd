import { inject, Service } from '@angular/core';
import { filter } from 'rxjs';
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
    this.network.changes.pipe(filter(({ connected }) => connected)).subscribe(() => {
      for (const picture of document.querySelectorAll<HTMLImageElement>(`img.${MISSING}`))
        picture.setAttribute('src', picture.src);
    });
  }

  private mark(target: EventTarget | null, isMissing: boolean): void {
    if (target instanceof HTMLImageElement) target.classList.toggle(MISSING, isMissing);
  }
}
