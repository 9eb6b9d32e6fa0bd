import { Service } from '@angular/core';

type SoundName = 'bongo' | 'notify';

/**
 * Plays the app's two sounds, which are loaded in advance. With an `AudioContext`, other apps' music continues and a
 * silenced phone stays silent. An audio element would interrupt the music.
 */
@Service()
export class Sounds {
  private readonly audioBuffers = new Map<SoundName, AudioBuffer>();
  /** Created only once, because a new `AudioContext` would delay each sound. */
  private audioContext?: AudioContext;
  private lastSource?: AudioBufferSourceNode;

  preloadSounds(): void {
    if (this.audioBuffers.size) return;
    for (const name of ['bongo', 'notify'] as const) void this.loadSoundFile(name).catch(console.error);
  }

  playSound(name: SoundName): void {
    const sound = this.audioBuffers.get(name);
    // Browsers play no sound until the user has touched the page. They would play this sound later, at the wrong
    // moment.
    if (!sound || !navigator.userActivation.hasBeenActive) return;
    const context = (this.audioContext ??= new AudioContext());
    const source = new AudioBufferSourceNode(context, { buffer: sound });
    this.lastSource = source;
    // An open `AudioContext` keeps the phone awake, even without a sound.
    source.onended = () => source === this.lastSource && void context.suspend();
    source.connect(context.destination);
    source.start();
    if (context.state !== 'running') void context.resume();
  }

  private async loadSoundFile(name: SoundName): Promise<void> {
    const file = await (await fetch(`assets/audio/${name}.mp3`)).arrayBuffer();
    this.audioBuffers.set(name, await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(file));
  }
}
