import { isDesk } from '../services/overlays';

/** Two voices at once can't be understood: whatever begins to play stops the others that can be heard. */
export function keepOneVoice(): void {
  // On a phone a dialog covers the videos beneath it, and nobody could silence them.
  document.addEventListener('ionModalWillPresent', ({ target }) => {
    if (isDesk()) return;
    for (const video of document.querySelectorAll('video'))
      if (!video.muted && !(target as Element).contains(video)) video.pause();
  });
  document.addEventListener(
    'play',
    ({ target }) => {
      for (const other of document.querySelectorAll<HTMLMediaElement>('audio, video'))
        if (other !== target && !other.muted) other.pause();
    },
    { capture: true },
  );
}
