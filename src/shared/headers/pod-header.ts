import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { PageName } from '../../navigation/page-registry';
import { Menu } from '../../services/menu';
import { ui } from '../ui';

/** The header of a pod's first page: menu button, the pod's title, and projected buttons. */
@Component({
  selector: 'app-pod-header',
  imports: [ui, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <!-- The back button is visible if the pod was opened from a page of another pod. -->
        <ion-buttons slot="start"><ion-back-button /><ion-menu-button /></ion-buttons>
        <ion-title>
          <span>{{ untranslatedTitle() ?? (heading() || podTitle() | translate) }}</span>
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
  /** A title for the page, if it differs from the pod's title. */
  readonly heading = input<string>();
  /** A title that is not translated. */
  readonly untranslatedTitle = input<string>();

  protected readonly podTitle = computed(() => this.menu.getPod(this.page())?.title ?? ' ');
}
