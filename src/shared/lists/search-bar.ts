import { DestroyRef, Directive, effect, ElementRef, inject, model } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { hasKeys } from '../../platform/keys';
import { showTop } from '../headers/show-top';

/**
 * Adds a two-way binding to Ionic's search field, `<ion-searchbar [(search)]="text" />`, and translates the names that
 * screen readers announce.
 */
@Directive({
  selector: 'ion-searchbar',
  host: {
    enterkeyhint: 'search',
    '(keydown.enter)': 'hideKeyboard()',
    '(ionInput)': 'tell($event.detail.value)',
    '(ionClear)': 'tell()',
  },
})
export class SearchBar {
  /** The text in the field after the user's last pause. Setting it replaces the text in the field. */
  readonly search = model('');
  private told = '';

  private readonly destroyRef = inject(DestroyRef);
  private readonly bar = inject<ElementRef<HTMLIonSearchbarElement>>(ElementRef).nativeElement;

  constructor() {
    inject(TranslateService)
      .stream(['Pesquisar', 'Limpar'])
      .pipe(takeUntilDestroyed())
      .subscribe((texts: Record<string, string>) => void this.name(texts).catch(console.error));
    effect(() => {
      const search = this.search();
      // The user may have typed more since the field emitted this text. Writing it back would delete the new letters.
      if (search !== this.told) this.bar.value = this.told = search;
    });
  }

  protected tell(text?: string | null): void {
    this.told = text ?? '';
    this.search.set(this.told);
    showTop(this.bar);
  }

  /** On phones the keyboard covers the results. */
  protected async hideKeyboard(): Promise<void> {
    if (!hasKeys()) (await this.bar.getInputElement()).blur();
  }

  private async name({ Pesquisar: search, Limpar: clear }: Record<string, string>): Promise<void> {
    await customElements.whenDefined('ion-searchbar');
    // Ionic returns undefined until the input element is drawn.
    let field: HTMLInputElement | undefined;
    while (!field && !this.destroyRef.destroyed) {
      await new Promise((resolve) => requestAnimationFrame(resolve));
      field = await this.bar.getInputElement();
    }
    field?.setAttribute('aria-label', this.bar.placeholder || search);
    this.bar.querySelector('.searchbar-clear-button')?.setAttribute('aria-label', clear);
  }
}
