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
   * Only the dialog's own controls close it, and nothing that is chosen while it loads takes its place. A text says to the
   * user which control that is.
   */
  insistent?: boolean | string;
  /** Whether the dialog beneath closes along with this one, by what this one hands back. */
  closesOpener?: (result: unknown) => boolean;
}

/** What a stack or a dialog is given. */
type Shown = Pick<Screen, 'page' | 'params'>;

/** A screen that was asked for and does not stand yet. */
interface Coming {
  name: unknown;
  params: Params;
  /** How many steps back there will be. */
  depth: number;
  insistent?: boolean | string;
  /** Set once the screen is on its way in and can only be closed again. */
  standing?: Promise<unknown>;
  isRevoked?: true;
}

/** The first screen, and the one on top of it. */
export interface OpenScreens {
  root?: ActiveScreen;
  top?: ActiveScreen;
}

type Frame = HTMLIonModalElement | HTMLIonPopoverElement;

const CAMERA = 'ion-modal:not(:has(app-modal-stack))';

/** A popover of the screen's own waits there while it is closed. */
const CHOICES = 'ion-popover:not(.overlay-hidden), ion-action-sheet';

/** What stands over a screen without being one. */
const COVERS = `${CAMERA}, ${CHOICES}, ion-alert, ion-loading`;

/** Earlier roots that the way back remembers. */
const TRAIL_LENGTH = 20;

/** The app's own stack, then one for each open dialog. */
const stacks = () => [...document.querySelectorAll<HTMLIonNavElement>('ion-nav:not(ion-nav ion-nav)')];

/**
 * Opens screens by page name: as the new root, on top of the stack, as a dialog with a result, or as a popover.
 * Each dialog has a stack of its own; the topmost one takes what is pushed.
 *
 * Screens in a dialog or popover are given a `Navigation` that knows it, so that `close` can't mean another one.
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
  /** The dialog or popover of the screen that was given this `Navigation`. */
  private readonly frame?: Frame;

  /** Something opened, closed or was replaced. */
  readonly changes = new Subject<void>();

  constructor() {
    document.addEventListener('ionNavDidChange', () => this.changes.next(), { capture: true });
  }

  /** Begins a stack that a page holds itself, such as a tab's. Answers whether the first screen exists. */
  async fillInner(stack: HTMLIonNavElement, name: PageName, params?: Params): Promise<boolean> {
    const screen = await this.load(name, params);
    if (screen) await stack.setRoot(screen.page, screen.params);
    return !!screen;
  }

  /** Makes the page the app's first screen; dialogs that stood over it close. Answers whether the page exists. */
  async setRoot<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    // A dialog that leads elsewhere may have been opened from it.
    const isMenuOpen = !!document.querySelector('ion-menu.show-menu');
    const depth = this.trailTo({ name, params: params ?? {} }).length;
    const load = () => this.load(name, params);
    const isOpen = await this.bring({ name, params, depth }, load, async (screen, coming) => {
      if (isMenuOpen) void this.closeMenu();
      this.trail = this.trailTo(screen);
      await (coming.standing = this.replaceRoot(screen));
      return true;
    });
    return isOpen ?? true;
  }

  /** A screen that is only opened anew has no step back to itself. */
  private trailTo(screen: ActiveScreen): ActiveScreen[] {
    const { root, trail } = this;
    return root && !isSame(root, screen) ? [...trail, root].slice(-TRAIL_LENGTH) : trail;
  }

  /**
   * Closes the dialogs for another root. Answers whether none is left: one in which something was typed stays, and says
   * so.
   */
  async leaveDialogs(): Promise<boolean> {
    for (const dialog of [...document.querySelectorAll('ion-modal')].reverse())
      if (!(await dialog.dismiss(undefined, 'left'))) return false;
    return true;
  }

  /** A session begins or ends: there is no way back to what was before. */
  forgetTrail(): void {
    this.root = undefined;
    this.trail = [];
  }

  /** Whether a name from the server has a screen. */
  has(name: string): name is PageName {
    if (loaderOf(name)) return true;
    console.error(`There is no page "${name}"`);
    return false;
  }

  push<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    return this.pushOnto('*', name, params);
  }

  /** For what no screen has led to, such as a notice: it is none of the tabs' and stands over them. */
  pushOver<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<boolean> {
    return this.pushOnto(':not(app-tabs *)', name, params);
  }

  /** Onto the topmost of the stacks that match the selector. */
  private async pushOnto(selector: string, name: PageName, params?: Params): Promise<boolean> {
    const topmost = async () => (await this.chain()).filter((stack) => stack.matches(selector)).at(-1);
    // What opens by itself meanwhile stands over the screen, not under it.
    const opener = topmost();
    const load = () => this.load(name, params);
    const isOpen = await this.bring({ name, params }, load, async (screen, coming) => {
      const known = await opener;
      const stack = known?.isConnected ? known : await topmost();
      const isWanted = (shown?: ActiveScreen) => !!shown && isSame(shown, screen);
      // A menu beside the screens can be tapped again, and a notice tells of what is on show.
      if (isWanted(await this.active())) {
        this.events.publish('doRefresh');
        return true;
      }
      // It may stand under what one of its own tabs has opened.
      if (isWanted(await this.screens.shownIn(stack))) {
        await (await this.chain()).at(-1)?.popToRoot();
        return true;
      }
      await (coming.standing = stack?.push(screen.page, screen.params));
      return true;
    });
    return isOpen ?? true;
  }

  /** For a screen with a bar to write in: the bar has the focus, and what is typed before it stands. */
  async pushToWrite<Name extends PageName>(name: Name, params?: ParamsOf<Name>): Promise<void> {
    const typing = catchTyping();
    if (!(await this.push(name, params).finally(typing.end))) return;
    const screen = await (await this.chain()).at(-1)?.getActive();
    typing.goOnIn(screen?.element?.querySelector('app-message-bar textarea') ?? null);
  }

  /** Opens the page as a dialog; the promise settles when it closes, with what it handed back. */
  openModal<Name extends PageName, Result>(
    name: Name,
    params?: ParamsOf<Name>,
    options: ModalOptions = {},
  ): Promise<Result | undefined> {
    return this.present(name, params, () => this.load(name, params), options);
  }

  /** Opens as a dialog what has no page name of its own. */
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
    const opened = await this.bring({ name, params, insistent }, load, async (screen, coming) => {
      const dialog = await this.createDialog(screen, options);
      if (coming.isRevoked) return dialog.remove();
      this.messages.endNews();
      // Asked before it is shown: some are quicker to close it than it is to come.
      const closing = dialog.onDidDismiss<Result>();
      await (coming.standing = dialog.present());
      return { dialog, closing };
    }).finally(typing.end);
    if (!opened) return undefined;
    // A browser minds the attribute only while a page loads.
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
            const isMeant = ['done', 'left', 'replaced'].includes(role ?? '');
            if (!isMeant && typeof options.insistent === 'string')
              void this.messages.presentToast(options.insistent, 'info');
            return Promise.resolve(isMeant);
          }
        : true,
    });
    void modal.onWillDismiss().then(({ data }) => {
      if (options.closesOpener?.(data)) void this.frame?.dismiss(undefined, 'done');
    });
    return modal;
  }

  /** Opens the page as a popover, at the place of the event if there is one; otherwise like a dialog. */
  async openPopover<Name extends PageName, Result>(
    name: Name,
    params?: ParamsOf<Name>,
    event?: Event,
  ): Promise<Result | undefined> {
    const load = () => this.load(name, params);
    const opened = await this.bring({ name, params, depth: 0 }, load, async (screen, coming) => {
      const popovers = await this.overlays.popovers();
      if (coming.isRevoked) return undefined;
      const popover: HTMLIonPopoverElement = await popovers.create({
        injector: this.within(() => popover),
        component: screen.page,
        componentProps: screen.params,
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

  /** Gives the screens of a dialog or popover a `Navigation` that knows it; the `frame` comes only after them. */
  private within(frame: () => Frame): Injector {
    const navigation = new Proxy<Navigation>(this, {
      get: (all, key): unknown => (key === 'frame' ? frame() : Reflect.get(all, key)),
    });
    return Injector.create({
      providers: [{ provide: Navigation, useValue: navigation }],
      parent: this.injector,
    });
  }

  /**
   * Closes the dialog or popover that the caller's screen stands in, with all that the user has opened over it, and
   * hands the result to its opener.
   */
  async close(result?: unknown): Promise<void> {
    // A form whose record can't be loaded may want to leave before it stands.
    await Promise.allSettled([...this.coming].map(async ({ standing }) => standing));
    const { frame } = this;
    if (!frame?.isConnected) return;
    await this.closeOverlays(frame);
    await frame.dismiss(result, 'done');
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
    const coming = [...this.coming].filter(({ depth }) => depth > 0).at(-1);
    if (coming && !coming.standing) {
      revoke(coming);
      return true;
    }
    await Promise.allSettled([coming?.standing]);
    // The colleagues that a text may mention.
    const names = document.querySelector<HTMLElement>(':popover-open');
    if (names) {
      names.hidePopover();
      return true;
    }
    const overlay = [...document.querySelectorAll<HTMLIonPopoverElement>(`ion-modal, ${COVERS}`)].at(-1);
    if (overlay?.matches(COVERS)) {
      if (overlay.backdropDismiss) await overlay.dismiss();
      return true;
    }
    if (this.overlays.isChoiceComing()) return true;
    // A dialog stands over the menu that it was opened from.
    if (!overlay && (await this.closeMenu())) return true;
    for (const stack of (await this.chain()).reverse()) {
      if (await stack.canGoBack()) return stack.pop();
    }
    if (stacks().length > 1) {
      await (await this.overlays.modals()).dismiss();
      return true;
    }
    const earlier = this.trail.pop();
    const screen = earlier && (await this.load(earlier.name, earlier.params));
    if (!screen) return false;
    await this.replaceRoot(screen);
    return true;
  }

  /** For a screen's own way back: tapped twice, it leaves the screen beneath open. */
  leave(): Promise<boolean> {
    return (this.leaving ??= this.back().finally(() => (this.leaving = undefined)));
  }

  /** How many steps back there are. */
  async depth(): Promise<number> {
    const all = new Set([...stacks(), ...(await this.chain())]);
    const lengths = await Promise.all([...all].map((stack) => stack.getLength()));
    const screens = lengths.reduce((sum, length) => sum + Math.max(0, length - 1), 0);
    const cameras = document.querySelectorAll(CAMERA).length;
    const standing = this.trail.length + stacks().length - 1 + screens + cameras;
    // Over the first screen, too, Back only closes them.
    const least = document.querySelector(`${CHOICES}, ion-menu.show-menu`) ? 1 : 0;
    return Math.max(standing, least, ...[...this.coming].map(({ depth }) => depth));
  }

  /** The screen that the user looks at. */
  async active(): Promise<ActiveScreen | undefined> {
    return this.screens.shownIn((await this.chain()).at(-1));
  }

  /** The topmost screen of the app's own stack, under any dialog, and the first one below it. */
  async address(): Promise<OpenScreens> {
    return { top: await this.screens.shownIn(stacks()[0]), root: this.root };
  }

  /** What `returnTo` opens again; nothing while something lies over the screen. */
  async reopenable(): Promise<OpenScreens | undefined> {
    const { root } = this;
    let top: ActiveScreen | undefined;
    // The first screen of a tab has come with the screen that holds the tabs.
    for (const stack of await this.chain())
      if (await stack.canGoBack()) top = await this.screens.shownIn(stack);
    return document.querySelector(`ion-modal, ${CHOICES}, ion-menu.show-menu`) ? undefined : { root, top };
  }

  /** One step forward again. */
  async returnTo({ root, top }: OpenScreens): Promise<boolean> {
    if (root && this.root && !isSame(root, this.root)) return this.setRoot(root.name, root.params);
    return !!top && this.push(top.name, top.params);
  }

  /**
   * Accompanies a screen from the first tap until it stands: the way back leads here from the beginning. Nothing where a
   * second tap means the same screen, and false where its code does not come or something else was chosen meanwhile.
   */
  private async bring<Screen, Opened>(
    { name, params = {}, depth, insistent }: Partial<Coming>,
    load: () => Promise<Screen | undefined>,
    open: (screen: Screen, coming: Coming) => Promise<Opened>,
  ): Promise<Opened | false | undefined> {
    const coming: Coming = { name, params, depth: 0, insistent };
    const others = [...this.coming];
    const isComing = (other: Coming) => other.name === name && (!!other.standing || isSame(other, coming));
    if (others.some(isComing)) return undefined;
    // The latest choice wins: what is still on its way gives way to it.
    if (!insistent) others.filter((other) => !other.standing && !other.insistent).forEach(revoke);
    this.coming.add(coming);
    try {
      coming.depth = depth ?? (await this.depth()) + 1;
      this.changes.next();
      const screen = await load();
      return !!screen && !coming.isRevoked && (await open(screen, coming));
    } finally {
      this.coming.delete(coming);
      this.changes.next();
    }
  }

  private async replaceRoot(screen: Screen): Promise<void> {
    this.root = screen;
    await this.closeOverlays();
    await stacks().at(0)?.setRoot(screen.page, screen.params);
  }

  /** Those over the frame, or all. Alerts stay: what they say or ask is not about the screen under them. */
  async closeOverlays(frame?: Frame): Promise<void> {
    const open = [...document.querySelectorAll<Frame>('ion-modal, ion-popover, ion-action-sheet')];
    const above = open.slice(frame ? open.indexOf(frame) + 1 : 0);
    for (const overlay of above.reverse()) await overlay.dismiss(undefined, 'replaced');
  }

  /** Whoever is led elsewhere has left the menu, and what a screen was asking them. */
  async closeChoices(): Promise<void> {
    for (const open of document.querySelectorAll<Frame>(CHOICES)) void open.dismiss(undefined, 'replaced');
    await this.closeMenu();
  }

  /** The topmost stack, and those that its screens hold in turn: of tabs, that of the one on show. */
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

/** Its way back is free again. */
function revoke(coming: Coming): void {
  coming.isRevoked = true;
  coming.depth = 0;
}
