import { inject, Service, signal } from '@angular/core';
import { filter, map, switchMap, take, timer } from 'rxjs';
import { Tenant } from '../services/tenant';
import type { PodTO } from '../shared/records';
import { type ActiveScreen, Navigation } from './navigation';

/** Names of people and groups arrive after their screen. */
const PATIENCE = { every: 300, times: 20 };

/** What the user looks at, for the mark in the menus and for the window's title. */
@Service()
export class Whereabouts {
  private readonly navigation = inject(Navigation);
  private readonly tenant = inject(Tenant);

  private readonly root = signal<ActiveScreen | undefined>(undefined);

  isOpen({ podTypeForMobile, wikiId }: PodTO): boolean {
    const { name, params } = this.root() ?? {};
    // Several pods may each consist of one wiki page.
    return podTypeForMobile === 'WikiPage'
      ? name === 'WikiDetailPage' && params?.id === wikiId
      : name === podTypeForMobile;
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
      .subscribe((screen) => {
        document.title = [screen, this.tenant.configuration()?.title ?? 'Intranet'].join(' · ');
      });
  }
}

function heading(): string | undefined {
  const page = [...document.querySelectorAll('.ion-page:not(.ion-page-hidden, .ion-page-invisible)')].at(-1);
  return page?.querySelector('h1, ion-title')?.textContent?.trim();
}
