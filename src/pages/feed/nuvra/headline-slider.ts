import { Component, inject, input, ViewEncapsulation } from '@angular/core';
import { TargetRouter } from '../../../navigation/target-router';
import { LoadedPicture } from '../../../shared/files/loaded-picture';
import { SlideShow } from '../../../shared/files/slide-show';
import type { HeadlineTO } from '../records';

/** A slide show of the news and videos that the company promotes. */
@Component({
  selector: 'app-headline-slider',
  imports: [LoadedPicture],
  template: `
    <div class="swiper-wrapper">
      @for (headline of headlines(); track $index) {
        <div class="swiper-slide">
          <button type="button" (click)="onClickSlider(headline)">
            <img [src]="headline.imageBanner" alt="" data-swiper-parallax="30%" />
            <span class="words">
              <small data-swiper-parallax="-80">{{ headline.preTitle }}</small>
              <strong data-swiper-parallax="-160">{{ headline.title }}</strong>
            </span>
          </button>
        </div>
      }
    </div>
    <div class="swiper-pagination"></div>
  `,
  styleUrl: './headline-slider.scss',
  // The slider library creates additional elements. Angular's scoped styles would not apply to these elements.
  encapsulation: ViewEncapsulation.None,
  hostDirectives: [SlideShow],
  host: { class: 'card' },
})
export class HeadlineSlider {
  readonly headlines = input.required<readonly HeadlineTO[]>();

  private readonly targetRouter = inject(TargetRouter);

  /** Opens the news article or the video that the headline promotes. */
  protected onClickSlider(headline: HeadlineTO): void {
    const { id, resourceType, imageBanner } = headline;
    if (resourceType === 'news') {
      const selectedNews = { ...headline, headlineImageTOMedium: imageBanner };
      void this.targetRouter.openContent('news', id, { params: { selectedNews } });
    } else if (resourceType === 'video') {
      void this.targetRouter.openContent('video', id, { params: { selectedVideoDetail: headline } });
    }
  }
}
