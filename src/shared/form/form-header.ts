import { booleanAttribute, Component, effect, inject, input, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogHeader } from '../headers/dialog-header';
import { ui } from '../ui';
import { FormDialog } from './form-dialog';
import type { FormState } from './saving/form-draft';

/** The header of a form, with the "Cancelar" button, the title and the save button. */
@Component({
  selector: 'app-form-header',
  imports: [ui, DialogHeader, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  template: `
    <app-dialog-header [heading]="heading()" [canCancel]="canCancel()" (cancelled)="cancel()()">
      @if (saveLabel()) {
        <ion-button
          strong
          color="primary"
          [disabled]="dialog.isSavingBlocked() || (!explainsErrors() && dialog.isFormInvalid())"
          (click)="dialog.runButtonActionOnce(save())"
        >
          {{ saveLabel() | translate }}
        </ion-button>
      }
    </app-dialog-header>
  `,
  styles: `
    app-form-header {
      display: contents;
    }
    app-form-header ~ ion-content[inert] {
      opacity: 0.5;
      transition: opacity 200ms 300ms;
    }
  `,
})
export class FormHeader {
  readonly heading = input.required<string>();
  /** The label of the save button. Without a label, the button is hidden. */
  readonly saveLabel = input('Publicar');
  /** Only for forms that must not store their values, such as passwords. The header finds all other forms by itself. */
  readonly unstoredForm = input<FormState>();
  /** Keeps the save button enabled while fields are invalid. Pressing it then shows the errors. */
  readonly explainsErrors = input(false, { transform: booleanAttribute });
  protected readonly dialog = inject(FormDialog);
  /** False while the form must not be closed. */
  readonly canCancel = input(true);
  /** The action of "Cancelar". By default, it closes the form. */
  readonly cancel = input<() => unknown>(() => this.dialog.close());
  /** The action of the save button. By default, it saves and closes the form. */
  readonly save = input<() => unknown>(() => this.dialog.save());

  constructor() {
    effect(() => {
      const form = this.unstoredForm();
      if (form) this.dialog.connectFormWithoutDraft(form);
    });
  }
}
