import { Component, inject, input } from '@angular/core';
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

/** The button in a header that offers what its user may do; without anything to offer there is none. */
@Component({
  selector: 'app-action-menu',
  imports: [ui, TranslatePipe],
  template: `
    @if (actions().length) {
      <ion-button [attr.aria-label]="label() | translate" (click)="open()">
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
  private readonly choices = inject(Choices);

  protected async open(): Promise<void> {
    const choices = this.actions().map((action) => ({ ...action, value: action }));
    await (await this.choices.choose(choices, this.heading()))?.run();
  }
}
