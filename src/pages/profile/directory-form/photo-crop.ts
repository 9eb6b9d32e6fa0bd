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
import { convertCanvasToPictureFile } from '../../../services/files/canvas-file';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';

for (const element of [CropperCanvas, CropperHandle, CropperImage]) element.$define();

const CROPPED_PHOTO_SIZE_PX = 540;
const JPEG_QUALITY_PERCENT = 100;
/** The maximum zoom, relative to the size at which the picture just fills the crop area. */
const MAX_ZOOM_FACTOR = 4;

/** For each key: how many pixels the picture moves to the right and down, and how much the zoom changes. */
const adjustmentsByKey: Record<string, [x: number, y: number, zoom: number] | undefined> = {
  ArrowLeft: [-10, 0, 0],
  ArrowRight: [10, 0, 0],
  ArrowUp: [0, -10, 0],
  ArrowDown: [0, 10, 0],
  '+': [0, 0, 0.1],
  '=': [0, 0, 0.1],
  '-': [0, 0, -0.1],
};

/** Returns the element's width as soon as the dialog is visible. Hidden elements have no width. */
const waitUntilElementHasWidth = (element: HTMLElement): Promise<number> =>
  new Promise((resolve) => {
    const observer = new ResizeObserver(() => {
      if (!element.offsetWidth) return;
      observer.disconnect();
      resolve(element.offsetWidth);
    });
    observer.observe(element);
  });

/** Dialog in which the user selects a square part of a photo. Returns the selected part as a file. */
@Component({
  selector: 'app-photo-crop',
  imports: [ui, DialogHeader, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-dialog-header heading="Ajustar Foto" (cancelled)="navigation.close()">
      <ion-button strong color="primary" [disabled]="!isPictureReady()" (click)="returnCroppedPhoto()">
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
        (keydown)="moveOrZoomPictureByKey($event)"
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
  private readonly cropperCanvas = viewChild.required<ElementRef<CropperCanvas>>('canvas');
  private readonly cropperImage = viewChild.required<ElementRef<CropperImage>>('image');

  protected readonly isPictureReady = signal(false);

  constructor() {
    afterNextRender(() => void this.displayPictureInCropArea().catch(() => this.navigation.close()));
  }

  protected moveOrZoomPictureByKey(event: KeyboardEvent): void {
    const adjustment = adjustmentsByKey[event.key];
    // With Ctrl or Cmd, these keys zoom the whole page in the browser.
    if (!adjustment || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    const [x, y, zoom] = adjustment;
    const image = this.cropperImage().nativeElement;
    const [{ left, top }, canvasRect] = [image, this.cropperCanvas().nativeElement].map((element) =>
      element.getBoundingClientRect(),
    );
    image.$move(x, y);
    image.$zoom(
      zoom,
      canvasRect.left + canvasRect.width / 2 - left,
      canvasRect.top + canvasRect.height / 2 - top,
    );
  }

  protected async returnCroppedPhoto(): Promise<void> {
    const { type } = this.picture();
    const canvas = await this.cropperCanvas().nativeElement.$toCanvas({
      width: CROPPED_PHOTO_SIZE_PX,
      height: CROPPED_PHOTO_SIZE_PX,
    });
    // Formats other than JPEG may contain transparent areas, so the photo is saved as PNG.
    const format = type === 'image/jpeg' ? type : 'image/png';
    await this.navigation.close(
      await convertCanvasToPictureFile(canvas, this.picture().name, format, JPEG_QUALITY_PERCENT),
    );
  }

  /**
   * Displays the picture in the centre of the crop area. The user can't move or zoom the picture so far that a part of
   * the area becomes empty.
   */
  private async displayPictureInCropArea(): Promise<void> {
    const image = this.cropperImage().nativeElement;
    const address = URL.createObjectURL(this.picture());
    this.destroyRef.onDestroy(() => URL.revokeObjectURL(address));
    image.setAttribute('src', address);
    const { naturalWidth, naturalHeight } = await image.$ready();
    const canvas = this.cropperCanvas().nativeElement;
    let areaSize = await waitUntilElementHasWidth(canvas);
    let minScale = areaSize / Math.min(naturalWidth, naturalHeight);
    /** Limits the picture's horizontal or vertical position, so that the picture always covers the whole crop area. */
    const limitPosition = (length: number, scale: number, position: number) => {
      const overhang = (length * (scale - 1)) / 2;
      return Math.min(overhang, Math.max(areaSize - length - overhang, position));
    };
    image.addEventListener('transform', (event) => {
      const [requestedScale, , , , x, y] = (event as CustomEvent<{ matrix: number[] }>).detail.matrix;
      const scale = Math.min(Math.max(requestedScale, minScale), MAX_ZOOM_FACTOR * minScale);
      const [left, top] = [limitPosition(naturalWidth, scale, x), limitPosition(naturalHeight, scale, y)];
      if (Math.hypot(scale - requestedScale, left - x, top - y) < 1e-6) return;
      event.preventDefault();
      image.$setTransform([scale, 0, 0, scale, left, top]);
    });
    image.$setTransform([
      minScale,
      0,
      0,
      minScale,
      (areaSize - naturalWidth) / 2,
      (areaSize - naturalHeight) / 2,
    ]);
    this.isPictureReady.set(true);

    // Rotating the phone resizes the crop area. The picture is resized as well, so that the same part stays visible.
    const observer = new ResizeObserver(() => {
      const ratio = canvas.offsetWidth / areaSize;
      if (!ratio || ratio === 1) return;
      const [scale, , , , x, y] = image.$getTransform();
      const scalePosition = (length: number, position: number) =>
        (ratio * (2 * position + length) - length) / 2;
      [areaSize, minScale] = [areaSize * ratio, minScale * ratio];
      image.$setTransform([
        scale * ratio,
        0,
        0,
        scale * ratio,
        scalePosition(naturalWidth, x),
        scalePosition(naturalHeight, y),
      ]);
    });
    observer.observe(canvas);
    this.destroyRef.onDestroy(() => observer.disconnect());
  }
}
