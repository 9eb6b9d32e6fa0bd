import { Component, computed, input, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { areAddressesOfSameFile } from '../../../records/file-address';
import { LoadedPicture } from '../../../shared/files/loaded-picture';
import { VideoPlayer } from '../../../shared/files/video-player';
import type { NuvraTO } from '../records';
import { PostLink } from './post-link';

/** The photo, video or link of a post. */
@Component({
  selector: 'app-post-media',
  imports: [LoadedPicture, PostLink, TranslatePipe, VideoPlayer],
  template: `
    @switch (post().nuvraType) {
      @case ('photo') {
        <button
          type="button"
          [attr.aria-label]="'Foto' | translate"
          [class.whole]="isPhotoLarge()"
          [class.loading]="isPhotoLoading()"
          (click)="photoTapped.emit()"
        >
          @if (photoUrl(); as address) {
            <img
              [src]="address"
              alt=""
              loading="lazy"
              decoding="async"
              (load)="loadedPhotoUrl.set(address)"
              (error)="failedPhotoUrl.set(address)"
            />
          }
        </button>
      }
      @case ('video') {
        <app-video-player [address]="post().mp4Url" [poster]="post().thumbName" [loop]="loopsVideo()" />
      }
      @case ('link') {
        @if (post().nuvraLinkTO; as link) {
          <app-post-link [link]="link" />
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      display: block;
      width: 100%;
      aspect-ratio: 4 / 3;
      max-height: var(--photo-height);
      background: var(--ion-color-light);
    }
    .loading {
      background: var(--ion-color-light) url('/assets/img/loading-icon-big.gif') center / 48px no-repeat;
    }
    img {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
    .whole img {
      object-fit: contain;
    }
  `,
})
export class PostMedia {
  readonly post = input.required<NuvraTO>();
  /** True on the page of a single post, where the photo is larger and not cropped. */
  readonly isPhotoLarge = input(false);
  readonly loopsVideo = input(true);
  readonly photoTapped = output();

  protected readonly photoUrl = computed(() =>
    this.isPhotoLarge() ? this.post().thumbName720x540 : this.post().thumbName524x394,
  );
  protected readonly loadedPhotoUrl = signal<string | undefined>(undefined);
  protected readonly failedPhotoUrl = signal<string | undefined>(undefined);
  /** True until the photo has loaded or failed to load. A refresh may return a new address that works. */
  protected readonly isPhotoLoading = computed(() => {
    const url = this.photoUrl();
    return !!url && url !== this.failedPhotoUrl() && !areAddressesOfSameFile(url, this.loadedPhotoUrl());
  });
}
