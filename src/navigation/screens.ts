import {
  inject,
  Injector,
  reflectComponentType,
  runInInjectionContext,
  Service,
  type Type,
} from '@angular/core';
import { Busy, errorMessageOr } from '../services/busy';
import { Messages } from '../services/messages';
import { MissingCode } from './missing-code';
import { type ActiveScreen, type Entry, loadPage, type PageName, type Params } from './page-registry';

/** A page whose code has been loaded. */
export interface Screen extends ActiveScreen {
  page: Type<unknown>;
}

/**
 * Loads pages by name, and finds out which page a stack displays.
 *
 * The registry has either a page's class or an `Entry`, a function that decides which page opens. `load` continues
 * until it has a class. If the code or the decision fails, the user is informed, and `load` returns undefined: the
 * current page stays open. While the app starts there is no current page. The user can then retry the decision as often
 * as needed.
 */
@Service()
export class Screens {
  private readonly busy = inject(Busy);
  private readonly injector = inject(Injector);
  private readonly messages = inject(Messages);
  private readonly missingCode = inject(MissingCode);
  private readonly names = new Map<unknown, PageName>();

  /**
   * Returns the page with those parameters for which it has an input. `isFirst` means that no other page is open yet.
   */
  async load(name: PageName, params: Params = {}, isFirst = false): Promise<Screen | undefined> {
    // A page consists of several files, and one of them may fail to load in a weak network. So try once more.
    const loadCode = () => loadPage(name);
    const page = await loadCode()
      .catch(loadCode)
      .catch((error: unknown) => {
        console.error(error);
        void this.missingCode.explain();
      });
    if (!page) return undefined;
    const component = reflectComponentType(page as Type<unknown>);
    if (!component) {
      const chosen = await this.decide(page as Entry, params, isFirst);
      return chosen && this.load(chosen.name, chosen.params, isFirst);
    }
    this.names.set(page, name);
    const inputs = new Set(component.inputs.map(({ templateName }) => templateName));
    const usedParams = Object.entries(params).filter(([key]) => inputs.has(key));
    return { name, page: page as Type<unknown>, params: Object.fromEntries(usedParams) };
  }

  async shownIn(stack?: HTMLIonNavElement): Promise<ActiveScreen | undefined> {
    const view = await stack?.getActive();
    const name = this.names.get(view?.component);
    return name && { name, params: view?.params ?? {} };
  }

  private async decide(entry: Entry, params: Params, isFirst: boolean): Promise<ActiveScreen | undefined> {
    const callEntry = () => runInInjectionContext(this.injector, () => entry(params));
    const toReason = errorMessageOr('Erro ao carregar dados');
    if (!isFirst) {
      const outcome = await this.busy.run(callEntry(), toReason);
      return outcome.ok ? outcome.value : undefined;
    }
    // At the start no page is open yet. The user can retry, because opening another pod instead would lose the user's
    // place.
    for (;;) {
      try {
        return await callEntry();
      } catch (error) {
        const header = 'Não foi possível carregar';
        if (!(await this.messages.presentQuestion(header, toReason(error), 'Tentar novamente', 'Fechar')))
          return undefined;
      }
    }
  }
}

interface Opened {
  name: unknown;
  params: Params;
}

export function isSame(first: Opened, second: Opened): boolean {
  const [a, b] = [first.params, second.params];
  const differentKeys = Object.keys({ ...a, ...b }).filter((key) => short(a[key]) !== short(b[key]));
  // A list passes the whole record to a detail page, a notification only its id. Both open the same page.
  const [recordKey = '', ...otherKeys] = differentKeys.filter((key) => key !== 'id');
  const isSameRecord =
    differentKeys.includes('id') &&
    !otherKeys.length &&
    short(a.id ?? a[recordKey]) === short(b.id ?? b[recordKey]);
  return first.name === second.name && (!differentKeys.length || isSameRecord);
}

/** Records count as the same if their ids are equal: one may have been reloaded. 0 and false count as missing. */
const short = (value: unknown) => (value as { id?: unknown } | null | undefined)?.id ?? (value || undefined);
