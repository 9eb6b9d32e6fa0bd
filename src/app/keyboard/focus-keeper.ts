import { inject, Service } from '@angular/core';
import { EDITABLE } from '../../platform/keys';
import { Overlays } from '../../services/overlays';
import { catchEarlyKeys } from './early-keys';
import { goToOption } from './option-keys';
import { scrollByKey } from './scroll-keys';
import { gaps, goRound, showWhole, tabIntoView, tabStart } from './tab-keys';
import { giveFocus, isDrawn, ROW } from './tab-stops';

/**
 * When an overlay closes, Ionic returns the focus itself. The focus is only restored if it is still lost after this
 * time.
 */
const PATIENCE = 100;
/** Overlays in which the focus stays only briefly. Their elements are not remembered. */
const ASIDES = 'ion-menu, ion-alert, ion-action-sheet, ion-loading, ion-toast';
/** Overlays that can cover a page or a dialog, as named in Ionic's events. */
const DIALOGS = ['Modal', 'Popover', 'Alert', 'ActionSheet'];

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
  /**
   * The last focused element and its ancestors. In a dialog, those of the page below follow, for when the dialog
   * closes.
   */
  private way: Element[] = [];
  /** The last focused element of each page with its ancestors, for when the user returns to that page. */
  private readonly ways = new WeakMap<Element, Element[]>();
  private focused?: Element;
  /** The element that had the focus when the overlay opened. */
  private readonly openers = new WeakMap<Element, Element>();
  /** All open overlays, the topmost last. */
  private dialogs: Element[] = [];
  /** Notices when the focused element is no longer displayed. */
  private readonly sizes = new ResizeObserver(([{ target }]) => {
    if (!isDrawn(target)) setTimeout(() => this.restore(), PATIENCE);
  });

  constructor() {
    document.addEventListener('focusin', ({ target }) => this.follow(target as Element));
    // Ionic removes the focus just before an overlay opens. The delay lets `pile` read the element before it is
    // forgotten.
    const forget = () => document.activeElement === document.body && (this.focused = undefined);
    document.addEventListener('focusout', () => queueMicrotask(forget));
    // After this event, Ionic focuses the frame of an alert. The focus belongs on its text field or selected option.
    document.addEventListener('ionAlertDidPresent', ({ target }) => {
      const find = (what: string) => (target as Element).querySelector<HTMLElement>(what);
      const chosen = find(':focus') ?? find('input, [aria-checked="true"]');
      setTimeout(() => chosen?.focus());
    });
    const overlays = inject(Overlays);
    catchEarlyKeys(() => overlays.isChoiceComing());
    // After the use of a text field, browsers also show the focus ring to users who only touch the screen.
    const hideRing = (isHidden: boolean) => document.documentElement.classList.toggle('touched', isHidden);
    document.addEventListener('pointerdown', ({ pointerType }) => hideRing(pointerType === 'touch'));
    document.addEventListener('keydown', ({ key, target }) => {
      if (key === 'Tab' || !(target as Element).closest(EDITABLE)) hideRing(false);
    });
    for (const press of [goToOption, scrollByKey, tabIntoView, goRound, showWhole])
      document.addEventListener('keydown', press);
    document.addEventListener('ionModalDidPresent', ({ target }) => this.begin(target as Element));
    // Ionic would focus the last element, too, but scroll the list to make all of that element visible.
    const comeBack = ({ target }: Event) => this.comeBack(target as Element);
    document.addEventListener('ionViewDidEnter', comeBack, { capture: true });
    for (const kind of DIALOGS) {
      const leave = ({ target }: Event) => queueMicrotask(() => this.leave(target as Element));
      document.addEventListener(`ion${kind}DidDismiss`, leave, { capture: true });
      document.addEventListener(`ion${kind}WillPresent`, ({ target }) => this.pile(target as Element, true));
      document.addEventListener(`ion${kind}WillDismiss`, ({ target }) => this.pile(target as Element));
    }
    // Ionic sends Escape only to the newest overlay. Without this, a toast would keep the dialog below it from closing.
    document.addEventListener('ionToastWillPresent', ({ target }) =>
      Object.assign(target as Element, { backdropDismiss: true }),
    );
    // Links and reloads may have opened overlays before this code was loaded.
    for (const dialog of document.querySelectorAll('ion-modal, ion-alert')) this.pile(dialog, true);
    // An overlay may have been removed together with its page.
    document.addEventListener('ionNavDidChange', () => this.pile(), { capture: true });
  }

  /**
   * Updates the list of open overlays, and hides everything below the topmost one from screen readers. Ionic hides
   * pages itself, but leaves them hidden when two dialogs close at the same time.
   */
  private pile(dialog?: Element, isOpen = false): void {
    const others = this.dialogs.filter((other) => other !== dialog && other.isConnected);
    this.dialogs = dialog && isOpen ? [...others, dialog] : others;
    if (dialog && isOpen && this.focused) this.openers.set(dialog, this.focused);
    const top = this.dialogs.at(-1);
    if (dialog) dialog.ariaHidden = null;
    for (const below of [document.querySelector('ion-split-pane'), ...others])
      if (below) below.ariaHidden = top && !below.contains(top) ? 'true' : null;
  }

  /**
   * Focuses the heading of a new dialog. Ionic would leave the focus on the dialog's frame if the page was ready early.
   */
  private begin(dialog: Element): void {
    const { activeElement } = document;
    const heading = topmostHeading();
    // The user has already opened another overlay above this dialog. Ionic would take the focus away from it.
    if (dialog !== this.dialogs.at(-1)) queueMicrotask(() => (activeElement as HTMLElement | null)?.focus());
    else if (heading && dialog.contains(heading) && !dialog.querySelector(':focus'))
      giveFocus(heading as HTMLElement);
  }

  private follow(target: Element): void {
    if (target === tabStart) return;
    this.focused = target;
    this.sizes.disconnect();
    this.sizes.observe(target);
    // After closing a menu, alert or toast, the user continues where it was opened.
    const page = target.closest('.ion-page');
    if (!page || target.closest(ASIDES)) return;
    const dialog = target.closest('ion-modal, ion-popover');
    // Elements of dialogs that have closed meanwhile are dropped.
    const below = dialog
      ? this.way.filter((element) => element.isConnected && !dialog.contains(element))
      : [];
    this.way = [];
    for (let element: Element | null = target; element; element = element.parentElement) {
      this.way.push(element);
      if (element.matches('.ion-page')) this.ways.set(element, this.way);
      if (element.parentElement) gaps.set(element.parentElement, element.previousElementSibling);
      if (element === dialog) break;
    }
    this.way.push(...below);
  }

  /** Returns the focus to the element that had it when the user left the page, or to the nearest one that is left. */
  private comeBack(page: Element): void {
    // The user may have left the page before this code was loaded. Ionic has then marked the element.
    const way = this.ways.get(page) ?? [...page.querySelectorAll('[ion-last-focus]')];
    const { activeElement } = document;
    const top = this.dialogs.at(-1);
    if (!way.length || page.contains(activeElement) || (top && !top.contains(page))) return;
    this.way = way;
    (activeElement as HTMLElement | null)?.blur();
    this.restore();
  }

  /**
   * Returns the focus to the element that opened the overlay. If that element is gone or unknown, `restore` takes over.
   */
  private leave(dialog: Element): void {
    const opener = this.openers.get(dialog) as HTMLElement | undefined;
    if (opener && isDrawn(opener) && document.activeElement === document.body) giveFocus(opener);
    else setTimeout(() => this.restore(), PATIENCE);
  }

  restore(): void {
    // If the heading of a dialog disappears while the dialog opens, the focus moves to the dialog's frame.
    if (!document.activeElement?.matches('body, ion-modal')) return;
    // Ionic keeps the focus inside an open menu, and would move it to the menu's last element.
    if (document.querySelector('ion-menu.show-menu')) return;
    const near = this.way.find(isDrawn);
    const room = near === this.way[0] ? 'ion-header, ion-content' : 'ion-content';
    // If a list row was removed, the next row gets the focus, or else the one before.
    const gap = near?.matches('app-virtual-rows, ion-list') && gaps.get(near);
    const row = gap && [gap.nextElementSibling, gap].find((row) => row?.isConnected && row.matches(ROW));
    const target = row || (near?.parentElement?.closest(room) ? near : topmostHeading());
    if (!(target instanceof HTMLElement)) return;
    giveFocus(target);
  }
}

const topmostHeading = (): Element | undefined =>
  [...document.querySelectorAll('.ion-page')]
    .filter(isDrawn)
    .flatMap((page) => page.querySelector('h1, [role="heading"][aria-level="1"]') ?? [])
    .at(-1);
