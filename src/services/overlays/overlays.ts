import { createEnvironmentInjector, EnvironmentInjector, inject, Service, type Type } from '@angular/core';
import type {} from '@ionic/core';
import { blockClickedButton } from './click-blocking';

interface Overlay {
  present(): Promise<void>;
  onDidDismiss<Data>(): Promise<{ role?: string; data?: Data }>;
}

/** Whether the window is large enough for dialogs to float above the page. The styles use the same size. */
export const isLargeWindow = () => matchMedia('(min-width: 768px) and (min-height: 600px)').matches;

/**
 * Displays the overlay and returns how it was closed. `onDidDismiss` must be called before `present`, since a fast user
 * may close the overlay before `present` resolves.
 */
export function presentOverlayUntilClosed<Data>(overlay: Overlay): Promise<{ role?: string; data?: Data }> {
  const outcome = overlay.onDidDismiss<Data>();
  return overlay.present().then(() => outcome);
}

/**
 * Ionic's controllers for dialogs, action sheets, alerts and toasts. Their code is loaded after the first page, which
 * does not need them.
 */
@Service()
export class Overlays {
  private readonly injector = inject(EnvironmentInjector);
  private readonly dialogInjectors = new Map<unknown, EnvironmentInjector>();

  private isChoiceDialogOpening = false;

  constructor() {
    // Closes popovers when the phone is turned, because their position may then be outside the screen.
    addEventListener('orientationchange', () => {
      for (const popover of document.querySelectorAll('ion-popover')) void popover.dismiss();
    });
  }

  /**
   * Opens an action sheet, popover or alert to choose from. Returns undefined if one is already opening, for example
   * after a double tap.
   */
  async openChoiceDialog<Opened>(openDialog: () => Promise<Opened>): Promise<Opened | undefined> {
    if (this.isChoiceDialogOpening) return undefined;
    this.isChoiceDialogOpening = true;
    blockClickedButton();
    try {
      return await openDialog();
    } finally {
      this.isChoiceDialogOpening = false;
    }
  }

  /**
   * Returns true while an action sheet, popover or select is opening. In this time, the Back button must not close the
   * page below.
   */
  isAnyChoiceDialogOpening(): boolean {
    // Ionic hides an overlay until it opens, so a visible overlay is no longer opening.
    if (document.querySelector(':is(ion-popover, ion-action-sheet, ion-alert):not(.overlay-hidden)'))
      return false;
    const popovers = [...document.querySelectorAll('ion-popover')];
    return (
      this.isChoiceDialogOpening ||
      popovers.some(({ isOpen }) => isOpen) ||
      !!document.querySelector('.select-expanded')
    );
  }

  async getActionSheetController() {
    return this.injector.get((await import('@ionic/angular/action-sheet-controller')).ActionSheetController);
  }

  async getAlertController() {
    return this.injector.get((await import('@ionic/angular/alert-controller')).AlertController);
  }

  async getLoadingController() {
    return this.injector.get((await import('@ionic/angular/loading-controller')).LoadingController);
  }

  async getModalController() {
    return this.getControllerWithOwnInjector(
      (await import('@ionic/angular/modal-controller')).ModalController,
    );
  }

  async getPopoverController() {
    return this.getControllerWithOwnInjector(
      (await import('@ionic/angular/popover-controller')).PopoverController,
    );
  }

  async getToastController() {
    return this.injector.get((await import('@ionic/angular/toast-controller')).ToastController);
  }

  /** Loads the code of all overlays early. Without a network, the app could otherwise not show an error message. */
  async preloadOverlayCode(): Promise<void> {
    await Promise.all([this.getToastController(), this.getLoadingController(), this.getAlertController()]);
    await Promise.all([
      this.getModalController(),
      this.getActionSheetController(),
      this.getPopoverController(),
    ]);
  }

  /**
   * Returns Ionic's controller for dialogs or popovers. Angular can't inject these two controllers unless the app
   * provides them. Providing them at the start of the app would load their code before the first page.
   */
  private getControllerWithOwnInjector<Controller>(controller: Type<Controller>): Controller {
    let injector = this.dialogInjectors.get(controller);
    if (!injector)
      this.dialogInjectors.set(
        controller,
        (injector = createEnvironmentInjector([controller], this.injector)),
      );
    return injector.get(controller);
  }
}
