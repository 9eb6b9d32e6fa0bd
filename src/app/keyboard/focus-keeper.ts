import { inject, Service } from '@angular/core';
import { hasPhysicalKeyboard, TEXT_FIELD_SELECTOR } from '../../platform/keyboard';
import { Overlays } from '../../services/overlays/overlays';
import { delayKeysUntilChoiceListIsOpen } from './early-keys';
import { focusOptionForPressedKey } from './option-keys';
import { scrollPageByKey } from './scroll-keys';
import {
  keepTabFocusInOpenDialog,
  moveTabStartToVisibleElement,
  scrollFocusedTextFieldIntoView,
  siblingsBeforeFocus,
  skipScrollingAreas,
  tabStart,
} from './tab-keys';
import { focusWithoutScrolling, isDisplayed, LIST_ROW_SELECTOR } from './tab-stops';
import { keepScrollPositionAtEndOfWord } from './unfinished-word';

/** Gives Ionic time to restore the focus itself after a dialog or menu has closed. */
const DELAY_BEFORE_RESTORING_FOCUS_MS = 100;
/** Focused elements in these overlays are not remembered, because the overlays are open only for a short time. */
const MENUS_ALERTS_AND_TOASTS_SELECTOR = 'ion-menu, ion-alert, ion-action-sheet, ion-loading, ion-toast';
/** Overlays that can cover a page or a dialog, as named in Ionic's events. */
const OVERLAY_NAMES_IN_IONIC_EVENTS = ['Modal', 'Popover', 'Alert', 'ActionSheet'];

/** On a phone, a text field that gets the focus opens the on-screen keyboard, which covers half of the page. */
const opensKeyboard = (element: Element) =>
  element.matches(TEXT_FIELD_SELECTOR) &&
  !element.matches('[readonly]') &&
  !hasPhysicalKeyboard() &&
  document.documentElement.classList.contains('touched');

/**
 * Keeps the keyboard focus near the place where the user is working.
 *
 * If the focused element disappears, such as the button of a deleted row, browsers move the focus to the start of the
 * page. People who use a keyboard or a screen reader would lose their place. So this class remembers the last focused
 * element of each page, and all elements around it. `restoreLostFocus` focuses the innermost element that is still
 * displayed. This happens when
 * - the focused element disappears,
 * - a dialog or menu closes, and the button that opened it is gone,
 * - the user returns to a page.
 *
 * If another element has the focus, `restoreLostFocus` does nothing.
 *
 * This class also hides everything below the topmost dialog from screen readers, and starts the keyboard functions of
 * this folder.
 */
@Service()
export class FocusKeeper {
  /**
   * The last focused element, followed by its ancestors. If it is in a dialog, the last focused element of the page
   * below the dialog and its ancestors come after them. If the focus is lost, it moves to the first of these elements
   * that is still displayed.
   */
  private focusPath: Element[] = [];
  /** For each page, the last focused element and its ancestors. Used when the user returns to the page. */
  private readonly focusPathsByPage = new WeakMap<Element, Element[]>();
  private focusedElement?: Element;
  /** For each dialog or menu, the button or link that has opened it. */
  private readonly openersByOverlay = new WeakMap<Element, Element>();
  /** All open overlays, the topmost last. */
  private openOverlays: Element[] = [];
  /** Restores the focus when the focused element disappears. */
  private readonly focusedElementObserver = new ResizeObserver(([{ target }]) => {
    if (!isDisplayed(target)) setTimeout(() => this.restoreLostFocus(), DELAY_BEFORE_RESTORING_FOCUS_MS);
  });

  constructor() {
    document.addEventListener('focusin', ({ target }) => this.rememberFocusedElement(target as Element));
    // Ionic removes the focus just before an overlay opens. The delay lets `updateOpenOverlays` read the focused
    // element first.
    const forgetFocus = () => document.activeElement === document.body && (this.focusedElement = undefined);
    document.addEventListener('focusout', () => queueMicrotask(forgetFocus));
    // After this event, Ionic focuses the frame of an alert. The focus belongs on the alert's text field or selected
    // option.
    document.addEventListener('ionAlertDidPresent', ({ target }) => {
      const findInAlert = (selector: string) => (target as Element).querySelector<HTMLElement>(selector);
      const field = findInAlert(':focus') ?? findInAlert('input, [aria-checked="true"]');
      setTimeout(() => field?.focus());
    });
    // When the user returns to the window, Firefox also sends this event for the document. Ionic would then move the
    // focus from a dialog's text field to "Cancelar", and a typed space would close the dialog.
    const ignoreFocusOfDocument = (event: Event) =>
      event.target === document && event.stopImmediatePropagation();
    addEventListener('focus', ignoreFocusOfDocument, { capture: true });
    const overlays = inject(Overlays);
    delayKeysUntilChoiceListIsOpen(() => overlays.isAnyChoiceDialogOpening());
    // Hides the focus ring for users who only touch the screen. Browsers would show it once the user has typed a text.
    const hideRing = (isHidden: boolean) => document.documentElement.classList.toggle('touched', isHidden);
    document.addEventListener('pointerdown', ({ pointerType }) => hideRing(pointerType === 'touch'));
    document.addEventListener('keydown', ({ key, target }) => {
      if (key === 'Tab' || !(target as Element).closest(TEXT_FIELD_SELECTOR)) hideRing(false);
    });
    document.addEventListener('mousedown', keepScrollPositionAtEndOfWord);
    for (const keyHandler of [
      focusOptionForPressedKey,
      scrollPageByKey,
      skipScrollingAreas,
      moveTabStartToVisibleElement,
      keepTabFocusInOpenDialog,
      scrollFocusedTextFieldIntoView,
    ])
      document.addEventListener('keydown', keyHandler);
    // The heading gets the focus as soon as the dialog is displayed. Otherwise, if the user pressed Tab while the dialog
    // opens, the focus would move to "Cancelar", and a space would close the dialog.
    document.addEventListener('ionModalWillPresent', ({ target }) =>
      queueMicrotask(() => this.focusHeadingOfNewDialog(target as Element)),
    );
    // Ionic moves the focus after this event.
    document.addEventListener('ionModalDidPresent', ({ target }) =>
      this.focusHeadingOfNewDialog(target as Element),
    );
    // Restores the focus before Ionic does, because Ionic would also scroll the list.
    const onPageEntered = ({ target }: Event) => this.restoreFocusOnPage(target as Element);
    document.addEventListener('ionViewDidEnter', onPageEntered, { capture: true });
    for (const kind of OVERLAY_NAMES_IN_IONIC_EVENTS) {
      const onOverlayClosed = ({ target }: Event) => {
        // An overlay that was already closing when this code was loaded still counts as open.
        this.updateOpenOverlays(target as Element);
        queueMicrotask(() => this.returnFocusToDialogOpener(target as Element));
      };
      document.addEventListener(`ion${kind}DidDismiss`, onOverlayClosed, { capture: true });
      document.addEventListener(`ion${kind}WillPresent`, ({ target }) =>
        this.updateOpenOverlays(target as Element, true),
      );
      document.addEventListener(`ion${kind}WillDismiss`, ({ target }) =>
        this.updateOpenOverlays(target as Element),
      );
    }
    // Ionic ignores the Escape key while a toast is displayed. With this property, Escape still closes the dialog
    // below.
    document.addEventListener('ionToastWillPresent', ({ target }) =>
      Object.assign(target as Element, { backdropDismiss: true }),
    );
    // Dialogs may have opened before this code was loaded. They are added to `openOverlays` here.
    for (const dialog of document.querySelectorAll('ion-modal, ion-alert'))
      this.updateOpenOverlays(dialog, true);
    // Dialogs can disappear together with their page. They are then removed from `openOverlays`.
    document.addEventListener('ionNavDidChange', () => this.updateOpenOverlays(), { capture: true });
  }

  /**
   * Updates the list of open overlays, and hides everything below the topmost one from screen readers. Ionic does this,
   * too, but leaves pages hidden when two dialogs close at the same time.
   */
  private updateOpenOverlays(changedOverlay?: Element, isOpen = false): void {
    const others = this.openOverlays.filter((other) => other !== changedOverlay && other.isConnected);
    this.openOverlays = changedOverlay && isOpen ? [...others, changedOverlay] : others;
    if (changedOverlay && isOpen && this.focusedElement)
      this.openersByOverlay.set(changedOverlay, this.focusedElement);
    const topOverlay = this.openOverlays.at(-1);
    if (changedOverlay) changedOverlay.ariaHidden = null;
    for (const lowerElement of [document.querySelector('ion-split-pane'), ...others])
      if (lowerElement)
        lowerElement.ariaHidden = topOverlay && !lowerElement.contains(topOverlay) ? 'true' : null;
  }

  /** Focuses the heading of a new dialog. Ionic sometimes focuses only the dialog's frame. */
  private focusHeadingOfNewDialog(dialog: Element): void {
    const { activeElement } = document;
    const heading = findTopmostHeading();
    // If another dialog is already open above this one, the focus stays in the other dialog. Ionic would move the focus
    // to this one.
    if (dialog !== this.openOverlays.at(-1))
      queueMicrotask(() => (activeElement as HTMLElement | null)?.focus());
    else if (
      heading &&
      dialog.contains(heading) &&
      (activeElement === dialog || !dialog.contains(activeElement))
    )
      focusWithoutScrolling(heading as HTMLElement);
  }

  private rememberFocusedElement(target: Element): void {
    if (target === tabStart) return;
    this.focusedElement = target;
    this.focusedElementObserver.disconnect();
    this.focusedElementObserver.observe(target);
    // Elements in menus, alerts and toasts are not remembered. When these close, the user continues on the page.
    const page = target.closest('.ion-page');
    if (!page || target.closest(MENUS_ALERTS_AND_TOASTS_SELECTOR)) return;
    const dialog = target.closest('ion-modal, ion-popover');
    // The remembered elements of the page below the dialog. One of them gets the focus when the dialog has closed.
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

  /**
   * Restores the focus when the user returns to a page: to the last focused element, or to the nearest element that is
   * still displayed.
   */
  private restoreFocusOnPage(page: Element): void {
    // If the user left the page before this code was loaded, only Ionic has marked the last focused element.
    const path = this.focusPathsByPage.get(page) ?? [...page.querySelectorAll('[ion-last-focus]')];
    const { activeElement } = document;
    const topOverlay = this.openOverlays.at(-1);
    if (!path.length || page.contains(activeElement) || (topOverlay && !topOverlay.contains(page))) return;
    this.focusPath = path;
    (activeElement as HTMLElement | null)?.blur();
    this.restoreLostFocus();
  }

  /**
   * Returns the focus to the element that has opened the dialog. If this element is gone, `restoreLostFocus` finds one
   * nearby.
   */
  private returnFocusToDialogOpener(closedDialog: Element): void {
    const opener = this.openersByOverlay.get(closedDialog) as HTMLElement | undefined;
    if (opener && isDisplayed(opener) && document.activeElement === document.body) {
      if (opensKeyboard(opener)) this.restoreLostFocus();
      else focusWithoutScrolling(opener);
    } else setTimeout(() => this.restoreLostFocus(), DELAY_BEFORE_RESTORING_FOCUS_MS);
  }

  restoreLostFocus(): void {
    // Does nothing if an element has the focus. The frame of a dialog does not count: it gets the focus if the dialog's
    // heading disappears.
    if (!document.activeElement?.matches('body, ion-modal')) return;
    // While the side menu is open, Ionic keeps the focus inside it.
    if (document.querySelector('ion-menu.show-menu')) return;
    const nearest = this.focusPath.find((element) => isDisplayed(element) && !opensKeyboard(element));
    const allowedParent = nearest === this.focusPath[0] ? 'ion-header, ion-content' : 'ion-content';
    // After a row was deleted, the next row gets the focus. If there is no next row, the previous one gets it.
    const previousRow = nearest?.matches('app-virtual-rows, ion-list') && siblingsBeforeFocus.get(nearest);
    const neighbourRow =
      previousRow &&
      [previousRow.nextElementSibling, previousRow].find(
        (row) => row?.isConnected && row.matches(LIST_ROW_SELECTOR),
      );
    const target =
      neighbourRow || (nearest?.parentElement?.closest(allowedParent) ? nearest : findTopmostHeading());
    if (!(target instanceof HTMLElement)) return;
    focusWithoutScrolling(target);
  }
}

/**
 * The headings of pages and dialogs. Of a series of slides, only the current slide's heading counts: if another heading
 * got the focus, Swiper would move to its slide.
 */
const HEADING_SELECTOR =
  ':is(h1, [role="heading"][aria-level="1"]):not(.swiper-slide:not(.swiper-slide-active) *)';

const findTopmostHeading = (): Element | undefined =>
  [...document.querySelectorAll('.ion-page')]
    .filter(isDisplayed)
    .flatMap((page) => page.querySelector(HEADING_SELECTOR) ?? [])
    .at(-1);
