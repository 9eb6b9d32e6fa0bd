import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import { Navigation } from '../../navigation/navigation';
import type { PageName, Params } from '../../navigation/page-registry';
import { ui } from '../ui';
import { TabButton } from './tab-button';
import { TabStack } from './tab-stack';

export interface Tab {
  /** Its first screen. */
  page: PageName;
  title: string;
  icon: string;
  params?: Params;
  /** How many things wait there; a missing count shows nothing. */
  badge?: number;
  disabled?: boolean;
}

/**
 * The whole of a screen that holds others side by side, each with its own way back:
 * `<app-tabs [tabs]="tabs()" />`. It opens at the first one, unless `begin` names another.
 */
@Component({
  selector: 'app-tabs',
  imports: [ui, NgTemplateOutlet, TabButton, TabStack],
  template: `
    @if (header()) {
      <ion-header>
        @if (heading(); as heading) {
          <ion-toolbar class="heading">
            <ion-buttons slot="start"><ion-back-button (click)="back($event)" /></ion-buttons>
            <ion-title>
              <span class="given">{{ heading }}</span>
            </ion-title>
          </ion-toolbar>
        }
        <ion-toolbar>
          @if (!heading()) {
            <ion-buttons slot="start"><ion-back-button /></ion-buttons>
          }
          <ng-container [ngTemplateOutlet]="bar" />
        </ion-toolbar>
      </ion-header>
    }
    <main [class.under-bar]="header()">
      @for (tab of openTabs(); track tab.page) {
        <app-tab-stack [hidden]="tab.page !== selected()" [page]="tab.page" [params]="tab.params ?? {}" />
      }
    </main>
    @if (!header()) {
      <ng-container [ngTemplateOutlet]="bar" />
    }
    <ng-template #bar>
      <div role="tablist" [class.foot]="!header()">
        @for (tab of tabs(); track tab.page) {
          <ion-tab-button
            [heading]="tab.title"
            [icon]="tab.icon"
            [badge]="tab.badge"
            [disabled]="!!tab.disabled"
            [selected]="tab.page === selected()"
            (click)="select(tab.page)"
            (keydown.arrowleft)="step($event.target, -1)"
            (keydown.arrowright)="step($event.target, 1)"
          />
        }
      </div>
    </ng-template>
  `,
  host: { '[class.headed]': '!!heading()' },
  styles: `
    :host {
      display: contents;
    }
    main {
      flex: 1;
      position: relative;
      min-height: 0;
    }
    /* Where the bar of the tabs is, it stands clear of the phone's edge already. */
    main.under-bar {
      --ion-safe-area-top: 0px;
    }
    main:not(.under-bar) {
      --ion-safe-area-bottom: 0px;
    }
    .heading {
      --min-height: 44px;
      --border-width: 0;
    }
    [role='tablist'] {
      display: flex;
      justify-content: safe center;
      overflow-x: auto;
    }
    .foot {
      padding: 0 var(--ion-safe-area-right) var(--ion-safe-area-bottom) var(--ion-safe-area-left);
      border-top: 1px solid var(--ion-border-color);
      background: var(--ion-toolbar-background);
    }
  `,
})
export class Tabs {
  readonly tabs = input.required<readonly Tab[]>();
  /** The tabs stand at the top, beside the way back; else at the foot of the screen. */
  readonly header = input(false);
  /** What all the tabs are about. The way back beside it is that of their screens, too. */
  readonly heading = input<string>();

  readonly begin = input<PageName>();

  private readonly navigation = inject(Navigation);
  private readonly chosen = signal<PageName | undefined>(undefined);
  /** A tab's screens are built when it is first chosen, and kept from then on. */
  private readonly visited = signal<readonly PageName[]>([]);

  private readonly usable = computed(() => this.tabs().filter(({ disabled }) => !disabled));
  protected readonly selected = computed(() => {
    const usable = this.usable();
    const find = (wanted?: PageName) => usable.find(({ page }) => page === wanted);
    return (find(this.chosen()) ?? find(this.begin()) ?? usable.at(0))?.page;
  });
  protected readonly openTabs = computed(() =>
    this.usable().filter(({ page }) => page === this.selected() || this.visited().includes(page)),
  );

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const left = new AbortController();
    inject(DestroyRef).onDestroy(() => left.abort());
    afterNextRender(() => {
      const page = host.closest<HTMLElement>('.ion-page');
      if (!page) return;
      page.addEventListener('ionViewDidEnter', () => this.chosen.set(undefined), { signal: left.signal });
    });
    // How many steps back there are depends on the tab on show.
    effect(() => {
      this.selected();
      this.navigation.changes.next();
    });
  }

  /** The framework's button would leave the tabs at once, from whatever was opened in them. */
  protected back(event: Event): void {
    event.stopImmediatePropagation();
    void this.navigation.leave();
  }

  /** The Tab key leads to the tab on show, the arrow keys to those beside it. */
  protected step(from: EventTarget | null, by: number): void {
    const bar = (from as Element).closest('[role=tablist]');
    const buttons = [...(bar?.querySelectorAll<HTMLElement>('button:enabled') ?? [])];
    buttons.at((buttons.indexOf(from as HTMLElement) + by) % buttons.length)?.focus();
  }

  select(page: PageName): void {
    this.visited.update((pages) => [...new Set([...pages, this.selected() ?? page, page])]);
    this.chosen.set(page);
  }
}
