import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { Camera, isVideo, MediaFailure } from '../../../platform/camera';
import { path } from '../../../services/api';
import { reasonOr } from '../../../services/busy';
import { type Upload, Uploader } from '../../../services/uploader';
import { Messages } from '../../../services/messages';
import { VideoConverter } from '../../../services/video-converter';

/** The photo or video of a post in preparation: chosen, made ready, and sent once the post exists. */
@Injectable()
export class PostMedia {
  private readonly camera = inject(Camera);
  private readonly converter = inject(VideoConverter);
  private readonly uploader = inject(Uploader);
  private readonly messages = inject(Messages);

  readonly kind = signal<'photo' | 'video' | undefined>(undefined);
  /** Address of the photo, or of the video's still picture. */
  readonly preview = signal<string | undefined>(undefined);
  /** A file is being chosen or made ready. */
  readonly choosing = signal(false);
  readonly transcoding = signal(false);
  readonly percentage = computed(() => this.upload()?.percentage() ?? this.converted());

  private readonly file = signal<File | undefined>(undefined);
  private readonly converted = signal(0);
  private readonly upload = signal<Upload<unknown> | undefined>(undefined);
  private readonly closing = new AbortController();

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.closing.abort();
      URL.revokeObjectURL(this.preview() ?? '');
    });
  }

  showGallery(): Promise<void> {
    return this.choose(async () => {
      const file = await this.camera.chooseFromGallery('all');
      if (file && isVideo(file)) await this.transcodeVideo(file);
      else if (file) this.keep('photo', file);
    });
  }

  takeAPic(): Promise<void> {
    return this.choose(async () => {
      const picture = await this.camera.takePicture();
      if (picture) this.keep('photo', picture);
    });
  }

  recordVideo(): Promise<void> {
    return this.choose(async () => {
      const clip = await this.camera.recordVideo();
      if (!clip) throw new MediaFailure('Erro ao enviar arquivo');
      await this.transcodeVideo(clip);
    });
  }

  /** Sends the file to its post; can be repeated. Answers whether it is there. */
  async sendTo(postId: number): Promise<boolean> {
    const file = this.file();
    if (!file) return false;
    const name = this.kind() === 'video' ? 'video.mp4' : 'default_user.jpg';
    const upload = this.uploader.prepare(path`/storage/upload/nuvraMedia/${postId}`, file, name);
    this.upload.set(upload);
    const outcome = await upload.send();
    if (upload.state() === 'failed' && !outcome.ok)
      this.complain(reasonOr('Erro ao enviar arquivo')(outcome.error));
    return outcome.ok;
  }

  cancelUpload(): void {
    this.upload()?.cancel();
  }

  private async choose(source: () => Promise<void>): Promise<void> {
    this.choosing.set(true);
    try {
      await source();
    } catch (error) {
      console.error(error);
      this.complain(error instanceof MediaFailure ? error.message : 'Erro ao enviar arquivo');
    } finally {
      this.choosing.set(false);
    }
  }

  private async transcodeVideo(clip: File): Promise<void> {
    const { signal } = this.closing;
    this.kind.set('video');
    this.transcoding.set(true);
    try {
      const progress = (percentage: number) => this.converted.set(percentage);
      const { video, thumbnail } = await this.converter.convert(clip, { progress, signal });
      this.keep('video', video, thumbnail);
    } catch (error) {
      this.kind.set(undefined);
      if (!signal.aborted) throw new MediaFailure('Transcode Error', { cause: error });
    } finally {
      this.transcoding.set(false);
    }
  }

  private keep(kind: 'photo' | 'video', file: File, picture: Blob = file): void {
    this.kind.set(kind);
    this.file.set(file);
    this.preview.set(URL.createObjectURL(picture));
    this.converted.set(100);
  }

  private complain(phrase: string): void {
    void this.messages.presentToast(phrase, 'danger');
  }
}
