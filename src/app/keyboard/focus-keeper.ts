import { inject, Service } from '@angular/core';
import { TEXT_FIELD_SELECTOR } from '../../platform/keyboard';
import { Overlays } from '../../services/overlays';
import { holdKeysWhileListOpens } from './early-keys';
import { focusOptionByKey } from './option-keys';
import { scrollByKey } from './scroll-keys';
import {
  continueTabInView,
  keepTabInOverlay,
  scrollToWholeTextField,
  siblingsBeforeFocus,
  tabStart,
} from './tab-keys';
import { focusWithoutScrolling, isDisplayed, ROW_SELECTOR } from './tab-stops';

/** When an overlay closes, Ionic usually returns the focus itself. Wait for this time before restoring it here. */
const RESTORE_DELAY_MS = 100;
/** Overlays in which the focus stays only briefly. Their elements are not remembered. */
const BRIEF_OVERLAYS_SELECTOR = 'ion-menu, ion-alert, ion-action-sheet, ion-loading, ion-toast';
/** Overlays that can cover a page or a dialog, as named in Ionic's events. */
const OVERLAY_EVENT_NAMES = ['Modal', 'Popover', 'Alert', 'ActionSheet'];

/**
 * Keeps the keyboard focus near the place where the user is working.
 *
 * If the focused element disappears, such as a button or a deleted row, browsers move the focus to the start of the
 * document. Keyboard and screen-reader users would have to begin there. So for each page, `ways` remembers the last
 * focused element with all its ancestors. `restore` focuses the first of them that is still displayed. This happens
 * when
 * - the focused element disappears,
 * - an overlay closes, unless the element that opened it is still there and gets the focus,
 * - the user returns to a page.
 *
 * `restore` does nothing while another element has the focus.
 *
 * This class also hides everything below the topmost overlay from screen readers, and starts the keyboard functions of
 * this folder.
 */
@Service()
export class FocusKeeper {
  /** The last focused element and its ancestors. In a dialog, those of the page below follow. */
  private focusPath: Element[] = [];
  /** The last focused element of each page with its ancestors, for when the user returns to that page. */
  private readonly focusPathsByPage = new WeakMap<Element, Element[]>();
  private focusedElement?: Element;
  /** The element that had the focus when the overlay opened. */
  private readonly openersByOverlay = new WeakMap<Element, Element>();
  /** All open overlays, the topmost last. */
  private openOverlays: Element[] = [];
  /** Notices when the focused element is no longer displayed. */
  private readonly focusedElementObserver = new ResizeObserver(([{ target }]) => {
    if (!isDisplayed(target)) setTimeout(() => this.restoreFocus(), RESTORE_DELAY_MS);
  });

  constructor() {
    document.addEventListener('focusin', ({ target }) => this.rememberFocus(target as Element));
    // Ionic removes the focus just before an overlay opens. The delay lets `updateOpenOverlays` read the focused element first.
    const forgetFocus = () => document.activeElement === document.body && (this.focusedElement = undefined);
    document.addEventListener('focusout', () => queueMicrotask(forgetFocus));
    // After this event, Ionic focuses the frame of an alert. The focus belongs on its text field or selected option.
    document.addEventListener('ionAlertDidPresent', ({ target }) => {
      const findInAlert = (selector: string) => (target as Element).querySelector<HTMLElement>(selector);
      const field = findInAlert(':focus') ?? findInAlert('input, [aria-checked="true"]');
      setTimeout(() => field?.focus());
    });
    const overlays = inject(Overlays);
    holdKeysWhileListOpens(() => overlays.hasOpeningChoice());
    // After the use of a text field, browsers also show the focus ring to users who only touch the screen.
    const hideRing = (isHidden: boolean) => document.documentElement.classList.toggle('touched', isHidden);
    document.addEventListener('pointerdown', ({ pointerType }) => hideRing(pointerType === 'touch'));
    document.addEventListener('keydown', ({ key, target }) => {
      if (key === 'Tab' || !(target as Element).closest(TEXT_FIELD_SELECTOR)) hideRing(false);
    });
    for (const keyHandler of [
      focusOptionByKey,
      scrollByKey,
      continueTabInView,
      keepTabInOverlay,
      scrollToWholeTextField,
    ])
      document.addEventListener('keydown', keyHandler);
    document.addEventListener('ionModalDidPresent', ({ target }) => this.focusNewDialog(target as Element));
    // Restores the focus before Ionic does. Ionic would also scroll the list until the whole focused element is
    // visible.
    const onPageEntered = ({ target }: Event) => this.restorePageFocus(target as Element);
    document.addEventListener('ionViewDidEnter', onPageEntered, { capture: true });
    for (const kind of OVERLAY_EVENT_NAMES) {
      const onOverlayClosed = ({ target }: Event) =>
        queueMicrotask(() => this.restoreOpenerFocus(target as Element));
      document.addEventListener(`ion${kind}DidDismiss`, onOverlayClosed, { capture: true });
      document.addEventListener(`ion${kind}WillPresent`, ({ target }) =>
        this.updateOpenOverlays(target as Element, true),
      );
      document.addEventListener(`ion${kind}WillDismiss`, ({ target }) =>
        this.updateOpenOverlays(target as Element),
      );
    }
    // Ionic sends Escape only to the newest overlay. Without this, a toast would keep the dialog below it from closing.
    document.addEventListener('ionToastWillPresent', ({ target }) =>
      Object.assign(target as Element, { backdropDismiss: true }),
    );
    // Links and reloads may have opened overlays before this code was loaded.
    for (const dialog of document.querySelectorAll('ion-modal, ion-alert'))
      this.updateOpenOverlays(dialog, true);
    // An overlay may have been removed together with its page.
    document.addEventListener('ionNavDidChange', () => this.updateOpenOverlays(), { capture: true });
  }

  /**
   * Updates the list of open overlays, and hides everything below the topmost one from screen readers. Ionic hides
   * pages itself, but leaves them hidden when two dialogs close at the same time.
   */
  private updateOpenOverlays(dialog?: Element, isOpen = false): void {
    const others = this.openOverlays.filter((other) => other !== dialog && other.isConnected);
    this.openOverlays = dialog && isOpen ? [...others, dialog] : others;
    if (dialog && isOpen && this.focusedElement) this.openersByOverlay.set(dialog, this.focusedElement);
    const topOverlay = this.openOverlays.at(-1);
    if (dialog) dialog.ariaHidden = null;
    for (const lowerElement of [document.querySelector('ion-split-pane'), ...others])
      if (lowerElement)
        lowerElement.ariaHidden = topOverlay && !lowerElement.contains(topOverlay) ? 'true' : null;
  }

  /**
   * Focuses the heading of a new dialog. Ionic would leave the focus on the dialog's frame if the page was ready early.
   */
  private focusNewDialog(dialog: Element): void {
    const { activeElement } = document;
    const heading = findTopmostHeading();
    // The user has already opened another overlay above this dialog. Ionic would take the focus away from it.
    if (dialog !== this.openOverlays.at(-1))
      queueMicrotask(() => (activeElement as HTMLElement | null)?.focus());
    else if (heading && dialog.contains(heading) && !dialog.querySelector(':focus'))
      focusWithoutScrolling(heading as HTMLElement);
  }

  private rememberFocus(target: Element): void {
    if (target === tabStart) return;
    this.focusedElement = target;
    this.focusedElementObserver.disconnect();
    this.focusedElementObserver.observe(target);
    // After closing a menu, alert or toast, the user continues where it was opened.
    const page = target.closest('.ion-page');
    if (!page || target.closest(BRIEF_OVERLAYS_SELECTOR)) return;
    const dialog = target.closest('ion-modal, ion-popover');
    // Elements of dialogs that have closed meanwhile are dropped.
    const pathBelowDialog = dialog
      ? this.focusPath.filter((element) => element.isConnected && !dialog.contains(element))
      : [];
    this.focusPath = [];
    for (let element: Element | null = target; element; element = element.parentElement) {
      this.focusPath.push(element);
      if (element.matches('.ion-page')) this.focusPathsByPage.set(element, this.focusPath);
      if (element.parentElement)
        siblingsBeforeFocus.set(element.parentElement, element.previousElementSibling);
      if (element === dialog) break;
    }
    this.focusPath.push(...pathBelowDialog);
  }

  /** Returns the focus to the element that had it when the user left the page, or to the nearest one that is left. */
  private restorePageFocus(page: Element): void {
    // The user may have left the page before this code was loaded. Ionic has then marked the element.
    const path = this.focusPathsByPage.get(page) ?? [...page.querySelectorAll('[ion-last-focus]')];
    const { activeElement } = document;
    const topOverlay = this.openOverlays.at(-1);
    if (!path.length || page.contains(activeElement) || (topOverlay && !topOverlay.contains(page))) return;
    this.focusPath = path;
    (activeElement as HTMLElement | null)?.blur();
    this.restoreFocus();
  }

  /**
   * Returns the focus to the element that opened the overlay. If that element is gone or unknown, `restore` takes over.
   */
  private restoreOpenerFocus(dialog: Element): void {
    const opener = this.openersByOverlay.get(dialog) as HTMLElement | undefined;
    if (opener && isDisplayed(opener) && document.activeElement === document.body)
      focusWithoutScrolling(opener);
    else setTimeout(() => this.restoreFocus(), RESTORE_DELAY_MS);
  }

  restoreFocus(): void {
    // If the heading of a dialog disappears while the dialog opens, the focus moves to the dialog's frame.
    if (!document.activeElement?.matches('body, ion-modal')) return;
    // Ionic keeps the focus inside an open menu, and would move it to the menu's last element.
    if (document.querySelector('ion-menu.show-menu')) return;
    const nearest = this.focusPath.find(isDisplayed);
    const allowedParent = nearest === this.focusPath[0] ? 'ion-header, ion-content' : 'ion-content';
    // If a list row was removed, the next row gets the focus, or else the one before.
    const previousRow = nearest?.matches('app-virtual-rows, ion-list') && siblingsBeforeFocus.get(nearest);
    const neighbourRow =
      previousRow &&
      [previousRow.nextElementSibling, previousRow].find(
        (row) => row?.isConnected && row.matches(ROW_SELECTOR),
      );
    const target =
      neighbourRow || (nearest?.parentElement?.closest(allowedParent) ? nearest : findTopmostHeading());
    if (!(target instanceof HTMLElement)) return;
    focusWithoutScrolling(target);
  }
}

const findTopmostHeading = (): Element | undefined =>
  [...document.querySelectorAll('.ion-page')]
    .filter(isDisplayed)
    .flatMap((page) => page.querySelector('h1, [role="heading"][aria-level="1"]') ?? [])
    .at(-1);
