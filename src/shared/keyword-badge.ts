import { Component, input } from '@angular/core';
import type { KeywordTO } from '../records/records';
import { ui } from './ui';

@Component({
  selector: 'app-keyword-badge',
  imports: [ui],
  template: '<ion-badge color="secondary">#{{ keyword().name }}</ion-badge>',
  styles: `
    :host {
      display: inline-flex;
      max-width: 100%;
    }
    ion-badge {
      overflow-wrap: anywhere;
    }
  `,
})
export class KeywordBadge {
  readonly keyword = input.required<KeywordTO>();
}
