import { Component, ElementRef, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, settingsOutline, statsChartOutline, trash } from 'ionicons/icons';
import { Choices } from '../../services/overlays/choices';
import { ui } from '../ui';

addIcons({ createOutline, settingsOutline, statsChartOutline, trash });

/** An action that the user can choose in an `app-action-menu`. */
export interface MenuAction {
  text: string;
  icon?: string;
  destructive?: boolean;
  /** Runs the action. `menu` is the element of the action menu, next to which a popover can open. */
  run: (menu: Element) => unknown;
  /** Runs the action during the tap, while the menu is still open. Safari copies texts only during a tap. */
  runsDuringTap?: boolean;
}

type RunAction = MenuAction['run'];

/** Creates the menu action that shows who has read an article. */
export const createShowReadersAction = (run: RunAction): MenuAction => ({
  text: 'Auditoria',
  icon: 'stats-chart-outline',
  run,
});
export const createEditAction = (run: RunAction): MenuAction => ({
  text: 'Editar',
  icon: 'create-outline',
  run,
});
export const createDeleteAction = (run: RunAction): MenuAction => ({
  text: 'Excluir',
  icon: 'trash',
  destructive: true,
  run,
});

/** A button that opens a menu with the actions for the displayed item. Without actions, the button is hidden. */
@Component({
  selector: 'app-action-menu',
  imports: [ui, TranslatePipe],
  template: `
    @if (actions().length) {
      <ion-button fill="clear" [attr.aria-label]="label() | translate" (click)="openMenu()">
        <ion-icon slot="icon-only" [name]="icon()" />
      </ion-button>
    }
  `,
  styles: ':host { display: contents }',
})
export class ActionMenu {
  readonly actions = input.required<readonly MenuAction[]>();
  readonly icon = input('settings-outline');
  readonly label = input('Opções');
  readonly heading = input('');

  readonly isMenuOpen = signal(false);
  private readonly choices = inject(Choices);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async openMenu(): Promise<void> {
    const choices = this.actions().map((action) => ({ ...action, value: action }));
    if (!choices.length) return;
    this.isMenuOpen.set(true);
    const chosenAction = await this.choices
      .letUserChoose(choices, this.heading(), (action) => action.runsDuringTap && action.run(this.host))
      .finally(() => this.isMenuOpen.set(false));
    if (!chosenAction?.runsDuringTap) await chosenAction?.run(this.host);
  }
}
