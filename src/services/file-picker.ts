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
  /** What is offered, in this order; a single source is not asked about. */
  sources?: readonly Source[];
  heading?: string;
  /**
   * The gallery also offers videos; the source "videos" offers nothing else, and converts them. Clean ones look as they
   * did, and no longer say where they were recorded and with whose device.
   */
  videos?: 'as they are' | 'clean' | 'converted';
  galleryText?: string;
  /** What is said when a recording ends without a clip. */
  noClip?: string;
  /** The box that pictures are scaled down to fit. */
  size?: { width: number; height: number };
  /** Of the stored pictures, 0 to 100. */
  quality?: number;
  /** Of those from the gallery, where it differs. */
  galleryQuality?: number;
  /** How many files can be chosen at once, where that can be more than one. */
  most?: number;
  /** Names who can `recover` the picture if the phone ends the app while its camera is open. */
  asker?: string;
}

interface ChosenFile<Answer> extends GalleryFile {
  /** Ready to be sent; nothing when it can't be read, of which the user is told. */
  prepare(): Promise<Upload<Answer> | undefined>;
}

const sizeOf = ({ size = pictureBox, quality = 100 }: FileChoice): PictureSize => ({ ...size, quality });

const oneOf = (file?: File): GalleryFile[] =>
  file ? [{ name: file.name, read: () => Promise.resolve(file) }] : [];

/** Lets the user take, record or choose a file, and says why there is none. */
@Service()
export class FilePicker {
  private readonly camera = inject(Camera);
  private readonly choices = inject(Choices);
  private readonly messages = inject(Messages);
  private readonly uploader = inject(Uploader);

  /** The file, ready to be sent; nothing when the user changes their mind. */
  async choose<Answer = FileTO>(choice: FileChoice = {}): Promise<Upload<Answer> | undefined> {
    const [file] = await this.chooseSeveral<Answer>({ ...choice, most: 1 });
    return file?.prepare();
  }

  /** The picture that was taken while the phone had ended the app. */
  async recover<Answer = FileTO>(
    choice: FileChoice & { asker: string },
  ): Promise<Upload<Answer> | undefined> {
    try {
      const picture = await this.camera.recoverPicture(sizeOf(choice), choice.asker);
      return picture && this.prepare(picture, 'camera', choice);
    } catch (error) {
      return this.explain(error);
    }
  }

  /** The gallery lets the user choose several files; each is still to be read. */
  async chooseSeveral<Answer = FileTO>(choice: FileChoice): Promise<ChosenFile<Answer>[]> {
    const source = await this.chooseSource(choice);
    if (!source || this.camera.isOpen) return [];
    try {
      const files = await this.take(source, choice);
      if (!files.length && source === 'clip' && choice.noClip)
        void this.messages.presentToast(choice.noClip, 'danger');
      return files.slice(0, choice.most).map((file) => ({
        ...file,
        prepare: () =>
          file.read().then(
            (content) => this.prepare<Answer>(content, source, choice),
            (error: unknown) => this.explain(error),
          ),
      }));
    } catch (error) {
      this.explain(error);
      return [];
    }
  }

  private async chooseSource(choice: FileChoice): Promise<Source | undefined> {
    const { sources = ['camera', 'gallery'], heading = 'Escolha uma opção' } = choice;
    const offers: Record<Source, { text: string; icon: string }> = {
      camera: { text: 'Tirar Foto', icon: 'camera' },
      gallery: { text: choice.galleryText ?? 'Escolher na Galeria', icon: 'images' },
      videos: { text: choice.galleryText ?? 'Escolher na Galeria', icon: 'images' },
      clip: { text: 'Gravar Vídeo', icon: 'videocam' },
      sound: { text: 'Gravar Áudio', icon: 'mic' },
      document: { text: 'Escolher Documento', icon: 'document' },
    };
    return sources.length > 1
      ? this.choices.choose(
          sources.map((value) => ({ ...offers[value], value })),
          heading,
        )
      : sources[0];
  }

  private prepare<Answer>(file: File, source: Source, { videos }: FileChoice): Upload<Answer> {
    const upload = this.uploader.prepare<Answer>(file);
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

  private async take(source: Source, choice: FileChoice): Promise<GalleryFile[]> {
    const size = sizeOf(choice);
    const { galleryQuality = size.quality } = choice;
    switch (source) {
      case 'gallery':
        return this.camera.chooseFromGallery(
          choice.videos ? 'all' : 'pictures',
          { ...size, quality: galleryQuality },
          choice.most ?? Infinity,
        );
      case 'videos':
        return this.camera.chooseFromGallery('videos', size);
      case 'camera':
        return oneOf(await this.camera.takePicture(size, choice.asker));
      case 'clip':
        return oneOf(await this.camera.recordVideo());
      case 'sound':
        return oneOf(await this.camera.recordSound());
      case 'document':
        return oneOf(await this.camera.chooseDocument());
    }
  }
}
