import { computed, DestroyRef, inject, signal } from '@angular/core';
import { type Observable, Subscription } from 'rxjs';
import type { ServiceDeskCategoryTO } from './records';

interface CatalogueLevel {
  options: readonly ServiceDeskCategoryTO[];
  chosenOption?: ServiceDeskCategoryTO;
}

/** The levels are a group, a service, and up to three levels of categories. */
const MAX_CATALOGUE_LEVELS = 5;
/** The categories begin at this level. Level 0 contains the groups, level 1 the services. */
export const FIRST_CATEGORY_LEVEL = 2;

/**
 * The user's choices in the catalogue of the service desk. Each choice loads the options of the next level. A category
 * without subcategories ends the path: the ticket is opened for this `finalCategory`.
 */
export class CategoryPath {
  readonly catalogueLevels = signal<readonly CatalogueLevel[]>([]);
  /**
   * The category for which the ticket is opened. Undefined until the user has chosen a category without subcategories.
   */
  readonly finalCategory = signal<ServiceDeskCategoryTO | undefined>(undefined);
  readonly optionsLoadingState = signal<'loading' | 'loaded' | 'failed'>('loading');
  /** The error of the failed request if `optionsLoadingState` is "failed". */
  readonly optionsLoadingError = signal<unknown>(undefined);
  /**
   * True if the catalogue has no more options, but the user has not reached a category for which a ticket can be
   * opened.
   */
  readonly endsWithoutFinalCategory = computed(() => {
    const last = this.catalogueLevels().at(-1);
    return this.optionsLoadingState() === 'loaded' && !this.finalCategory() && (!last || !!last.chosenOption);
  });

  private optionsRequest = Subscription.EMPTY;
  /**
   * The ids of the options that a restored draft contains, beginning with the group. Each option is chosen again when
   * its level has loaded.
   */
  private idsToRestore: readonly number[] = [];

  /** `loadChildren` returns the options below a group, service or category. For the id 0 it returns the groups. */
  constructor(private readonly loadChildren: (parentId: number) => Observable<ServiceDeskCategoryTO[]>) {
    inject(DestroyRef).onDestroy(() => this.optionsRequest.unsubscribe());
    this.loadNextCatalogueLevel();
  }

  /** Chooses the options of a restored draft again, up to the first option that no longer exists. */
  restoreChosenCategories(ids: readonly number[]): void {
    this.idsToRestore = ids;
    this.restoreNextCategory();
  }

  /**
   * Sets the choice at a level, or clears the choice if `category` is missing. The levels below belong to the previous
   * choice and are removed.
   */
  chooseCategoryAtLevel(level: number, category?: ServiceDeskCategoryTO): void {
    this.idsToRestore = [];
    this.setCategoryAtLevel(level, category);
  }

  /** Loads the options below the last choice. Can be called again after a failed request. */
  loadNextCatalogueLevel(): void {
    const depth = this.catalogueLevels().length;
    const parent = this.catalogueLevels().at(-1)?.chosenOption;
    this.optionsRequest.unsubscribe();
    this.optionsLoadingState.set('loading');
    this.optionsRequest = this.loadChildren(parent?.id ?? 0).subscribe({
      next: (options) => {
        this.optionsLoadingState.set('loaded');
        // For a category without subcategories, the server returns the category itself.
        if (depth > FIRST_CATEGORY_LEVEL && options[0]?.id === parent?.id) {
          if (options.length === 1) this.finalCategory.set(options[0]);
        } else if (options.length && depth < MAX_CATALOGUE_LEVELS) {
          this.catalogueLevels.update((levels) => [...levels, { options }]);
          this.restoreNextCategory();
        }
      },
      error: (error) => {
        this.optionsLoadingError.set(error);
        this.optionsLoadingState.set('failed');
      },
    });
  }

  private setCategoryAtLevel(level: number, category?: ServiceDeskCategoryTO): void {
    this.catalogueLevels.update((levels) => [
      ...levels.slice(0, level),
      { ...levels[level], chosenOption: category },
    ]);
    this.finalCategory.set(undefined);
    if (category) return this.loadNextCatalogueLevel();
    this.optionsRequest.unsubscribe();
    this.optionsLoadingState.set('loaded');
  }

  private restoreNextCategory(): void {
    const level = this.catalogueLevels().length - 1;
    const { options, chosenOption } = this.catalogueLevels().at(level) ?? { options: [] };
    const next = options.find(({ id }) => id === this.idsToRestore[level]);
    if (next && !chosenOption) this.setCategoryAtLevel(level, next);
  }
}
