import { inject, Service, signal } from '@angular/core';
import { keepPlayingInBackground } from '../../platform/playback';
import { Messages } from '../../services/overlays/messages';
import type { PodcastTO } from './records';

/** Plays one podcast at a time. Playback continues when the user leaves the podcast's page. */
@Service()
export class PodcastPlayer {
  private readonly messages = inject(Messages);
  private readonly audio = new Audio();

  readonly lastPlayedPodcastId = signal<number | undefined>(undefined);
  readonly isPlaying = signal(false);
  readonly playbackPositionSeconds = signal(0);
  readonly podcastDurationSeconds = signal(0);

  constructor() {
    const { audio } = this;
    const updateState = () => {
      this.isPlaying.set(!audio.paused && !audio.ended && !audio.error);
      this.playbackPositionSeconds.set(audio.currentTime);
      this.podcastDurationSeconds.set(Number.isFinite(audio.duration) ? audio.duration : 0);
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
    audio.addEventListener('error', () => this.showPlaybackError(audio.error));
    keepPlayingInBackground(audio);
    // When the user starts a video, the app pauses all audio elements in the document. So the podcast must be in the
    // document.
    document.body.append(audio);
  }

  async playOrPause({ id, title = '', createdBy, audioTrack }: PodcastTO): Promise<void> {
    const { audio } = this;
    if (this.lastPlayedPodcastId() === id && this.isPlaying()) return audio.pause();
    if (this.lastPlayedPodcastId() !== id || audio.error) {
      // After a network error the podcast continues at the same position.
      const position = this.lastPlayedPodcastId() === id ? this.playbackPositionSeconds() : 0;
      this.lastPlayedPodcastId.set(id);
      audio.src = audioTrack?.url ?? '';
      audio.currentTime = position;
    }
    audio.title = title;
    if ('mediaSession' in navigator)
      navigator.mediaSession.metadata = new MediaMetadata({ title, artist: createdBy?.name });
    try {
      await audio.play();
    } catch (error) {
      // There is no error to show if the user has started another podcast before this podcast had loaded.
      if (error instanceof DOMException && error.name === 'AbortError') return;
      this.showPlaybackError(error);
    }
  }

  seekToPosition(positionSeconds: number): void {
    this.audio.currentTime = positionSeconds;
  }

  private showPlaybackError(error: unknown): void {
    console.error(error);
    void this.messages.presentToast('Não foi possível reproduzir o áudio', 'danger');
  }
}
