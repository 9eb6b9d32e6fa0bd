import { Service } from '@angular/core';

type SoundName = 'bongo' | 'notify';

/**
 * The app's two sounds, loaded ahead so that they play at once. Phones know them for mere signals, unlike an audio
 * element's: they leave the music of other apps alone, and a phone that was silenced stays silent.
 */
@Service()
export class Sounds {
  private readonly loaded = new Map<SoundName, AudioBuffer>();
  /** To open one takes time that somebody who taps would notice. */
  private context?: AudioContext;
  private last?: AudioBufferSourceNode;

  preload(): void {
    if (this.loaded.size) return;
    for (const name of ['bongo', 'notify'] as const) void this.load(name).catch(console.error);
  }

  play(name: SoundName): void {
    const sound = this.loaded.get(name);
    // A browser keeps back what comes before the first touch, and would play it then.
    if (!sound || !navigator.userActivation.hasBeenActive) return;
    const context = (this.context ??= new AudioContext());
    const source = new AudioBufferSourceNode(context, { buffer: sound });
    this.last = source;
    // A silent one would keep a phone awake.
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
