import { inject, Service } from '@angular/core';
import { addIcons } from 'ionicons';
import { camera, document, images, mic, videocam } from 'ionicons/icons';
import type { FileTO } from '../records/records';
import { Camera, type GalleryFile, MediaFailure, pictureBox, type PictureSize } from './camera';
import { Choices } from './choices';
import { Messages } from './messages';
import { type Upload, Uploader } from './uploader';

addIcons({ camera, document, images, mic, videocam });

type Source = 'camera' | 'gallery' | 'videos' | 'clip' | 'sound' | 'document';

export interface FileChoice {
  /** Where the file can come from, in the order of the menu. With a single source, no menu appears. */
  sources?: readonly Source[];
  heading?: string;
  /**
   * Offers videos in the gallery, too. "clean" removes metadata such as the place and the device, "converted" also
   * makes the file smaller and playable everywhere. The source "videos" offers only videos, and always converts them.
   */
  videos?: 'as they are' | 'clean' | 'converted';
  galleryText?: string;
  /** The error message if the user ends the camera without a video. */
  noClip?: string;
  /** Pictures are scaled down to fit into this box. */
  size?: { width: number; height: number };
  /** The quality of the stored pictures, 0 to 100. */
  quality?: number;
  /** The quality of pictures from the gallery, if it differs. */
  galleryQuality?: number;
  /** The highest number of files that the user can choose at once. */
  most?: number;
  /**
   * Names the form or field that needs the picture. If Android closes the app while the camera is open, `recover`
   * returns the picture for the same `asker`.
   */
  asker?: string;
}

interface ChosenFile<StoredFile> extends GalleryFile {
  /** Reads the file and prepares its upload. If the file can't be read, shows an error and returns undefined. */
  prepare(): Promise<Upload<StoredFile> | undefined>;
}

const sizeOf = ({ size = pictureBox, quality = 100 }: FileChoice): PictureSize => ({ ...size, quality });

const oneOf = (file?: File): GalleryFile[] =>
  file ? [{ name: file.name, read: () => Promise.resolve(file) }] : [];

/** Lets the user take, record or choose files to upload. Shows an error if that fails. */
@Service()
export class FilePicker {
  private readonly camera = inject(Camera);
  private readonly choices = inject(Choices);
  private readonly messages = inject(Messages);
  private readonly uploader = inject(Uploader);

  /** Returns undefined if the user cancels. */
  async choose<StoredFile = FileTO>(options: FileChoice = {}): Promise<Upload<StoredFile> | undefined> {
    const [file] = await this.chooseSeveral<StoredFile>({ ...options, most: 1 });
    return file?.prepare();
  }

  /** Returns the picture that the user took while Android had closed the app. */
  async recover<StoredFile = FileTO>(
    options: FileChoice & { asker: string },
  ): Promise<Upload<StoredFile> | undefined> {
    try {
      const picture = await this.camera.recoverPicture(sizeOf(options), options.asker);
      return picture && this.prepare(picture, 'camera', options);
    } catch (error) {
      return this.explain(error);
    }
  }

  /**
   * Lets the user choose several files from the gallery, or one from another source. `prepare` then reads each file.
   */
  async chooseSeveral<StoredFile = FileTO>(options: FileChoice): Promise<ChosenFile<StoredFile>[]> {
    const source = await this.chooseSource(options);
    if (!source || this.camera.isOpen) return [];
    try {
      const files = await this.take(source, options);
      if (!files.length && source === 'clip' && options.noClip)
        void this.messages.presentToast(options.noClip, 'danger');
      return files.slice(0, options.most).map((file): ChosenFile<StoredFile> => ({
        ...file,
        prepare: () =>
          file.read().then(
            (content) => this.prepare<StoredFile>(content, source, options),
            (error: unknown) => this.explain(error),
          ),
      }));
    } catch (error) {
      this.explain(error);
      return [];
    }
  }

  private async chooseSource(options: FileChoice): Promise<Source | undefined> {
    const { sources = ['camera', 'gallery'], heading = 'Escolha uma opção' } = options;
    const menuItems: Record<Source, { text: string; icon: string }> = {
      camera: { text: 'Tirar Foto', icon: 'camera' },
      gallery: { text: options.galleryText ?? 'Escolher na Galeria', icon: 'images' },
      videos: { text: options.galleryText ?? 'Escolher na Galeria', icon: 'images' },
      clip: { text: 'Gravar Vídeo', icon: 'videocam' },
      sound: { text: 'Gravar Áudio', icon: 'mic' },
      document: { text: 'Escolher Documento', icon: 'document' },
    };
    return sources.length > 1
      ? this.choices.choose(
          sources.map((value) => ({ ...menuItems[value], value })),
          heading,
        )
      : sources[0];
  }

  private prepare<StoredFile>(file: File, source: Source, { videos }: FileChoice): Upload<StoredFile> {
    const upload = this.uploader.prepare<StoredFile>(file);
    const isConverted = source === 'clip' || source === 'sound' || source === 'videos';
    if (isConverted || (upload.kind === 'video' && videos === 'converted')) void upload.convert();
    else if (upload.kind === 'video' && videos === 'clean') void upload.clean();
    return upload;
  }

  private explain(error: unknown): undefined {
    console.error(error);
    const phrase = error instanceof MediaFailure ? error.message : 'Não foi possível ler o arquivo';
    void this.messages.presentToast(phrase, 'danger');
  }

  private async take(source: Source, options: FileChoice): Promise<GalleryFile[]> {
    const size = sizeOf(options);
    const { galleryQuality = size.quality } = options;
    switch (source) {
      case 'gallery':
        return this.camera.chooseFromGallery(
          options.videos ? 'all' : 'pictures',
          { ...size, quality: galleryQuality },
          options.most ?? Infinity,
        );
      case 'videos':
        return this.camera.chooseFromGallery('videos', size);
      case 'camera':
        return oneOf(await this.camera.takePicture(size, options.asker));
      case 'clip':
        return oneOf(await this.camera.recordVideo());
      case 'sound':
        return oneOf(await this.camera.recordSound());
      case 'document':
        return oneOf(await this.camera.chooseDocument());
    }
  }
}
