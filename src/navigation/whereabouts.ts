import { computed, inject, Service, signal } from '@angular/core';
import { filter, map, switchMap, take, timer } from 'rxjs';
import type { PodTO } from '../records/records';
import { Menu } from '../services/menu';
import { Tenant } from '../services/tenant';
import { Navigation } from './navigation';
import { type ActiveScreen, podOf } from './page-registry';

/** Names of people and groups arrive after their screen. */
const PATIENCE = { every: 300, times: 20 };

/** What the user looks at, for the mark in the menus and for the names of the window and of a dialog. */
@Service()
export class Whereabouts {
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);
  private readonly tenant = inject(Tenant);

  private readonly root = signal<ActiveScreen | undefined>(undefined);

  private readonly pod = computed(() => {
    const root = this.root();
    if (!root) return undefined;
    const { name, params } = root;
    const pods = this.menu.pods();
    // Pods that are one wiki page each share a screen: only the page tells them apart.
    const isPage = ({ podTypeForMobile, wikiId }: PodTO) =>
      podTypeForMobile === 'WikiPage' && name === 'WikiDetailPage' && params.id === wikiId;
    return pods.find(isPage) ?? pods.find(({ podTypeForMobile }) => podTypeForMobile === podOf(name));
  });

  /** Favourites come with records of their own. */
  isOpen({ podTypeForMobile, wikiId }: PodTO): boolean {
    const open = this.pod();
    return open?.podTypeForMobile === podTypeForMobile && open.wikiId === wikiId;
  }

  watch(): void {
    const { changes } = this.navigation;
    changes.pipe(switchMap(() => this.navigation.address())).subscribe(({ root }) => this.root.set(root));
    changes
      .pipe(
        switchMap(() =>
          timer(0, PATIENCE.every).pipe(take(PATIENCE.times), map(heading), filter(Boolean), take(1)),
        ),
      )
      .subscribe(({ page, screen }) => {
        page
          .closest('ion-modal')
          ?.shadowRoot?.querySelector('[role=dialog]')
          ?.setAttribute('aria-label', screen);
        document.title = [screen, this.tenant.configuration()?.title ?? 'Intranet'].join(' · ');
      });
  }
}

function heading(): { page: Element; screen: string } | undefined {
  const page = [...document.querySelectorAll('.ion-page:not(.ion-page-hidden, .ion-page-invisible)')]
    // Those of other tabs stand there, too.
    .filter((page) => page.getClientRects().length)
    .at(-1);
  const screen = page?.querySelector('h1, ion-title')?.textContent?.trim();
  return page && screen ? { page, screen } : undefined;
}
