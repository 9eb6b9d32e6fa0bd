import { effect, inject, Service } from '@angular/core';
import { addIcons } from 'ionicons';
import { camera, document, images, mic, videocam } from 'ionicons/icons';
import type { FileTO } from '../../records/records';
import { Choices } from '../overlays/choices';
import { Messages } from '../overlays/messages';
import { Camera, DEFAULT_PICTURE_SIZE, type GalleryFile, MediaFailure, type PictureSize } from './camera';
import { type Upload, Uploader } from './uploader';

addIcons({ camera, document, images, mic, videocam });

type FileSource = 'camera' | 'gallery' | 'videos' | 'clip' | 'sound' | 'document';

export interface FilePickerOptions {
  /**
   * Where the file can come from, in the order of the menu. With a single source, no menu appears. "videos" is the
   * gallery without its pictures, and always makes the videos smaller and playable everywhere.
   */
  sources?: readonly FileSource[];
  heading?: string;
  /**
   * If set, the user can choose videos from the gallery, not only pictures. "clean" removes metadata such as the place
   * and the device from a video. "converted" also makes the video smaller and playable everywhere.
   */
  videos?: 'as they are' | 'clean' | 'converted';
  galleryText?: string;
  /** The error message if the user closes the camera without recording a video. */
  noVideoError?: string;
  /** Pictures are scaled down to fit into this box. */
  size?: { width: number; height: number };
  /** The quality of the stored pictures, 0 to 100. */
  quality?: number;
  /** The quality of pictures from the gallery, if it differs from `quality`. */
  galleryQuality?: number;
  /** The highest number of files that the user can choose at once. */
  maxFiles?: number;
  /**
   * Names the record or field that needs the picture. If Android closes the app while the camera is open,
   * `recoverPictureAfterRestart` returns the picture after the restart.
   */
  recoveryKey?: string;
}

type RecoverableOptions = FilePickerOptions & { recoveryKey: string };

export interface ChosenFile<StoredFile = FileTO> extends GalleryFile {
  /** Reads the file and prepares its upload. If the file can't be read, shows an error and returns undefined. */
  createUpload(): Promise<Upload<StoredFile> | undefined>;
}

const toPictureSize = ({ size = DEFAULT_PICTURE_SIZE, quality = 100 }: FilePickerOptions): PictureSize => ({
  ...size,
  quality,
});

const toGalleryFiles = (file?: File): GalleryFile[] =>
  file ? [{ name: file.name, read: () => Promise.resolve(file) }] : [];

/** Lets the user take a picture, record a video or sound, or choose files. Shows an error if a file can't be read. */
@Service()
export class FilePicker {
  private readonly camera = inject(Camera);
  private readonly choices = inject(Choices);
  private readonly messages = inject(Messages);
  private readonly uploader = inject(Uploader);

  /** Returns undefined if the user cancels. */
  async chooseFileToUpload<StoredFile = FileTO>(
    options: FilePickerOptions = {},
  ): Promise<Upload<StoredFile> | undefined> {
    const [file] = await this.chooseFilesToUpload<StoredFile>({ ...options, maxFiles: 1 });
    return file?.createUpload();
  }

  /** Returns the picture if Android closed the app while the user was taking it. Otherwise returns an empty list. */
  async recoverPictureAfterRestart<StoredFile = FileTO>(
    options: RecoverableOptions,
  ): Promise<ChosenFile<StoredFile>[]> {
    try {
      const picture = await this.camera.recoverPictureAfterRestart(
        toPictureSize(options),
        options.recoveryKey,
      );
      return toGalleryFiles(picture).map((file) => this.toChosenFile(file, 'camera', options));
    } catch (error) {
      this.showFileError(error);
      return [];
    }
  }

  /** Lets the user choose several files from the gallery, or one file from another source. */
  async chooseFilesToUpload<StoredFile = FileTO>(
    options: FilePickerOptions,
  ): Promise<ChosenFile<StoredFile>[]> {
    const { sources = ['camera', 'gallery'] } = options;
    if (sources.length === 1) return this.chooseFilesFromSource(sources[0], options);
    let files = undefined as Promise<ChosenFile<StoredFile>[]> | undefined;
    await this.letUserChooseFileSource(sources, options, (source) => {
      files ??= this.chooseFilesFromSource(source, options);
    });
    return files ?? [];
  }

  private async chooseFilesFromSource<StoredFile>(
    source: FileSource,
    options: FilePickerOptions,
  ): Promise<ChosenFile<StoredFile>[]> {
    if (this.camera.isCameraDialogOpen) return [];
    try {
      const files = await this.getFilesFromSource(source, options);
      if (!files.length && source === 'clip' && options.noVideoError)
        void this.messages.presentToast(options.noVideoError, 'danger');
      return files.slice(0, options.maxFiles).map((file) => this.toChosenFile(file, source, options));
    } catch (error) {
      this.showFileError(error);
      return [];
    }
  }

  private toChosenFile<StoredFile>(
    file: GalleryFile,
    source: FileSource,
    options: FilePickerOptions,
  ): ChosenFile<StoredFile> {
    return {
      ...file,
      createUpload: () =>
        file.read().then(
          (content) => this.createUploadAndConvertFile<StoredFile>(content, source, options),
          (error: unknown) => this.showFileError(error),
        ),
    };
  }

  private async letUserChooseFileSource(
    sources: readonly FileSource[],
    { heading = 'Escolha uma opção', galleryText = 'Escolher na Galeria' }: FilePickerOptions,
    onTap: (source: FileSource) => void,
  ): Promise<void> {
    const menuItems: Record<FileSource, { text: string; icon: string }> = {
      camera: { text: 'Tirar Foto', icon: 'camera' },
      gallery: { text: galleryText, icon: 'images' },
      videos: { text: galleryText, icon: 'images' },
      clip: { text: 'Gravar Vídeo', icon: 'videocam' },
      sound: { text: 'Gravar Áudio', icon: 'mic' },
      document: { text: 'Escolher Documento', icon: 'document' },
    };
    await this.choices.letUserChoose(
      sources.map((value) => ({ ...menuItems[value], value })),
      heading,
      onTap,
    );
  }

  private createUploadAndConvertFile<StoredFile>(
    file: File,
    source: FileSource,
    { videos }: FilePickerOptions,
  ): Upload<StoredFile> {
    const upload = this.uploader.createUpload<StoredFile>(file);
    const isConverted = source === 'clip' || source === 'sound' || source === 'videos';
    if (isConverted || (upload.kind === 'video' && videos === 'converted'))
      void upload.convertToPlayableFormat();
    else if (upload.kind === 'video' && videos === 'clean') void upload.removeVideoMetadata();
    return upload;
  }

  private showFileError(error: unknown): undefined {
    console.error(error);
    const phrase = error instanceof MediaFailure ? error.message : 'Não foi possível ler o arquivo';
    void this.messages.presentToast(phrase, 'danger');
  }

  private async getFilesFromSource(source: FileSource, options: FilePickerOptions): Promise<GalleryFile[]> {
    const size = toPictureSize(options);
    const { galleryQuality = size.quality } = options;
    switch (source) {
      case 'gallery':
        return this.camera.chooseFilesFromGallery(
          options.videos ? 'all' : 'pictures',
          { ...size, quality: galleryQuality },
          options.maxFiles ?? Infinity,
        );
      case 'videos':
        return this.camera.chooseFilesFromGallery('videos', size);
      case 'camera':
        return toGalleryFiles(await this.camera.takePicture(size, options.recoveryKey));
      case 'clip':
        return toGalleryFiles(await this.camera.recordVideo());
      case 'sound':
        return toGalleryFiles(await this.camera.recordSound());
      case 'document':
        return toGalleryFiles(await this.camera.chooseDocument());
    }
  }
}

/**
 * Creates the function with which a button lets the user choose files. `addFiles` receives the chosen files.
 *
 * Android may close the app while the user takes a picture. `addFiles` then receives the picture as soon as the user
 * opens the page again. `getOptions` returns undefined until the page can accept files.
 */
export function createFileChooser(
  getOptions: () => RecoverableOptions | undefined,
  addFiles: (files: ChosenFile[]) => unknown,
): () => Promise<void> {
  const picker = inject(FilePicker);
  const addFilesIfAny = async (files: ChosenFile[]) => {
    if (files.length) await addFiles(files);
  };
  const recovery = effect(() => {
    const options = getOptions();
    if (!options) return;
    recovery.destroy();
    void picker.recoverPictureAfterRestart(options).then(addFilesIfAny);
  });
  return async () => {
    const options = getOptions();
    if (options) await addFilesIfAny(await picker.chooseFilesToUpload(options));
  };
}
