import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { addIcons } from 'ionicons';
import { fileTrayOutline } from 'ionicons/icons';
import { Navigation } from '../../navigation/navigation';
import { loaderOf, type PageName, type Params } from '../../navigation/page-registry';
import { EmptyCard } from '../lists/empty-card';
import { LoadFailed } from '../lists/load-failed';
import { ui } from '../ui';

addIcons({ fileTrayOutline });

/** A tab's own stack of pages. While its first page is not built, the tab says so. */
@Component({
  selector: 'app-tab-stack',
  imports: [ui, IonNav, EmptyCard, LoadFailed],
  template: `
    @if (!isBuilt()) {
      <ion-content>
        <app-empty-card icon="file-tray-outline" heading="Esta tela ainda não está disponível" />
      </ion-content>
    } @else {
      <ion-nav [hidden]="hasFailed()" />
      @if (hasFailed()) {
        <ion-content><app-load-failed (retry)="fill()" /></ion-content>
      }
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
  protected readonly isBuilt = computed(() => loaderOf(this.page()) !== undefined);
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
