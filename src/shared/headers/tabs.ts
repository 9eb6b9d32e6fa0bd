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
  /** The first page of the tab. */
  page: PageName;
  title: string;
  icon: string;
  params?: Params;
  /** The number of items that need the user's attention. If undefined, there is no badge. */
  badge?: number;
  disabled?: boolean;
}

/**
 * The content of a page with tabs: `<app-tabs [tabs]="tabs()" />`. When the user opens the page or returns to it, the
 * tab with `initialPage` is selected, or else the first tab.
 */
@Component({
  selector: 'app-tabs',
  imports: [ui, NgTemplateOutlet, TabButton, TabStack],
  template: `
    @if (hasTabsAtTop()) {
      <ion-header>
        @if (heading(); as heading) {
          <ion-toolbar class="heading">
            <ion-buttons slot="start"><ion-back-button (click)="goBackInSelectedTab($event)" /></ion-buttons>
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
    <main [class.under-bar]="hasTabsAtTop()">
      @for (tab of visitedTabs(); track tab.page) {
        <app-tab-stack
          [hidden]="tab.page !== pageOfSelectedTab()"
          [page]="tab.page"
          [params]="tab.params ?? {}"
        />
      }
    </main>
    @if (!hasTabsAtTop()) {
      <ng-container [ngTemplateOutlet]="bar" />
    }
    <ng-template #bar>
      <div role="tablist" [class.foot]="!hasTabsAtTop()">
        @for (tab of tabs(); track tab.page) {
          <ion-tab-button
            [heading]="tab.title"
            [icon]="tab.icon"
            [badge]="tab.badge"
            [disabled]="!!tab.disabled"
            [selected]="tab.page === pageOfSelectedTab()"
            (click)="selectTab(tab.page)"
            (keydown.arrowleft)="focusTabBeside($event.target, -1)"
            (keydown.arrowright)="focusTabBeside($event.target, 1)"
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
    /* The tab bar already leaves space for the phone's notch, so the pages below it need no extra space. */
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
  /** Displays the tabs at the top of the page instead of the bottom. */
  readonly hasTabsAtTop = input(false);
  /** A title above the tabs, with a back button. */
  readonly heading = input<string>();

  readonly initialPage = input<PageName>();
  /** False if the page keeps the selected tab when the user opens another page above it and returns. */
  readonly resetsOnReturn = input(true);

  private readonly navigation = inject(Navigation);
  private readonly pageOfTabChosenByUser = signal<PageName | undefined>(undefined);
  /** The tabs that the user has opened. Their content is kept when the user selects another tab. */
  private readonly pagesOfVisitedTabs = signal<readonly PageName[]>([]);

  private readonly enabledTabs = computed(() => this.tabs().filter(({ disabled }) => !disabled));
  protected readonly pageOfSelectedTab = computed(() => {
    const enabledTabs = this.enabledTabs();
    const findTab = (name?: PageName) => enabledTabs.find(({ page }) => page === name);
    return (findTab(this.pageOfTabChosenByUser()) ?? findTab(this.initialPage()) ?? enabledTabs.at(0))?.page;
  });
  protected readonly visitedTabs = computed(() =>
    this.enabledTabs().filter(
      ({ page }) => page === this.pageOfSelectedTab() || this.pagesOfVisitedTabs().includes(page),
    ),
  );

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = new AbortController();
    inject(DestroyRef).onDestroy(() => destroyed.abort());
    afterNextRender(() => {
      const page = host.closest<HTMLElement>('.ion-page');
      if (!page) return;
      page.addEventListener(
        'ionViewDidEnter',
        () => this.resetsOnReturn() && this.pageOfTabChosenByUser.set(undefined),
        { signal: destroyed.signal },
      );
    });
    // Each tab has its own previous pages. The browser history must therefore be updated when the user selects another
    // tab.
    effect(() => {
      this.pageOfSelectedTab();
      this.navigation.pagesChanged.next();
    });
  }

  /** Goes back within the selected tab. Ionic's own back button would always leave all tabs. */
  protected goBackInSelectedTab(event: Event): void {
    event.stopImmediatePropagation();
    void this.navigation.leavePage();
  }

  /** Moves the focus to the next or previous tab when the user presses an arrow key. */
  protected focusTabBeside(focusedButton: EventTarget | null, offset: number): void {
    const tabBar = (focusedButton as Element).closest('[role=tablist]');
    const buttons = [...(tabBar?.querySelectorAll<HTMLElement>('button:enabled') ?? [])];
    buttons.at((buttons.indexOf(focusedButton as HTMLElement) + offset) % buttons.length)?.focus();
  }

  selectTab(page: PageName): void {
    this.pagesOfVisitedTabs.update((pages) => [
      ...new Set([...pages, this.pageOfSelectedTab() ?? page, page]),
    ]);
    this.pageOfTabChosenByUser.set(page);
  }
}
