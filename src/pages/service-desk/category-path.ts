import { computed, DestroyRef, inject, signal } from '@angular/core';
import { type Observable, Subscription } from 'rxjs';
import type { ServiceDeskCategoryTO } from './records';

interface CatalogueLevel {
  options: readonly ServiceDeskCategoryTO[];
  chosenOption?: ServiceDeskCategoryTO;
}

/** A group, a service, and up to three levels of categories. */
const MAX_LEVELS = 5;
/** The index of the first category level. Above it are the group (0) and the service (1). */
export const FIRST_CATEGORY_LEVEL = 2;

/**
 * The user's choices in the service catalogue. Each choice loads the options of the next level, until the user reaches
 * a category without subcategories: the `finalCategory`.
 */
export class CategoryPath {
  readonly levels = signal<readonly CatalogueLevel[]>([]);
  /** The chosen category without subcategories. Tickets can only be opened for such a category. */
  readonly finalCategory = signal<ServiceDeskCategoryTO | undefined>(undefined);
  readonly loadingState = signal<'loading' | 'loaded' | 'failed'>('loading');
  /** The error that caused the state "failed". */
  readonly loadingError = signal<unknown>(undefined);
  /** True if there is nothing left to choose, but no ticket can be opened either. */
  readonly hasNoMoreOptions = computed(() => {
    const last = this.levels().at(-1);
    return this.loadingState() === 'loaded' && !this.finalCategory() && (!last || !!last.chosenOption);
  });

  private optionsRequest = Subscription.EMPTY;
  /**
   * The ids of the choices in a restored draft, from the group down. Each is chosen again as soon as its level is
   * loaded.
   */
  private idsToRestore: readonly number[] = [];

  /** `load` returns the children of a catalogue node. The id 0 stands for the top level, the groups. */
  constructor(private readonly loadChildren: (parentId: number) => Observable<ServiceDeskCategoryTO[]>) {
    inject(DestroyRef).onDestroy(() => this.optionsRequest.unsubscribe());
    this.loadNextLevel();
  }

  /** Repeats the choices of a restored draft, as far as the options still exist. */
  restoreChoices(ids: readonly number[]): void {
    this.idsToRestore = ids;
    this.restoreNextChoice();
  }

  /** Sets or clears the choice at a level. The levels below are removed, because they belong to the previous choice. */
  chooseOption(level: number, chosen?: ServiceDeskCategoryTO): void {
    this.idsToRestore = [];
    this.setOption(level, chosen);
  }

  /** Loads the options below the last choice. Also repeats a request that failed. */
  loadNextLevel(): void {
    const depth = this.levels().length;
    const parent = this.levels().at(-1)?.chosenOption;
    this.optionsRequest.unsubscribe();
    this.loadingState.set('loading');
    this.optionsRequest = this.loadChildren(parent?.id ?? 0).subscribe({
      next: (options) => {
        this.loadingState.set('loaded');
        // For a category without subcategories, the server returns the category itself.
        if (depth > FIRST_CATEGORY_LEVEL && options[0]?.id === parent?.id) {
          if (options.length === 1) this.finalCategory.set(options[0]);
        } else if (options.length && depth < MAX_LEVELS) {
          this.levels.update((levels) => [...levels, { options }]);
          this.restoreNextChoice();
        }
      },
      error: (error) => {
        this.loadingError.set(error);
        this.loadingState.set('failed');
      },
    });
  }

  private setOption(level: number, chosen?: ServiceDeskCategoryTO): void {
    this.levels.update((levels) => [...levels.slice(0, level), { ...levels[level], chosenOption: chosen }]);
    this.finalCategory.set(undefined);
    if (chosen) return this.loadNextLevel();
    this.optionsRequest.unsubscribe();
    this.loadingState.set('loaded');
  }

  private restoreNextChoice(): void {
    const level = this.levels().length - 1;
    const { options, chosenOption } = this.levels().at(level) ?? { options: [] };
    const next = options.find(({ id }) => id === this.idsToRestore[level]);
    if (next && !chosenOption) this.setOption(level, next);
  }
}
