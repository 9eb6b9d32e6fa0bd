import { inject, Service, signal } from '@angular/core';
import { GeneralStore } from '../platform/store';

const STORED = 'drafts';

/**
 * What people have written and not yet sent, by where it belongs: it waits there when they come back,
 * also after their session has ended or their phone has closed the app.
 */
@Service()
export class Drafts {
  private readonly store = inject(GeneralStore);
  private readonly texts = signal<ReadonlyMap<string, string>>(new Map());
  /** Until then nothing can be read. */
  readonly restored = this.restore();

  read(place: string): string {
    return this.texts().get(place) ?? '';
  }

  write(place: string, text: string): void {
    if (text === this.read(place)) return;
    this.texts.update((texts) => {
      const others = new Map(texts);
      others.delete(place);
      return text ? others.set(place, text) : others;
    });
    void this.restored.then(() => this.store.set(STORED, this.texts())).catch(console.error);
  }

  private async restore(): Promise<void> {
    const stored = await this.store.get<ReadonlyMap<string, string>>(STORED).catch(() => []);
    this.texts.update((texts) => new Map([...stored, ...texts]));
  }
}
