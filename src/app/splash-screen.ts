import { Component, DestroyRef, inject, input, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../shared/ui';

/** After this time, the splash screen says that the server is slow, and offers to reconnect. */
const OFFER_RECONNECT_AFTER_MS = 8_000;

/**
 * Covers the app while it starts or has no network. Also displayed if the user's menu has no entry that the app can
 * open.
 */
@Component({
  selector: 'app-splash-screen',
  imports: [ui, TranslatePipe],
  template: `
    @if (state() === 'empty') {
      <p>{{ 'Escolha um item do menu.' | translate }}</p>
      <ion-button (click)="menuRequested.emit()">{{ 'Abrir menu' | translate }}</ion-button>
    } @else if (state() === 'offline') {
      <ion-spinner name="crescent" aria-hidden="true" />
      <p role="status">{{ 'Sem conexão. O aplicativo continua assim que ela voltar.' | translate }}</p>
    } @else {
      <ion-spinner name="crescent" [attr.aria-label]="'Carregando' | translate" />
      @if (isServerSlow()) {
        <p>{{ 'O servidor está demorando para responder.' | translate }}</p>
        <ion-button fill="outline" (click)="retryRequested.emit()">{{
          'Tentar Reconectar' | translate
        }}</ion-button>
      }
    }
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      display: grid;
      place-content: center;
      justify-items: center;
      gap: 16px;
      padding: 24px;
      text-align: center;
      background: var(--ion-background-color);
    }
  `,
})
export class SplashScreen {
  readonly state = input.required<'starting' | 'offline' | 'empty'>();
  readonly menuRequested = output();
  readonly retryRequested = output();

  protected readonly isServerSlow = signal(false);

  constructor() {
    const timer = setTimeout(() => this.isServerSlow.set(true), OFFER_RECONNECT_AFTER_MS);
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  }
}
