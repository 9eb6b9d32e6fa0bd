import { Component, computed, inject, input } from '@angular/core';
import { type FieldTree, FormField } from '@angular/forms/signals';
import { isRich } from '../text/safe-html';
import { ui } from '../ui';
import { FieldLook } from './field-look';
import { FormDialog } from './form-dialog';
import { RichTextField } from './rich-text-field';

/**
 * What a record says of itself: a plain text, unless somebody has put more into it, such as links or pictures, which
 * would not survive there. The form reads it with `editedText` and sends it `withMarkup`.
 */
@Component({
  selector: 'app-description-field',
  imports: [ui, FieldLook, FormField, RichTextField],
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
  /** What was typed may look like markup: only the record tells. */
  protected readonly isRich = computed(() => {
    const record: { description?: string } = (this.dialog.isReady() && this.dialog.edition?.stored) || {};
    return isRich(record.description ?? '');
  });
}
