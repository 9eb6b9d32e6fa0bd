import { Component, input, type Type } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import type { Params } from './page-registry';

/** The content of a dialog: a page stack of its own, so that the dialog's first page can open further pages. */
@Component({
  selector: 'app-modal-stack',
  imports: [IonNav],
  template: '<ion-nav [root]="page()" [rootParams]="params()" />',
  styles: ':host { display: block; position: relative; height: 100% }',
})
export class ModalStack {
  readonly page = input.required<Type<unknown>>();
  readonly params = input<Params>({});
}
