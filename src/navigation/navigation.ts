import { inject, Injector, Service, type Type } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import { Subject } from 'rxjs';
import { AppEvents } from '../services/app-events';
import { Messages, RESTORABLE_PROMPT_CLASS } from '../services/overlays/messages';
import { isLargeWindow, Overlays } from '../services/overlays/overlays';
import { recordTypingWhilePageLoads } from './early-typing';
import { isSamePage, type LoadedPage, PageLoader } from './page-loader';
import {
  findLoadFunctionOfPage,
  type InputsOf,
  type PageName,
  type PageWithParams,
  type Params,
  type ParamsOf,
} from './page-registry';

interface ModalOptions {
  cssClass?: string;
  /**
   * If set, the Back button and a tap beside the dialog don't close the dialog. If this is a text, users who try to
   * close the dialog in this way see the text.
   */
  preventClose?: boolean | string;
  /** Returns true if the dialog that has opened this dialog must close, too. Receives the result of this dialog. */
  shouldCloseOpener?: (result: unknown) => boolean;
}

type PageClassWithParams = Pick<LoadedPage, 'page' | 'params'>;

/** A page that is being opened, from the first tap until it is displayed. */
interface PendingPage {
  name: unknown;
  params: Params;
  /** The number of steps that the user can go back once this page is open. */
  depth: number;
  preventsCancelling?: boolean | string;
  /**
   * - "loading" until the page's code has been loaded. Until then, Back or another link can cancel the page.
   * - "entering" during the animation that shows the page.
   * - "cancelled" after the user has pressed Back or opened another page.
   */
  status: 'loading' | 'entering' | 'cancelled';
  /** Resolves when the animation has ended. */
  entered?: Promise<unknown>;
}

/** `root` is the first page of the app's page stack, `top` is the displayed page. */
export interface OpenPages {
  root?: PageWithParams;
  top?: PageWithParams;
}

type OverlayElement = HTMLIonModalElement | HTMLIonPopoverElement;

const CAMERA_DIALOG_SELECTOR = 'ion-modal:not(:has(app-modal-stack))';

/** Leaves out closed popovers, which can stay in the DOM. */
const OPEN_POPOVERS_AND_ACTION_SHEETS_SELECTOR = 'ion-popover:not(.overlay-hidden), ion-action-sheet';

/** Overlays that contain no stack of pages. The Back button closes them first. */
const OVERLAYS_WITHOUT_PAGE_STACK_SELECTOR = `${CAMERA_DIALOG_SELECTOR}, ${OPEN_POPOVERS_AND_ACTION_SHEETS_SELECTOR}, ion-alert, ion-loading`;

/** The Back button can return to this many earlier sections of the app. */
const MAX_ROOT_PAGES_IN_BACK_STACK = 20;

/** Lists the app's own page stack, then the stack of each open dialog. The stacks of tabs are left out. */
const listPageStacks = () => [
  ...document.querySelectorAll<HTMLIonNavElement>('ion-nav:not(ion-nav ion-nav)'),
];

/**
 * Opens pages by name: as the app's root page, above the current page, as a dialog with a result, or as a popover.
 *
 * The Back button closes the newest of these:
 * - A popover, action sheet, alert, camera or the side menu.
 * - A page above another page. The app has a stack of pages (`ion-nav`), and so has each dialog and each tab.
 * - A dialog with only one page left.
 * - The root page, if another root page was open before it. Back opens that page again, from `earlierRoots`.
 *
 * `pendingPages` contains the pages that are being opened, from the first tap until the animation has ended. A second
 * tap on the same link is ignored. While the page's code is loading, Back or another link cancels the page.
 *
 * `countPossibleBackPresses` returns how often the user can go back. After each event of `pagesChanged`,
 * `BrowserHistory` gives the browser history the same length.
 *
 * The pages in a dialog or popover inject a `Navigation` of their own. Its `close` method closes this dialog or
 * popover.
 */
@Service()
export class Navigation {
  private readonly injector = inject(Injector);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly overlays = inject(Overlays);
  private readonly pageLoader = inject(PageLoader);
  private readonly sideMenu = inject(MenuController);

  private rootPage?: PageWithParams;
  private earlierRoots: PageWithParams[] = [];
  private readonly pendingPages = new Set<PendingPage>();
  private pendingLeave?: Promise<boolean>;
  /** The dialog or popover around the page that injects this `Navigation`. */
  private readonly ownOverlay?: OverlayElement;

  /** Emits when a page begins to open, has opened, or has closed. */
  readonly pagesChanged = new Subject<void>();

  constructor() {
    document.addEventListener('ionNavDidChange', () => this.pagesChanged.next(), { capture: true });
  }

  /** Opens the first page of a tab, in the tab's own page stack. Returns false if the page can't be loaded. */
  async openFirstPageOfTab(tabStack: HTMLIonNavElement, name: PageName, params?: Params): Promise<boolean> {
    const loadedPage = await this.loadPage(name, params);
    if (loadedPage) await tabStack.setRoot(loadedPage.page, loadedPage.params);
    return !!loadedPage;
  }

  /**
   * Replaces the app's root page and closes all dialogs. Returns false if the page can't be loaded or was cancelled.
   */
  async setRoot<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    // The user may have opened a dialog from the side menu. The menu is then still open below the dialog, and has to
    // close.
    const isMenuOpen = !!document.querySelector('ion-menu.show-menu');
    const depth = this.listRootPagesBefore({ name, params: params ?? {} }).length;
    const load = () => this.loadPage(name, params);
    const isOpen = await this.trackOpening({ name, params, depth }, load, async (loadedPage, pending) => {
      if (isMenuOpen) void this.closeSideMenu();
      this.earlierRoots = this.listRootPagesBefore(loadedPage);
      await trackPageAnimation(pending, this.replaceRootPage(loadedPage));
      return true;
    });
    return isOpen ?? true;
  }

  /** Lists the root pages that Back can return to once `nextRoot` is open. */
  private listRootPagesBefore(nextRoot: PageWithParams): PageWithParams[] {
    const { rootPage, earlierRoots } = this;
    return rootPage && !isSamePage(rootPage, nextRoot)
      ? [...earlierRoots, rootPage].slice(-MAX_ROOT_PAGES_IN_BACK_STACK)
      : earlierRoots;
  }

  /** Closes all dialogs. Returns false if a dialog stays open because of unsaved input. */
  async closeAllDialogs(): Promise<boolean> {
    for (const dialog of [...document.querySelectorAll('ion-modal')].reverse())
      if (!(await dialog.dismiss(undefined, 'left'))) return false;
    return true;
  }

  /** Called when the user signs in or out, so that Back can't return to earlier pages. */
  clearRootPagesInBackStack(): void {
    this.rootPage = undefined;
    this.earlierRoots = [];
  }

  /**
   * Returns false for unknown pages. The server's menu may contain pages that this version of the app does not have.
   */
  hasPage(name: string): name is PageName {
    if (findLoadFunctionOfPage(name)) return true;
    console.error(`There is no page "${name}"`);
    return false;
  }

  push<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    return this.pushOntoTopmostStack('*', name, params);
  }

  /**
   * Opens a page that has nothing to do with the current one, for example from a notification. If the current page has
   * tabs, the new page covers the tabs instead of opening inside one.
   */
  pushAboveTabs<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    return this.pushOntoTopmostStack(':not(app-tabs *)', name, params);
  }

  private async pushOntoTopmostStack(selector: string, name: PageName, params?: Params): Promise<boolean> {
    const findTopmostStack = async () =>
      (await this.listPageStacksOfVisiblePage()).filter((stack) => stack.matches(selector)).at(-1);
    // Remembers the current stack before the page loads. If a dialog opens by itself in the meantime, the page must not
    // open inside the dialog.
    const opener = findTopmostStack();
    const load = () => this.loadPage(name, params);
    const isOpen = await this.trackOpening({ name, params }, load, async (loadedPage, pending) => {
      const openerStack = await opener;
      const stack = openerStack?.isConnected ? openerStack : await findTopmostStack();
      const isRequestedPage = (displayed?: PageWithParams) =>
        !!displayed && isSamePage(displayed, loadedPage);
      if (isRequestedPage(await this.getVisiblePage())) {
        this.events.publish('doRefresh');
        return true;
      }
      // If the requested page is open and has tabs, the selected tab returns to its first page.
      if (isRequestedPage(await this.pageLoader.getVisiblePage(stack))) {
        await (await this.listPageStacksOfVisiblePage()).at(-1)?.popToRoot();
        return true;
      }
      await trackPageAnimation(pending, stack?.push(loadedPage.page, loadedPage.params));
      return true;
    });
    return isOpen ?? true;
  }

  /**
   * Opens a page with a message bar and focuses the message field. Keeps the text that the user types while the page
   * loads.
   */
  async pushAndFocusMessageBar<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<void> {
    const typing = recordTypingWhilePageLoads();
    if (!(await this.push(name, params).finally(typing.stop))) return;
    const openedPage = await (await this.listPageStacksOfVisiblePage()).at(-1)?.getActive();
    typing.insertInto(openedPage?.element?.querySelector('app-message-bar textarea') ?? null);
  }

  /** Opens the page as a dialog. The promise resolves with the dialog's result when the dialog closes. */
  openModal<Name extends PageName, Result>(
    name: Name,
    params?: ParamsOf<Name>,
    options: ModalOptions = {},
  ): Promise<Result | undefined> {
    return this.presentDialog(name, params, () => this.loadPage(name, params), options);
  }

  /** Opens a dialog with a component that is not in the page registry. */
  openDialog<Page, Result>(
    page: Type<Page>,
    params: InputsOf<Page> = {},
    options: ModalOptions = {},
  ): Promise<Result | undefined> {
    return this.presentDialog(page, params, () => Promise.resolve({ page, params }), options);
  }

  private async presentDialog<Result>(
    name: unknown,
    params: Params | undefined,
    load: () => Promise<PageClassWithParams | undefined>,
    options: ModalOptions,
  ): Promise<Result | undefined> {
    const typing = recordTypingWhilePageLoads();
    const { preventClose } = options;
    const opened = await this.trackOpening(
      { name, params, preventsCancelling: preventClose },
      load,
      async (loadedPage, pending) => {
        const dialog = await this.createDialog(loadedPage, options);
        if (pending.status === 'cancelled') return dialog.remove();
        this.messages.closeSuccessToasts();
        // Subscribe before `present`: a user may close the dialog during its animation.
        const closing = dialog.onDidDismiss<Result>();
        await trackPageAnimation(pending, dialog.present());
        return { dialog, closing };
      },
    ).finally(typing.stop);
    if (!opened) return undefined;
    // Browsers ignore `autofocus` in a dialog that opens later, so the field is focused here.
    typing.insertInto(opened.dialog.querySelector('[autofocus] :is(input, textarea), textarea[autofocus]'));
    const { data } = await opened.closing;
    this.pagesChanged.next();
    return data;
  }

  private async createDialog(
    { page, params }: PageClassWithParams,
    options: ModalOptions,
  ): Promise<HTMLIonModalElement> {
    const [{ ModalStack }, modals] = await Promise.all([
      import('./modal-stack'),
      this.overlays.getModalController(),
    ]);
    const modal: HTMLIonModalElement = await modals.create({
      injector: this.createInjectorForDialogPages(() => modal),
      component: ModalStack,
      componentProps: { page, params },
      cssClass: options.cssClass,
      backdropDismiss: options.preventClose !== true,
      canDismiss: options.preventClose
        ? (_data, role) => {
            const isAllowed = ['done', 'left', 'replaced'].includes(role ?? '');
            if (!isAllowed && typeof options.preventClose === 'string')
              void this.messages.presentToast(options.preventClose, 'info');
            return Promise.resolve(isAllowed);
          }
        : true,
    });
    void modal.onWillDismiss().then(({ data }) => {
      if (options.shouldCloseOpener?.(data)) void this.ownOverlay?.dismiss(undefined, 'done');
    });
    return modal;
  }

  /** Opens the page as a popover next to the event's target, or in the centre if there is no event. */
  async openPopover<Name extends PageName, Result>(
    name: Name,
    params?: ParamsOf<Name>,
    event?: Event,
  ): Promise<Result | undefined> {
    const load = () => this.loadPage(name, params);
    const opened = await this.trackOpening({ name, params, depth: 0 }, load, async (loadedPage, pending) => {
      const popovers = await this.overlays.getPopoverController();
      if (pending.status === 'cancelled') return undefined;
      const popover: HTMLIonPopoverElement = await popovers.create({
        injector: this.createInjectorForDialogPages(() => popover),
        component: loadedPage.page,
        componentProps: loadedPage.params,
        event,
        alignment: isLargeWindow() ? 'end' : undefined,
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
   * Gives the pages in a dialog or popover their own `Navigation`. The dialog does not exist yet at this time, so
   * `getOverlay` is called later. The methods of this class also run with the proxy as `this`. A proxy has no `#private`
   * fields, so this class must not use them.
   */
  private createInjectorForDialogPages(getOverlay: () => OverlayElement): Injector {
    const navigation = new Proxy<Navigation>(this, {
      get: (original, key): unknown => (key === 'ownOverlay' ? getOverlay() : Reflect.get(original, key)),
    });
    return Injector.create({
      providers: [{ provide: Navigation, useValue: navigation }],
      parent: this.injector,
    });
  }

  /** Closes the dialog or popover that contains the calling page. The page that has opened it receives the result. */
  async close(result?: unknown): Promise<void> {
    // A dialog may close itself during its opening animation, for example if its record can't be loaded. Waits for the
    // end of the animation.
    await Promise.allSettled([...this.pendingPages].map(async ({ entered }) => entered));
    const { ownOverlay } = this;
    if (!ownOverlay?.isConnected) return;
    await this.closeOverlaysAbove(ownOverlay);
    await ownOverlay.dismiss(result, 'done');
  }

  /** Returns true if the menu was open. Ionic ignores `close` during the menu's animation, so wait for its end. */
  async closeSideMenu(): Promise<boolean> {
    while (await this.sideMenu.isAnimating()) await new Promise(requestAnimationFrame);
    return this.sideMenu.close();
  }

  /** Closes the newest page, dialog or menu. Returns false if only the first page is open. */
  async goBack(): Promise<boolean> {
    const pending = [...this.pendingPages].filter(({ depth }) => depth > 0).at(-1);
    if (pending?.status === 'loading') {
      cancelPageOpening(pending);
      return true;
    }
    await Promise.allSettled([pending?.entered]);
    // The list of colleagues that opens when the user types "@" in a text field.
    const mentionList = document.querySelector<HTMLElement>(':popover-open');
    if (mentionList) {
      mentionList.dispatchEvent(new Event('close'));
      return true;
    }
    const overlay = [
      ...document.querySelectorAll<HTMLIonPopoverElement>(
        `ion-modal, ${OVERLAYS_WITHOUT_PAGE_STACK_SELECTOR}`,
      ),
    ].at(-1);
    if (overlay?.matches(OVERLAYS_WITHOUT_PAGE_STACK_SELECTOR)) {
      if (overlay.backdropDismiss) await overlay.dismiss();
      return true;
    }
    if (this.overlays.isAnyChoiceDialogOpening()) return true;
    // If the user has opened a dialog from the side menu, the dialog closes before the menu.
    if (!overlay && (await this.closeSideMenu())) return true;
    for (const stack of (await this.listPageStacksOfVisiblePage()).reverse()) {
      if (await stack.canGoBack()) return stack.pop();
    }
    if (listPageStacks().length > 1) {
      await (await this.overlays.getModalController()).dismiss();
      return true;
    }
    const earlierRoot = this.earlierRoots.pop();
    const loadedPage = earlierRoot && (await this.loadPage(earlierRoot.name, earlierRoot.params));
    if (!loadedPage) return false;
    await this.replaceRootPage(loadedPage);
    return true;
  }

  /** Called by the close and back buttons of pages. A double tap closes only one page. */
  leavePage(): Promise<boolean> {
    return (this.pendingLeave ??= this.goBack().finally(() => (this.pendingLeave = undefined)));
  }

  /** Counts how often the user can go back. */
  async countPossibleBackPresses(): Promise<number> {
    const allStacks = new Set([...listPageStacks(), ...(await this.listPageStacksOfVisiblePage())]);
    const lengths = await Promise.all([...allStacks].map((stack) => stack.getLength()));
    const pushedPages = lengths.reduce((sum, length) => sum + Math.max(0, length - 1), 0);
    const cameras = document.querySelectorAll(CAMERA_DIALOG_SELECTOR).length;
    const openSteps = this.earlierRoots.length + listPageStacks().length - 1 + pushedPages + cameras;
    // Even on the first page, Back must close an open popover, action sheet or menu instead of leaving the app.
    const minimum = document.querySelector(`${OPEN_POPOVERS_AND_ACTION_SHEETS_SELECTOR}, ion-menu.show-menu`)
      ? 1
      : 0;
    return Math.max(openSteps, minimum, ...[...this.pendingPages].map(({ depth }) => depth));
  }

  /** Returns the page that the user sees. It can be in a dialog or tab. */
  async getVisiblePage(): Promise<PageWithParams | undefined> {
    return this.pageLoader.getVisiblePage((await this.listPageStacksOfVisiblePage()).at(-1));
  }

  /** Returns the pages that determine the browser's address. Dialogs don't change the address. */
  async getOpenPages(): Promise<OpenPages> {
    return { top: await this.pageLoader.getVisiblePage(listPageStacks()[0]), root: this.rootPage };
  }

  /**
   * Returns the open pages, so that Forward can open them again later. Returns undefined while a dialog or menu is
   * open.
   */
  async getPagesForForwardButton(): Promise<OpenPages | undefined> {
    const { rootPage } = this;
    let top: PageWithParams | undefined;
    // Tabs open their first page by themselves, so only further pages have to be opened again.
    for (const stack of await this.listPageStacksOfVisiblePage())
      if (await stack.canGoBack()) top = await this.pageLoader.getVisiblePage(stack);
    return document.querySelector(
      `ion-modal, ${OPEN_POPOVERS_AND_ACTION_SHEETS_SELECTOR}, ion-menu.show-menu`,
    )
      ? undefined
      : { root: rootPage, top };
  }

  /** Opens the pages again after the user has pressed Forward. */
  async reopenPages({ root, top }: OpenPages): Promise<boolean> {
    if (root && this.rootPage && !isSamePage(root, this.rootPage))
      return this.setRoot(root.name, root.params);
    return !!top && this.push(top.name, top.params);
  }

  /**
   * Keeps a page in `pendingPages` until it is open, so that Back can cancel it. Returns undefined if the same page is
   * already being opened, and false if the page was cancelled or its code can't be loaded.
   */
  private async trackOpening<Loaded, Opened>(
    { name, params = {}, depth, preventsCancelling }: Partial<PendingPage>,
    load: () => Promise<Loaded | undefined>,
    open: (loadedPage: Loaded, coming: PendingPage) => Promise<Opened>,
  ): Promise<Opened | false | undefined> {
    const pending: PendingPage = { name, params, depth: 0, preventsCancelling, status: 'loading' };
    const otherPages = [...this.pendingPages];
    const isSamePending = (other: PendingPage) =>
      other.name === name && (other.status === 'entering' || isSamePage(other, pending));
    if (otherPages.some(isSamePending)) return undefined;
    // Cancels other pages that are still loading, because only the user's latest tap counts.
    if (!preventsCancelling)
      otherPages
        .filter((other) => other.status === 'loading' && !other.preventsCancelling)
        .forEach(cancelPageOpening);
    this.pendingPages.add(pending);
    try {
      pending.depth = depth ?? (await this.countPossibleBackPresses()) + 1;
      this.pagesChanged.next();
      const loadedPage = await load();
      return !!loadedPage && pending.status !== 'cancelled' && (await open(loadedPage, pending));
    } finally {
      this.pendingPages.delete(pending);
      this.pagesChanged.next();
    }
  }

  private async replaceRootPage(loadedPage: LoadedPage): Promise<void> {
    this.rootPage = loadedPage;
    await this.closeOverlaysAbove();
    await listPageStacks().at(0)?.setRoot(loadedPage.page, loadedPage.params);
  }

  /**
   * Closes all overlays above `overlayToKeep`. Without this parameter, closes all overlays. Alerts stay open, because
   * they don't belong to a page.
   */
  async closeOverlaysAbove(overlayToKeep?: OverlayElement): Promise<void> {
    const allOverlays = [
      ...document.querySelectorAll<OverlayElement>('ion-modal, ion-popover, ion-action-sheet'),
    ];
    const overlaysAbove = allOverlays.slice(overlayToKeep ? allOverlays.indexOf(overlayToKeep) + 1 : 0);
    for (const overlay of overlaysAbove.reverse()) await overlay.dismiss(undefined, 'replaced');
  }

  /**
   * Closes the side menu, and the popovers and action sheets of the current page, before another page opens. Alerts stay
   * open, except for text prompts that keep their text. Above another page, they would look like its text field.
   */
  async closeSideMenuAndPopovers(): Promise<void> {
    const selector = `${OPEN_POPOVERS_AND_ACTION_SHEETS_SELECTOR}, .${RESTORABLE_PROMPT_CLASS}`;
    for (const overlay of document.querySelectorAll<OverlayElement>(selector))
      void overlay.dismiss(undefined, 'replaced');
    await this.closeSideMenu();
  }

  /**
   * Lists the page stack of the topmost dialog, or of the app if no dialog is open. If its page has tabs, the page
   * stack of the selected tab follows. The last stack contains the visible page.
   */
  private async listPageStacksOfVisiblePage(): Promise<HTMLIonNavElement[]> {
    const chain: HTMLIonNavElement[] = [];
    let stack = listPageStacks().at(-1);
    while (stack) {
      chain.push(stack);
      const { element } = (await stack.getActive()) ?? {};
      stack = element?.querySelector<HTMLIonNavElement>('app-tab-stack:not([hidden]) > ion-nav') ?? undefined;
    }
    return chain;
  }

  private loadPage(name: PageName, params?: Params): Promise<LoadedPage | undefined> {
    return this.pageLoader.loadPageWithInputs(name, params, !this.rootPage);
  }
}

/** Cancels a page that is still loading. The Back button then ignores the page. */
function cancelPageOpening(pendingPage: PendingPage): void {
  pendingPage.status = 'cancelled';
  pendingPage.depth = 0;
}

/** Marks the page as entering until the animation has ended. */
function trackPageAnimation(pendingPage: PendingPage, animation?: Promise<unknown>): Promise<unknown> {
  pendingPage.status = 'entering';
  pendingPage.entered = animation;
  return Promise.resolve(animation);
}
