import { Directive, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';

/** What heads a list or some fields: screen readers lead from one to the next. A list itself holds none. */
@Directive({
  selector: 'ion-list-header',
  host: { '[attr.role]': "isInside ? null : 'heading'", '[attr.aria-level]': 'isInside ? null : 2' },
})
export class SectionHeading {
  protected readonly isInside = inject(IonList, { optional: true }) !== null;
}
