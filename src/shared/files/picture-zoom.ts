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

const sliderKeyActions: Record<string, (slider: Swiper) => unknown> = {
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

/**
 * Pictures in full size. The user can swipe between them, and zoom in with two fingers, a double tap or the keyboard.
 */
@Component({
  selector: 'app-picture-zoom',
  imports: [ui, TranslatePipe],
  template: `
    <div class="swiper">
      <div class="swiper-wrapper">
        @for (address of addresses(); track $index) {
          <div class="swiper-slide">
            @if (shouldLoadPicture($index)) {
              @if (!brokenPictureAddresses().has(address)) {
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
                    (error)="markPictureAsBroken(address)"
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
  /** Thumbnails in the same order as the pictures. A thumbnail is displayed until the full picture has loaded. */
  readonly previews = input<readonly string[]>([]);
  /** The index of the displayed picture. */
  readonly index = model(0);
  /**
   * The addresses of pictures that failed to load. These pictures are loaded again when the user opens another picture
   * or when the device is back online.
   */
  protected readonly brokenPictureAddresses = linkedSignal<number, ReadonlySet<string>>({
    source: inject(Network).reconnectionCount,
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
            this.brokenPictureAddresses.set(new Set());
          },
        },
      });
      this.slider = slider;
      destroyRef.onDestroy(() => slider.destroy());
      // Listens to the dialog instead of the document, so that keys pressed in another dialog have no effect.
      host.closest('ion-modal')?.addEventListener('keydown', (event) => {
        const applyKey =
          event.ctrlKey || event.altKey || event.metaKey ? undefined : sliderKeyActions[event.key];
        if (!applyKey) return;
        event.preventDefault();
        applyKey(slider);
      });
    });
  }

  /** An album can have hundreds of pictures, so only the displayed picture and two on each side are loaded. */
  protected shouldLoadPicture(index: number): boolean {
    return Math.abs(index - this.index()) <= 2;
  }

  protected markPictureAsBroken(address: string): void {
    this.brokenPictureAddresses.update((addresses) => new Set(addresses).add(address));
  }
}
