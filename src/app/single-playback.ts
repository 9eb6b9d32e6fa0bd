import { isLargeWindow } from '../services/overlays/overlays';

/** Pauses all other audio and video when the user starts to play one, so that only one can be heard. */
export function pauseOtherMediaOnPlay(): void {
  // On phones a dialog covers the page, so the user could not pause a video below the dialog.
  document.addEventListener('ionModalWillPresent', ({ target }) => {
    if (isLargeWindow()) return;
    for (const video of document.querySelectorAll('video'))
      if (!video.muted && !(target as Element).contains(video)) video.pause();
  });
  document.addEventListener(
    'play',
    ({ target }) => {
      for (const media of document.querySelectorAll<HTMLMediaElement>('audio, video'))
        if (media !== target && !media.muted) media.pause();
    },
    { capture: true },
  );
}
