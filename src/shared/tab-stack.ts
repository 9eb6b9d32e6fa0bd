import { afterNextRender, Component, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { fileTrayOutline } from 'ionicons/icons';
import { Navigation } from '../app/navigation';
import type { PageName, Params } from '../app/page-registry';
import { EmptyCard } from './empty-card';
import { ui } from './ui';

addIcons({ fileTrayOutline });

/** A tab's own stack of pages. While its first page is not built, the tab says that there is nothing yet. */
@Component({
  selector: 'app-tab-stack',
  imports: [ui, IonNav, EmptyCard, TranslatePipe],
  template: `
    @if (isMissing()) {
      <ion-content>
        <app-empty-card
          icon="file-tray-outline"
          [heading]="('Não há' | translate) + ' ' + (heading() | translate)"
        />
      </ion-content>
    } @else {
      <ion-nav />
    }
  `,
  styles: `
    :host {
      display: block;
      /* The header over the tabs stands clear of the notch already. */
      --ion-safe-area-top: 0px;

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
  readonly heading = input.required<string>();

  private readonly navigation = inject(Navigation);
  private readonly nav = viewChild<IonNav, ElementRef<HTMLIonNavElement>>(IonNav, { read: ElementRef });
  protected readonly isMissing = signal(false);

  constructor() {
    afterNextRender(() => void this.fill());
  }

  stack(): HTMLIonNavElement | undefined {
    return this.nav()?.nativeElement;
  }

  private async fill(): Promise<void> {
    const stack = this.stack();
    if (stack) this.isMissing.set(!(await this.navigation.fillInner(stack, this.page(), this.params())));
  }
}
