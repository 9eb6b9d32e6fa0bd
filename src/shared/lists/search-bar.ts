import { DestroyRef, Directive, effect, ElementRef, inject, model } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { hasPhysicalKeyboard } from '../../platform/keyboard';
import { scrollPageToTop } from '../headers/scroll-page-to-top';

/**
 * Adds a two-way binding to Ionic's search field, `<ion-searchbar [(search)]="text" />`, and translates the names that
 * screen readers announce.
 */
@Directive({
  selector: 'ion-searchbar',
  host: {
    enterkeyhint: 'search',
    '(keydown.enter)': 'hideKeyboard()',
    '(ionInput)': 'emitSearch($event.detail.value)',
    '(ionClear)': 'emitSearch()',
  },
})
export class SearchBar {
  /** The search text, updated when the user pauses typing. Setting `search` replaces the text in the field. */
  readonly search = model('');
  private lastEmittedSearch = '';

  private readonly destroyRef = inject(DestroyRef);
  private readonly searchbar = inject<ElementRef<HTMLIonSearchbarElement>>(ElementRef).nativeElement;

  constructor() {
    inject(TranslateService)
      .stream(['Pesquisar', 'Limpar'])
      .pipe(takeUntilDestroyed())
      .subscribe(
        (texts: Record<string, string>) => void this.setSearchbarAriaLabels(texts).catch(console.error),
      );
    effect(() => {
      const search = this.search();
      // Only a text set by the page is written to the field. Writing the user's own text could delete letters typed
      // meanwhile.
      if (search !== this.lastEmittedSearch) this.searchbar.value = this.lastEmittedSearch = search;
    });
  }

  protected emitSearch(text?: string | null): void {
    this.lastEmittedSearch = text ?? '';
    this.search.set(this.lastEmittedSearch);
    scrollPageToTop(this.searchbar);
  }

  /** Hides the on-screen keyboard of a phone, which covers the search results. */
  protected async hideKeyboard(): Promise<void> {
    if (!hasPhysicalKeyboard()) (await this.searchbar.getInputElement()).blur();
  }

  private async setSearchbarAriaLabels({
    Pesquisar: search,
    Limpar: clear,
  }: Record<string, string>): Promise<void> {
    await customElements.whenDefined('ion-searchbar');
    // Ionic returns undefined until the input element is drawn.
    let field: HTMLInputElement | undefined;
    while (!field && !this.destroyRef.destroyed) {
      await new Promise((resolve) => requestAnimationFrame(resolve));
      field = await this.searchbar.getInputElement();
    }
    field?.setAttribute('aria-label', this.searchbar.placeholder || search);
    this.searchbar.querySelector('.searchbar-clear-button')?.setAttribute('aria-label', clear);
  }
}
