import { Component, ElementRef, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, settingsOutline, statsChartOutline, trash } from 'ionicons/icons';
import { Choices } from '../../services/choices';
import { ui } from '../ui';

addIcons({ createOutline, settingsOutline, statsChartOutline, trash });

/** What can be done with the content on show. */
export interface Action {
  text: string;
  icon?: string;
  destructive?: boolean;
  /** Is told where the menu is. */
  run: (menu: Element) => unknown;
}

type Run = Action['run'];

/** Who has read it. */
export const auditing = (run: Run): Action => ({ text: 'Auditoria', icon: 'stats-chart-outline', run });
export const editing = (run: Run): Action => ({ text: 'Editar', icon: 'create-outline', run });
export const deleting = (run: Run): Action => ({ text: 'Excluir', icon: 'trash', destructive: true, run });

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
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async open(): Promise<void> {
    const choices = this.actions().map((action) => ({ ...action, value: action }));
    if (!choices.length) return;
    this.isOpen.set(true);
    const chosen = await this.choices.choose(choices, this.heading()).finally(() => this.isOpen.set(false));
    await chosen?.run(this.host);
  }
}
