import { Directive, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';

/**
 * Makes a list header a heading, so that screen readers can jump from section to section. This is not possible inside
 * an `ion-list`, because a list may only contain items.
 */
@Directive({
  selector: 'ion-list-header',
  host: { '[attr.role]': "isInsideList ? null : 'heading'", '[attr.aria-level]': 'isInsideList ? null : 2' },
})
export class SectionHeading {
  protected readonly isInsideList = inject(IonList, { optional: true }) !== null;
}
