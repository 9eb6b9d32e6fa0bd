import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { MediaFailure, openCameraStream, toCameraOrMicrophoneFailure } from './files/camera';
import { Messages } from './overlays/messages';
import { Overlays, presentOverlayUntilClosed } from './overlays/overlays';

/**
 * The result of a scanned code, displayed while the camera waits for the next code. `text` is a phrase to translate,
 * `detail` is data.
 */
export interface ScanReport {
  /** "info" is neither a success nor an error, such as an undone check-in. */
  kind: 'success' | 'info' | 'danger';
  text: string;
  detail?: string;
  /** Undoes the effect of the scan, such as a check-in. Returns the new result to display. */
  undo?: () => Promise<ScanReport>;
}

/** Called with the text of each scanned code. Returns a report to display, or undefined to close the camera. */
export type ScannedCodeHandler = (text: string) => Promise<ScanReport | undefined>;

/**
 * On phones, the scanner covers the page. After each code it closes for this time, so that the user can see the result.
 */
const PAUSE_BETWEEN_SCANS_MS = 1_200;

/** Scans QR codes, such as the badges of people who queue at a door. */
@Service()
export class QrScanner {
  private readonly messages = inject(Messages);
  private readonly overlays = inject(Overlays);

  /**
   * Scans codes until the user closes the camera or `handleCode` returns undefined. Fails with a `MediaFailure` if
   * there is no camera.
   */
  async scan(handleCode: ScannedCodeHandler): Promise<void> {
    if (Capacitor.isNativePlatform())
      return scanQrCodesOnPhone(handleCode, (phrase) => this.messages.translate(phrase));
    // This code is loaded while the user is asked for permission to use the camera.
    const viewModule = import('../shared/camera/qr-view');
    viewModule.catch(() => undefined);
    const stream = await openCameraStream(false, 'environment');
    try {
      const { QrView } = await viewModule;
      const modals = await this.overlays.getModalController();
      const modal = await modals.create({ component: QrView, componentProps: { stream, handleCode } });
      const { role, data } = await presentOverlayUntilClosed(modal);
      if (role === 'failed') throw data;
    } catch (error) {
      throw new MediaFailure('Não foi possível usar a câmera', { cause: error });
    } finally {
      for (const track of stream.getTracks()) track.stop();
    }
  }
}

/** A phone's scanner closes after each code. It opens again after a success, unless the user touches the page. */
async function scanQrCodesOnPhone(
  handleCode: ScannedCodeHandler,
  translate: (phrase: string) => string,
): Promise<void> {
  const { CapacitorBarcodeScanner: scanner, CapacitorBarcodeScannerTypeHint: hints } =
    await import('@capacitor/barcode-scanner');
  let report: ScanReport | undefined;
  let lastCode: string | undefined;
  do {
    try {
      const { ScanResult } = await scanner.scanBarcode({
        hint: hints.QR_CODE,
        scanInstructions: translate('Aponte a câmera para o QR Code do crachá'),
        cancelButtonAccessibilityLabel: translate('Fechar'),
        torchButtonOnAccessibilityLabel: translate('Desligar Lanterna'),
        torchButtonOffAccessibilityLabel: translate('Ligar Lanterna'),
      });
      // Ignores a badge that the person is still holding in front of the camera.
      if (ScanResult !== lastCode) report = await handleCode(ScanResult);
      lastCode = ScanResult;
    } catch (error) {
      if (error instanceof Error && /cancel/i.test(error.message)) return;
      throw toCameraOrMicrophoneFailure(error);
    }
  } while (report?.kind === 'success' && (await isPageUntouchedBetweenScans()));
}

/**
 * Lets the user see the result of the last scan for a moment. Returns false if the user touches the page in this time.
 * The scanner then stays closed, because it would cover the page that the user is using.
 */
async function isPageUntouchedBetweenScans(): Promise<boolean> {
  const touched = new AbortController();
  document.addEventListener('pointerdown', () => touched.abort(), { capture: true, signal: touched.signal });
  await new Promise((resolve) => setTimeout(resolve, PAUSE_BETWEEN_SCANS_MS));
  const isUntouched = !touched.signal.aborted;
  touched.abort();
  return isUntouched;
}
