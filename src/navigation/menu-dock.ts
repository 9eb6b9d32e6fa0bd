import { computed, inject, Service, signal } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';

/** From this width on, there is room for the side menu beside the page. */
const wideWindow = matchMedia('(min-width: 1100px)');

/**
 * In wide windows the side menu is displayed beside the page, until the user hides it. In narrow windows the menu
 * slides in over the page.
 */
@Service()
export class MenuDock {
  private readonly sideMenu = inject(MenuController);
  private readonly isWindowWide = signal(wideWindow.matches);
  private readonly isMenuOpenInWideWindow = signal(true);

  readonly isMenuBesidePage = computed(() => this.isWindowWide() && this.isMenuOpenInWideWindow());

  constructor() {
    wideWindow.addEventListener('change', ({ matches }) => this.isWindowWide.set(matches));
  }

  toggleSideMenu(): void {
    if (this.isWindowWide()) this.isMenuOpenInWideWindow.update((isWanted) => !isWanted);
    else void this.sideMenu.toggle();
  }
}
