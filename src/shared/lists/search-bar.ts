import { DestroyRef, Directive, effect, ElementRef, inject, model } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { hasKeys } from '../../platform/keys';
import { showTop } from '../headers/show-top';

/**
 * What the framework's search field lacks: `<ion-searchbar [(search)]="text" />`, and names in the user's language.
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
  /** What the field held when its user last paused. A text that is set here takes the place of what was typed. */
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
      // The user has typed on since the field told its text, which must not come back to it.
      if (search !== this.told) this.bar.value = this.told = search;
    });
  }

  protected tell(text?: string | null): void {
    this.told = text ?? '';
    this.search.set(this.told);
    showTop(this.bar);
  }

  /** A phone's keyboard covers what is found. */
  protected async hideKeyboard(): Promise<void> {
    if (!hasKeys()) (await this.bar.getInputElement()).blur();
  }

  private async name({ Pesquisar: search, Limpar: clear }: Record<string, string>): Promise<void> {
    await customElements.whenDefined('ion-searchbar');
    // It answers before its field is drawn, at the start without waiting for a frame.
    let field: HTMLInputElement | undefined;
    while (!field && !this.destroyRef.destroyed) {
      await new Promise((resolve) => requestAnimationFrame(resolve));
      field = await this.bar.getInputElement();
    }
    field?.setAttribute('aria-label', this.bar.placeholder || search);
    this.bar.querySelector('.searchbar-clear-button')?.setAttribute('aria-label', clear);
  }
}
