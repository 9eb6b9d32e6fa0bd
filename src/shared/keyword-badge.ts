import { Component, input } from '@angular/core';
import type { KeywordTO } from './records';
import { ui } from './ui';

@Component({
  selector: 'app-keyword-badge',
  imports: [ui],
  template: '<ion-badge color="secondary">#{{ keyword().name }}</ion-badge>',
})
export class KeywordBadge {
  readonly keyword = input.required<KeywordTO>();
}
