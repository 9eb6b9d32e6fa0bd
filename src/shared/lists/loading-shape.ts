import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** The parts of each placeholder card, from top to bottom. */
const cards = {
  rows: [['row', 'row', 'row', 'row', 'row', 'row']],
  posts: [
    ['row', 'text', 'picture'],
    ['row', 'text', 'picture'],
  ],
  cards: [
    ['picture', 'text'],
    ['picture', 'text'],
  ],
  notes: [
    ['row', 'text'],
    ['row', 'text'],
    ['row', 'text'],
  ],
  article: [['text', 'picture', 'text']],
} as const;

export type PlaceholderShape = keyof typeof cards;

/**
 * Grey placeholder cards, displayed while content loads. They appear after a short delay, so that they don't flash if
 * the content loads quickly.
 */
@Component({
  selector: 'app-loading-shape',
  imports: [TranslatePipe],
  template: `
    <span class="visually-hidden">{{ 'Carregando' | translate }}</span>
    @for (card of cards[shape()]; track $index) {
      <div class="card">
        @for (part of card; track $index) {
          @switch (part) {
            @case ('row') {
              <div class="row"><i></i><b></b><b></b></div>
            }
            @case ('text') {
              <div class="text"><b></b><b></b><b></b></div>
            }
            @case ('picture') {
              <div class="picture"></div>
            }
          }
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      animation: appear 300ms 250ms both;
    }
    :host-context(.card) .card {
      margin: 0;
      box-shadow: none;
    }
    .row {
      display: grid;
      grid-template-columns: 44px 1fr;
      gap: 8px 14px;
      padding: 14px 16px;
    }
    i {
      grid-row: span 2;
      height: 44px;
      border-radius: 50%;
    }
    b {
      display: block;
      align-self: end;
      width: 45%;
      height: 12px;
      border-radius: 6px;
    }
    b + b {
      align-self: start;
      width: 70%;
    }
    .text {
      display: grid;
      gap: 10px;
      padding: 16px;
    }
    .text b + b {
      width: 95%;
    }
    .picture {
      height: 220px;
    }
    i,
    b,
    .picture {
      background: #dfe4ed;
      animation: breathe 1.6s ease-in-out infinite alternate;
    }
    @keyframes appear {
      from {
        opacity: 0;
      }
    }
    @keyframes breathe {
      to {
        opacity: 0.5;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      i,
      b,
      .picture {
        animation: none;
      }
    }
  `,
  host: { role: 'status' },
})
export class LoadingShape {
  readonly shape = input<PlaceholderShape>('rows');
  protected readonly cards: Record<PlaceholderShape, readonly (readonly string[])[]> = cards;
}
