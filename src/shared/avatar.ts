import { Component, computed, input, signal } from '@angular/core';

export const DEFAULT_USER_PICTURE = 'assets/img/default_user.jpg';

/** A person's photo in a circle, or the default picture while there is none. */
@Component({
  selector: 'app-avatar',
  template: `
    @if (source(); as source) {
      <img [src]="source" alt="" loading="lazy" decoding="async" (error)="broken.set(photo())" />
    }
  `,
  styles: `
    :host {
      display: block;
      flex: none;
      width: var(--size, 44px);
      height: var(--size, 44px);
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
      border-radius: 50%;
      background: var(--ion-color-light);
    }
  `,
})
export class Avatar {
  readonly photo = input<string>();
  /** Stands in for a missing photo; an empty text leaves the place empty. */
  readonly defaultPicture = input(DEFAULT_USER_PICTURE);

  /** The photo that failed to load; another one gets its own try. */
  protected readonly broken = signal<string | undefined>(undefined);
  protected readonly source = computed(() => {
    const photo = this.photo();
    return photo && photo !== this.broken() ? photo : this.defaultPicture();
  });
}
