import {
  inject,
  Injector,
  reflectComponentType,
  runInInjectionContext,
  Service,
  type Type,
} from '@angular/core';
import { Busy } from '../services/overlays/busy';
import { Messages } from '../services/overlays/messages';
import { errorMessageOr } from '../services/server/server-errors';
import { MissingCodeMessage } from './missing-code-message';
import {
  loadPageClass,
  type PageChooser,
  type PageName,
  type PageWithParams,
  type Params,
} from './page-registry';

/** A page whose code has been loaded. */
export interface LoadedPage extends PageWithParams {
  page: Type<unknown>;
}

/**
 * Loads pages by name, and finds out which page a stack displays.
 *
 * For some names, the registry has a `PageChooser` instead of a page: a function that decides which page opens. If the
 * code can't be loaded or the decision fails, the user sees an error, and the current page stays open. While the app
 * starts, there is no current page that could stay open. If the decision fails then, the error has a button to try
 * again.
 */
@Service()
export class PageLoader {
  private readonly busy = inject(Busy);
  private readonly injector = inject(Injector);
  private readonly messages = inject(Messages);
  private readonly missingCodeMessage = inject(MissingCodeMessage);
  private readonly pageNames = new Map<unknown, PageName>();

  /**
   * Loads the page, and leaves out parameters for which the page has no input. `isFirst` is true if no page is open
   * yet.
   */
  async loadPageWithInputs(
    name: PageName,
    params: Params = {},
    isFirst = false,
  ): Promise<LoadedPage | undefined> {
    // In a weak network, one of the page's files may fail to load. So try once more.
    const loadCode = () => loadPageClass(name);
    const page = await loadCode()
      .catch(loadCode)
      .catch((error: unknown) => {
        console.error(error);
        void this.missingCodeMessage.offerUpdateOrShowError();
      });
    if (!page) return undefined;
    const component = reflectComponentType(page as Type<unknown>);
    if (!component) {
      const chosen = await this.callPageChooser(page as PageChooser, params, isFirst);
      return chosen && this.loadPageWithInputs(chosen.name, chosen.params, isFirst);
    }
    this.pageNames.set(page, name);
    const inputs = new Set(component.inputs.map(({ templateName }) => templateName));
    const usedParams = Object.entries(params).filter(([key]) => inputs.has(key));
    return { name, page: page as Type<unknown>, params: Object.fromEntries(usedParams) };
  }

  async getVisiblePage(stack?: HTMLIonNavElement): Promise<PageWithParams | undefined> {
    const view = await stack?.getActive();
    const name = this.pageNames.get(view?.component);
    return name && { name, params: view?.params ?? {} };
  }

  private async callPageChooser(
    entry: PageChooser,
    params: Params,
    isFirst: boolean,
  ): Promise<PageWithParams | undefined> {
    const callEntry = () => runInInjectionContext(this.injector, () => entry(params));
    const toReason = errorMessageOr('Erro ao carregar dados');
    if (!isFirst) {
      const outcome = await this.busy.run(callEntry(), toReason);
      return outcome.ok ? outcome.value : undefined;
    }
    // While the app starts, no other page is open. So the user can try again until the page opens.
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

interface ComparablePage {
  name: unknown;
  params: Params;
}

export function isSamePage(first: ComparablePage, second: ComparablePage): boolean {
  const [a, b] = [first.params, second.params];
  const differentKeys = Object.keys({ ...a, ...b }).filter(
    (key) => toComparableValue(a[key]) !== toComparableValue(b[key]),
  );
  // Lists open a detail page with the whole record, notifications only with its id. Both count as the same page.
  const [recordKey = '', ...otherKeys] = differentKeys.filter((key) => key !== 'id');
  const isSameRecord =
    differentKeys.includes('id') &&
    !otherKeys.length &&
    toComparableValue(a.id ?? a[recordKey]) === toComparableValue(b.id ?? b[recordKey]);
  return first.name === second.name && (!differentKeys.length || isSameRecord);
}

/**
 * Returns a value that can be compared with `===`. For a record this is its id, because a reloaded record is another
 * object. For 0, false and an empty text it is undefined, as for a missing parameter.
 */
const toComparableValue = (value: unknown) =>
  (value as { id?: unknown } | null | undefined)?.id ?? (value || undefined);
