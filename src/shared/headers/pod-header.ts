import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { PageName } from '../../navigation/page-registry';
import { Menu } from '../../services/menu';
import { ui } from '../ui';

/** The header of a pod's first screen: menu toggle, the pod's title, and the buttons put inside. */
@Component({
  selector: 'app-pod-header',
  imports: [ui, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <!-- Some pods are also reached from others' screens. -->
        <ion-buttons slot="start"><ion-back-button /><ion-menu-button /></ion-buttons>
        <ion-title>
          <span>{{ fixedTitle() ?? (heading() || title() | translate) }}</span>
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
  /** For a screen whose title is not its pod's. */
  readonly heading = input<string>();
  /** One that reads the same in every language. */
  readonly fixedTitle = input<string>();

  protected readonly title = computed(() => this.menu.getPod(this.page())?.title ?? ' ');
}
