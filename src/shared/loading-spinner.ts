import { Component } from '@angular/core';
import { ui } from './ui';

/** Stands in place of a list or a section while it loads. */
@Component({
  selector: 'app-loading-spinner',
  imports: [ui],
  template: '<ion-spinner name="crescent" aria-label="Carregando" />',
  styles: ':host { display: block; padding: 24px; text-align: center }',
})
export class LoadingSpinner {}
