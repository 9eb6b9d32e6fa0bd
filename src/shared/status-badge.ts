import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from './ui';

/** What each status of a kind of record is called, and its colour in the theme; "danger" means trouble. */
export type StatusTable = Readonly<Record<string, { text: string; color: string }>>;

/** A record's status: `<app-status-badge [status]="task.status" [of]="taskStatuses" />`. Unknown ones show nothing. */
@Component({
  selector: 'app-status-badge',
  imports: [ui, TranslatePipe],
  template: `
    @if (known(); as known) {
      <ion-badge [color]="known.color">{{ known.text | translate }}</ion-badge>
    }
  `,
  styles: ':host { display: contents }',
})
export class StatusBadge {
  readonly status = input<string>();
  readonly of = input.required<StatusTable>();

  protected readonly known = computed(() => {
    const status = this.status() ?? '';
    return Object.hasOwn(this.of(), status) ? this.of()[status] : undefined;
  });
}
