import { inject, Service } from '@angular/core';
import { Navigation } from '../navigation/navigation';
import { EDITABLE } from '../platform/keys';
import { typedOption } from '../shared/type-ahead';
import { catchEarlyKeys } from './early-keys';
import { isDrawn, stopsIn, topmost } from './tab-stops';

/** What closes hands the focus back by itself. */
const PATIENCE = 100;
/** What has the focus for a while only. */
const ASIDES = 'ion-menu, ion-alert, ion-action-sheet, ion-loading, ion-toast';
const ROW = '.row, ion-item';
const OPTIONS = 'ion-select-popover ion-radio, ion-action-sheet button, ion-alert [role="radio"]';
/** So many options a page key passes. */
const PAGE = 8;
/** What lies over a screen, or over another dialog. */
const DIALOGS = ['Modal', 'Popover', 'Alert', 'ActionSheet'];
const SCROLL_KEYS = ['PageDown', 'PageUp', 'Home', 'End', 'ArrowDown', 'ArrowUp', ' '];

/** Beyond this end of what is open the Tab key begins anew. */
const edge = document.createElement('span');
edge.tabIndex = 0;
edge.ariaHidden = 'true';
/** From here the browser looks for the next stop of the Tab key itself. */
const start = document.createElement('span');
start.tabIndex = 0;
start.addEventListener('blur', () => start.remove());
/** By what it stood in, what stood before the way to the last focus: should that go, the Tab key goes on from there. */
const gaps = new WeakMap<Element, Element | null>();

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
    const navigation = inject(Navigation);
    catchEarlyKeys(() => navigation.isChoiceComing());
    // After a text field, browsers show the ring of the focus also to those who only touch.
    const hideRing = (isHidden: boolean) => document.documentElement.classList.toggle('touched', isHidden);
    document.addEventListener('pointerdown', ({ pointerType }) => hideRing(pointerType === 'touch'));
    document.addEventListener('keydown', ({ key, target }) => {
      if (key === 'Tab' || !(target as Element).closest(EDITABLE)) hideRing(false);
    });
    document.addEventListener('keydown', goToOption);
    document.addEventListener('keydown', scrollByKey);
    document.addEventListener('keydown', tabIntoView);
    document.addEventListener('keydown', goRound);
    document.addEventListener('keydown', ({ key }) => {
      if (key === 'Tab') setTimeout(showWhole);
    });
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
    if (target === start) return;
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

function giveFocus(element: HTMLElement): void {
  // No key can press the shell of a button or row.
  const button = element.shadowRoot?.querySelector<HTMLElement>('button, a');
  if (!button && element.tabIndex < 0) {
    element.tabIndex = -1;
    if (!element.matches(ROW)) element.style.outline = 'none';
  }
  (button ?? element).focus({ preventScroll: true });
}

/** The framework's lists of choices know the arrows only, and its menus of actions no key at all. */
function goToOption(event: KeyboardEvent): void {
  const target = event.target as Element;
  const list = target.closest('ion-select-popover, ion-action-sheet, ion-alert');
  const options = [...(list?.querySelectorAll<HTMLElement>(OPTIONS) ?? [])].filter(isDrawn);
  // The browser would scroll away from the option that the framework goes to.
  if (options.length && event.key.startsWith('Arrow')) event.preventDefault();
  const at = options.findIndex((option) => option.contains(target));
  if (!options.length || (at < 0 && target.matches('button, input'))) return;
  const last = options.length - 1;
  const place = {
    Home: 0,
    End: last,
    PageUp: Math.max(at - PAGE, 0),
    PageDown: Math.min(at + PAGE, last),
    ...(list?.matches('ion-action-sheet, ion-alert') && {
      ArrowUp: at > 0 ? at - 1 : last,
      ArrowDown: at < last ? at + 1 : 0,
    }),
  }[event.key];
  const next = place === undefined ? typedOption(event, options, options[at]) : options[place];
  if (!next) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  next.focus();
  // Beside buttons that confirm it, an option is chosen at once.
  if (next.matches('ion-alert [aria-checked="false"]')) next.click();
}

/** A screen opens with the focus on its heading, above what the keys are to scroll. */
function scrollByKey(event: KeyboardEvent): void {
  const { key } = event;
  if (!SCROLL_KEYS.includes(key) || event.defaultPrevented) return;
  const target = event.target as Element;
  const header = target.closest('ion-header');
  const heading = header && target.closest('h1, ion-title');
  const contents = header?.closest('.ion-page')?.querySelectorAll('ion-content') ?? [];
  const content = [...contents].find(isDrawn) ?? target.closest('ion-content');
  const scroller = content?.shadowRoot?.querySelector<HTMLElement>('.inner-scroll');
  if (!scroller) return;
  if (header && !heading) {
    // A field or button keeps the focus.
    const pages = { PageDown: 0.9, PageUp: -0.9, ArrowDown: 0.1, ArrowUp: -0.1 }[key] ?? 0;
    scroller.scrollBy({ top: pages * scroller.clientHeight, behavior: 'smooth' });
  }
  // The browser scrolls what has the focus once the key has been told.
  if (heading) giveFocus(scroller);
  if (!['Home', 'End'].includes(key) || event.altKey || target.matches(EDITABLE)) return;
  // On its way the browser would pass rows that grow once they are drawn, and miss the end.
  event.preventDefault();
  scroller.scrollTop = key === 'End' ? scroller.scrollHeight : 0;
}

/** Who has scrolled away from what has the focus goes on with what they see. */
function tabIntoView({ key, shiftKey }: KeyboardEvent): void {
  const focused = document.activeElement;
  const content = focused?.closest('ion-content');
  if (key !== 'Tab' || shiftKey || !focused || !content) return;
  const gap = gaps.get(focused);
  const view = content.getBoundingClientRect();
  const { top, bottom } = focused.getBoundingClientRect();
  const holdsOthers = focused.matches('ion-content, [tabindex="-1"]');
  if (gap?.isConnected) gap.after(start);
  // From what is no stop itself, the browser would go back to the first one if none is left below.
  else if (holdsOthers && top > view.top) focused.prepend(start);
  else if (!holdsOthers && bottom > view.top && top < view.bottom) return;
  else {
    const first = [...content.querySelectorAll('*')].find(
      (element) =>
        !element.closest('[slot="fixed"]') &&
        isDrawn(element) &&
        element.getBoundingClientRect().top >= view.top,
    );
    first?.before(start);
  }
  giveFocus(start);
}

/** Past the last stop of what is open comes its first. The framework overlooks fields and wheels, or lets the focus out. */
function goRound({ key, shiftKey }: KeyboardEvent): void {
  if (key !== 'Tab') return;
  const open = topmost();
  // What fades away holds the keys no longer.
  if (!open?.contains(document.activeElement)) return;
  // On its way out the focus would scroll what lies below.
  if (shiftKey) open.prepend(edge);
  else open.append(edge);
  const stay = (event: FocusEvent) => {
    const target = event.target as Element;
    if (open.contains(target) && !target.matches('[aria-hidden="true"]')) return;
    const next = stopsIn(open).at(shiftKey ? -1 : 0);
    if (!next) return;
    event.stopImmediatePropagation();
    next.focus();
  };
  addEventListener('focus', stay, { capture: true, once: true });
  setTimeout(() => {
    removeEventListener('focus', stay, { capture: true });
    edge.remove();
  });
}

/** Of a text field with several lines, the browser brings only the cursor's into sight. */
const showWhole = (): void =>
  document.activeElement?.closest('ion-textarea')?.scrollIntoView({ block: 'nearest' });

const topmostHeading = (): Element | undefined =>
  [...document.querySelectorAll('.ion-page')]
    .filter(isDrawn)
    .flatMap((page) => page.querySelector('h1, [role="heading"][aria-level="1"]') ?? [])
    .at(-1);
