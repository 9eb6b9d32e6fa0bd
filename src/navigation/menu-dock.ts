import { computed, inject, Service, signal } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';

/** From this width on, there is room for the side menu beside the page. */
const desk = matchMedia('(min-width: 1100px)');

/** In wide windows the side menu is displayed beside the page until the user hides it. In others it slides in. */
@Service()
export class MenuDock {
  private readonly sideMenu = inject(MenuController);
  private readonly isAtDesk = signal(desk.matches);
  private readonly isWanted = signal(true);

  readonly isOpen = computed(() => this.isAtDesk() && this.isWanted());

  constructor() {
    desk.addEventListener('change', ({ matches }) => this.isAtDesk.set(matches));
  }

  toggle(): void {
    if (this.isAtDesk()) this.isWanted.update((isWanted) => !isWanted);
    else void this.sideMenu.toggle();
  }
}
