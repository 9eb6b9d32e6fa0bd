import { Directive, ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';

/**
 * The framework names the parts of its search field in English only. Its "Cancelar" takes no keys and goes away with
 * the focus, so the Tab key passes it by.
 */
@Directive({ selector: 'ion-searchbar' })
export class SearchBarNames {
  private readonly bar = inject<ElementRef<HTMLIonSearchbarElement>>(ElementRef).nativeElement;

  constructor() {
    inject(TranslateService)
      .stream(['Pesquisar', 'Limpar'])
      .pipe(takeUntilDestroyed())
      .subscribe((texts: Record<string, string>) => void this.name(texts).catch(console.error));
    this.passCancel().catch(console.error);
  }

  private async name({ Pesquisar: search, Limpar: clear }: Record<string, string>): Promise<void> {
    await customElements.whenDefined('ion-searchbar');
    const field = await this.bar.getInputElement();
    field.setAttribute('aria-label', this.bar.placeholder || search);
    this.bar.querySelector('.searchbar-clear-button')?.setAttribute('aria-label', clear);
  }

  private async passCancel(): Promise<void> {
    await customElements.whenDefined('ion-searchbar');
    await this.bar.getInputElement();
    const cancel = this.bar.querySelector<HTMLElement>('.searchbar-cancel-button');
    if (!cancel) return;
    const pass = () => {
      if (cancel.tabIndex !== -1) cancel.tabIndex = -1;
    };
    pass();
    // The bar sets it anew whenever it is drawn.
    new MutationObserver(pass).observe(cancel, { attributeFilter: ['tabindex'] });
  }
}
