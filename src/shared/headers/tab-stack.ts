import { afterNextRender, Component, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { Navigation } from '../../navigation/navigation';
import type { PageName, Params } from '../../navigation/page-registry';
import { LoadFailed } from '../lists/load-failed';
import { ui } from '../ui';

/** The content of a tab, which has its own stack of pages. */
@Component({
  selector: 'app-tab-stack',
  imports: [ui, IonNav, LoadFailed],
  template: `
    <ion-nav [hidden]="hasFailed()" />
    @if (hasFailed()) {
      <ion-content><app-load-failed (retry)="fill()" /></ion-content>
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
  private readonly nav = viewChild<IonNav, ElementRef<HTMLIonNavElement>>(IonNav, { read: ElementRef });
  protected readonly hasFailed = signal(false);

  constructor() {
    afterNextRender(() => void this.fill());
  }

  stack(): HTMLIonNavElement | undefined {
    return this.nav()?.nativeElement;
  }

  protected async fill(): Promise<void> {
    const stack = this.stack();
    if (stack) this.hasFailed.set(!(await this.navigation.fillInner(stack, this.page(), this.params())));
  }
}
