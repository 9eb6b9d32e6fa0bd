import { Component, computed, ElementRef, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { funnel, funnelOutline } from 'ionicons/icons';
import { Choices } from '../../services/overlays/choices';
import { scrollPageToTop } from '../headers/scroll-page-to-top';
import { ui } from '../ui';

addIcons({ funnel, funnelOutline });

export interface Filter<Value> {
  text: string;
  value: Value;
}

/** A button that opens a menu of filters for a list. The first filter shows all rows. */
@Component({
  selector: 'app-filter-button',
  imports: [ui, TranslatePipe],
  template: `
    <ion-button
      [attr.aria-label]="
        (heading() | translate) + (selectedFilter() ? ': ' + (selectedFilter()?.text ?? '' | translate) : '')
      "
      (click)="openFilterMenu()"
    >
      <ion-icon slot="icon-only" [name]="selectedFilter() ? 'funnel' : 'funnel-outline'" />
    </ion-button>
  `,
  styles: ':host { display: contents }',
})
export class FilterButton<Value> {
  readonly heading = input('Filtre por Status');
  readonly filters = input.required<readonly Filter<Value>[]>();
  readonly value = input.required<Value>();
  readonly valueChange = output<Value>();
  /**
   * Runs before the filter menu opens, for example to ask the user whose requests to list. If the function returns
   * undefined, the menu doesn't open.
   */
  readonly askBeforeFilterMenu = input<() => Promise<unknown>>();

  /** The selected filter, or undefined if the list shows all rows. */
  protected readonly selectedFilter = computed(() =>
    this.filters().find(({ value }, i) => i > 0 && value === this.value()),
  );
  private readonly choices = inject(Choices);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected async openFilterMenu(): Promise<void> {
    const first = this.askBeforeFilterMenu();
    if (first && (await first()) === undefined) return;
    const chosen = await this.choices.letUserChoose(
      this.filters().map((filter) => ({ text: filter.text, value: filter })),
      this.heading(),
    );
    if (!chosen) return;
    this.valueChange.emit(chosen.value);
    scrollPageToTop(this.host);
  }
}
