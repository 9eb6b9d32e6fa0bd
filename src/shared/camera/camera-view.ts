import { Component, DestroyRef, type ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { mic } from 'ionicons/icons';
import { convertCanvasToPictureFile } from '../../services/files/canvas-file';
import { ui } from '../ui';

addIcons({ mic });

/**
 * The camera preview with a button that takes a photo or records a video. For sound recordings, a microphone icon
 * replaces the preview.
 */
@Component({
  selector: 'app-camera-view',
  imports: [ui, TranslatePipe],
  template: `
    @if (kind() === 'sound') {
      <div class="sound" [class.on]="mediaRecorder()"><ion-icon name="mic" aria-hidden="true" /></div>
    } @else {
      <video #screen [srcObject]="stream()" autoplay playsinline muted></video>
    }
    <footer>
      <ion-button fill="clear" color="light" (click)="modals.dismiss()">
        {{ 'Cancelar' | translate }}
      </ion-button>
      <button
        type="button"
        class="shutter"
        [class.clip]="kind() !== 'picture'"
        [class.recording]="mediaRecorder()"
        [attr.aria-label]="(mediaRecorder() ? 'Parar' : buttonLabels[kind()]) | translate"
        (click)="takePictureOrToggleRecording()"
      ></button>
      <time role="timer">
        @if (mediaRecorder()) {
          {{ recordedTimeText() }}
        }
      </time>
    </footer>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: #000;
      color: #fff;
    }
    video {
      flex: 1;
      min-height: 0;
      width: 100%;
      object-fit: contain;
    }
    .sound {
      flex: 1;
      display: grid;
      place-content: center;
      font-size: 7rem;
      opacity: 0.6;
    }
    .sound.on {
      opacity: 1;
    }
    footer {
      display: grid;
      grid-template-columns: 1fr auto 1fr;
      align-items: center;
      padding: 16px max(16px, var(--ion-safe-area-right)) max(16px, var(--ion-safe-area-bottom))
        max(16px, var(--ion-safe-area-left));
    }
    ion-button {
      justify-self: start;
    }
    time {
      justify-self: end;
      padding-inline-end: 12px;
      font-variant-numeric: tabular-nums;
    }
    .shutter {
      width: 68px;
      height: 68px;
      border: 4px solid #fff;
      border-radius: 50%;
      background: #fff content-box;
      padding: 4px;
      transition: padding 0.2s;
    }
    .shutter:focus-visible {
      outline: 3px solid var(--ion-color-primary-tint);
      outline-offset: 3px;
    }
    .clip {
      background-color: #e5383b;
    }
    .recording {
      padding: 16px;
    }
  `,
})
export class CameraView {
  readonly stream = input.required<MediaStream>();
  readonly kind = input.required<'picture' | 'video' | 'sound'>();
  protected readonly buttonLabels = { picture: 'Tirar Foto', video: 'Gravar Vídeo', sound: 'Gravar Áudio' };

  private readonly destroyRef = inject(DestroyRef);
  protected readonly modals = inject(ModalController);
  protected readonly mediaRecorder = signal<MediaRecorder | undefined>(undefined);
  protected readonly recordedTimeText = signal('00:00');
  private readonly videoElement = viewChild<ElementRef<HTMLVideoElement>>('screen');
  private recordedTimeTimer?: ReturnType<typeof setInterval>;

  constructor() {
    this.destroyRef.onDestroy(() => clearInterval(this.recordedTimeTimer));
  }

  protected takePictureOrToggleRecording(): void {
    if (this.kind() === 'picture') void this.takePicture();
    else if (this.mediaRecorder()) this.mediaRecorder()?.stop();
    else this.startRecording();
  }

  private async takePicture(): Promise<void> {
    const video = this.videoElement()?.nativeElement;
    if (!video?.videoWidth) return;
    const canvas = document.createElement('canvas');
    canvas.width = video.videoWidth;
    canvas.height = video.videoHeight;
    canvas.getContext('2d')?.drawImage(video, 0, 0);
    await this.modals.dismiss(await convertCanvasToPictureFile(canvas, 'foto.jpg', 'image/jpeg', 100));
  }

  private startRecording(): void {
    const recorder = new MediaRecorder(this.stream());
    const chunks: Blob[] = [];
    recorder.addEventListener('dataavailable', ({ data }) => chunks.push(data));
    recorder.addEventListener('stop', () => {
      // If the user has already closed this dialog, `dismiss` would close another dialog.
      if (this.destroyRef.destroyed) return;
      // The recorder's own `mimeType` is empty in Firefox once it has stopped.
      const type = chunks[0].type.split(';')[0];
      void this.modals.dismiss(new File(chunks, `${this.kind()}.${type.split('/')[1]}`, { type }));
    });
    recorder.start();
    this.mediaRecorder.set(recorder);
    const startedAt = Date.now();
    this.recordedTimeTimer = setInterval(() => {
      const seconds = Math.floor((Date.now() - startedAt) / 1_000);
      this.recordedTimeText.set(
        [seconds / 60, seconds % 60].map((n) => String(Math.floor(n)).padStart(2, '0')).join(':'),
      );
    }, 250);
  }
}
