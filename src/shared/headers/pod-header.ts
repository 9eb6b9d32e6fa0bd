import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { PageName } from '../../navigation/page-registry';
import { Menu } from '../../services/menu';
import { ui } from '../ui';

/**
 * The header for the first page of a section of the app: a menu button, the title, and the buttons that the page adds.
 */
@Component({
  selector: 'app-pod-header',
  imports: [ui, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <!-- The back button is visible if the user has come from another section of the app. -->
        <ion-buttons slot="start"><ion-back-button /><ion-menu-button /></ion-buttons>
        <ion-title>
          <span>{{ untranslatedTitle() ?? (heading() || menuEntryTitle() | translate) }}</span>
        </ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
      <ng-content select="ion-toolbar" />
    </ion-header>
  `,
  styles: ':host { display: contents }',
})
export class PodHeader {
  private readonly menu = inject(Menu);

  readonly page = input.required<PageName>();
  /** The title of the page. By default, this is the title of the menu entry. */
  readonly heading = input<string>();
  /** A title that is not translated. */
  readonly untranslatedTitle = input<string>();

  protected readonly menuEntryTitle = computed(() => this.menu.getPod(this.page())?.title ?? ' ');
}
