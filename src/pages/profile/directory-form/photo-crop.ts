import {
  afterNextRender,
  Component,
  CUSTOM_ELEMENTS_SCHEMA,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CropperCanvas, CropperHandle, CropperImage } from 'cropperjs';
import { Navigation } from '../../../navigation/navigation';
import { canvasFile } from '../../../records/canvas-file';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';

for (const element of [CropperCanvas, CropperHandle, CropperImage]) element.$define();

const SIDE = 540;
const QUALITY = 100;
/** How many times larger than needed the picture can be made. */
const MOST = 4;

/** How far each key moves the picture, and how much larger it makes it. */
const keys: Record<string, [x: number, y: number, zoom: number] | undefined> = {
  ArrowLeft: [-10, 0, 0],
  ArrowRight: [10, 0, 0],
  ArrowUp: [0, -10, 0],
  ArrowDown: [0, 10, 0],
  '+': [0, 0, 0.1],
  '=': [0, 0, 0.1],
  '-': [0, 0, -0.1],
};

/** Known once the dialog stands, which may be later than the picture is read. */
const widthOf = (element: HTMLElement): Promise<number> =>
  new Promise((resolve) => {
    const observer = new ResizeObserver(() => {
      if (!element.offsetWidth) return;
      observer.disconnect();
      resolve(element.offsetWidth);
    });
    observer.observe(element);
  });

/** Moves and zooms a picture behind a round window, and hands back the square that is seen. */
@Component({
  selector: 'app-photo-crop',
  imports: [ui, DialogHeader, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-dialog-header heading="Ajustar Foto" (cancelled)="navigation.close()">
      <ion-button strong color="primary" [disabled]="!isReady()" (click)="crop()">
        {{ 'Concluir' | translate }}
      </ion-button>
    </app-dialog-header>
    <ion-content>
      <div
        class="window"
        role="application"
        tabindex="0"
        aria-describedby="photo-crop-hint"
        [attr.aria-label]="'Foto' | translate"
        (keydown)="adjust($event)"
      >
        <cropper-canvas #canvas>
          <cropper-image #image [attr.alt]="'Foto' | translate" initial-fit="cover" scalable translatable />
          <cropper-handle action="move" plain />
        </cropper-canvas>
      </div>
      <p id="photo-crop-hint">
        {{
          'Arraste a foto ou use as setas, e aproxime com dois dedos, a roda do mouse ou + e −' | translate
        }}
      </p>
    </ion-content>
  `,
  styles: `
    .window {
      position: relative;
      width: min(100%, 60vh);
      margin: auto;
      aspect-ratio: 1;
      overflow: hidden;
    }
    .window::after {
      content: '';
      position: absolute;
      inset: 0;
      border: 2px solid #fff;
      border-radius: 50%;
      box-shadow: 0 0 0 100vmax rgb(0 0 0 / 55%);
      pointer-events: none;
    }
    cropper-canvas {
      width: 100%;
      height: 100%;
      touch-action: none;
    }
    p {
      margin: 16px;
      color: var(--muted);
      text-align: center;
    }
  `,
})
export class PhotoCrop {
  readonly picture = input.required<File>();

  protected readonly navigation = inject(Navigation);
  private readonly destroyRef = inject(DestroyRef);
  private readonly canvas = viewChild.required<ElementRef<CropperCanvas>>('canvas');
  private readonly image = viewChild.required<ElementRef<CropperImage>>('image');

  protected readonly isReady = signal(false);

  constructor() {
    afterNextRender(() => void this.begin().catch(() => this.navigation.close()));
  }

  protected adjust(event: KeyboardEvent): void {
    const change = keys[event.key];
    // With these, the browser zooms the page.
    if (!change || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    const [x, y, zoom] = change;
    const image = this.image().nativeElement;
    const [{ left, top }, view] = [image, this.canvas().nativeElement].map((e) => e.getBoundingClientRect());
    image.$move(x, y);
    image.$zoom(zoom, view.left + view.width / 2 - left, view.top + view.height / 2 - top);
  }

  protected async crop(): Promise<void> {
    const { type } = this.picture();
    const canvas = await this.canvas().nativeElement.$toCanvas({ width: SIDE, height: SIDE });
    // Transparency survives only as PNG.
    const format = type === 'image/jpeg' ? type : 'image/png';
    await this.navigation.close(await canvasFile(canvas, this.picture().name, format, QUALITY));
  }

  /** Shows the picture's middle, as large as the window needs it. */
  private async begin(): Promise<void> {
    const image = this.image().nativeElement;
    const address = URL.createObjectURL(this.picture());
    this.destroyRef.onDestroy(() => URL.revokeObjectURL(address));
    image.setAttribute('src', address);
    const { naturalWidth, naturalHeight } = await image.$ready();
    const canvas = this.canvas().nativeElement;
    let side = await widthOf(canvas);
    let least = side / Math.min(naturalWidth, naturalHeight);
    /** The picture grows around its middle; neither of its edges may come into the window. */
    const edge = (length: number, scale: number, shift: number) => {
      const grown = (length * (scale - 1)) / 2;
      return Math.min(grown, Math.max(side - length - grown, shift));
    };
    image.addEventListener('transform', (event) => {
      const [wanted, , , , x, y] = (event as CustomEvent<{ matrix: number[] }>).detail.matrix;
      const scale = Math.min(Math.max(wanted, least), MOST * least);
      const [left, top] = [edge(naturalWidth, scale, x), edge(naturalHeight, scale, y)];
      if (Math.hypot(scale - wanted, left - x, top - y) < 1e-6) return;
      event.preventDefault();
      image.$setTransform([scale, 0, 0, scale, left, top]);
    });
    image.$setTransform([least, 0, 0, least, (side - naturalWidth) / 2, (side - naturalHeight) / 2]);
    this.isReady.set(true);

    // A phone that is turned has another window, and shows the same part in it.
    const observer = new ResizeObserver(() => {
      const ratio = canvas.offsetWidth / side;
      if (!ratio || ratio === 1) return;
      const [scale, , , , x, y] = image.$getTransform();
      const shift = (length: number, at: number) => (ratio * (2 * at + length) - length) / 2;
      [side, least] = [side * ratio, least * ratio];
      image.$setTransform([
        scale * ratio,
        0,
        0,
        scale * ratio,
        shift(naturalWidth, x),
        shift(naturalHeight, y),
      ]);
    });
    observer.observe(canvas);
    this.destroyRef.onDestroy(() => observer.disconnect());
  }
}
