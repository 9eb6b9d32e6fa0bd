import {
  afterNextRender,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  linkedSignal,
  model,
  ViewEncapsulation,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chevronBack, chevronForward } from 'ionicons/icons';
import Swiper from 'swiper';
import { Zoom } from 'swiper/modules';
import { Network } from '../../platform/network';
import { ui } from '../ui';

addIcons({ chevronBack, chevronForward });

const keys: Record<string, (slider: Swiper) => unknown> = {
  ArrowLeft: (slider) => slider.slidePrev(),
  ArrowRight: (slider) => slider.slideNext(),
  PageUp: (slider) => slider.slidePrev(),
  PageDown: (slider) => slider.slideNext(),
  Home: (slider) => slider.slideTo(0),
  End: (slider) => slider.slideTo(slider.slides.length - 1),
  '+': (slider) => slider.zoom.in(),
  '=': (slider) => slider.zoom.in(),
  '-': (slider) => slider.zoom.out(),
};

/** Pictures over the whole space: one swipes from one to the next, and enlarges them with two fingers, taps or keys. */
@Component({
  selector: 'app-picture-zoom',
  imports: [ui, TranslatePipe],
  template: `
    <div class="swiper">
      <div class="swiper-wrapper">
        @for (address of addresses(); track $index) {
          <div class="swiper-slide">
            @if (isNear($index)) {
              @if (!broken().has(address)) {
                <img
                  #preview
                  class="preview"
                  [src]="previews()[$index] ?? ''"
                  alt=""
                  [hidden]="!previews()[$index]"
                />
                <div class="swiper-zoom-container">
                  <img
                    [src]="address"
                    [alt]="('Foto' | translate) + ' ' + ($index + 1)"
                    (load)="preview.hidden = true"
                    (error)="setBroken(address)"
                  />
                </div>
              } @else {
                <p>{{ 'Não foi possível carregar a foto' | translate }}</p>
              }
            }
          </div>
        }
      </div>
    </div>
    @if (index() > 0) {
      <button
        type="button"
        class="back"
        [attr.aria-label]="'Foto anterior' | translate"
        (click)="slider?.slidePrev()"
      >
        <ion-icon name="chevron-back" aria-hidden="true" />
      </button>
    }
    @if (index() < addresses().length - 1) {
      <button
        type="button"
        class="forward"
        [attr.aria-label]="'Próxima foto' | translate"
        (click)="slider?.slideNext()"
      >
        <ion-icon name="chevron-forward" aria-hidden="true" />
      </button>
    }
  `,
  styleUrl: './picture-zoom.scss',
  encapsulation: ViewEncapsulation.None,
})
export class PictureZoom {
  readonly addresses = input.required<readonly string[]>();
  /** Small forms of the pictures, in the same order, which show until the large ones have come. */
  readonly previews = input<readonly string[]>([]);
  /** The picture on show. */
  readonly index = model(0);
  /** Addresses that gave no picture; each gets another try when the user, or the network, comes back. */
  protected readonly broken = linkedSignal<number, ReadonlySet<string>>({
    source: inject(Network).returns,
    computation: () => new Set(),
  });

  protected slider?: Swiper;

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const slider = new Swiper(host.querySelector<HTMLElement>('.swiper')!, {
        modules: [Zoom],
        initialSlide: this.index(),
        observer: true,
        zoom: true,
        on: {
          slideChange: ({ activeIndex }) => {
            this.index.set(activeIndex);
            this.broken.set(new Set());
          },
        },
      });
      this.slider = slider;
      destroyRef.onDestroy(() => slider.destroy());
      // Keys count in the dialog that shows the pictures, and not in those that stand over it.
      host.closest('ion-modal')?.addEventListener('keydown', (event) => {
        const move = event.ctrlKey || event.altKey || event.metaKey ? undefined : keys[event.key];
        if (!move) return;
        event.preventDefault();
        move(slider);
      });
    });
  }

  /** An album may have hundreds of pictures: only those beside the one on show are there. */
  protected isNear(index: number): boolean {
    return Math.abs(index - this.index()) <= 2;
  }

  protected setBroken(address: string): void {
    this.broken.update((addresses) => new Set(addresses).add(address));
  }
}
