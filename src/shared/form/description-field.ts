import { Component, computed, inject, input } from '@angular/core';
import { type FieldTree, FormField } from '@angular/forms/signals';
import { hasRichMarkup } from '../text/safe-html';
import { ui } from '../ui';
import { FieldDefaults } from './field-defaults';
import { FormDialog } from './form-dialog';
import { RichTextField } from './rich-text-field';

/**
 * A record's description: a plain text field, or a rich text field if the stored description has markup that a plain
 * one would delete, such as links or pictures. The form reads the value with `toEditableText` and sends it with
 * `restoreMarkup`.
 */
@Component({
  selector: 'app-description-field',
  imports: [ui, FieldDefaults, FormField, RichTextField],
  template: `
    @if (isRich()) {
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
  /** Only the stored description decides: plain text that the user types may look like markup. */
  protected readonly isRich = computed(() => {
    const record: { description?: string } = (this.dialog.isReady() && this.dialog.draft?.storedRecord) || {};
    return hasRichMarkup(record.description ?? '');
  });
}
