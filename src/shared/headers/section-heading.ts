import { Directive, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';

/**
 * Makes an `ion-list-header` a heading for screen readers, except inside an `ion-list`: a list may only contain list
 * items.
 */
@Directive({
  selector: 'ion-list-header',
  host: { '[attr.role]': "isInsideList ? null : 'heading'", '[attr.aria-level]': 'isInsideList ? null : 2' },
})
export class SectionHeading {
  protected readonly isInsideList = inject(IonList, { optional: true }) !== null;
}
