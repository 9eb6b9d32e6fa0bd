import { booleanAttribute, Component, effect, inject, input, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogHeader } from '../headers/dialog-header';
import { ui } from '../ui';
import { FormDialog } from './form-dialog';
import type { FormState } from './form-draft';

/** The header of a form: "Cancelar", the title, and the button that saves the form. */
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
          [disabled]="dialog.isSavingBlocked() || (!explainsErrors() && dialog.isInvalid())"
          (click)="dialog.runAction(save())"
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
  /** The label of the button that saves the form. Without a label there is no button. */
  readonly saveLabel = input('Publicar');
  /** A form whose values must not be stored, such as passwords. Other forms are known to `FormDialog`. */
  readonly unstoredForm = input<FormState>();
  /** The save button stays enabled while fields are invalid, and then shows what is missing. */
  readonly explainsErrors = input(false, { transform: booleanAttribute });
  protected readonly dialog = inject(FormDialog);
  /** False while the form does something that must not be interrupted. */
  readonly canCancel = input(true);
  /** The action of "Cancelar". By default it closes the form. */
  readonly cancel = input<() => unknown>(() => this.dialog.close());
  /** The action of the save button. By default it saves and closes the form. */
  readonly save = input<() => unknown>(() => this.dialog.save());

  constructor() {
    effect(() => {
      const form = this.unstoredForm();
      if (form) this.dialog.connectForm(form);
    });
  }
}
