import { inject, Service } from '@angular/core';
import { EDITABLE } from '../../platform/keys';
import { Overlays } from '../../services/overlays';
import { catchEarlyKeys } from './early-keys';
import { goToOption } from './option-keys';
import { scrollByKey } from './scroll-keys';
import { gaps, goRound, showWhole, tabIntoView, tabStart } from './tab-keys';
import { giveFocus, isDrawn, ROW } from './tab-stops';

/** What closes hands the focus back by itself. */
const PATIENCE = 100;
/** What has the focus for a while only. */
const ASIDES = 'ion-menu, ion-alert, ion-action-sheet, ion-loading, ion-toast';
/** What lies over a screen, or over another dialog. */
const DIALOGS = ['Modal', 'Popover', 'Alert', 'ActionSheet'];

/**
 * What had the focus may go away, such as a button that did its work. The focus then stays near it, so that
 * keyboards and screen readers don't begin anew at the page's start.
 */
@Service()
export class FocusKeeper {
  /** The element that had the focus last on a screen, and all that it stands in; below a dialog, what led to it. */
  private way: Element[] = [];
  /** That of each screen, for the return to it. */
  private readonly ways = new WeakMap<Element, Element[]>();
  private focused?: Element;
  /** What had the focus when a dialog opened. */
  private readonly openers = new WeakMap<Element, Element>();
  /** Those that are open, the topmost last. */
  private dialogs: Element[] = [];
  /** Tells when the element with the focus is no longer drawn. */
  private readonly sizes = new ResizeObserver(([{ target }]) => {
    if (!isDrawn(target)) setTimeout(() => this.restore(), PATIENCE);
  });

  constructor() {
    document.addEventListener('focusin', ({ target }) => this.follow(target as Element));
    // The framework takes the focus away just before a dialog opens.
    const forget = () => document.activeElement === document.body && (this.focused = undefined);
    document.addEventListener('focusout', () => queueMicrotask(forget));
    // The framework gives the focus to the question's frame once it has told. Early keys go on from here.
    document.addEventListener('ionAlertDidPresent', ({ target }) => {
      const find = (what: string) => (target as Element).querySelector<HTMLElement>(what);
      const chosen = find(':focus') ?? find('input, [aria-checked="true"]');
      setTimeout(() => chosen?.focus());
    });
    const overlays = inject(Overlays);
    catchEarlyKeys(() => overlays.isChoiceComing());
    // After a text field, browsers show the ring of the focus also to those who only touch.
    const hideRing = (isHidden: boolean) => document.documentElement.classList.toggle('touched', isHidden);
    document.addEventListener('pointerdown', ({ pointerType }) => hideRing(pointerType === 'touch'));
    document.addEventListener('keydown', ({ key, target }) => {
      if (key === 'Tab' || !(target as Element).closest(EDITABLE)) hideRing(false);
    });
    for (const press of [goToOption, scrollByKey, tabIntoView, goRound, showWhole])
      document.addEventListener('keydown', press);
    document.addEventListener('ionModalDidPresent', ({ target }) => this.begin(target as Element));
    // The framework would bring the whole of what was pressed into sight, and move the list that it stands in.
    const comeBack = ({ target }: Event) => this.comeBack(target as Element);
    document.addEventListener('ionViewDidEnter', comeBack, { capture: true });
    for (const kind of DIALOGS) {
      const leave = ({ target }: Event) => queueMicrotask(() => this.leave(target as Element));
      document.addEventListener(`ion${kind}DidDismiss`, leave, { capture: true });
      document.addEventListener(`ion${kind}WillPresent`, ({ target }) => this.pile(target as Element, true));
      document.addEventListener(`ion${kind}WillDismiss`, ({ target }) => this.pile(target as Element));
    }
    // Escape goes to what was opened last: a message that ignored it would keep the dialog below it open.
    document.addEventListener('ionToastWillPresent', ({ target }) =>
      Object.assign(target as Element, { backdropDismiss: true }),
    );
    // Links and reloads may open one before this begins.
    for (const dialog of document.querySelectorAll('ion-modal, ion-alert')) this.pile(dialog, true);
    // A dialog may have gone with its screen.
    document.addEventListener('ionNavDidChange', () => this.pile(), { capture: true });
  }

  /**
   * Screen readers read the topmost dialog only. The framework would hide the screens by itself, but for good when two
   * dialogs close at once.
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

  /** A dialog whose screen stood before it did would have the focus on its frame. */
  private begin(dialog: Element): void {
    const { activeElement } = document;
    const heading = topmostHeading();
    // A quick hand has opened something over it already, from which the framework would take the focus.
    if (dialog !== this.dialogs.at(-1)) queueMicrotask(() => (activeElement as HTMLElement | null)?.focus());
    else if (heading && dialog.contains(heading) && !dialog.querySelector(':focus'))
      giveFocus(heading as HTMLElement);
  }

  private follow(target: Element): void {
    if (target === tabStart) return;
    this.focused = target;
    this.sizes.disconnect();
    this.sizes.observe(target);
    // Who closes the menu or a question is back where they opened it.
    const page = target.closest('.ion-page');
    if (!page || target.closest(ASIDES)) return;
    const dialog = target.closest('ion-modal, ion-popover');
    // Of dialogs that have closed meanwhile, nothing is kept.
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

  /** To what had the focus when the screen was left, or to what is left of it. */
  private comeBack(page: Element): void {
    // A quick hand has left it before this began: the framework has marked the place.
    const way = this.ways.get(page) ?? [...page.querySelectorAll('[ion-last-focus]')];
    const { activeElement } = document;
    const top = this.dialogs.at(-1);
    if (!way.length || page.contains(activeElement) || (top && !top.contains(page))) return;
    this.way = way;
    (activeElement as HTMLElement | null)?.blur();
    this.restore();
  }

  /** A dialog has closed. What opened it may have gone before, or is known to the framework only. */
  private leave(dialog: Element): void {
    const opener = this.openers.get(dialog) as HTMLElement | undefined;
    if (opener && isDrawn(opener) && document.activeElement === document.body) giveFocus(opener);
    else setTimeout(() => this.restore(), PATIENCE);
  }

  restore(): void {
    // A dialog whose heading went away while it opened has the focus on its frame.
    if (!document.activeElement?.matches('body, ion-modal')) return;
    // An open menu lets the focus go nowhere else, and would take it to its own end.
    if (document.querySelector('ion-menu.show-menu')) return;
    const near = this.way.find(isDrawn);
    const room = near === this.way[0] ? 'ion-header, ion-content' : 'ion-content';
    // Of a list whose row has gone, the next one.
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
