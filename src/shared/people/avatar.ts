import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { Network } from '../../platform/network';
import { LoadedPicture } from '../files/loaded-picture';

export const DEFAULT_USER_PICTURE_PATH = 'assets/img/default_user.jpg';

/** A person's photo in a circle, or a default picture if there is no photo. */
@Component({
  selector: 'app-avatar',
  imports: [LoadedPicture],
  template: `
    @if (displayedPictureAddress(); as source) {
      <img [src]="source" alt="" loading="lazy" decoding="async" (error)="brokenPhoto.set(photo())" />
    }
    @if (online()) {
      <span role="img" aria-label="Online"></span>
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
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
    span {
      position: absolute;
      inset: auto 0 0 auto;
      width: 10px;
      height: 10px;
      border: 2px solid var(--ion-card-background);
      border-radius: 50%;
      background: var(--ion-color-success);
    }
  `,
})
export class Avatar {
  readonly photo = input<string>();
  /** The address of the picture to display for people without a photo. If empty, no picture is displayed. */
  readonly defaultPicture = input(DEFAULT_USER_PICTURE_PATH);
  readonly online = input(false);

  private readonly network = inject(Network);
  /** The photo that failed to load. The photo is loaded again when the device is back online. */
  protected readonly brokenPhoto = linkedSignal<number, string | undefined>({
    source: this.network.reconnectionCount,
    computation: () => undefined,
  });
  protected readonly displayedPictureAddress = computed(() => {
    const photo = this.photo();
    return photo && photo !== this.brokenPhoto() ? photo : this.defaultPicture();
  });
}
