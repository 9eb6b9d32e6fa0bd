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
import { Messages } from '../../services/overlays/messages';
import { Glyph } from '../glyph';
import { keepAddressOfLoadedFile } from './loaded-address';
import { LoadedPicture } from './loaded-picture';

/** A video is loaded after it has been visible for this many milliseconds. Users scroll past most videos. */
const VIDEO_LOAD_DELAY_MS = 600;

/**
 * A video with a poster image. In a list, the video pauses when the user scrolls past it. On other pages, the video
 * plays until the user opens another page.
 */
@Component({
  selector: 'app-video-player',
  imports: [Glyph, LoadedPicture, TranslatePipe],
  template: `
    @if (poster() && !hasPlaybackStarted()) {
      <img [src]="poster()" alt="" decoding="async" />
    }
    @if (shouldLoadVideo()) {
      <video
        #video
        [src]="playerAddress()"
        [attr.aria-label]="'Vídeo' | translate"
        [poster]="playerPoster() ?? ''"
        [controls]="hasPlaybackStarted()"
        playsinline
        preload="auto"
        (play)="showVideoControls(video)"
        (playing)="playbackStarted.emit()"
        (ended)="repeatVideoIfVisible(video)"
        (error)="recoverFromPlaybackError(video)"
      ></video>
    }
    @if (!hasPlaybackStarted()) {
      <button
        type="button"
        [attr.aria-label]="'Reproduzir vídeo' | translate"
        (click)="pressPlayButton($event)"
      >
        <span><app-glyph [icon]="playIcon" /></span>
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
  /** Emits whenever playback starts or continues. */
  readonly playbackStarted = output();

  protected readonly playIcon = play;
  /**
   * True once the video has been visible for `VIDEO_LOAD_DELAY_MS` or the user has pressed play. Until then only the
   * poster image is loaded.
   */
  protected readonly shouldLoadVideo = signal(false);
  /** True once playback has started. From then on, the browser's video controls are visible. */
  protected readonly hasPlaybackStarted = signal(false);
  private readonly videoElement = viewChild<ElementRef<HTMLVideoElement>>('video');
  protected readonly playerAddress = keepAddressOfLoadedFile(this.address, () => {
    const { readyState = 0, paused = true } = this.videoElement()?.nativeElement ?? {};
    // Another address would stop a video that is about to play.
    return readyState > 0 || !paused;
  });
  protected readonly playerPoster = keepAddressOfLoadedFile(this.poster, () => this.videoElement());
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly messages = inject(Messages);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let loadTimer: ReturnType<typeof setTimeout>;
    const viewportObserver = new IntersectionObserver((entries) => {
      const video = this.videoElement()?.nativeElement;
      clearTimeout(loadTimer);
      if (entries.at(-1)?.isIntersecting)
        loadTimer = setTimeout(() => this.shouldLoadVideo.set(true), VIDEO_LOAD_DELAY_MS);
      else if (document.pictureInPictureElement !== video) video?.pause();
    });
    afterNextRender(() =>
      viewportObserver.observe(host.closest('app-virtual-rows app-video-player, .ion-page') ?? host),
    );
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(loadTimer);
      viewportObserver.disconnect();
    });
  }

  /** Plays the video. Some devices allow this only after a tap. */
  startVideo(): void {
    this.shouldLoadVideo.set(true);
    // Phones play sound only if `play` is called during the tap event, so the video element must be created at once.
    this.changeDetector.detectChanges();
    this.videoElement()?.nativeElement.play().catch(console.error);
  }

  protected pressPlayButton(event: Event): void {
    event.stopPropagation();
    this.startVideo();
  }

  protected showVideoControls(video: HTMLVideoElement): void {
    const hasFocus = video.parentElement?.matches(':focus-within');
    this.hasPlaybackStarted.set(true);
    // Moves the focus from the play button to the video, so that the space bar can pause the video.
    this.changeDetector.detectChanges();
    if (hasFocus) video.focus({ preventScroll: true });
  }

  /** Repeats a looping video, unless the user has scrolled past it. */
  protected repeatVideoIfVisible(video: HTMLVideoElement): void {
    const { top, bottom } = video.getBoundingClientRect();
    if (this.loop() && bottom > 0 && top < innerHeight) void video.play();
  }

  /** Runs if the video can't be loaded or played. Shows the play button again, so that the user can retry. */
  protected recoverFromPlaybackError(video: HTMLVideoElement): void {
    // The address may have expired since the first seconds were loaded. Playback then continues at the newest address.
    if (this.playerAddress() !== this.address()) {
      const { currentTime, paused } = video;
      this.playerAddress.set(this.address());
      this.changeDetector.detectChanges();
      video.currentTime = currentTime;
      if (!paused) video.play().catch(console.error);
      return;
    }
    if (this.hasPlaybackStarted())
      void this.messages.presentToast('Não foi possível reproduzir o vídeo', 'danger');
    this.hasPlaybackStarted.set(false);
    this.shouldLoadVideo.set(false);
  }
}
