import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from './ui';

/** A short word about a record, and its colour in the theme; "danger" means trouble. */
export interface Badge {
  text: string;
  color: string;
}

/** What each status of a kind of record is called. */
export type StatusTable = Readonly<Record<string, Badge>>;

/** Nothing for an unknown status. */
export const getBadge = (status: string | undefined, table: StatusTable): Badge | undefined =>
  status !== undefined && Object.hasOwn(table, status) ? table[status] : undefined;

/** A record's status: `<app-status-badge [status]="task.status" [of]="taskStatuses" />`. Unknown ones show nothing. */
@Component({
  selector: 'app-status-badge',
  imports: [ui, TranslatePipe],
  template: `
    @if (known(); as known) {
      <ion-badge [color]="known.color">{{ known.text | translate }}</ion-badge>
    }
  `,
  styles: `
    :host {
      display: flex;
      /* Long ones break between words before the text beside them has to. */
      min-width: min-content;
      max-width: max(7.5rem, 30%);
    }
    :host(:not([slot])) {
      display: contents;
    }
  `,
})
export class StatusBadge {
  readonly status = input<string>();
  readonly of = input.required<StatusTable>();

  protected readonly known = computed(() => getBadge(this.status(), this.of()));
}
