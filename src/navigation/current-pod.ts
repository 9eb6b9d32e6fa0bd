import { computed, inject, Service, signal } from '@angular/core';
import { filter, map, switchMap, take, timer } from 'rxjs';
import type { PodTO } from '../records/records';
import { Menu } from '../services/menu';
import { Tenant } from '../services/tenant';
import { Navigation } from './navigation';
import { getMenuEntryNameOfPage, type PageWithParams } from './page-registry';

/**
 * A heading with the name of a person or group appears later than its page. So the app looks for the heading several
 * times.
 */
const PAGE_HEADING_POLLING = { intervalMs: 300, maxAttempts: 20 };

/**
 * Knows which section of the app is open, so that the menus can highlight it. Copies the heading of the visible page to
 * the window's title and to the accessible name of the dialog.
 *
 * The open section depends only on the app's root page, not on pages or dialogs above it.
 */
@Service()
export class CurrentPod {
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);
  private readonly tenant = inject(Tenant);

  private readonly rootPage = signal<PageWithParams | undefined>(undefined);

  private readonly currentMenuEntry = computed(() => {
    const root = this.rootPage();
    if (!root) return undefined;
    const { name, params } = root;
    const pods = this.menu.pods();
    // Several menu entries can open a wiki page. They have the same page name, and differ only in the page's id.
    const isOpenWikiPage = ({ podTypeForMobile, wikiId }: PodTO) =>
      podTypeForMobile === 'WikiPage' && name === 'WikiDetailPage' && params.id === wikiId;
    return (
      pods.find(isOpenWikiPage) ??
      pods.find(({ podTypeForMobile }) => podTypeForMobile === getMenuEntryNameOfPage(name))
    );
  });

  /**
   * Compares types and ids, because the same menu entry has one object in the menu and another one in the favourites.
   */
  isCurrentMenuEntry({ podTypeForMobile, wikiId }: PodTO): boolean {
    const openPod = this.currentMenuEntry();
    return openPod?.podTypeForMobile === podTypeForMobile && openPod.wikiId === wikiId;
  }

  watchOpenPages(): void {
    const { pagesChanged } = this.navigation;
    pagesChanged
      .pipe(switchMap(() => this.navigation.getOpenPages()))
      .subscribe(({ root }) => this.rootPage.set(root));
    pagesChanged
      .pipe(
        switchMap(() =>
          timer(0, PAGE_HEADING_POLLING.intervalMs).pipe(
            take(PAGE_HEADING_POLLING.maxAttempts),
            map(findVisibleHeading),
            filter(Boolean),
            take(1),
          ),
        ),
      )
      .subscribe(({ page, title }) => {
        page
          .closest('ion-modal')
          ?.shadowRoot?.querySelector('[role=dialog]')
          ?.setAttribute('aria-label', title);
        document.title = [title, this.tenant.configuration()?.title ?? 'Intranet'].join(' · ');
      });
  }
}

function findVisibleHeading(): { page: Element; title: string } | undefined {
  const page = [...document.querySelectorAll('.ion-page:not(.ion-page-hidden, .ion-page-invisible)')]
    // Pages in other tabs are in the DOM, too, but have no size.
    .filter((page) => page.getClientRects().length)
    .at(-1);
  // The header of a conversation contains the name, and then whether the person is online.
  const heading = page?.querySelector('ion-title .given') ?? page?.querySelector('h1, ion-title');
  const title = heading?.textContent?.trim();
  return page && title ? { page, title } : undefined;
}
