import { Service, signal } from '@angular/core';

/** What people have written and not yet sent, by where it belongs: it waits there when they come back. */
@Service()
export class Drafts {
  private readonly texts = signal<ReadonlyMap<string, string>>(new Map());

  read(place: string): string {
    return this.texts().get(place) ?? '';
  }

  write(place: string, text: string): void {
    this.texts.update((texts) => {
      const others = new Map(texts);
      others.delete(place);
      return text ? others.set(place, text) : others;
    });
  }
}
