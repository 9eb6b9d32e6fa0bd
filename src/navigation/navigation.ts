import { inject, reflectComponentType, Service, type Type } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import { Subject } from 'rxjs';
import { Overlays } from '../services/overlays';
import { Messages } from '../services/messages';
import { MissingCode } from './missing-code';
import {
  type InputsOf,
  isPageName,
  loaderOf,
  loadPage,
  type PageName,
  type Params,
  type ParamsOf,
} from './page-registry';

export interface ActiveScreen {
  name: PageName;
  params: Params;
}

interface ModalOptions {
  cssClass?: string;
  /** Only the dialog's own controls close it. */
  insistent?: boolean;
  /** Whether the dialog beneath closes along with this one, by what this one hands back. */
  closesOpener?: (result: unknown) => boolean;
}

/** A screen that was asked for and does not stand yet. */
interface Coming {
  /** How many steps back there will be. */
  depth: number;
  /** Set once the screen is on its way in and can only be closed again. */
  standing?: Promise<unknown>;
  isRevoked?: true;
}

/** What stands over a screen without being one. */
const COVERS = 'ion-popover, ion-action-sheet, ion-alert, ion-loading';

/** Earlier roots that the way back remembers. */
const TRAIL_LENGTH = 20;

/**
 * Opens screens by page name: as the new root, on top of the stack, as a dialog with a result, or as a popover.
 * Each dialog has a stack of its own; the topmost one takes what is pushed.
 */
@Service()
export class Navigation {
  private readonly overlays = inject(Overlays);
  private readonly sideMenu = inject(MenuController);
  private readonly messages = inject(Messages);
  private readonly missingCode = inject(MissingCode);

  /** The app's own stack, then one for each open dialog. */
  private readonly stacks: HTMLIonNavElement[] = [];
  private readonly innerStacks = new WeakMap<Element, () => HTMLIonNavElement | undefined>();
  private readonly names = new Map<unknown, PageName>();
  private root?: ActiveScreen;
  private trail: ActiveScreen[] = [];
  /** By page name, or by the page itself where it has no name. */
  private readonly coming = new Map<unknown, Coming>();

  /** Something opened, closed or was replaced. */
  readonly changes = new Subject<void>();

  attach(stack: HTMLIonNavElement): void {
    this.stacks.push(stack);
    this.follow(stack);
  }

  /** A page that shows one of several stacks of its own (tabs) tells which one; pushed screens land there. */
  attachInner(page: Element, shown: () => HTMLIonNavElement | undefined): void {
    this.innerStacks.set(page, shown);
  }

  /** Begins a stack that a page holds itself, such as a tab's. Answers whether the first screen exists. */
  async fillInner(stack: HTMLIonNavElement, name: PageName, params: Params = {}): Promise<boolean> {
    const page = await this.load(name);
    if (!page) return false;
    this.follow(stack);
    await stack.setRoot(page, known(page, params));
    return true;
  }

  /** Makes the page the app's first screen; dialogs that stood over it close. Answers whether the page exists. */
  async setRoot<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    if (!this.has(name)) return false;
    const screen: ActiveScreen = { name, params: params ?? {} };
    const open = async (coming: Coming) => {
      const page = await this.load(name);
      if (!page || coming.isRevoked) return false;
      this.trail = this.trailTo(screen);
      await (coming.standing = this.replaceRoot(page, screen));
      return true;
    };
    return (await this.bring(name, open, this.trailTo(screen).length)) ?? true;
  }

  /** A screen that is only opened anew has no step back to itself. */
  private trailTo(screen: ActiveScreen): ActiveScreen[] {
    const { root, trail } = this;
    return root && !isSame(root, screen) ? [...trail, root].slice(-TRAIL_LENGTH) : trail;
  }

  /** The first screen shows another one in its own place, and counts as that one from now on. */
  standFor(name: PageName): void {
    this.root = { name, params: {} };
    this.changes.next();
  }

  /** Whether a dialog is open. Another root would close it, with all that was typed there. */
  hasDialog(): boolean {
    return this.stacks.length > 1;
  }

  /** A session begins or ends: there is no way back to what was before. */
  forgetTrail(): void {
    this.root = undefined;
    this.trail = [];
  }

  /** Whether a name, from the server too, has a screen. Users are told of one that is still to come. */
  has(name: string): name is PageName {
    if (loaderOf(name)) return true;
    console.error(`There is no page "${name}"`);
    if (isPageName(name)) void this.messages.presentToast('Esta tela ainda não está disponível', 'info');
    return false;
  }

  async push<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    if (!this.has(name)) return false;
    const open = async (coming: Coming) => {
      const page = await this.load(name);
      const stack = (await this.chain()).at(-1);
      if (!page || coming.isRevoked) return false;
      await (coming.standing = stack?.push(page, known(page, params)));
      return true;
    };
    return (await this.bring(name, open)) ?? true;
  }

  /** Opens the page as a dialog; the promise settles when it closes, with what it handed back. */
  async openModal<Name extends PageName, Result>(
    name: Name,
    params?: ParamsOf<Name>,
    options: ModalOptions = {},
  ): Promise<Result | undefined> {
    return this.has(name) ? this.present(name, () => this.load(name), params, options) : undefined;
  }

  /** Opens as a dialog what has no page name of its own. */
  openDialog<Page, Result>(
    page: Type<Page>,
    params?: InputsOf<Page>,
    options: ModalOptions = {},
  ): Promise<Result | undefined> {
    return this.present(page, () => Promise.resolve(page), params, options);
  }

  private async present<Result>(
    key: unknown,
    load: () => Promise<Type<unknown> | undefined>,
    params: Params = {},
    options: ModalOptions,
  ): Promise<Result | undefined> {
    const depth = this.stacks.length;
    const modal = await this.bring(key, async (coming) => {
      const page = await load();
      const dialog = page && (await this.createDialog(page, params, options));
      if (coming.isRevoked) dialog?.remove();
      if (!dialog || coming.isRevoked) return undefined;
      await (coming.standing = dialog.present());
      return dialog;
    });
    if (!modal) return undefined;
    // A browser minds the attribute only while a page loads.
    modal.querySelector<HTMLElement>('input[autofocus], textarea[autofocus]')?.focus();
    const { data } = await modal.onDidDismiss<Result>();
    this.stacks.length = Math.min(this.stacks.length, depth);
    this.changes.next();
    return data;
  }

  private async createDialog(
    page: Type<unknown>,
    params: Params,
    options: ModalOptions,
  ): Promise<HTMLIonModalElement> {
    const [{ ModalStack }, modals] = await Promise.all([import('./modal-stack'), this.overlays.modals()]);
    const opener = await modals.getTop();
    const modal = await modals.create({
      component: ModalStack,
      componentProps: { page, params: known(page, params) },
      cssClass: options.cssClass,
      backdropDismiss: !options.insistent,
      canDismiss: options.insistent
        ? (_data, role) => Promise.resolve(role === 'done' || role === 'replaced')
        : true,
    });
    void modal.onWillDismiss().then(({ data }) => {
      if (options.closesOpener?.(data)) void opener?.dismiss(undefined, 'done');
    });
    return modal;
  }

  async openPopover<Name extends PageName, Result>(
    name: Name,
    params?: ParamsOf<Name>,
    cssClass = '',
    event?: Event,
  ): Promise<Result | undefined> {
    const open = async () => {
      const page = await this.load(name);
      if (!page) return undefined;
      const popovers = await this.overlays.popovers();
      const componentProps = known(page, params);
      const popover = await popovers.create({ component: page, componentProps, cssClass, event });
      await popover.present();
      return popover;
    };
    return (await (await this.bring(name, open, 0))?.onDidDismiss<Result>())?.data;
  }

  /** Closes the topmost dialog and hands the result to its opener. */
  async close(result?: unknown): Promise<void> {
    // A form whose record can't be loaded may want to leave before it stands.
    await Promise.allSettled([...this.coming.values()].map(async ({ standing }) => standing));
    await (await this.overlays.modals()).dismiss(result, 'done');
  }

  /** The same for a popover. */
  async closePopover(result?: unknown): Promise<void> {
    await (await this.overlays.popovers()).dismiss(result, 'done');
  }

  /** Answers whether it was open. The panel takes no orders while it moves, and some users are faster. */
  async closeMenu(): Promise<boolean> {
    while (await this.sideMenu.isAnimating()) await new Promise(requestAnimationFrame);
    return this.sideMenu.close();
  }

  /**
   * One step back: a choice, the menu, a screen, a dialog, or the pod shown before.
   * Answers whether there was one, though it may insist on staying.
   */
  async back(): Promise<boolean> {
    const coming = [...this.coming.values()].filter(({ depth }) => depth > 0).at(-1);
    if (coming && !coming.standing) {
      coming.isRevoked = true;
      coming.depth = 0;
      return true;
    }
    await Promise.allSettled([coming?.standing]);
    const overlay = [...document.querySelectorAll<HTMLIonPopoverElement>(`ion-modal, ${COVERS}`)].at(-1);
    if (overlay?.matches(COVERS)) {
      if (overlay.backdropDismiss) await overlay.dismiss();
      return true;
    }
    // A dialog stands over the menu that it was opened from.
    if (!overlay && (await this.closeMenu())) return true;
    for (const stack of (await this.chain()).reverse()) {
      if (await stack.canGoBack()) return stack.pop();
    }
    if (this.stacks.length > 1) {
      await (await this.overlays.modals()).dismiss();
      return true;
    }
    const earlier = this.trail.pop();
    const page = earlier && (await this.load(earlier.name));
    if (!page) return false;
    await this.replaceRoot(page, earlier);
    return true;
  }

  /** How many steps back there are. */
  async depth(): Promise<number> {
    const stacks = new Set([...this.stacks, ...(await this.chain())]);
    const lengths = await Promise.all([...stacks].map((stack) => stack.getLength()));
    const screens = lengths.reduce((sum, length) => sum + Math.max(0, length - 1), 0);
    const standing = this.trail.length + this.stacks.length - 1 + screens;
    return Math.max(standing, ...[...this.coming.values()].map(({ depth }) => depth));
  }

  /** The screen that the user looks at. */
  async active(): Promise<ActiveScreen | undefined> {
    return this.screen((await this.chain()).at(-1));
  }

  /** The topmost screen of the app's own stack, under any dialog, and the first one below it. */
  async address(): Promise<{ top?: PageName; root?: ActiveScreen }> {
    return { top: (await this.screen(this.stacks[0]))?.name, root: this.root };
  }

  /**
   * Accompanies a screen from the first tap until it stands. A second tap means the same screen and answers nothing;
   * the way back leads here from the beginning.
   */
  private async bring<Opened>(
    key: unknown,
    open: (coming: Coming) => Promise<Opened>,
    depth: number | Promise<number> = this.depth().then((steps) => steps + 1),
  ): Promise<Opened | undefined> {
    if (this.coming.has(key)) return undefined;
    const coming: Coming = { depth: 0 };
    this.coming.set(key, coming);
    try {
      coming.depth = await depth;
      this.changes.next();
      return await open(coming);
    } finally {
      this.coming.delete(key);
      this.changes.next();
    }
  }

  private follow(stack: HTMLIonNavElement): void {
    stack.addEventListener('ionNavDidChange', (event) => {
      if (event.target === stack) this.changes.next();
    });
  }

  private async replaceRoot(page: Type<unknown>, screen: ActiveScreen): Promise<void> {
    this.root = screen;
    await this.closeOverlays();
    await this.stacks[0]?.setRoot(page, known(page, screen.params));
  }

  /** Alerts stay: what they say or ask is not about the screen under them. */
  async closeOverlays(): Promise<void> {
    const open = document.querySelectorAll<HTMLIonModalElement>('ion-modal, ion-popover, ion-action-sheet');
    for (const overlay of [...open].reverse()) await overlay.dismiss(undefined, 'replaced');
    this.stacks.length = Math.min(this.stacks.length, 1);
  }

  /** The topmost stack, and those that its screens hold in turn. */
  private async chain(): Promise<HTMLIonNavElement[]> {
    const chain: HTMLIonNavElement[] = [];
    let stack = this.stacks.at(-1);
    while (stack) {
      chain.push(stack);
      const page = (await stack.getActive())?.element;
      stack = page && this.innerStacks.get(page)?.();
    }
    return chain;
  }

  private async screen(stack?: HTMLIonNavElement): Promise<ActiveScreen | undefined> {
    const view = await stack?.getActive();
    const name = this.names.get(view?.component);
    return name && { name, params: view?.params ?? {} };
  }

  private async load(name: PageName): Promise<Type<unknown> | undefined> {
    if (!this.has(name)) return undefined;
    try {
      const page = await loadPage(name);
      this.names.set(page, name);
      return page;
    } catch (error) {
      // The screen's code did not come.
      console.error(error);
      void this.missingCode.explain();
      return undefined;
    }
  }
}

function isSame(one: ActiveScreen, other: ActiveScreen): boolean {
  const keys = Object.keys({ ...one.params, ...other.params });
  return one.name === other.name && keys.every((key) => one.params[key] === other.params[key]);
}

/** The parameters that the page reads: openers may pass more than one page needs. */
function known(page: Type<unknown>, params: Params = {}): Params {
  const inputs = new Set(reflectComponentType(page)?.inputs.map(({ templateName }) => templateName));
  return Object.fromEntries(Object.entries(params).filter(([key]) => inputs.has(key)));
}
