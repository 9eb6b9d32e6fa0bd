import {
  afterNextRender,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  ViewEncapsulation,
} from '@angular/core';
import Swiper from 'swiper';
import { A11y, Autoplay, Pagination, Parallax } from 'swiper/modules';
import { TargetRouter } from '../../../app/target-router';
import type { HeadlineTO } from '../records';

/** News and videos that the company wants seen, one after the other. */
@Component({
  selector: 'app-headline-slider',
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
  // The slider copies and wraps its slides.
  encapsulation: ViewEncapsulation.None,
  host: { class: 'swiper card' },
})
export class HeadlineSlider {
  readonly headlines = input.required<readonly HeadlineTO[]>();

  private readonly targets = inject(TargetRouter);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
      const slider = new Swiper(host, {
        modules: [A11y, Autoplay, Pagination, Parallax],
        loop: true,
        parallax: true,
        autoplay: isCalm ? false : { delay: 2_500, disableOnInteraction: false, pauseOnMouseEnter: true },
        pagination: { el: host.querySelector<HTMLElement>('.swiper-pagination'), type: 'progressbar' },
      });
      // Its clock runs with every frame, also where nobody sees it.
      const watch = new IntersectionObserver(([{ isIntersecting }]) => {
        if (isCalm) return;
        if (isIntersecting) slider.autoplay.start();
        else slider.autoplay.stop();
      });
      watch.observe(host);
      destroyRef.onDestroy(() => {
        watch.disconnect();
        slider.destroy();
      });
    });
  }

  protected onClickSlider(headline: HeadlineTO): void {
    const { id, resourceType, imageBanner } = headline;
    if (resourceType === 'news') {
      const selectedNews = { ...headline, headlineImageTOMedium: imageBanner };
      void this.targets.open('news', id, { params: { selectedNews } });
    } else if (resourceType === 'video') {
      void this.targets.open('video', id, { params: { selectedVideoDetail: headline } });
    }
  }
}
