import { Service } from '@angular/core';

type SoundName = 'bongo' | 'notify';

/**
 * Plays the app's two sounds, which are loaded in advance. With an `AudioContext`, other apps' music continues and a
 * silenced phone stays silent. An audio element would interrupt the music.
 */
@Service()
export class Sounds {
  private readonly loaded = new Map<SoundName, AudioBuffer>();
  /** Opened only once, because the user would notice the delay. */
  private context?: AudioContext;
  private last?: AudioBufferSourceNode;

  preload(): void {
    if (this.loaded.size) return;
    for (const name of ['bongo', 'notify'] as const) void this.load(name).catch(console.error);
  }

  play(name: SoundName): void {
    const sound = this.loaded.get(name);
    // Browsers hold back sounds until the user first touches the page, and would play this one then.
    if (!sound || !navigator.userActivation.hasBeenActive) return;
    const context = (this.context ??= new AudioContext());
    const source = new AudioBufferSourceNode(context, { buffer: sound });
    this.last = source;
    // An open `AudioContext` keeps the phone awake, even without a sound.
    source.onended = () => source === this.last && void context.suspend();
    source.connect(context.destination);
    source.start();
    if (context.state !== 'running') void context.resume();
  }

  private async load(name: SoundName): Promise<void> {
    const file = await (await fetch(`assets/audio/${name}.mp3`)).arrayBuffer();
    this.loaded.set(name, await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(file));
  }
}
