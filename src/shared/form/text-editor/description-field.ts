import { Component, computed, inject, input } from '@angular/core';
import { type FieldTree, FormField } from '@angular/forms/signals';
import { wouldPlainTextLoseMarkup } from '../../text/safe-html';
import { ui } from '../../ui';
import { FieldDefaults } from '../field-defaults';
import { FormDialog } from '../form-dialog';
import { RichTextField } from './rich-text-field';

/**
 * A field for a record's description. It is a plain text field, or a rich text field if the stored description contains
 * links, pictures or other markup.
 */
@Component({
  selector: 'app-description-field',
  imports: [ui, FieldDefaults, FormField, RichTextField],
  template: `
    @if (isStoredDescriptionRichText()) {
      <app-rich-text-field [formField]="field()" label="Descrição" />
    } @else {
      <ion-textarea [formField]="field()" label="Descrição" [rows]="5" />
    }
  `,
  styles: ':host { display: contents }',
})
export class DescriptionField {
  readonly field = input.required<FieldTree<string>>();

  private readonly dialog = inject(FormDialog);
  /**
   * Ignores the text that the user is typing. Otherwise a plain text field could turn into a rich text field while
   * the user types.
   */
  protected readonly isStoredDescriptionRichText = computed(() => {
    const record: { description?: string } =
      (this.dialog.isFormLoaded() && this.dialog.draft?.storedRecord) || {};
    return wouldPlainTextLoseMarkup(record.description ?? '');
  });
}
