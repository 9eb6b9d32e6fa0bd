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
      const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
      const isMoving = !isCalm && host.querySelectorAll('.swiper-slide').length > 1;
      const slider = new Swiper(host, {
        modules: [A11y, Autoplay, Pagination, Parallax],
        loop: true,
        parallax: true,
        autoplay: isMoving && { delay: 2_500, disableOnInteraction: false, pauseOnMouseEnter: true },
        pagination: { el: host.querySelector<HTMLElement>('.swiper-pagination'), type: 'progressbar' },
      });
      // In loop mode Swiper changes the order of the slides, and the Tab key would skip some of them. The first press
      // of the Tab key therefore ends loop mode.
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
      // Autoplay takes time in every frame, so it stops while the slides are outside the viewport.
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
