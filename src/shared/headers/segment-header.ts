import { Component, input, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';
import { scrollPageToTop } from './scroll-page-to-top';

/**
 * The header of a page that switches between several lists. The page adds an `ion-segment-button` for each list. The
 * `heading` is only for screen readers.
 */
@Component({
  selector: 'app-segment-header',
  imports: [ui, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button /><ion-menu-button /></ion-buttons>
        <h1 class="visually-hidden">{{ heading() | translate }}</h1>
        <ion-segment [value]="range()" (ionChange)="selectSegment($event.target)">
          <ng-content select="ion-segment-button" />
        </ion-segment>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
    </ion-header>
  `,
  styles: ':host { display: contents }',
})
export class SegmentHeader<Value extends string> {
  readonly heading = input.required<string>();
  readonly range = model.required<Value>();

  protected selectSegment(segment: HTMLIonSegmentElement): void {
    this.range.set(segment.value as Value);
    scrollPageToTop(segment);
  }
}
