import {
  afterNextRender,
  ChangeDetectorRef,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { play } from 'ionicons/icons';
import { Messages } from '../../services/messages';
import { Glyph } from '../glyph';
import { playingAddress } from './playing-address';

/** How long a video must be in sight: loading it costs more than a frame's time, and most only go by. */
const REST = 600;

/**
 * An MP4 video with its still picture. It stops where nobody could silence it: in a list once it is out of sight, else
 * only under another screen, as people read and write below it.
 */
@Component({
  selector: 'app-video-player',
  imports: [Glyph, TranslatePipe],
  template: `
    @if (poster() && !isStarted()) {
      <img [src]="poster()" alt="" decoding="async" />
    }
    @if (isWanted()) {
      <video
        #video
        [src]="source()"
        [attr.aria-label]="'Vídeo' | translate"
        [poster]="poster() ?? ''"
        [controls]="isStarted()"
        playsinline
        preload="auto"
        (play)="start(video)"
        (playing)="played.emit()"
        (ended)="repeat(video)"
        (error)="fail()"
      ></video>
    }
    @if (!isStarted()) {
      <button type="button" [attr.aria-label]="'Reproduzir vídeo' | translate" (click)="play($event)">
        <span><app-glyph [icon]="icon" /></span>
      </button>
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
      width: 100%;
      aspect-ratio: 4 / 3;
      max-height: var(--photo-height);
      background: #10151f;
    }
    img,
    video {
      position: absolute;
      width: 100%;
      height: 100%;
      object-fit: contain;
    }
    button {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      width: 100%;
    }
    span {
      width: 72px;
      height: 72px;
      display: grid;
      place-items: center;
      border-radius: 50%;
      background: rgb(16 21 31 / 62%);
      color: #fff;
      font-size: 2.125rem;
    }
    app-glyph {
      margin-left: 5px;
    }
  `,
})
export class VideoPlayer {
  readonly address = input<string>();
  readonly poster = input<string>();
  readonly loop = input(false);
  /** The picture moves, for the first time or again. */
  readonly played = output();

  protected readonly icon = play;
  /** It stays in sight, or shall play: only then is there more than its still picture. */
  protected readonly isWanted = signal(false);
  /** Its user has the video's own controls. */
  protected readonly isStarted = signal(false);
  private readonly video = viewChild<ElementRef<HTMLVideoElement>>('video');
  protected readonly source = playingAddress(this.address, this.video);
  private readonly view = inject(ChangeDetectorRef);
  private readonly messages = inject(Messages);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let rest: ReturnType<typeof setTimeout>;
    const sight = new IntersectionObserver((changes) => {
      const video = this.video()?.nativeElement;
      clearTimeout(rest);
      if (changes.at(-1)?.isIntersecting) rest = setTimeout(() => this.isWanted.set(true), REST);
      else if (document.pictureInPictureElement !== video) video?.pause();
    });
    afterNextRender(() =>
      sight.observe(host.closest('app-virtual-rows app-video-player, .ion-page') ?? host),
    );
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(rest);
      sight.disconnect();
    });
  }

  /** Plays without a tap on the video itself, where the device allows that. */
  begin(): void {
    this.isWanted.set(true);
    // Phones let a video speak only at the user's tap itself.
    this.view.detectChanges();
    this.video()?.nativeElement.play().catch(console.error);
  }

  protected play(event: Event): void {
    event.stopPropagation();
    this.begin();
  }

  protected start(video: HTMLVideoElement): void {
    const hasFocus = video.parentElement?.matches(':focus-within');
    this.isStarted.set(true);
    // The keys that have started it pause it, too.
    this.view.detectChanges();
    if (hasFocus) video.focus({ preventScroll: true });
  }

  /** Who reads what stands below it has heard it. */
  protected repeat(video: HTMLVideoElement): void {
    const { top, bottom } = video.getBoundingClientRect();
    if (this.loop() && bottom > 0 && top < innerHeight) void video.play();
  }

  /** The file does not come, or is none that the device can play. Another tap tries again. */
  protected fail(): void {
    if (this.isStarted()) void this.messages.presentToast('Não foi possível reproduzir o vídeo', 'danger');
    this.isStarted.set(false);
    this.isWanted.set(false);
  }
}
