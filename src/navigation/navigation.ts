import { inject, Injector, Service, type Type } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import { Subject } from 'rxjs';
import { AppEvents } from '../services/app-events';
import { Messages } from '../services/messages';
import { isDesk, Overlays } from '../services/overlays';
import { catchTyping } from './early-typing';
import {
  type ActiveScreen,
  type InputsOf,
  loaderOf,
  type PageName,
  type Params,
  type ParamsOf,
} from './page-registry';
import { isSame, type Screen, Screens } from './screens';

interface ModalOptions {
  cssClass?: string;
  /**
   * Only the dialog's own controls can close it, and a page that is opened while the dialog loads does not cancel it.
   * If a text is given, it is shown to a user who tries to close the dialog in another way.
   */
  insistent?: boolean | string;
  /** Returns true if the dialog that opened this one must close, too. Receives this dialog's result. */
  closesOpener?: (result: unknown) => boolean;
}

/** A page's class with its parameters, as stacks and dialogs need them. */
type Shown = Pick<Screen, 'page' | 'params'>;

/** A page that is being opened, from the first tap until it is displayed. */
interface Coming {
  name: unknown;
  params: Params;
  /** The number of steps back once the page is open. The browser history has them from the first tap on. */
  depth: number;
  insistent?: boolean | string;
  /**
   * - "loading" until the page's code has been loaded. Only then can the opening be cancelled.
   * - "entering" while the animation runs that shows the page.
   * - "cancelled" after Back or another link. The page no longer counts as a step back.
   */
  status: 'loading' | 'entering' | 'cancelled';
  /** Resolves when the animation has ended. */
  entered?: Promise<unknown>;
}

/** The app's root page, and the page on top of it. */
export interface OpenScreens {
  root?: ActiveScreen;
  top?: ActiveScreen;
}

type Frame = HTMLIonModalElement | HTMLIonPopoverElement;

const CAMERA = 'ion-modal:not(:has(app-modal-stack))';

/** A popover in a page's template stays in the DOM while it is closed. */
const CHOICES = 'ion-popover:not(.overlay-hidden), ion-action-sheet';

/** Overlays without a page stack. Back closes them first. */
const COVERS = `${CAMERA}, ${CHOICES}, ion-alert, ion-loading`;

/** How many earlier root pages Back can return to. */
const TRAIL_LENGTH = 20;

/** The app's own stack, then one for each open dialog. Stacks inside a page, such as those of tabs, are left out. */
const stacks = () => [...document.querySelectorAll<HTMLIonNavElement>('ion-nav:not(ion-nav ion-nav)')];

/**
 * Opens pages by name: as the app's root page, on top of a stack, as a dialog with a result, or as a popover.
 *
 * Back always closes the newest of these:
 * - An overlay: a popover, action sheet, alert, camera or the side menu.
 * - A page in a stack (`ion-nav`). The app has one stack, and so has each open dialog and each tab.
 * - A dialog, if its stack has only one page left.
 * - The root page. A newly opened pod replaces it, and `trail` remembers the pods before.
 *
 * From the first tap until its animation has ended, a page is in `coming`. A second tap on the same link is ignored.
 * While the page's code is loading, Back or another link cancels it. Later, Back waits and then closes the page.
 *
 * `depth` counts the steps back. After each event of `changes`, `AddressBar` gives the browser history the same length.
 *
 * The pages in a dialog or popover inject a `Navigation` of their own, whose `close` closes exactly this overlay.
 */
@Service()
export class Navigation {
  private readonly injector = inject(Injector);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly overlays = inject(Overlays);
  private readonly screens = inject(Screens);
  private readonly sideMenu = inject(MenuController);

  private root?: ActiveScreen;
  private trail: ActiveScreen[] = [];
  private readonly coming = new Set<Coming>();
  private leaving?: Promise<boolean>;
  /** The dialog or popover around the page that injects this `Navigation`. */
  private readonly ownOverlay?: Frame;

  /** Emits when a page begins to open, has opened, or has closed. */
  readonly changes = new Subject<void>();

  constructor() {
    document.addEventListener('ionNavDidChange', () => this.changes.next(), { capture: true });
  }

  /**
   * Opens the first page of a stack inside another page, such as a tab's. Returns false if the page can't be loaded.
   */
  async fillInner(stack: HTMLIonNavElement, name: PageName, params?: Params): Promise<boolean> {
    const loadedPage = await this.load(name, params);
    if (loadedPage) await stack.setRoot(loadedPage.page, loadedPage.params);
    return !!loadedPage;
  }

  /**
   * Replaces the app's root page and closes all dialogs. Returns false if the page can't be loaded or was cancelled.
   */
  async setRoot<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    // A dialog that was opened from the menu may lead to this page. The menu is then still open below the dialog.
    const isMenuOpen = !!document.querySelector('ion-menu.show-menu');
    const depth = this.trailTo({ name, params: params ?? {} }).length;
    const load = () => this.load(name, params);
    const isOpen = await this.bring({ name, params, depth }, load, async (loadedPage, pending) => {
      if (isMenuOpen) void this.closeMenu();
      this.trail = this.trailTo(loadedPage);
      await enter(pending, this.replaceRoot(loadedPage));
      return true;
    });
    return isOpen ?? true;
  }

  /** The root page becomes a step back, unless the same page is only opened again. */
  private trailTo(nextRoot: ActiveScreen): ActiveScreen[] {
    const { root, trail } = this;
    return root && !isSame(root, nextRoot) ? [...trail, root].slice(-TRAIL_LENGTH) : trail;
  }

  /** Closes all dialogs before another root page opens. Returns false if a dialog refuses because of unsaved input. */
  async leaveDialogs(): Promise<boolean> {
    for (const dialog of [...document.querySelectorAll('ion-modal')].reverse())
      if (!(await dialog.dismiss(undefined, 'left'))) return false;
    return true;
  }

  /** Called when a session begins or ends: Back must not lead to pages from before. */
  forgetTrail(): void {
    this.root = undefined;
    this.trail = [];
  }

  /** Names from the server's menu may be unknown to this version of the app. */
  has(name: string): name is PageName {
    if (loaderOf(name)) return true;
    console.error(`There is no page "${name}"`);
    return false;
  }

  push<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    return this.pushOnto('*', name, params);
  }

  /**
   * Opens a page that was not opened from the current one, such as that of a notification. If the current page has
   * tabs, the new page covers them instead of opening inside a tab.
   */
  pushOver<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    return this.pushOnto(':not(app-tabs *)', name, params);
  }

  /** Opens the page in the topmost stack that matches the selector. */
  private async pushOnto(selector: string, name: PageName, params?: Params): Promise<boolean> {
    const findTopmostStack = async () =>
      (await this.chain()).filter((stack) => stack.matches(selector)).at(-1);
    // The stack is determined before the page loads: a dialog that opens by itself meanwhile must not receive the page.
    const opener = findTopmostStack();
    const load = () => this.load(name, params);
    const isOpen = await this.bring({ name, params }, load, async (loadedPage, pending) => {
      const openerStack = await opener;
      const stack = openerStack?.isConnected ? openerStack : await findTopmostStack();
      const isRequestedPage = (displayed?: ActiveScreen) => !!displayed && isSame(displayed, loadedPage);
      // The requested page is already visible: the user has tapped the side menu beside it, or a notification is about
      // it.
      if (isRequestedPage(await this.active())) {
        this.events.publish('doRefresh');
        return true;
      }
      // The requested page has tabs, and the user has opened another page in one of them. That tab returns to its first
      // page.
      if (isRequestedPage(await this.screens.shownIn(stack))) {
        await (await this.chain()).at(-1)?.popToRoot();
        return true;
      }
      await enter(pending, stack?.push(loadedPage.page, loadedPage.params));
      return true;
    });
    return isOpen ?? true;
  }

  /** Opens a page with a message bar and focuses the message field. Text that was typed in the meantime is added. */
  async pushToWrite<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<void> {
    const typing = catchTyping();
    if (!(await this.push(name, params).finally(typing.end))) return;
    const openedPage = await (await this.chain()).at(-1)?.getActive();
    typing.goOnIn(openedPage?.element?.querySelector('app-message-bar textarea') ?? null);
  }

  /** Opens the page as a dialog. The promise resolves with the dialog's result when the dialog closes. */
  openModal<Name extends PageName, Result>(
    name: Name,
    params?: ParamsOf<Name>,
    options: ModalOptions = {},
  ): Promise<Result | undefined> {
    return this.present(name, params, () => this.load(name, params), options);
  }

  /** Opens a component as a dialog that is not in the page registry. */
  openDialog<Page, Result>(
    page: Type<Page>,
    params: InputsOf<Page> = {},
    options: ModalOptions = {},
  ): Promise<Result | undefined> {
    return this.present(page, params, () => Promise.resolve({ page, params }), options);
  }

  private async present<Result>(
    name: unknown,
    params: Params | undefined,
    load: () => Promise<Shown | undefined>,
    options: ModalOptions,
  ): Promise<Result | undefined> {
    const typing = catchTyping();
    const { insistent } = options;
    const opened = await this.bring({ name, params, insistent }, load, async (loadedPage, pending) => {
      const dialog = await this.createDialog(loadedPage, options);
      if (pending.status === 'cancelled') return dialog.remove();
      this.messages.endNews();
      // Subscribe before `present`: a user may close the dialog during its animation.
      const closing = dialog.onDidDismiss<Result>();
      await enter(pending, dialog.present());
      return { dialog, closing };
    }).finally(typing.end);
    if (!opened) return undefined;
    // Browsers apply `autofocus` only while a document loads.
    typing.goOnIn(opened.dialog.querySelector('[autofocus] :is(input, textarea), textarea[autofocus]'));
    const { data } = await opened.closing;
    this.changes.next();
    return data;
  }

  private async createDialog({ page, params }: Shown, options: ModalOptions): Promise<HTMLIonModalElement> {
    const [{ ModalStack }, modals] = await Promise.all([import('./modal-stack'), this.overlays.modals()]);
    const modal: HTMLIonModalElement = await modals.create({
      injector: this.within(() => modal),
      component: ModalStack,
      componentProps: { page, params },
      cssClass: options.cssClass,
      backdropDismiss: options.insistent !== true,
      canDismiss: options.insistent
        ? (_data, role) => {
            const isAllowed = ['done', 'left', 'replaced'].includes(role ?? '');
            if (!isAllowed && typeof options.insistent === 'string')
              void this.messages.presentToast(options.insistent, 'info');
            return Promise.resolve(isAllowed);
          }
        : true,
    });
    void modal.onWillDismiss().then(({ data }) => {
      if (options.closesOpener?.(data)) void this.ownOverlay?.dismiss(undefined, 'done');
    });
    return modal;
  }

  /** Opens the page as a popover next to the event's target, or in the centre if there is no event. */
  async openPopover<Name extends PageName, Result>(
    name: Name,
    params?: ParamsOf<Name>,
    event?: Event,
  ): Promise<Result | undefined> {
    const load = () => this.load(name, params);
    const opened = await this.bring({ name, params, depth: 0 }, load, async (loadedPage, pending) => {
      const popovers = await this.overlays.popovers();
      if (pending.status === 'cancelled') return undefined;
      const popover: HTMLIonPopoverElement = await popovers.create({
        injector: this.within(() => popover),
        component: loadedPage.page,
        componentProps: loadedPage.params,
        event,
        alignment: isDesk() ? 'end' : undefined,
        cssClass: 'at-button',
        htmlAttributes: { role: 'dialog' },
      });
      const closing = popover.onDidDismiss<Result>();
      await popover.present();
      popover.ariaLabel = popover.querySelector('ion-list-header, h1, h2')?.textContent ?? null;
      return { closing };
    });
    return opened ? (await opened.closing).data : undefined;
  }

  /**
   * Creates the injector for the pages of an overlay. It is needed to create the overlay, so `getOverlay` is called
   * later.
   */
  private within(getOverlay: () => Frame): Injector {
    const navigation = new Proxy<Navigation>(this, {
      get: (original, key): unknown => (key === 'ownOverlay' ? getOverlay() : Reflect.get(original, key)),
    });
    return Injector.create({
      providers: [{ provide: Navigation, useValue: navigation }],
      parent: this.injector,
    });
  }

  /**
   * Closes the dialog or popover around the calling page, with all overlays above it. The opener receives the result.
   */
  async close(result?: unknown): Promise<void> {
    // A form whose record can't be loaded may close itself before its opening animation has ended.
    await Promise.allSettled([...this.coming].map(async ({ entered }) => entered));
    const { ownOverlay } = this;
    if (!ownOverlay?.isConnected) return;
    await this.closeOverlays(ownOverlay);
    await ownOverlay.dismiss(result, 'done');
  }

  /** Returns true if the menu was open. Ionic ignores `close` during the menu's animation, so wait for its end. */
  async closeMenu(): Promise<boolean> {
    while (await this.sideMenu.isAnimating()) await new Promise(requestAnimationFrame);
    return this.sideMenu.close();
  }

  /** Goes one step back, in the order explained at the class. Returns false if there is no step left. */
  async back(): Promise<boolean> {
    const pending = [...this.coming].filter(({ depth }) => depth > 0).at(-1);
    if (pending?.status === 'loading') {
      revoke(pending);
      return true;
    }
    await Promise.allSettled([pending?.entered]);
    // The list of colleagues that opens while the user types a mention.
    const mentionList = document.querySelector<HTMLElement>(':popover-open');
    if (mentionList) {
      mentionList.hidePopover();
      return true;
    }
    const overlay = [...document.querySelectorAll<HTMLIonPopoverElement>(`ion-modal, ${COVERS}`)].at(-1);
    if (overlay?.matches(COVERS)) {
      if (overlay.backdropDismiss) await overlay.dismiss();
      return true;
    }
    if (this.overlays.isChoiceComing()) return true;
    // A dialog that was opened from the menu lies above it and closes first.
    if (!overlay && (await this.closeMenu())) return true;
    for (const stack of (await this.chain()).reverse()) {
      if (await stack.canGoBack()) return stack.pop();
    }
    if (stacks().length > 1) {
      await (await this.overlays.modals()).dismiss();
      return true;
    }
    const earlierRoot = this.trail.pop();
    const loadedPage = earlierRoot && (await this.load(earlierRoot.name, earlierRoot.params));
    if (!loadedPage) return false;
    await this.replaceRoot(loadedPage);
    return true;
  }

  /** For the close and back buttons of pages: a double tap closes only this page, not the one below. */
  leave(): Promise<boolean> {
    return (this.leaving ??= this.back().finally(() => (this.leaving = undefined)));
  }

  /** Counts how often the user can go back. */
  async depth(): Promise<number> {
    const allStacks = new Set([...stacks(), ...(await this.chain())]);
    const lengths = await Promise.all([...allStacks].map((stack) => stack.getLength()));
    const pushedPages = lengths.reduce((sum, length) => sum + Math.max(0, length - 1), 0);
    const cameras = document.querySelectorAll(CAMERA).length;
    const openSteps = this.trail.length + stacks().length - 1 + pushedPages + cameras;
    // Even without a step back, Back must close an open popover, action sheet or menu instead of leaving the app.
    const minimum = document.querySelector(`${CHOICES}, ion-menu.show-menu`) ? 1 : 0;
    return Math.max(openSteps, minimum, ...[...this.coming].map(({ depth }) => depth));
  }

  /** The page that the user sees, also within a dialog or tab. */
  async active(): Promise<ActiveScreen | undefined> {
    return this.screens.shownIn((await this.chain()).at(-1));
  }

  /** The pages that determine the browser's address. Dialogs don't change the address. */
  async address(): Promise<OpenScreens> {
    return { top: await this.screens.shownIn(stacks()[0]), root: this.root };
  }

  /** The pages that `returnTo` can open again. Undefined while a dialog, popover, action sheet or menu is open. */
  async reopenable(): Promise<OpenScreens | undefined> {
    const { root } = this;
    let top: ActiveScreen | undefined;
    // A tab's first page opens together with the page around the tabs, so only later pages count.
    for (const stack of await this.chain())
      if (await stack.canGoBack()) top = await this.screens.shownIn(stack);
    return document.querySelector(`ion-modal, ${CHOICES}, ion-menu.show-menu`) ? undefined : { root, top };
  }

  /** Opens the pages again after the user has pressed Forward. */
  async returnTo({ root, top }: OpenScreens): Promise<boolean> {
    if (root && this.root && !isSame(root, this.root)) return this.setRoot(root.name, root.params);
    return !!top && this.push(top.name, top.params);
  }

  /**
   * Keeps a page in `coming` from the first tap until it is open, so that Back can cancel it. Returns undefined if the
   * same page is already being opened, and false if its code can't be loaded or the page was cancelled.
   */
  private async bring<Loaded, Opened>(
    { name, params = {}, depth, insistent }: Partial<Coming>,
    load: () => Promise<Loaded | undefined>,
    open: (loadedPage: Loaded, coming: Coming) => Promise<Opened>,
  ): Promise<Opened | false | undefined> {
    const pending: Coming = { name, params, depth: 0, insistent, status: 'loading' };
    const otherPages = [...this.coming];
    const isSamePending = (other: Coming) =>
      other.name === name && (other.status === 'entering' || isSame(other, pending));
    if (otherPages.some(isSamePending)) return undefined;
    // The latest choice wins: pages that are still loading are cancelled.
    if (!insistent)
      otherPages.filter((other) => other.status === 'loading' && !other.insistent).forEach(revoke);
    this.coming.add(pending);
    try {
      pending.depth = depth ?? (await this.depth()) + 1;
      this.changes.next();
      const loadedPage = await load();
      return !!loadedPage && pending.status !== 'cancelled' && (await open(loadedPage, pending));
    } finally {
      this.coming.delete(pending);
      this.changes.next();
    }
  }

  private async replaceRoot(loadedPage: Screen): Promise<void> {
    this.root = loadedPage;
    await this.closeOverlays();
    await stacks().at(0)?.setRoot(loadedPage.page, loadedPage.params);
  }

  /** Closes the overlays above the given one, or all of them. Alerts stay open: they don't belong to the page below. */
  async closeOverlays(lowest?: Frame): Promise<void> {
    const allOverlays = [...document.querySelectorAll<Frame>('ion-modal, ion-popover, ion-action-sheet')];
    const overlaysAbove = allOverlays.slice(lowest ? allOverlays.indexOf(lowest) + 1 : 0);
    for (const overlay of overlaysAbove.reverse()) await overlay.dismiss(undefined, 'replaced');
  }

  /** Closes open questions of the current page, and the menu, before another page opens. */
  async closeChoices(): Promise<void> {
    for (const overlay of document.querySelectorAll<Frame>(CHOICES))
      void overlay.dismiss(undefined, 'replaced');
    await this.closeMenu();
  }

  /** The topmost stack, then the stack of the selected tab in its page, and so on for tabs within tabs. */
  private async chain(): Promise<HTMLIonNavElement[]> {
    const chain: HTMLIonNavElement[] = [];
    let stack = stacks().at(-1);
    while (stack) {
      chain.push(stack);
      const { element } = (await stack.getActive()) ?? {};
      stack = element?.querySelector<HTMLIonNavElement>('app-tab-stack:not([hidden]) > ion-nav') ?? undefined;
    }
    return chain;
  }

  private load(name: PageName, params?: Params): Promise<Screen | undefined> {
    return this.screens.load(name, params, !this.root);
  }
}

/** Cancels a page that is still loading. It is no longer a step back. */
function revoke(pending: Coming): void {
  pending.status = 'cancelled';
  pending.depth = 0;
}

/** Marks the page as entering until the animation has ended. */
function enter(pending: Coming, animation?: Promise<unknown>): Promise<unknown> {
  pending.status = 'entering';
  pending.entered = animation;
  return Promise.resolve(animation);
}
