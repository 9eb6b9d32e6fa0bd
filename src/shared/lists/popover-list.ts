import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../navigation/navigation';
import { ui } from '../ui';
import { ListStatus } from './list-status';
import type { PagedList } from './paged-list';

/** The content of a popover in which the user chooses a row. The popover then closes and returns the chosen row. */
@Component({
  selector: 'app-popover-list',
  imports: [ui, ListStatus, TranslatePipe],
  template: `
    <ion-list-header>{{ heading() | translate }}</ion-list-header>
    <!-- For screen readers, a list without items is invalid, so an empty list gets another role. -->
    <ion-list [attr.role]="list().rows().length ? 'list' : 'group'">
      <!-- eslint-disable-next-line no-restricted-syntax -- A short choice, in a popover that scrolls by itself. -->
      @for (row of list().rows(); track $index) {
        <ion-item button [detail]="false" (click)="navigation.close(row)">
          <ion-label class="ion-text-wrap">{{ toName()(row) }}</ion-label>
        </ion-item>
      }
    </ion-list>
    <app-list-status [list]="list()">
      <ion-item lines="none">
        <ion-label class="ion-text-wrap">{{ emptyText() | translate }}</ion-label>
      </ion-item>
    </app-list-status>
  `,
})
export class PopoverList<Row> {
  readonly heading = input.required<string>();
  readonly emptyText = input.required<string>();
  readonly list = input.required<PagedList<Row>>();
  readonly toName = input.required<(row: Row) => string | undefined>();

  protected readonly navigation = inject(Navigation);
}
