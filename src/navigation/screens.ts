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

/** A screen whose code is here. */
export interface Screen extends ActiveScreen {
  page: Type<unknown>;
}

/** Brings screens by their names, and knows again those on show. */
@Service()
export class Screens {
  private readonly busy = inject(Busy);
  private readonly injector = inject(Injector);
  private readonly messages = inject(Messages);
  private readonly missingCode = inject(MissingCode);
  private readonly names = new Map<unknown, PageName>();

  /**
   * The screen of that name, or the one that its entry leads to, with those of the parameters that it reads: openers may
   * pass more. Nothing where it does not come, which the user then knows. `isFirst`: there is no other to stay at.
   */
  async load(name: PageName, params: Params = {}, isFirst = false): Promise<Screen | undefined> {
    // Of its many files one may get lost on the way.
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

  /** What the stack shows. */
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
    // While the app starts, its cover shows that something is going on. Another pod would lose the user's place.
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
  // Lists open a detail with its record, notices by its id.
  const [record = '', ...more] = differing.filter((key) => key !== 'id');
  const isRecord =
    differing.includes('id') && !more.length && short(a.id ?? a[record]) === short(b.id ?? b[record]);
  return one.name === other.name && (!differing.length || isRecord);
}

/** A record may have been loaded anew; 0 and false stand for what was not given. */
const short = (value: unknown) => (value as { id?: unknown } | null | undefined)?.id ?? (value || undefined);
