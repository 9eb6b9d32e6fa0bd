import { inject, Service, signal } from '@angular/core';
import { playOn } from '../../platform/playback';
import { Messages } from '../../services/messages';
import type { PodcastTO } from './records';

/** The one podcast that can be heard at a time. It plays on when its screen is closed. */
@Service()
export class PodcastPlayer {
  private readonly messages = inject(Messages);
  private readonly audio = new Audio();

  /** The podcast that was played last. */
  readonly id = signal<number | undefined>(undefined);
  readonly isPlaying = signal(false);
  /** In seconds, as is the duration, which is 0 until it is known. */
  readonly time = signal(0);
  readonly duration = signal(0);

  constructor() {
    const { audio } = this;
    const follow = () => {
      this.isPlaying.set(!audio.paused && !audio.ended && !audio.error);
      this.time.set(audio.currentTime);
      this.duration.set(Number.isFinite(audio.duration) ? audio.duration : 0);
    };
    for (const event of [
      'play',
      'pause',
      'ended',
      'timeupdate',
      'durationchange',
      'seeking',
      'emptied',
      'error',
    ])
      audio.addEventListener(event, follow);
    audio.addEventListener('error', () => this.explain(audio.error));
    playOn(audio);
    // Within the page it counts as something that its user does, and other voices stop it.
    document.body.append(audio);
  }

  /** Plays the podcast, or stops it where it is. */
  async toggle({ id, title = '', createdBy, audioTrack }: PodcastTO): Promise<void> {
    const { audio } = this;
    if (this.id() === id && this.isPlaying()) return audio.pause();
    if (this.id() !== id || audio.error) {
      // What the network has cut off goes on where it was.
      const time = this.id() === id ? this.time() : 0;
      this.id.set(id);
      audio.src = audioTrack?.url ?? '';
      audio.currentTime = time;
    }
    audio.title = title;
    if ('mediaSession' in navigator)
      navigator.mediaSession.metadata = new MediaMetadata({ title, artist: createdBy?.name });
    try {
      await audio.play();
    } catch (error) {
      // Another podcast was started before this one had begun.
      if (error instanceof DOMException && error.name === 'AbortError') return;
      this.explain(error);
    }
  }

  seek(time: number): void {
    this.audio.currentTime = time;
  }

  private explain(error: unknown): void {
    console.error(error);
    void this.messages.presentToast('Não foi possível reproduzir o áudio', 'danger');
  }
}
