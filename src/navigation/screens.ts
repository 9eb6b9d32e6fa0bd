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
    const attempt = () => loadPage(name);
    const page = await attempt()
      .catch(attempt)
      .catch((error: unknown) => {
        console.error(error);
        void this.missingCode.explain();
      });
    if (!page) return undefined;
    const component = reflectComponentType(page as Type<unknown>);
    if (!component) {
      const next = await this.decide(page as Entry, params, isFirst);
      return next && this.load(next.name, next.params, isFirst);
    }
    this.names.set(page, name);
    const inputs = new Set(component.inputs.map(({ templateName }) => templateName));
    const read = Object.entries(params).filter(([key]) => inputs.has(key));
    return { name, page: page as Type<unknown>, params: Object.fromEntries(read) };
  }

  async shownIn(stack?: HTMLIonNavElement): Promise<ActiveScreen | undefined> {
    const view = await stack?.getActive();
    const name = this.names.get(view?.component);
    return name && { name, params: view?.params ?? {} };
  }

  private async decide(entry: Entry, params: Params, isFirst: boolean): Promise<ActiveScreen | undefined> {
    const decide = () => runInInjectionContext(this.injector, () => entry(params));
    const reason = errorMessageOr('Erro ao carregar dados');
    if (!isFirst) {
      const answer = await this.busy.run(decide(), reason);
      return answer.ok ? answer.value : undefined;
    }
    // The splash screen is the loading indicator here. Opening another pod instead would lose the user's place after a
    // reload.
    for (;;) {
      try {
        return await decide();
      } catch (error) {
        const header = 'Não foi possível carregar';
        if (!(await this.messages.presentQuestion(header, reason(error), 'Tentar novamente', 'Fechar')))
          return undefined;
      }
    }
  }
}

interface Opened {
  name: unknown;
  params: Params;
}

export function isSame(one: Opened, other: Opened): boolean {
  const [a, b] = [one.params, other.params];
  const differing = Object.keys({ ...a, ...b }).filter((key) => short(a[key]) !== short(b[key]));
  // A list passes the whole record to a detail page, a notification only its id. Both open the same page.
  const [record = '', ...more] = differing.filter((key) => key !== 'id');
  const isRecord =
    differing.includes('id') && !more.length && short(a.id ?? a[record]) === short(b.id ?? b[record]);
  return one.name === other.name && (!differing.length || isRecord);
}

/** Records count as the same if their ids are equal: one may have been reloaded. 0 and false count as missing. */
const short = (value: unknown) => (value as { id?: unknown } | null | undefined)?.id ?? (value || undefined);
