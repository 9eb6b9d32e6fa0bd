import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from './ui';

/** A short text and its colour in Ionic's theme, such as "danger". */
export interface Badge {
  text: string;
  color: string;
}

/** The badge for each status that a type of record can have. */
export type StatusTable = Readonly<Record<string, Badge>>;

/** Returns undefined for an unknown status. */
export const findStatusBadge = (status: string | undefined, table: StatusTable): Badge | undefined =>
  status !== undefined && Object.hasOwn(table, status) ? table[status] : undefined;

/**
 * Displays a record's status as a badge. An unknown status is not displayed.
 *
 *     <app-status-badge [status]="task.status" [statusTable]="taskStatuses" />
 */
@Component({
  selector: 'app-status-badge',
  imports: [ui, TranslatePipe],
  template: `
    @if (badge(); as known) {
      <ion-badge [color]="known.color">{{ known.text | translate }}</ion-badge>
    }
  `,
  styles: `
    :host {
      display: flex;
      /* A long status wraps between its words, so that the text beside it has enough room. */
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
  readonly statusTable = input.required<StatusTable>();

  protected readonly badge = computed(() => findStatusBadge(this.status(), this.statusTable()));
}
