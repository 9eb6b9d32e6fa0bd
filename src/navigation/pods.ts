import { inject, Service } from '@angular/core';
import { ExternalBrowser } from '../platform/browser';
import type { MenuGroupTO, PodTO } from '../records/records';
import { Menu } from '../services/menu';
import { storeFirstPageName } from './first-page';
import { Navigation } from './navigation';
import { findLoadFunctionOfPage } from './page-registry';

const hasPageInThisApp = ({ podTypeForMobile }: PodTO) =>
  !!findLoadFunctionOfPage(podTypeForMobile === 'WikiPage' ? 'WikiDetailPage' : podTypeForMobile);

type PreferredPages = readonly (string | undefined)[];

/** Opens sections of the app: from the side menu, from the footer and after sign-in. */
@Service()
export class Pods {
  private readonly navigation = inject(Navigation);
  private readonly browser = inject(ExternalBrowser);
  private readonly menu = inject(Menu);

  /** Opens the first page of a menu entry as the app's root page. External links open in the browser instead. */
  openPage(menuEntry: PodTO): Promise<boolean> {
    switch (menuEntry.podTypeForMobile) {
      case 'CustomLink':
        return this.browser.open(menuEntry.about);
      case 'WikiPage':
        return this.navigation.setRoot('WikiDetailPage', { id: menuEntry.wikiId, showMenu: true });
      default:
        return this.openRootPage(menuEntry.podTypeForMobile);
    }
  }

  private async openRootPage(pageName: string): Promise<boolean> {
    return this.navigation.hasPage(pageName) && this.navigation.setRoot(pageName);
  }

  /**
   * Opens the first menu entry that has a page in this app. Preferred entries come first. Returns false if no page has
   * opened.
   */
  async openFirstMenuEntryWithPage(
    menu: readonly MenuGroupTO[],
    preferredPages: PreferredPages = [],
  ): Promise<boolean> {
    for (const pod of this.listMenuEntriesByPreference(menu, preferredPages)) {
      if (!(await this.openPage(pod))) continue;
      storeFirstPageName(pod.podTypeForMobile);
      return true;
    }
    return false;
  }

  hasPodToOpen = (menu: readonly MenuGroupTO[]): boolean =>
    this.listMenuEntriesByPreference(menu, []).length > 0;

  /** Lists the menu entries that have a page in this app. Preferred entries come first. */
  private listMenuEntriesByPreference(menu: readonly MenuGroupTO[], preferredPages: PreferredPages): PodTO[] {
    const pods = this.menu.pods(menu).filter(hasPageInThisApp);
    const preferredPods = preferredPages.flatMap((name) =>
      pods.filter(({ podTypeForMobile }) => podTypeForMobile === name),
    );
    return [...new Set([...preferredPods, ...pods])];
  }
}
