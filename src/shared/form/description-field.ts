import { Component, computed, inject, input } from '@angular/core';
import { type FieldTree, FormField } from '@angular/forms/signals';
import { hasRichMarkup } from '../text/safe-html';
import { ui } from '../ui';
import { FieldDefaults } from './field-defaults';
import { FormDialog } from './form-dialog';
import { RichTextField } from './rich-text-field';

/**
 * A field for a record's description. It is a plain text field, or a rich text field if the stored description contains
 * links, pictures or other markup.
 */
@Component({
  selector: 'app-description-field',
  imports: [ui, FieldDefaults, FormField, RichTextField],
  template: `
    @if (hasRichDescription()) {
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
  /** Depends on the stored description only, so that the field doesn't change while the user types. */
  protected readonly hasRichDescription = computed(() => {
    const record: { description?: string } = (this.dialog.isReady() && this.dialog.draft?.storedRecord) || {};
    return hasRichMarkup(record.description ?? '');
  });
}
