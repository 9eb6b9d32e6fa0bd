import { inject, Service } from '@angular/core';
import type { CameraResultType, CameraSource, MediaResult } from '@capacitor/camera';
import { Capacitor } from '@capacitor/core';
import { PreferencesStore } from '../../platform/device-stores';
import { getFileKind } from '../../records/file-kind';
import { Overlays, presentOverlayUntilClosed } from '../overlays/overlays';
import { convertCanvasToPictureFile, drawScaledPicture } from './canvas-file';
import { removePictureMetadata } from './picture-metadata';

/** Pictures are scaled down to fit into `width` and `height`, and stored with this quality (0 to 100). */
export interface PictureSize {
  width: number;
  height: number;
  quality: number;
}

type GalleryKind = 'pictures' | 'videos' | 'all';

/**
 * A file that the user has chosen. `read` loads its content only when it is needed, because many files would fill the
 * memory.
 */
export interface GalleryFile {
  name: string;
  read(): Promise<File>;
}

/** The camera, the microphone or a file could not be used. The message is a phrase to show to the user. */
export class MediaFailure extends Error {}

const errorPhrases = {
  camera: ['Não foi possível usar a câmera', 'Permita o uso da câmera nas configurações'],
  microphone: ['Não foi possível usar o microfone', 'Permita o uso do microfone nas configurações'],
};

const REFUSED_PERMISSION_ERROR_PATTERN = /^(NotAllowedError|OS-PLUG-(CAMR-0003|BARC-0007))$/;

/**
 * Chooses the error message. If the user has refused the permission, the message mentions the device's settings,
 * because the device may never ask for the permission again.
 */
export function toCameraOrMicrophoneFailure(
  cause: unknown,
  device: keyof typeof errorPhrases = 'camera',
): MediaFailure {
  const { name, code, message = '' } = cause as { name?: string; code?: unknown; message?: string };
  const isRefused =
    [name, code].some((text) => REFUSED_PERMISSION_ERROR_PATTERN.test(String(text))) ||
    /denied/i.test(message);
  return new MediaFailure(errorPhrases[device][isRefused ? 1 : 0], { cause });
}

/** While the camera is open, this key stores the name of the form that needs the picture. */
const FORM_AWAITING_PICTURE_STORAGE_KEY = 'cameraAsker';
/** After Android has restarted the app, the picture may take this long to arrive. */
const PICTURE_RECOVERY_TIMEOUT_MS = 10_000;

type CameraResult = Pick<MediaResult, 'uri' | 'webPath'>;

/** The size of posted pictures, unless the caller needs another size. */
export const DEFAULT_PICTURE_SIZE = { width: 720, height: 540 };

const isVideoFile = (file: File): boolean => getFileKind(file) === 'video';

/**
 * Gets pictures, videos and sound from the camera, the microphone or the gallery. If the user cancels, no file is
 * returned. If the device or the file can't be used, the methods fail with a `MediaFailure`.
 */
@Service()
export class Camera {
  private readonly overlays = inject(Overlays);
  private readonly store = inject(PreferencesStore);
  private readonly isPhoneApp = Capacitor.isNativePlatform();
  /**
   * True in the browser of a phone, which can open the phone's camera app. On desktop, this app displays the camera
   * picture.
   */
  private readonly hasCameraApp = matchMedia('(pointer: coarse)').matches;
  /** True while the app's own camera dialog is open or opening. A double click must not open a second dialog. */
  isCameraDialogOpen = false;

  /**
   * Android may close the app while the camera is open. After the restart, `recoverPictureAfterRestart` returns the
   * picture. `requesterName` names the form or field that needs the picture.
   */
  async takePicture(size: PictureSize, requesterName = ''): Promise<File | undefined> {
    const picture = this.isPhoneApp
      ? await this.takePictureWithPhoneCamera(requesterName)
      : this.hasCameraApp
        ? await chooseFileInBrowser('image/*', true)
        : await this.openCameraDialog('picture');
    return picture && scalePictureDownToFit(picture, size);
  }

  /**
   * Returns the picture if Android closed the app while the user was taking it. `requesterName` must be the same as in
   * `takePicture`.
   */
  async recoverPictureAfterRestart(size: PictureSize, requesterName: string): Promise<File | undefined> {
    if (Capacitor.getPlatform() !== 'android' || !requesterName) return undefined;
    if ((await this.store.get<string>(FORM_AWAITING_PICTURE_STORAGE_KEY).catch(() => '')) !== requesterName)
      return undefined;
    await this.store.remove(FORM_AWAITING_PICTURE_STORAGE_KEY);
    const { App } = await import('@capacitor/app');
    const result = await new Promise<CameraResult | undefined>((resolve) => {
      setTimeout(resolve, PICTURE_RECOVERY_TIMEOUT_MS);
      void App.addListener('appRestoredResult', ({ success, data }) =>
        resolve(success ? (data as CameraResult) : undefined),
      );
    });
    return result && scalePictureDownToFit(await loadFileOfCameraResult(result), size);
  }

  private async takePictureWithPhoneCamera(requesterName: string): Promise<File | undefined> {
    if (Capacitor.getPlatform() !== 'android')
      return getFileFromCameraPlugin((device) => device.takePhoto({ quality: 100 }));
    await this.store.set(FORM_AWAITING_PICTURE_STORAGE_KEY, requesterName);
    try {
      // The newer `takePhoto` loses the picture if Android closes the app while the camera is open.
      return await getFileFromCameraPlugin((device) =>
        device.getPhoto({
          quality: 100,
          source: 'CAMERA' as CameraSource,
          resultType: 'uri' as CameraResultType,
        }),
      );
    } finally {
      await this.store.remove(FORM_AWAITING_PICTURE_STORAGE_KEY);
    }
  }

  /** Lets the user choose up to `maxFiles` files. Pictures are scaled down, videos stay unchanged. */
  async chooseFilesFromGallery(kind: GalleryKind, size: PictureSize, maxFiles = 1): Promise<GalleryFile[]> {
    const { mediaType, accept } = galleryOptions[kind];
    const allowsMany = maxFiles > 1;
    const scaleDown = (file: File) => (isVideoFile(file) ? file : scalePictureDownToFit(file, size));
    if (!this.isPhoneApp)
      return (await chooseFilesInBrowser(accept, allowsMany)).map((file) => ({
        name: file.name,
        read: async () => scaleDown(file),
      }));
    const chosen = await callCameraPlugin(
      (device) =>
        // With a `limit` of 0, the user can choose any number of files.
        device.chooseFromGallery({
          mediaType,
          allowMultipleSelection: allowsMany,
          limit: Number.isFinite(maxFiles) ? maxFiles : 0,
        }),
      (cause) => new MediaFailure('Não foi possível abrir a galeria', { cause }),
    );
    return (chosen?.results ?? []).map((result) => ({
      name: getFileNameOfCameraResult(result),
      read: async () => scaleDown(await loadFileOfCameraResult(result)),
    }));
  }

  /** Returns the video unconverted, in the device's format. */
  recordVideo(): Promise<File | undefined> {
    if (this.isPhoneApp)
      return getFileFromCameraPlugin((device) => device.recordVideo({ isPersistent: false }));
    return this.hasCameraApp ? chooseFileInBrowser('video/*', true) : this.openCameraDialog('video');
  }

  /** Returns the recording unconverted, in the device's format. */
  recordSound(): Promise<File | undefined> {
    return this.openCameraDialog('sound');
  }

  /** Lets the user choose a file of any type. */
  chooseDocument(): Promise<File | undefined> {
    return chooseFileInBrowser('');
  }

  private async openCameraDialog(kind: 'picture' | 'video' | 'sound'): Promise<File | undefined> {
    this.isCameraDialogOpen = true;
    let stream: MediaStream | undefined;
    try {
      stream = await (kind === 'sound' ? openMicrophoneStream() : openCameraStream(kind === 'video'));
      const { CameraView } = await import('../../shared/camera/camera-view');
      const modals = await this.overlays.getModalController();
      const modal = await modals.create({
        component: CameraView,
        componentProps: { stream, kind },
      });
      // The menu with the sources may still be closing. It would take the focus out of the dialog.
      await document.querySelector('ion-action-sheet')?.onDidDismiss();
      return (await presentOverlayUntilClosed<File>(modal)).data;
    } finally {
      this.isCameraDialogOpen = false;
      for (const track of stream?.getTracks() ?? []) track.stop();
    }
  }
}

/** Opens the camera. `facingMode: 'environment'` selects the camera on the back of a phone. */
export async function openCameraStream(withSound: boolean, facingMode?: 'environment'): Promise<MediaStream> {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices();
    return await navigator.mediaDevices.getUserMedia({
      video: { width: { ideal: 1280 }, height: { ideal: 720 }, facingMode },
      audio: withSound && devices.some(({ kind }) => kind === 'audioinput'),
    });
  } catch (error) {
    throw toCameraOrMicrophoneFailure(error);
  }
}

async function openMicrophoneStream(): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getUserMedia({ audio: true });
  } catch (error) {
    throw toCameraOrMicrophoneFailure(error, 'microphone');
  }
}

const galleryOptions = {
  pictures: { mediaType: 0, accept: 'image/*' },
  videos: { mediaType: 1, accept: 'video/*' },
  all: { mediaType: 2, accept: 'image/*,video/*' },
};

type CameraPlugin = (typeof import('@capacitor/camera'))['Camera'];

async function getFileFromCameraPlugin(
  request: (device: CameraPlugin) => Promise<CameraResult>,
): Promise<File | undefined> {
  const result = await callCameraPlugin(request, toCameraOrMicrophoneFailure);
  return result && loadFileOfCameraResult(result);
}

/** Returns undefined if the user cancels. */
async function callCameraPlugin<Result>(
  request: (device: CameraPlugin) => Promise<Result>,
  toFailure: (cause: unknown) => MediaFailure,
): Promise<Result | undefined> {
  const { Camera: device } = await import('@capacitor/camera');
  try {
    return await request(device);
  } catch (error) {
    if (error instanceof Error && /cancel/i.test(error.message)) return undefined;
    throw toFailure(error);
  }
}

const getFileNameOfCameraResult = ({ uri, webPath = '' }: CameraResult): string =>
  (uri ?? webPath).split('/').at(-1) ?? '';

async function loadFileOfCameraResult(result: CameraResult): Promise<File> {
  try {
    if (!result.webPath) throw new Error('The device hands over no file');
    const content = await (await fetch(result.webPath)).blob();
    return new File([content], getFileNameOfCameraResult(result), { type: content.type });
  } catch (error) {
    throw new MediaFailure('Não foi possível ler o arquivo', { cause: error });
  }
}

/** Safari deletes an element outside the page, with its listeners, unless the app keeps it. */
const openFileInputs = new Set<HTMLInputElement>();

async function chooseFileInBrowser(acceptedTypes: string, fromCamera = false): Promise<File | undefined> {
  return (await chooseFilesInBrowser(acceptedTypes, false, fromCamera))[0];
}

function chooseFilesInBrowser(
  acceptedTypes: string,
  allowsSeveralFiles: boolean,
  fromCamera = false,
): Promise<File[]> {
  const input = document.createElement('input');
  openFileInputs.add(input);
  input.type = 'file';
  input.accept = acceptedTypes;
  input.multiple = allowsSeveralFiles;
  if (fromCamera) input.capture = 'environment';
  return new Promise<File[]>((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    input.click();
  }).finally(() => openFileInputs.delete(input));
}

/** GIF and WebP pictures may be animated. Drawing them on a canvas would keep only the first frame. */
const ANIMATED_PICTURE_TYPE_PATTERN = /^image\/(gif|webp)$/;

/**
 * Scales the picture down by drawing it on a canvas. This also converts formats that not every browser displays, and
 * removes metadata such as the place and the device.
 */
async function scalePictureDownToFit(picture: File, { width, height, quality }: PictureSize): Promise<File> {
  const bitmap = await createImageBitmap(picture).catch((error: unknown) => {
    throw new MediaFailure('Não foi possível ler a imagem', { cause: error });
  });
  const scale = Math.min(width / bitmap.width, height / bitmap.height, 1);
  const animated =
    scale === 1 && ANIMATED_PICTURE_TYPE_PATTERN.test(picture.type) && (await removePictureMetadata(picture));
  if (animated) {
    bitmap.close();
    return animated;
  }
  // JPEG does not support transparency.
  const type = /^image\/(png|gif|webp)$/.test(picture.type) ? 'image/png' : 'image/jpeg';
  return convertCanvasToPictureFile(drawScaledPicture(bitmap, scale), picture.name, type, quality);
}
