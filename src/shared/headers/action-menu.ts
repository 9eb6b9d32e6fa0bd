import { Component, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { settingsOutline } from 'ionicons/icons';
import { Choices } from '../../services/choices';
import { ui } from '../ui';

addIcons({ settingsOutline });

/** What can be done with the content on show. */
export interface Action {
  text: string;
  icon?: string;
  destructive?: boolean;
  run: () => unknown;
}

/** The button that offers what its user may do with something; without anything to offer there is none. */
@Component({
  selector: 'app-action-menu',
  imports: [ui, TranslatePipe],
  template: `
    @if (actions().length) {
      <ion-button fill="clear" [attr.aria-label]="label() | translate" (click)="open()">
        <ion-icon slot="icon-only" [name]="icon()" />
      </ion-button>
    }
  `,
  styles: ':host { display: contents }',
})
export class ActionMenu {
  readonly actions = input.required<readonly Action[]>();
  readonly icon = input('settings-outline');
  readonly label = input('Opções');
  /** Stands above the choices. */
  readonly heading = input('');

  readonly isOpen = signal(false);
  private readonly choices = inject(Choices);

  async open(): Promise<void> {
    const choices = this.actions().map((action) => ({ ...action, value: action }));
    if (!choices.length) return;
    this.isOpen.set(true);
    const chosen = await this.choices.choose(choices, this.heading()).finally(() => this.isOpen.set(false));
    await chosen?.run();
  }
}
