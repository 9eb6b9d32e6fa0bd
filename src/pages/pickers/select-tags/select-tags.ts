import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { form, FormField, FormRoot } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import type { KeywordTO } from '../../../records/records';
import { Keywords } from '../../../services/keywords';
import { Busy } from '../../../services/overlays/busy';
import { FieldDefaults } from '../../../shared/form/field-defaults';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { ui } from '../../../shared/ui';

/** A dialog in which an author selects the keywords of a publication or creates new keywords. */
@Component({
  selector: 'page-select-tags',
  imports: [ui, DialogHeader, FieldDefaults, FormField, FormRoot, LoadFailed, TranslatePipe],
  templateUrl: './select-tags.html',
})
export class SelectTags {
  /**
   * The selected keywords. The dialog changes this array of the opening page directly, so the selection is kept even if
   * the user closes the dialog without saving.
   */
  readonly currentKeywords = input<KeywordTO[]>([]);

  private readonly busy = inject(Busy);
  private readonly navigation = inject(Navigation);
  private readonly keywordService = inject(Keywords);

  /** All keywords that the author can select. */
  protected readonly keywords = signal<readonly KeywordTO[]>([]);
  protected readonly hasKeywordLoadingFailed = signal(false);
  /** The text in the field for creating a keyword. */
  protected readonly newName = signal('');
  protected readonly newNameField = form(this.newName);
  /** The selected keywords, in the order of selection. */
  private readonly selectedKeywords = linkedSignal<readonly KeywordTO[]>(() => [...this.currentKeywords()]);

  constructor() {
    void this.loadKeywords();
  }

  protected async loadKeywords(): Promise<void> {
    const outcome = await this.busy.run(this.keywordService.getKeywords());
    this.hasKeywordLoadingFailed.set(!outcome.ok);
    if (outcome.ok) this.keywords.set(outcome.value ?? []);
  }

  protected isKeywordSelected({ id }: KeywordTO): boolean {
    return this.selectedKeywords().some((keyword) => keyword.id === id);
  }

  protected onChangeTag(changedKeyword: KeywordTO, isSelected: boolean): void {
    const otherKeywords = this.selectedKeywords().filter(({ id }) => id !== changedKeyword.id);
    this.selectedKeywords.set(isSelected ? [...otherKeywords, changedKeyword] : otherKeywords);
    this.currentKeywords().splice(0, Infinity, ...this.selectedKeywords());
  }

  protected async createNewKeyword(form: HTMLFormElement): Promise<void> {
    // Selects the text in the field, so that typing the next name replaces it.
    form.querySelector('input')?.select();
    const outcome = await this.busy.run(
      this.keywordService.postKeyword(this.newName()),
      'Erro de conexão ao adicionar Tag ',
    );
    if (!outcome.ok) return;
    const created = outcome.value;
    this.keywords.update((keywords) => [created, ...keywords.filter(({ id }) => id !== created.id)]);
    this.onChangeTag(created, true);
  }

  protected closeWithSelectedKeywords(): void {
    void this.navigation.close(this.selectedKeywords());
  }
}
