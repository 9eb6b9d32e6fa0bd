import { booleanAttribute, Component, effect, inject, input, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogHeader } from '../headers/dialog-header';
import { ui } from '../ui';
import type { FormState } from './edition';
import { FormDialog } from './form-dialog';

/** The header of a form: "Cancelar", the title, and the button that sends it once that is possible. */
@Component({
  selector: 'app-form-header',
  imports: [ui, DialogHeader, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  template: `
    <app-dialog-header [heading]="heading()" [canCancel]="canCancel()" (cancelled)="cancel()()">
      @if (action()) {
        <ion-button
          strong
          color="primary"
          [disabled]="dialog.isWaiting() || (!explains() && dialog.isInvalid())"
          (click)="dialog.press(save())"
        >
          {{ action() | translate }}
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
  /** Without a text there is no button. */
  readonly action = input('Publicar');
  /** Only for a form that keeps nothing of what is typed, such as passwords: `FormDialog` knows the others. */
  readonly unkept = input<FormState>();
  /** The button can be pressed while something is missing, and then says what. */
  readonly explains = input(false, { transform: booleanAttribute });
  protected readonly dialog = inject(FormDialog);
  /** Some work must not be left half done. */
  readonly canCancel = input(true);
  /** What "Cancelar" does, where it does more than close the form. */
  readonly cancel = input<() => unknown>(() => this.dialog.close());
  /** What the other button does, where it does more than save and close the form. */
  readonly save = input<() => unknown>(() => this.dialog.save());

  constructor() {
    effect(() => {
      const form = this.unkept();
      if (form) this.dialog.attach(form);
    });
  }
}
