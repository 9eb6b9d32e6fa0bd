import { booleanAttribute, Component, effect, inject, input, output, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogHeader } from '../dialog-header';
import { ui } from '../ui';
import { FormDialog, type FormState } from './form-dialog';

/** The header of a form: "Cancelar", the title, and the button that sends it once that is possible. */
@Component({
  selector: 'app-form-header',
  imports: [ui, DialogHeader, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  template: `
    <app-dialog-header [heading]="heading()" [canCancel]="canCancel()" (cancelled)="cancel()()">
      <ion-button
        strong
        color="primary"
        [disabled]="dialog.isWaiting() || (!explains() && form()().invalid())"
        (click)="save.emit()"
      >
        {{ action() | translate }}
      </ion-button>
    </app-dialog-header>
  `,
  styles: `
    app-form-header {
      display: contents;
    }
    .fields {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 16px;
      padding: 20px 16px;
    }
    .required .label-text::after,
    .required::part(label)::after {
      content: '*';
      margin-inline-start: 4px;
      color: var(--ion-color-danger);
    }
  `,
})
export class FormHeader {
  readonly heading = input.required<string>();
  readonly action = input('Publicar');
  readonly form = input.required<FormState>();
  /** The button can be pressed while something is missing, and then says what. */
  readonly explains = input(false, { transform: booleanAttribute });
  protected readonly dialog = inject(FormDialog);
  /** Some work must not be left half done. */
  readonly canCancel = input(true);
  /** What "Cancelar" does, where it does more than close the form. */
  readonly cancel = input<() => unknown>(() => this.dialog.close());
  readonly save = output();

  constructor() {
    effect(() => this.dialog.attach(this.form()));
  }
}
