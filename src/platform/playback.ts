import { Capacitor, registerPlugin } from '@capacitor/core';

/** The app's own Android plugin, in PlaybackPlugin.java. */
interface Playback {
  start(options: { title: string }): Promise<void>;
  stop(): Promise<void>;
}

/**
 * Lets a sound continue while the phone's screen is off. Android requires a notification for this, which displays the
 * sound's title.
 */
export function keepPlayingInBackground(audio: HTMLAudioElement): void {
  if (Capacitor.getPlatform() !== 'android') return;
  const playback = registerPlugin<Playback>('Playback');
  let displayedTitle: string | undefined;
  const updateNotification = () => {
    const title = audio.paused || audio.error ? undefined : audio.title;
    // The notification belongs to an Android service, which a hidden app can't start. So the service keeps running
    // while the sound is paused, for example during a phone call.
    if (title === displayedTitle || (document.hidden && !audio.ended)) return;
    displayedTitle = title;
    (title === undefined ? playback.stop() : playback.start({ title })).catch(console.error);
  };
  for (const event of ['play', 'pause', 'ended', 'error']) audio.addEventListener(event, updateNotification);
  document.addEventListener('visibilitychange', updateNotification);
}
