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
 * without subcategories ends the path: the ticket is opened for this `ticketCategory`.
 */
export class CategoryPath {
  readonly catalogueLevels = signal<readonly CatalogueLevel[]>([]);
  /**
   * The category for which the ticket is opened. Undefined until the user has chosen a category without subcategories.
   */
  readonly ticketCategory = signal<ServiceDeskCategoryTO | undefined>(undefined);
  readonly categoryLoadingState = signal<'loading' | 'loaded' | 'failed'>('loading');
  /** The error of the failed request if `categoryLoadingState` is "failed". */
  readonly categoryLoadingError = signal<unknown>(undefined);
  /**
   * True if the catalogue has no more options, but the user has not reached a category for which a ticket can be
   * opened.
   */
  readonly isTicketCategoryUnavailable = computed(() => {
    const last = this.catalogueLevels().at(-1);
    return (
      this.categoryLoadingState() === 'loaded' && !this.ticketCategory() && (!last || !!last.chosenOption)
    );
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
    this.restoreNextChoiceFromDraft();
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
    this.categoryLoadingState.set('loading');
    this.optionsRequest = this.loadChildren(parent?.id ?? 0).subscribe({
      next: (options) => {
        this.categoryLoadingState.set('loaded');
        // For a category without subcategories, the server returns the category itself.
        if (depth > FIRST_CATEGORY_LEVEL && options[0]?.id === parent?.id) {
          if (options.length === 1) this.ticketCategory.set(options[0]);
        } else if (options.length && depth < MAX_CATALOGUE_LEVELS) {
          this.catalogueLevels.update((levels) => [...levels, { options }]);
          this.restoreNextChoiceFromDraft();
        }
      },
      error: (error) => {
        this.categoryLoadingError.set(error);
        this.categoryLoadingState.set('failed');
      },
    });
  }

  private setCategoryAtLevel(level: number, category?: ServiceDeskCategoryTO): void {
    this.catalogueLevels.update((levels) => [
      ...levels.slice(0, level),
      { ...levels[level], chosenOption: category },
    ]);
    this.ticketCategory.set(undefined);
    if (category) return this.loadNextCatalogueLevel();
    this.optionsRequest.unsubscribe();
    this.categoryLoadingState.set('loaded');
  }

  private restoreNextChoiceFromDraft(): void {
    const level = this.catalogueLevels().length - 1;
    const { options, chosenOption } = this.catalogueLevels().at(level) ?? { options: [] };
    const next = options.find(({ id }) => id === this.idsToRestore[level]);
    if (next && !chosenOption) this.setCategoryAtLevel(level, next);
  }
}
