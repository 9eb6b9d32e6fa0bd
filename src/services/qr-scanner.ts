import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { MediaFailure, openCamera, recordingFailure } from './camera';
import { Messages } from './messages';
import { outcomeOf, Overlays } from './overlays';

/** What the user is told of a code while the camera waits for the next one. Texts are phrases, `detail` is data. */
export interface ScanReport {
  /** "info" is neither a success nor an error, such as a check-in that was taken back. */
  kind: 'success' | 'info' | 'danger';
  text: string;
  detail?: string;
  /** Takes it back, and says so. */
  undo?: () => Promise<ScanReport>;
}

/** Takes the text of a code. With a report the camera goes on to the next code, without one it closes. */
export type TakeCode = (text: string) => Promise<ScanReport | undefined>;

/** How long a phone shows the screen behind its scanner before it goes on to the next code. */
const GLANCE = 1_200;

/** Reads QR codes, such as the badges of a queue at a door. */
@Service()
export class QrScanner {
  private readonly messages = inject(Messages);
  private readonly overlays = inject(Overlays);

  /** Reads code after code until the user closes the camera; fails with a `MediaFailure` where there is none. */
  async scan(take: TakeCode): Promise<void> {
    if (Capacitor.isNativePlatform()) return scanOnPhone(take, (phrase) => this.messages.translate(phrase));
    // The reader's code comes while the user still lets the app at the camera.
    const loading = import('../shared/camera/qr-view');
    loading.catch(() => undefined);
    const stream = await openCamera(false, 'environment');
    try {
      const { QrView } = await loading;
      const modals = await this.overlays.modals();
      const modal = await modals.create({ component: QrView, componentProps: { stream, take } });
      const { role, data } = await outcomeOf(modal);
      if (role === 'failed') throw data;
    } catch (error) {
      throw new MediaFailure('Não foi possível usar a câmera', { cause: error });
    } finally {
      for (const track of stream.getTracks()) track.stop();
    }
  }
}

/** A phone's own scanner closes after each code and is opened again, unless something went wrong. */
async function scanOnPhone(take: TakeCode, translate: (phrase: string) => string): Promise<void> {
  const { CapacitorBarcodeScanner: scanner, CapacitorBarcodeScannerTypeHint: hints } =
    await import('@capacitor/barcode-scanner');
  let report: ScanReport | undefined;
  let last: string | undefined;
  do {
    try {
      const { ScanResult } = await scanner.scanBarcode({
        hint: hints.QR_CODE,
        scanInstructions: translate('Aponte a câmera para o QR Code do crachá'),
        cancelButtonAccessibilityLabel: translate('Fechar'),
        torchButtonOnAccessibilityLabel: translate('Desligar Lanterna'),
        torchButtonOffAccessibilityLabel: translate('Ligar Lanterna'),
      });
      // Who is already in may still hold the badge before the camera.
      if (ScanResult !== last) report = await take(ScanResult);
      last = ScanResult;
    } catch (error) {
      if (error instanceof Error && /cancel/i.test(error.message)) return;
      throw recordingFailure(error);
    }
  } while (report?.kind === 'success' && (await isLeftAlone()));
}

/** Who touches the screen behind the scanner wants to stay there. */
async function isLeftAlone(): Promise<boolean> {
  const touched = new AbortController();
  document.addEventListener('pointerdown', () => touched.abort(), { capture: true, signal: touched.signal });
  await new Promise((resolve) => setTimeout(resolve, GLANCE));
  const leftAlone = !touched.signal.aborted;
  touched.abort();
  return leftAlone;
}
