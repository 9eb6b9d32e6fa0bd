import { Capacitor, registerPlugin } from '@capacitor/core';

/** The Android project's own, in PlaybackPlugin.java. */
interface Playback {
  start(options: { title: string }): Promise<void>;
  stop(): Promise<void>;
}

/** Lets the sound go on with the screen off. Only Android wants to be told; a notice there shows the sound's title. */
export function playOn(audio: HTMLAudioElement): void {
  if (Capacitor.getPlatform() !== 'android') return;
  const playback = registerPlugin<Playback>('Playback');
  let shown: string | undefined;
  const follow = () => {
    const title = audio.paused || audio.error ? undefined : audio.title;
    // Out of sight only a phone call interrupts it, and a notice that has gone could not come back.
    if (title === shown || (document.hidden && !audio.ended)) return;
    shown = title;
    (title === undefined ? playback.stop() : playback.start({ title })).catch(console.error);
  };
  for (const event of ['play', 'pause', 'ended', 'error']) audio.addEventListener(event, follow);
  document.addEventListener('visibilitychange', follow);
}
