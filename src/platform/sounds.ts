import { Service } from '@angular/core';

export type SoundName = 'bongo' | 'notify';

/** The app's two sounds, loaded ahead so that they play at once. */
@Service()
export class Sounds {
  private readonly loaded = new Map<SoundName, HTMLAudioElement>();

  preload(): void {
    if (this.loaded.size) return;
    for (const name of ['bongo', 'notify'] as const) {
      const sound = new Audio(`assets/audio/${name}.mp3`);
      sound.preload = 'auto';
      this.loaded.set(name, sound);
    }
  }

  play(name: SoundName): void {
    const sound = this.loaded.get(name);
    if (!sound) return;
    sound.currentTime = 0;
    // A browser refuses sound before the first touch.
    sound.play().catch(() => undefined);
  }
}
