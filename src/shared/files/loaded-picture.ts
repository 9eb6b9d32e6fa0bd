import { Directive, ElementRef, inject, input } from '@angular/core';
import { keepAddressOfLoadedFile } from './loaded-address';

/** Keeps a loaded picture when the page's data is refreshed. */
@Directive({ selector: 'img[src]', host: { '[src]': 'address()' } })
export class LoadedPicture {
  readonly src = input.required<string | undefined>();

  private readonly picture = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
  protected readonly address = keepAddressOfLoadedFile(
    this.src,
    () => this.picture.complete && this.picture.naturalWidth > 0,
  );
}
