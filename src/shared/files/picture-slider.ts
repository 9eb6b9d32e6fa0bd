import { Component, computed, inject, input, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PhotoViewer } from '../../navigation/photo-viewer';
import { removeSignatureFromFileAddress } from '../../records/file-address';
import type { FileTO } from '../../records/records';
import { SlideShow } from './slide-show';

/** A slide show with the pictures of an article. A tap opens the picture in full screen. */
@Component({
  selector: 'app-picture-slider',
  imports: [SlideShow, TranslatePipe],
  template: `
    <!-- Swiper changes the DOM, so Angular can't update the slides. Other pictures therefore need a new slider. -->
    @for (photos of [photos()]; track photosForComparison()) {
      @if (photos.length) {
        <div appSlideShow>
          <div class="swiper-wrapper">
            @for (photo of photos; track $index) {
              <div class="swiper-slide">
                <button
                  type="button"
                  [attr.aria-label]="('Foto' | translate) + ' ' + ($index + 1)"
                  (click)="photoViewer.show(photos, $index)"
                >
                  <img [src]="photo.address" alt="" loading="lazy" data-swiper-parallax="30%" />
                  @if (photo.preTitle || photo.title) {
                    <span class="caption">
                      <small>{{ photo.preTitle }}</small>
                      {{ photo.title }}
                    </span>
                  }
                </button>
              </div>
            }
          </div>
          @if (photos.length > 1) {
            <div class="swiper-pagination"></div>
          }
        </div>
      }
    }
  `,
  styleUrl: './picture-slider.scss',
  encapsulation: ViewEncapsulation.None,
})
export class PictureSlider {
  readonly pictures = input.required<readonly FileTO[]>();

  protected readonly photoViewer = inject(PhotoViewer);
  protected readonly photos = computed(() =>
    this.pictures().flatMap(({ path, preTitle, title }) =>
      path ? [{ address: path, preTitle, title }] : [],
    ),
  );
  /**
   * Changes only when other pictures are displayed. Ignores the signature in each address, because the server changes
   * it with each request.
   */
  protected readonly photosForComparison = computed(() =>
    JSON.stringify(
      this.photos().map((photo) => ({ ...photo, address: removeSignatureFromFileAddress(photo.address) })),
    ),
  );
}
