import { Component, input } from '@angular/core';
import { ui } from '../../shared/ui';
import type { Ticket } from './records';

/** A ticket in a list. Badges are passed as content. */
@Component({
  selector: 'app-ticket-row',
  imports: [ui],
  template: `
    <ion-item button [detail]="false">
      <ion-label class="ion-text-wrap">
        <h2>{{ ticket().title }}</h2>
        <p>{{ ticket().openedOn }}</p>
        <div><ng-content /></div>
      </ion-label>
      <small slot="end">{{ ticket().number }}</small>
    </ion-item>
  `,
  styles: `
    :host {
      display: block;
    }
    div {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 6px;
      margin-top: 6px;
    }
    small {
      color: var(--muted);
      font-variant-numeric: tabular-nums;
    }
  `,
})
export class TicketRow {
  readonly ticket = input.required<Ticket>();
}
