import { Component, computed, inject, input, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PhotoViewer } from '../../navigation/photo-viewer';
import { removeSignature } from '../../records/file-address';
import type { FileTO } from '../../records/records';
import { SlideShow } from './slide-show';

/** The pictures of an article, one after the other; a tap shows them large. */
@Component({
  selector: 'app-picture-slider',
  imports: [SlideShow, TranslatePipe],
  template: `
    <!-- The slider moves its slides about: other pictures get one of their own. -->
    @for (photos of [photos()]; track contents()) {
      @if (photos.length) {
        <div appSlideShow>
          <div class="swiper-wrapper">
            @for (photo of photos; track $index) {
              <div class="swiper-slide">
                <button
                  type="button"
                  [attr.aria-label]="('Foto' | translate) + ' ' + ($index + 1)"
                  (click)="viewer.show(photos, $index)"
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

  protected readonly viewer = inject(PhotoViewer);
  protected readonly photos = computed(() =>
    this.pictures().flatMap(({ path, preTitle, title }) =>
      path ? [{ address: path, preTitle, title }] : [],
    ),
  );
  /** The same pictures stay where their reader is, though the server may have signed their addresses anew. */
  protected readonly contents = computed(() =>
    JSON.stringify(this.photos().map((photo) => ({ ...photo, address: removeSignature(photo.address) }))),
  );
}
