import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { alertCircle, checkmarkCircle, flashlight } from 'ionicons/icons';
import { prepareZXingModule, purgeZXingModule, readBarcodes, ZXING_WASM_VERSION } from 'zxing-wasm/reader';
import type { ScannedCodeHandler, ScanReport } from '../../services/qr-scanner';
import { ui } from '../ui';

addIcons({ alertCircle, checkmarkCircle, flashlight });

/** By default, the code that reads QR codes is downloaded from a public server. The app uses its own copy instead. */
const readerOptions = {
  overrides: { locateFile: (file: string) => `assets/${file}?${ZXING_WASM_VERSION}` },
  fireImmediately: true,
} as const;

/** Downloads the code that reads QR codes, unless it is already there. After an error, the next call tries again. */
async function loadQrCodeReader(): Promise<void> {
  try {
    await prepareZXingModule(readerOptions);
  } catch (error) {
    purgeZXingModule();
    throw error;
  }
}
// Starts the download while the camera opens.
loadQrCodeReader().catch(() => undefined);

/** The pause between two scanned video frames, in milliseconds. Without a pause, the app would react slowly. */
const PAUSE_BETWEEN_SCANNED_FRAMES_MS = 40;
/** The same QR code can be scanned again if the camera has not seen it for this many milliseconds. */
const ALLOW_SAME_QR_CODE_AFTER_MS = 1_000;

/** TypeScript's type lacks `torch`, the camera's light. */
type CameraCapabilities = MediaTrackCapabilities & { torch?: boolean };

/** The camera preview of the QR code scanner, with the result of the last scan. */
@Component({
  selector: 'app-qr-view',
  imports: [ui, TranslatePipe],
  template: `
    <h1 class="visually-hidden">{{ 'Ler QR Code' | translate }}</h1>
    <div class="picture">
      <video #screen [srcObject]="stream()" autoplay playsinline muted></video>
      <div class="frame" [class]="scanReport()?.kind"></div>
    </div>
    <div class="report" role="status" [class]="scanReport()?.kind">
      @if (scanReport(); as report) {
        <ion-icon [name]="report.kind === 'success' ? 'checkmark-circle' : 'alert-circle'" />
        <p>
          {{ report.text | translate }}
          @if (report.detail) {
            <strong>{{ report.detail }}</strong>
          }
        </p>
        @if (report.undo; as undo) {
          <ion-button fill="outline" color="light" (click)="showScanReport(undo())">
            {{ 'Desfazer' | translate }}
          </ion-button>
        }
      } @else if (isCheckingQrCode()) {
        <ion-spinner name="crescent" />
      } @else {
        <p>{{ 'Aponte a câmera para o QR Code do crachá' | translate }}</p>
      }
    </div>
    <footer>
      <ion-button fill="clear" color="light" (click)="closeDialog()">{{ 'Fechar' | translate }}</ion-button>
      @if (hasCameraLight()) {
        <ion-button
          fill="clear"
          color="light"
          [attr.aria-label]="(isCameraLightOn() ? 'Desligar Lanterna' : 'Ligar Lanterna') | translate"
          (click)="switchCameraLight(!isCameraLightOn())"
        >
          <ion-icon slot="icon-only" name="flashlight" />
        </ion-button>
      }
    </footer>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      padding-top: var(--ion-safe-area-top);
      background: #000;
      color: #fff;
    }
    .picture {
      flex: 1;
      position: relative;
      min-height: 0;
    }
    video {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
    /* On desktop, limits the height of the video, so that the buttons below the video stay visible. */
    @media (min-width: 768px) and (min-height: 600px) {
      video {
        max-height: 60vh;
      }
    }
    .frame {
      position: absolute;
      inset: 0;
      height: min(84%, 260px);
      aspect-ratio: 1;
      margin: auto;
      border: 4px solid rgb(255 255 255 / 75%);
      border-radius: 24px;
    }
    .frame.success {
      border-color: #4ade80;
    }
    .frame.danger {
      border-color: #f87171;
    }
    .report {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      gap: 14px;
      min-height: 104px;
      box-sizing: border-box;
      padding: 12px 20px;
      font-size: 1rem;
    }
    .report.success {
      background: var(--ion-color-success);
    }
    .report.danger {
      background: var(--ion-color-danger);
    }
    ion-icon {
      flex: none;
      font-size: 2.5rem;
    }
    /* If the text needs the whole line, the button moves to the next line. */
    p {
      flex: 1 1 min-content;
      min-width: 0;
      max-width: max-content;
      margin: 0;
      overflow-wrap: break-word;
    }
    /* Long texts are cut off after two lines, so that the close button stays visible. */
    strong {
      display: -webkit-box;
      overflow: hidden;
      font-size: 1.4rem;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    footer {
      display: flex;
      justify-content: space-between;
      padding: 8px max(12px, var(--ion-safe-area-right)) calc(8px + var(--ion-safe-area-bottom))
        max(12px, var(--ion-safe-area-left));
    }
  `,
})
export class QrView {
  readonly stream = input.required<MediaStream>();
  readonly handleCode = input.required<ScannedCodeHandler>();

  private readonly destroyRef = inject(DestroyRef);
  private readonly videoElement = viewChild.required<ElementRef<HTMLVideoElement>>('screen');

  protected readonly scanReport = signal<ScanReport | undefined>(undefined);
  protected readonly isCheckingQrCode = signal(false);
  protected readonly isCameraLightOn = signal(false);
  private readonly cameraVideoTrack = computed(() => this.stream().getVideoTracks().at(0));
  protected readonly hasCameraLight = computed(() => {
    const capabilities: CameraCapabilities | undefined = this.cameraVideoTrack()?.getCapabilities?.();
    return capabilities?.torch === true;
  });

  constructor() {
    afterNextRender(() => {
      if (this.hasCameraLight()) this.switchCameraLight(true);
      this.scanVideoForQrCodes().catch(
        (error: unknown) => this.destroyRef.destroyed || this.closeDialog(error, 'failed'),
      );
    });
  }

  protected switchCameraLight(isLit: boolean): void {
    this.isCameraLightOn.set(isLit);
    this.cameraVideoTrack()
      ?.applyConstraints({ advanced: [{ torch: isLit } as MediaTrackConstraintSet] })
      .catch(() => this.isCameraLightOn.set(false));
  }

  /** Scans the video until the dialog closes. A QR code that stays in front of the camera is reported only once. */
  private async scanVideoForQrCodes(): Promise<void> {
    const context = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
    let lastCode: string | undefined;
    let lastSeenAt = 0;
    while (context && !this.destroyRef.destroyed) {
      // While the app checks a QR code, no other code is scanned.
      const text = this.isCheckingQrCode() ? lastCode : await this.readQrCode(context);
      if (text !== undefined) {
        if (text !== lastCode) void this.showScanReport(this.handleCode()(text));
        lastCode = text;
        lastSeenAt = performance.now();
      } else if (performance.now() - lastSeenAt > ALLOW_SAME_QR_CODE_AFTER_MS) lastCode = undefined;
      await new Promise((resolve) => setTimeout(resolve, PAUSE_BETWEEN_SCANNED_FRAMES_MS));
    }
  }

  private async readQrCode(context: CanvasRenderingContext2D): Promise<string | undefined> {
    const video = this.videoElement().nativeElement;
    const { videoWidth: width, videoHeight: height } = video;
    if (!width || !height) return undefined;
    await loadQrCodeReader();
    const { canvas } = context;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    context.drawImage(video, 0, 0);
    const picture = context.getImageData(0, 0, width, height);
    const [code] = await readBarcodes(picture, { formats: ['QRCode'], maxNumberOfSymbols: 1 });
    return (code as typeof code | undefined)?.text;
  }

  protected async showScanReport(result: Promise<ScanReport | undefined>): Promise<void> {
    this.scanReport.set(undefined);
    this.isCheckingQrCode.set(true);
    const report = await result;
    if (this.destroyRef.destroyed) return;
    this.isCheckingQrCode.set(false);
    this.scanReport.set(report);
    if (!report) await this.closeDialog();
  }

  /** Also works while the dialog is still opening, when `ModalController` would not find the dialog. */
  protected closeDialog(data?: unknown, role?: string): Promise<boolean> | undefined {
    return this.videoElement().nativeElement.closest('ion-modal')?.dismiss(data, role);
  }
}
