import { computed, DestroyRef, inject, signal } from '@angular/core';
import { type Observable, Subscription } from 'rxjs';
import type { ServiceDeskCategoryTO } from './records';

interface Level {
  options: readonly ServiceDeskCategoryTO[];
  chosen?: ServiceDeskCategoryTO;
}

/** A group, a service, and up to three levels of categories. */
const DEEPEST = 5;
/** The index of the first category level. Above it are the group (0) and the service (1). */
export const CATEGORIES = 2;

/**
 * The user's choices in the service catalogue. Each choice loads the options of the next level, until the user reaches
 * a category without subcategories: the `leaf`.
 */
export class CategoryPath {
  readonly levels = signal<readonly Level[]>([]);
  /** The chosen category without subcategories. Tickets can only be opened for such a category. */
  readonly leaf = signal<ServiceDeskCategoryTO | undefined>(undefined);
  readonly state = signal<'loading' | 'loaded' | 'failed'>('loading');
  /** The error that caused the state "failed". */
  readonly error = signal<unknown>(undefined);
  /** True if there is nothing left to choose, but no ticket can be opened either. */
  readonly isDeadEnd = computed(() => {
    const last = this.levels().at(-1);
    return this.state() === 'loaded' && !this.leaf() && (!last || !!last.chosen);
  });

  private request = Subscription.EMPTY;
  /**
   * The ids of the choices in a restored draft, from the group down. Each is chosen again as soon as its level is
   * loaded.
   */
  private earlier: readonly number[] = [];

  /** `load` returns the children of a catalogue node. The id 0 stands for the top level, the groups. */
  constructor(private readonly load: (parentId: number) => Observable<ServiceDeskCategoryTO[]>) {
    inject(DestroyRef).onDestroy(() => this.request.unsubscribe());
    this.ask();
  }

  /** Repeats the choices of a restored draft, as far as the options still exist. */
  follow(ids: readonly number[]): void {
    this.earlier = ids;
    this.goOn();
  }

  /** Sets or clears the choice at a level. The levels below are removed, because they belong to the previous choice. */
  choose(level: number, chosen?: ServiceDeskCategoryTO): void {
    this.earlier = [];
    this.take(level, chosen);
  }

  /** Loads the options below the last choice. Also repeats a request that failed. */
  ask(): void {
    const depth = this.levels().length;
    const parent = this.levels().at(-1)?.chosen;
    this.request.unsubscribe();
    this.state.set('loading');
    this.request = this.load(parent?.id ?? 0).subscribe({
      next: (options) => {
        this.state.set('loaded');
        // For a category without subcategories, the server returns the category itself.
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
