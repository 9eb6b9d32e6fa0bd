import { inject, Service } from '@angular/core';
import { addIcons } from 'ionicons';
import { camera, document, images, mic, videocam } from 'ionicons/icons';
import { Camera, MediaFailure } from '../platform/camera';
import type { FileTO } from '../shared/records';
import { Choices } from './choices';
import { Messages } from './messages';
import { type Upload, Uploader } from './uploader';

addIcons({ camera, document, images, mic, videocam });

type Source = 'camera' | 'gallery' | 'clip' | 'sound' | 'document';

export interface FileChoice {
  /** What is offered, in this order; a single source is not asked about. */
  sources?: readonly Source[];
  heading?: string;
  /** The gallery also offers videos. */
  videos?: 'as they are' | 'converted';
  galleryText?: string;
  /** What is said when a recording ends without a clip. */
  noClip?: string;
  /** Of the stored pictures, 0 to 100. */
  quality?: number;
}

/** Lets the user take, record or choose a file, and says why there is none. */
@Service()
export class FilePicker {
  private readonly camera = inject(Camera);
  private readonly choices = inject(Choices);
  private readonly messages = inject(Messages);
  private readonly uploader = inject(Uploader);

  /** The file, ready to be sent; nothing when the user changes their mind. */
  async choose<Answer = FileTO>(choice: FileChoice = {}): Promise<Upload<Answer> | undefined> {
    const { sources = ['camera', 'gallery'], heading = 'Escolha uma opção' } = choice;
    const offers: Record<Source, { text: string; icon: string }> = {
      camera: { text: 'Tirar Foto', icon: 'camera' },
      gallery: { text: choice.galleryText ?? 'Escolher na Galeria', icon: 'images' },
      clip: { text: 'Gravar Vídeo', icon: 'videocam' },
      sound: { text: 'Gravar Áudio', icon: 'mic' },
      document: { text: 'Escolher Documento', icon: 'document' },
    };
    const source =
      sources.length > 1
        ? await this.choices.choose(
            sources.map((value) => ({ ...offers[value], value })),
            heading,
          )
        : sources[0];
    if (!source) return undefined;
    try {
      const file = await this.take(source, choice);
      if (!file) {
        if (source === 'clip' && choice.noClip) void this.messages.presentToast(choice.noClip, 'danger');
        return undefined;
      }
      const upload = this.uploader.prepare<Answer>(file);
      const isRecorded = source === 'clip' || source === 'sound';
      if (isRecorded || (upload.kind === 'video' && choice.videos === 'converted')) void upload.convert();
      return upload;
    } catch (error) {
      console.error(error);
      const phrase = error instanceof MediaFailure ? error.message : 'Não foi possível ler o arquivo';
      void this.messages.presentToast(phrase, 'danger');
      return undefined;
    }
  }

  private take(source: Source, { videos, quality = 100 }: FileChoice): Promise<File | undefined> {
    const size = { width: 720, height: 540, quality };
    switch (source) {
      case 'camera':
        return this.camera.takePicture(size);
      case 'gallery':
        return this.camera.chooseFromGallery(videos ? 'all' : 'pictures', size);
      case 'clip':
        return this.camera.recordVideo();
      case 'sound':
        return this.camera.recordSound();
      case 'document':
        return this.camera.chooseDocument();
    }
  }
}
