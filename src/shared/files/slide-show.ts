import { afterNextRender, DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import Swiper from 'swiper';
import { A11y, Autoplay, Pagination, Parallax } from 'swiper/modules';

/** Slides that advance automatically. The element must contain `.swiper-wrapper` and `.swiper-pagination`. */
@Directive({ selector: '[appSlideShow]', host: { class: 'swiper' } })
export class SlideShow {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const prefersReducedMotion = matchMedia('(prefers-reduced-motion: reduce)').matches;
      const hasAutoplay = !prefersReducedMotion && host.querySelectorAll('.swiper-slide').length > 1;
      const slider = new Swiper(host, {
        modules: [A11y, Autoplay, Pagination, Parallax],
        loop: true,
        parallax: true,
        autoplay: hasAutoplay && { delay: 2_500, disableOnInteraction: false, pauseOnMouseEnter: true },
        pagination: { el: host.querySelector<HTMLElement>('.swiper-pagination'), type: 'progressbar' },
      });
      // In loop mode, the Tab key would skip some slides. Loop mode therefore ends when the user presses the Tab key.
      const endLoopMode = ({ key }: KeyboardEvent) => {
        if (key !== 'Tab' || !slider.params.loop) return;
        slider.loopDestroy();
        Object.assign(slider.params, { loop: false, rewind: true });
      };
      document.addEventListener('keydown', endLoopMode, { capture: true });
      let isInViewport = false;
      const updateAutoplay = () => {
        if (!hasAutoplay) return;
        if (isInViewport && !host.matches(':focus-within')) slider.autoplay.start();
        else slider.autoplay.stop();
      };
      host.addEventListener('focusin', updateAutoplay);
      host.addEventListener('focusout', () => setTimeout(updateAutoplay));
      // The slides stop while they are not visible, because their animation slows down the page.
      const viewportObserver = new IntersectionObserver(([{ isIntersecting }]) => {
        isInViewport = isIntersecting;
        updateAutoplay();
      });
      viewportObserver.observe(host);
      destroyRef.onDestroy(() => {
        document.removeEventListener('keydown', endLoopMode, { capture: true });
        viewportObserver.disconnect();
        slider.destroy();
      });
    });
  }
}
