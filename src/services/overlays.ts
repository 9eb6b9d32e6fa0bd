import { createEnvironmentInjector, EnvironmentInjector, inject, Service, type Type } from '@angular/core';
import type {} from '@ionic/core';

interface Overlay {
  present(): Promise<void>;
  onDidDismiss<Data>(): Promise<{ role?: string; data?: Data }>;
}

/** Whether dialogs float over their screen, as the styles have it from this size on. */
export const isDesk = () => matchMedia('(min-width: 768px) and (min-height: 600px)').matches;

/** Shows it, and answers what closed it. It is asked first: some are quicker to close it than it is to come. */
export function outcomeOf<Data>(overlay: Overlay): Promise<{ role?: string; data?: Data }> {
  const outcome = overlay.onDidDismiss<Data>();
  return overlay.present().then(() => outcome);
}

/** The second click of a double one would fall on what lies below the dialog that the first has closed. */
export function swallowSecondClicks(): () => void {
  const swallow = (event: MouseEvent) => {
    if (event.detail > 1) event.stopPropagation();
  };
  document.addEventListener('click', swallow, { capture: true });
  return () => setTimeout(() => document.removeEventListener('click', swallow, { capture: true }), 300);
}

/** The framework's dialogs and messages. Their code comes after the first screen, which can do without it. */
@Service()
export class Overlays {
  private readonly injector = inject(EnvironmentInjector);
  private readonly dialogs = new Map<unknown, EnvironmentInjector>();

  private isChoiceOpening = false;

  constructor() {
    // They stay where they have opened, which is off the screen once a phone is turned.
    addEventListener('orientationchange', () => {
      for (const popover of document.querySelectorAll('ion-popover')) void popover.dismiss();
    });
  }

  /** Brings choices. A second tap on the way to them means the same ones, and answers nothing. */
  async openChoice<Opened>(open: () => Promise<Opened>): Promise<Opened | undefined> {
    if (this.isChoiceOpening) return undefined;
    this.isChoiceOpening = true;
    try {
      return await open();
    } finally {
      this.isChoiceOpening = false;
    }
  }

  /** Until it stands, a choice can't be closed, and what asks for it must not close in its place. */
  isChoiceComing(): boolean {
    // On its way, it is there and hidden.
    if (document.querySelector(':is(ion-popover, ion-action-sheet, ion-alert):not(.overlay-hidden)'))
      return false;
    const popovers = [...document.querySelectorAll('ion-popover')];
    return (
      this.isChoiceOpening ||
      popovers.some(({ isOpen }) => isOpen) ||
      !!document.querySelector('.select-expanded')
    );
  }

  async actionSheets() {
    return this.injector.get((await import('@ionic/angular/action-sheet-controller')).ActionSheetController);
  }

  async alerts() {
    return this.injector.get((await import('@ionic/angular/alert-controller')).AlertController);
  }

  async loadings() {
    return this.injector.get((await import('@ionic/angular/loading-controller')).LoadingController);
  }

  async modals() {
    return this.dialog((await import('@ionic/angular/modal-controller')).ModalController);
  }

  async popovers() {
    return this.dialog((await import('@ionic/angular/popover-controller')).PopoverController);
  }

  async toasts() {
    return this.injector.get((await import('@ionic/angular/toast-controller')).ToastController);
  }

  /** Has them at hand before they are needed: what tells of a lost connection can't wait for the connection. */
  async preload(): Promise<void> {
    await Promise.all([this.toasts(), this.loadings(), this.alerts()]);
    await Promise.all([this.modals(), this.actionSheets(), this.popovers()]);
  }

  /** These two are not provided with the app, since that would load them with it. */
  private dialog<Controller>(controller: Type<Controller>): Controller {
    let injector = this.dialogs.get(controller);
    if (!injector)
      this.dialogs.set(controller, (injector = createEnvironmentInjector([controller], this.injector)));
    return injector.get(controller);
  }
}
