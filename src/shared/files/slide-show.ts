import { afterNextRender, DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import Swiper from 'swiper';
import { A11y, Autoplay, Pagination, Parallax } from 'swiper/modules';

/** Slides that change by themselves. The element holds `.swiper-wrapper` and `.swiper-pagination`. */
@Directive({ selector: '[appSlideShow]', host: { class: 'swiper' } })
export class SlideShow {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
      const isMoving = !isCalm && host.querySelectorAll('.swiper-slide').length > 1;
      const slider = new Swiper(host, {
        modules: [A11y, Autoplay, Pagination, Parallax],
        loop: true,
        parallax: true,
        autoplay: isMoving && { delay: 2_500, disableOnInteraction: false, pauseOnMouseEnter: true },
        pagination: { el: host.querySelector<HTMLElement>('.swiper-pagination'), type: 'progressbar' },
      });
      // Going round, the slides change places, and the Tab key would miss some of them.
      const keepOrder = ({ key }: KeyboardEvent) => {
        if (key !== 'Tab' || !slider.params.loop) return;
        slider.loopDestroy();
        Object.assign(slider.params, { loop: false, rewind: true });
      };
      document.addEventListener('keydown', keepOrder, { capture: true });
      let isSeen = false;
      const go = () => {
        if (!isMoving) return;
        if (isSeen && !host.matches(':focus-within')) slider.autoplay.start();
        else slider.autoplay.stop();
      };
      host.addEventListener('focusin', go);
      host.addEventListener('focusout', () => setTimeout(go));
      // Autoplay costs time in every frame, also while the slides are out of sight.
      const watch = new IntersectionObserver(([{ isIntersecting }]) => {
        isSeen = isIntersecting;
        go();
      });
      watch.observe(host);
      destroyRef.onDestroy(() => {
        document.removeEventListener('keydown', keepOrder, { capture: true });
        watch.disconnect();
        slider.destroy();
      });
    });
  }
}
