import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';

@Component({
  selector: 'app-loading-spinner',
  imports: [ui, TranslatePipe],
  template: `<ion-spinner name="crescent" [attr.aria-label]="'Carregando' | translate" />`,
  styles: ':host { display: block; padding: 24px; text-align: center }',
})
export class LoadingSpinner {}
