import { Directive, ElementRef, inject, input, linkedSignal } from '@angular/core';
import { areAddressesOfSameFile } from '../../records/file-address';

/**
 * Keeps the address of a loaded picture when the page's data is refreshed. The server returns a new address for the same
 * file with each request, and the browser would load the picture again. A picture that has not loaded gets the new
 * address, because the old one may have expired.
 */
@Directive({ selector: 'img[src]', host: { '[src]': 'address()' } })
export class LoadedPicture {
  readonly src = input.required<string | undefined>();

  private readonly picture = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
  protected readonly address = linkedSignal<string | undefined, string | undefined>({
    source: this.src,
    computation: (address, previous) => {
      const hasLoaded = this.picture.complete && this.picture.naturalWidth > 0;
      return hasLoaded && areAddressesOfSameFile(address, previous?.value) ? previous?.value : address;
    },
  });
}
