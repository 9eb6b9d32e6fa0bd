import { afterNextRender, Component, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { Navigation } from '../../navigation/navigation';
import type { PageName, Params } from '../../navigation/page-registry';
import { LoadFailed } from '../lists/load-failed';
import { ui } from '../ui';

/** The content of a tab. Pages that the user opens in a tab stay open when the user selects another tab. */
@Component({
  selector: 'app-tab-stack',
  imports: [ui, IonNav, LoadFailed],
  template: `
    <ion-nav [hidden]="hasFirstPageFailedToLoad()" />
    @if (hasFirstPageFailedToLoad()) {
      <ion-content><app-load-failed (retry)="openFirstPageOfTab()" /></ion-content>
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
      height: 100%;
    }
    :host([hidden]) {
      display: none;
    }
  `,
})
export class TabStack {
  readonly page = input.required<PageName>();
  readonly params = input<Params>({});

  private readonly navigation = inject(Navigation);
  private readonly navElement = viewChild<IonNav, ElementRef<HTMLIonNavElement>>(IonNav, {
    read: ElementRef,
  });
  protected readonly hasFirstPageFailedToLoad = signal(false);

  constructor() {
    afterNextRender(() => void this.openFirstPageOfTab());
  }

  getPageStackOfTab(): HTMLIonNavElement | undefined {
    return this.navElement()?.nativeElement;
  }

  protected async openFirstPageOfTab(): Promise<void> {
    const stack = this.getPageStackOfTab();
    if (stack)
      this.hasFirstPageFailedToLoad.set(
        !(await this.navigation.openFirstPageOfTab(stack, this.page(), this.params())),
      );
  }
}
