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

/** How long a video must stand still. It costs more than a frame's time: those that just fly past are left out. */
const REST = 400;

type Listener = (isNear: boolean) => void;

/** One watch for all videos: a long list holds many, and only those near the screen may cost anything. */
const listeners = new WeakMap<Element, Listener>();
let watch: IntersectionObserver | undefined;

/** Two voices at once can't be understood, and one from beyond the screen can't be silenced. */
let speaking: HTMLVideoElement | undefined;
let sight: IntersectionObserver | undefined;

const nearness = (): IntersectionObserver =>
  (watch ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
    },
    { scrollMargin: '600px' },
  ));

/** An MP4 video with its still picture; the file is asked for when the video comes near the screen. */
@Component({
  selector: 'app-video-player',
  imports: [Glyph, TranslatePipe],
  template: `
    @if (isNear()) {
      @if (poster() && !isStarted()) {
        <img [src]="poster()" alt="" decoding="async" />
      }
      @if (isLoading()) {
        <video
          #video
          [src]="address()"
          [attr.aria-label]="'Vídeo' | translate"
          [poster]="poster() ?? ''"
          [loop]="loop()"
          [controls]="isStarted()"
          playsinline
          preload="auto"
          (loadedmetadata)="goOn(video)"
          (play)="start(video)"
          (playing)="played.emit()"
          (error)="fail()"
        ></video>
      }
      @if (!isStarted()) {
        <button type="button" [attr.aria-label]="'Reproduzir vídeo' | translate" (click)="play($event)">
          <span><app-glyph [icon]="icon" /></span>
        </button>
      }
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
  protected readonly isNear = signal(false);
  protected readonly isLoading = signal(false);
  protected readonly isStarted = signal(false);
  private readonly video = viewChild<ElementRef<HTMLVideoElement>>('video');
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly view = inject(ChangeDetectorRef);
  private readonly messages = inject(Messages);
  /** Where it goes on after it was out of sight, in seconds. */
  private place = 0;
  /** It plays as soon as it is in sight. */
  private isWanted = false;

  constructor() {
    const { host } = this;
    let rest: ReturnType<typeof setTimeout>;
    const loadAtRest = (before?: number) => {
      const { top } = host.getBoundingClientRect();
      if (top === before) this.isLoading.set(true);
      else rest = setTimeout(() => loadAtRest(top), REST);
    };
    afterNextRender(() => {
      listeners.set(host, (isNear) => {
        clearTimeout(rest);
        this.isNear.set(isNear);
        if (isNear && this.isWanted) {
          this.begin();
        } else if (isNear) {
          loadAtRest();
        } else {
          this.place = this.video()?.nativeElement.currentTime ?? this.place;
          this.isLoading.set(false);
          this.isStarted.set(false);
        }
      });
      nearness().observe(host);
    });
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(rest);
      watch?.unobserve(host);
    });
  }

  /** Plays without a tap on the video itself, where the device allows that. */
  begin(): void {
    this.isWanted = !this.isNear();
    if (this.isWanted) return;
    this.isLoading.set(true);
    // Phones let a video speak only at the user's tap itself.
    this.view.detectChanges();
    this.video()?.nativeElement.play().catch(console.error);
  }

  protected play(event: Event): void {
    event.stopPropagation();
    this.begin();
  }

  /** Any move, also one to the beginning, would take the still picture away. */
  protected goOn(video: HTMLVideoElement): void {
    if (this.place) video.currentTime = this.place;
  }

  /** The file does not come, or is none that the device can play. Another tap tries again. */
  protected fail(): void {
    if (this.isStarted()) void this.messages.presentToast('Não foi possível reproduzir o vídeo', 'danger');
    this.isLoading.set(false);
    this.isStarted.set(false);
  }

  protected start(video: HTMLVideoElement): void {
    const button = this.host.querySelector('button:focus');
    this.isStarted.set(true);
    // The keys that have started it pause it, too.
    this.view.detectChanges();
    if (button) video.focus({ preventScroll: true });
    if (speaking === video) return;
    speaking?.pause();
    speaking = video;
    sight?.disconnect();
    sight = new IntersectionObserver(([{ isIntersecting }]) => {
      if (!isIntersecting && document.pictureInPictureElement !== video) video.pause();
    });
    sight.observe(video);
  }
}
