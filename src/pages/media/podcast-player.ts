import { inject, Service, signal } from '@angular/core';
import { playOn } from '../../platform/playback';
import { Messages } from '../../services/messages';
import type { PodcastTO } from './records';

/** Plays one podcast at a time. Playback continues when the user leaves the podcast's page. */
@Service()
export class PodcastPlayer {
  private readonly messages = inject(Messages);
  private readonly audio = new Audio();

  /** The id of the podcast that was played last. */
  readonly id = signal<number | undefined>(undefined);
  readonly isPlaying = signal(false);
  /** The playback position in seconds. `duration` is in seconds, too, and 0 until it is known. */
  readonly time = signal(0);
  readonly duration = signal(0);

  constructor() {
    const { audio } = this;
    const updateState = () => {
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
      audio.addEventListener(event, updateState);
    audio.addEventListener('error', () => this.explain(audio.error));
    playOn(audio);
    // The idle watch and other players only find media elements that are in the document.
    document.body.append(audio);
  }

  /** Plays the podcast, or pauses it if it is playing. */
  async toggle({ id, title = '', createdBy, audioTrack }: PodcastTO): Promise<void> {
    const { audio } = this;
    if (this.id() === id && this.isPlaying()) return audio.pause();
    if (this.id() !== id || audio.error) {
      // After a network error the podcast continues at the same position.
      const position = this.id() === id ? this.time() : 0;
      this.id.set(id);
      audio.src = audioTrack?.url ?? '';
      audio.currentTime = position;
    }
    audio.title = title;
    if ('mediaSession' in navigator)
      navigator.mediaSession.metadata = new MediaMetadata({ title, artist: createdBy?.name });
    try {
      await audio.play();
    } catch (error) {
      // Another podcast was started before this one had loaded.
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
