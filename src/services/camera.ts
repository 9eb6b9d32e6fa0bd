import { inject, Service } from '@angular/core';
import type { CameraResultType, CameraSource, MediaResult } from '@capacitor/camera';
import { Capacitor } from '@capacitor/core';
import { NativeStore } from '../platform/store';
import { barePicture } from '../records/bare-picture';
import { canvasFile, drawn } from '../records/canvas-file';
import { fileKind } from '../records/file-kind';
import { outcomeOf, Overlays } from './overlays';

/** The box that a picture is scaled down to fit, and the quality (0 to 100) it is then stored with. */
export interface PictureSize {
  width: number;
  height: number;
  quality: number;
}

type GalleryKind = 'pictures' | 'videos' | 'all';

/** A file chosen among several: it is read and scaled down when its turn comes. */
export interface GalleryFile {
  name: string;
  read(): Promise<File>;
}

/** Why there is no picture or clip; the message is a phrase for the user. */
export class MediaFailure extends Error {}

const phrases = {
  camera: ['Não foi possível usar a câmera', 'Permita o uso da câmera nas configurações'],
  microphone: ['Não foi possível usar o microfone', 'Permita o uso do microfone nas configurações'],
};

const refusals = /^(NotAllowedError|OS-PLUG-(CAMR-0003|BARC-0007))$/;

/** A device that was told "no" once may never ask again: then only its settings help. */
export function recordingFailure(cause: unknown, device: keyof typeof phrases = 'camera'): MediaFailure {
  const { name, code, message = '' } = cause as { name?: string; code?: unknown; message?: string };
  const isRefused = [name, code].some((word) => refusals.test(String(word))) || /denied/i.test(message);
  return new MediaFailure(phrases[device][isRefused ? 1 : 0], { cause });
}

/** Where the device keeps who has opened its camera. */
const ASKER = 'cameraAsker';
/** Android may still be at work on the picture when the app is back. */
const PATIENCE = 10_000;

type Taken = Pick<MediaResult, 'uri' | 'webPath'>;

/** The usual size of what is posted. */
export const pictureBox = { width: 720, height: 540 };

const isVideo = (file: File): boolean => fileKind(file) === 'video';

/**
 * Pictures and clips from the camera or the gallery, as files. Each call answers nothing when the user
 * changes their mind, and fails with a `MediaFailure` when the device or the file does not play along.
 */
@Service()
export class Camera {
  private readonly overlays = inject(Overlays);
  private readonly store = inject(NativeStore);
  private readonly isApp = Capacitor.isNativePlatform();
  /** A phone's browser hands over to its camera app; at a desk the camera is shown here. */
  private readonly hasCameraApp = matchMedia('(pointer: coarse)').matches;
  /** One is on screen, or about to be: a double click must not open another. */
  isOpen = false;

  /** `asker` names who gets the picture if Android ends the app meanwhile. */
  async takePicture(size: PictureSize, asker = ''): Promise<File | undefined> {
    const picture = this.isApp
      ? await this.askCamera(asker)
      : this.hasCameraApp
        ? await chooseFile('image/*', true)
        : await this.capture('picture');
    return picture && fit(picture, size);
  }

  /** The picture for which the asker had opened the camera when Android ended the app. */
  async recoverPicture(size: PictureSize, asker: string): Promise<File | undefined> {
    if (Capacitor.getPlatform() !== 'android' || !asker) return undefined;
    if ((await this.store.get<string>(ASKER).catch(() => '')) !== asker) return undefined;
    await this.store.remove(ASKER);
    const { App } = await import('@capacitor/app');
    const result = await new Promise<Taken | undefined>((resolve) => {
      setTimeout(resolve, PATIENCE);
      void App.addListener('appRestoredResult', ({ success, data }) =>
        resolve(success ? (data as Taken) : undefined),
      );
    });
    return result && fit(await readResult(result), size);
  }

  private async askCamera(asker: string): Promise<File | undefined> {
    if (Capacitor.getPlatform() !== 'android')
      return fromDevice((device) => device.takePhoto({ quality: 100 }));
    await this.store.set(ASKER, asker);
    try {
      // The newer `takePhoto` forgets the picture when the app has been ended.
      return await fromDevice((device) =>
        device.getPhoto({
          quality: 100,
          source: 'CAMERA' as CameraSource,
          resultType: 'uri' as CameraResultType,
        }),
      );
    } finally {
      await this.store.remove(ASKER);
    }
  }

  /** One, or as many as are wanted. Pictures are scaled down; videos come as they are. */
  async chooseFromGallery(kind: GalleryKind, size: PictureSize, most = 1): Promise<GalleryFile[]> {
    const { mediaType, accept } = galleries[kind];
    const isMany = most > 1;
    const ready = (file: File) => (isVideo(file) ? file : fit(file, size));
    if (!this.isApp)
      return (await chooseFiles(accept, isMany)).map((file) => ({
        name: file.name,
        read: async () => ready(file),
      }));
    const chosen = await askDevice(
      (device) =>
        // Here 0 means that there is no limit.
        device.chooseFromGallery({
          mediaType,
          allowMultipleSelection: isMany,
          limit: Number.isFinite(most) ? most : 0,
        }),
      (cause) => new MediaFailure('Não foi possível abrir a galeria', { cause }),
    );
    return (chosen?.results ?? []).map((result) => ({
      name: nameOf(result),
      read: async () => ready(await readResult(result)),
    }));
  }

  /** The clip as the device records it. */
  recordVideo(): Promise<File | undefined> {
    if (this.isApp) return fromDevice((device) => device.recordVideo({ isPersistent: false }));
    return this.hasCameraApp ? chooseFile('video/*', true) : this.capture('video');
  }

  /** A spoken message, as the device records it. */
  recordSound(): Promise<File | undefined> {
    return this.capture('sound');
  }

  /** Any file of the device. */
  chooseDocument(): Promise<File | undefined> {
    return chooseFile('');
  }

  private async capture(kind: 'picture' | 'video' | 'sound'): Promise<File | undefined> {
    this.isOpen = true;
    let stream: MediaStream | undefined;
    try {
      stream = await (kind === 'sound' ? openMicrophone() : openCamera(kind === 'video'));
      const { CameraView } = await import('../shared/camera/camera-view');
      const modals = await this.overlays.modals();
      const modal = await modals.create({
        component: CameraView,
        componentProps: { stream, kind },
      });
      return (await outcomeOf<File>(modal)).data;
    } finally {
      this.isOpen = false;
      for (const track of stream?.getTracks() ?? []) track.stop();
    }
  }
}

/** What the camera sees; a phone's at its back where that matters. */
export async function openCamera(withSound: boolean, facingMode?: 'environment'): Promise<MediaStream> {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices();
    return await navigator.mediaDevices.getUserMedia({
      video: { width: { ideal: 1280 }, height: { ideal: 720 }, facingMode },
      audio: withSound && devices.some(({ kind }) => kind === 'audioinput'),
    });
  } catch (error) {
    throw recordingFailure(error);
  }
}

async function openMicrophone(): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getUserMedia({ audio: true });
  } catch (error) {
    throw recordingFailure(error, 'microphone');
  }
}

const galleries = {
  pictures: { mediaType: 0, accept: 'image/*' },
  videos: { mediaType: 1, accept: 'video/*' },
  all: { mediaType: 2, accept: 'image/*,video/*' },
};

type Device = (typeof import('@capacitor/camera'))['Camera'];

async function fromDevice(ask: (device: Device) => Promise<Taken>): Promise<File | undefined> {
  const result = await askDevice(ask, recordingFailure);
  return result && readResult(result);
}

/** Nothing when the user changes their mind. */
async function askDevice<Result>(
  ask: (device: Device) => Promise<Result>,
  failure: (cause: unknown) => MediaFailure,
): Promise<Result | undefined> {
  const { Camera: device } = await import('@capacitor/camera');
  try {
    return await ask(device);
  } catch (error) {
    if (error instanceof Error && /cancel/i.test(error.message)) return undefined;
    throw failure(error);
  }
}

const nameOf = ({ uri, webPath = '' }: Taken): string => (uri ?? webPath).split('/').at(-1) ?? '';

async function readResult(result: Taken): Promise<File> {
  try {
    if (!result.webPath) throw new Error('The device hands over no file');
    const content = await (await fetch(result.webPath)).blob();
    return new File([content], nameOf(result), { type: content.type });
  } catch (error) {
    throw new MediaFailure('Não foi possível ler o arquivo', { cause: error });
  }
}

async function chooseFile(accept: string, fromCamera = false): Promise<File | undefined> {
  return (await chooseFiles(accept, false, fromCamera))[0];
}

function chooseFiles(accept: string, isMany: boolean, fromCamera = false): Promise<File[]> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  input.multiple = isMany;
  if (fromCamera) input.capture = 'environment';
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    input.click();
  });
}

/** Drawn anew they would stand still. */
const MAY_MOVE = /^image\/(gif|webp)$/;

/** Drawn anew, a picture can be seen everywhere, and tells nobody where it was taken and with whose device. */
async function fit(picture: File, { width, height, quality }: PictureSize): Promise<File> {
  const bitmap = await createImageBitmap(picture).catch((error: unknown) => {
    throw new MediaFailure('Não foi possível ler a imagem', { cause: error });
  });
  const scale = Math.min(width / bitmap.width, height / bitmap.height, 1);
  const moving = scale === 1 && MAY_MOVE.test(picture.type) && (await barePicture(picture));
  if (moving) {
    bitmap.close();
    return moving;
  }
  // Transparency survives only as PNG.
  const type = /^image\/(png|gif|webp)$/.test(picture.type) ? 'image/png' : 'image/jpeg';
  return canvasFile(drawn(bitmap, scale), picture.name, type, quality);
}
