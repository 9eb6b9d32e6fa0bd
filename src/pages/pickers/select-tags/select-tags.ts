import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { form, FormField, FormRoot } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import type { KeywordTO } from '../../../records/records';
import { Busy } from '../../../services/busy';
import { Keywords } from '../../../services/keywords';
import { FieldLook } from '../../../shared/form/field-look';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { ui } from '../../../shared/ui';

/** Dialog in which an author selects the keywords of a publication or creates new ones. */
@Component({
  selector: 'page-select-tags',
  imports: [ui, DialogHeader, FieldLook, FormField, FormRoot, LoadFailed, TranslatePipe],
  templateUrl: './select-tags.html',
})
export class SelectTags {
  /**
   * The array of the page that opened this dialog. Each selection is written into this array at once, so it is kept
   * however the dialog is closed.
   */
  readonly currentKeywords = input<KeywordTO[]>([]);

  private readonly busy = inject(Busy);
  private readonly navigation = inject(Navigation);
  private readonly service = inject(Keywords);

  protected readonly keywords = signal<readonly KeywordTO[]>([]);
  protected readonly hasFailed = signal(false);
  protected readonly newName = signal('');
  protected readonly field = form(this.newName);
  /** The selected keywords, in the order of selection. */
  private readonly chosen = linkedSignal<readonly KeywordTO[]>(() => [...this.currentKeywords()]);

  constructor() {
    void this.load();
  }

  protected async load(): Promise<void> {
    const outcome = await this.busy.run(this.service.getKeywords());
    this.hasFailed.set(!outcome.ok);
    if (outcome.ok) this.keywords.set(outcome.value ?? []);
  }

  protected isChosen({ id }: KeywordTO): boolean {
    return this.chosen().some((keyword) => keyword.id === id);
  }

  protected onChangeTag(changed: KeywordTO, checked: boolean): void {
    const otherKeywords = this.chosen().filter(({ id }) => id !== changed.id);
    this.chosen.set(checked ? [...otherKeywords, changed] : otherKeywords);
    this.currentKeywords().splice(0, Infinity, ...this.chosen());
  }

  protected async createNewKeyword(form: HTMLFormElement): Promise<void> {
    // Selects the text in the field, so that typing the next name replaces it.
    form.querySelector('input')?.select();
    const outcome = await this.busy.run(
      this.service.postKeyword(this.newName()),
      'Erro de conexão ao adicionar Tag ',
    );
    if (!outcome.ok) return;
    const created = outcome.value;
    this.keywords.update((keywords) => [created, ...keywords.filter(({ id }) => id !== created.id)]);
    this.onChangeTag(created, true);
  }

  protected save(): void {
    void this.navigation.close(this.chosen());
  }
}
