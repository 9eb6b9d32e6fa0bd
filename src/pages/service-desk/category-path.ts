import { computed, DestroyRef, inject, signal } from '@angular/core';
import { type Observable, Subscription } from 'rxjs';
import type { ServiceDeskCategoryTO } from './records';

interface Level {
  options: readonly ServiceDeskCategoryTO[];
  chosen?: ServiceDeskCategoryTO;
}

/** A group, a service, and up to three categories. */
const DEEPEST = 5;
/** The first level of these. */
export const CATEGORIES = 2;

/** The way down the catalogue, level by level, to a category without any below it. */
export class CategoryPath {
  readonly levels = signal<readonly Level[]>([]);
  /** The category that the way ends at: a ticket can be opened for it. */
  readonly leaf = signal<ServiceDeskCategoryTO | undefined>(undefined);
  readonly state = signal<'loading' | 'loaded' | 'failed'>('loading');
  /** Why it has "failed". */
  readonly error = signal<unknown>(undefined);
  /** There is nothing to choose, and nothing to open a ticket for. */
  readonly isDeadEnd = computed(() => {
    const last = this.levels().at(-1);
    return this.state() === 'loaded' && !this.leaf() && (!last || !!last.chosen);
  });

  private request = Subscription.EMPTY;
  /** Those that were chosen earlier, from the group down. */
  private earlier: readonly number[] = [];

  /** `load` asks for what is below a node; 0 stands for the groups. */
  constructor(private readonly load: (parentId: number) => Observable<ServiceDeskCategoryTO[]>) {
    inject(DestroyRef).onDestroy(() => this.request.unsubscribe());
    this.ask();
  }

  /** Goes the way of an earlier visit again, as far as it still exists. */
  follow(ids: readonly number[]): void {
    this.earlier = ids;
    this.goOn();
  }

  /** Chooses at a level, or takes the choice back. What was chosen below it belonged to the former choice. */
  choose(level: number, chosen?: ServiceDeskCategoryTO): void {
    this.earlier = [];
    this.take(level, chosen);
  }

  /** Asks for what is below the last choice, also again after a failure. */
  ask(): void {
    const depth = this.levels().length;
    const parent = this.levels().at(-1)?.chosen;
    this.request.unsubscribe();
    this.state.set('loading');
    this.request = this.load(parent?.id ?? 0).subscribe({
      next: (options) => {
        this.state.set('loaded');
        // A category that has none below it answers with itself.
        if (depth > CATEGORIES && options[0]?.id === parent?.id) {
          if (options.length === 1) this.leaf.set(options[0]);
        } else if (options.length && depth < DEEPEST) {
          this.levels.update((levels) => [...levels, { options }]);
          this.goOn();
        }
      },
      error: (error) => {
        this.error.set(error);
        this.state.set('failed');
      },
    });
  }

  private take(level: number, chosen?: ServiceDeskCategoryTO): void {
    this.levels.update((levels) => [...levels.slice(0, level), { ...levels[level], chosen }]);
    this.leaf.set(undefined);
    if (chosen) return this.ask();
    this.request.unsubscribe();
    this.state.set('loaded');
  }

  private goOn(): void {
    const level = this.levels().length - 1;
    const { options, chosen } = this.levels().at(level) ?? { options: [] };
    const next = options.find(({ id }) => id === this.earlier[level]);
    if (next && !chosen) this.take(level, next);
  }
}
