import { Company, type CompanyOptions } from './company.ts';
import type { Family } from './family.ts';
import { Files } from './files.ts';
import { Live } from './live.ts';
import { Notices } from './notices.ts';
import { Outbox } from './outbox.ts';
import { type Pod, podId } from './pods.ts';
import { Responses } from './responses.ts';
import { Sessions } from './sessions.ts';

/** A company and all that has happened there since the sandbox started. */
export class World {
  readonly families: Family[];
  readonly company: Company;
  readonly sessions = new Sessions();
  readonly outbox = new Outbox();
  readonly responses: Responses;
  readonly files: Files;
  readonly notices: Notices;
  readonly live: Live;
  private readonly stores = new Map<unknown, unknown>();

  constructor(families: readonly Family[], options?: CompanyOptions) {
    this.families = [...families];
    this.company = new Company(options);
    this.responses = new Responses(this.company);
    this.files = new Files(this.company);
    this.notices = new Notices(this);
    this.live = new Live(this);
  }

  /** The number by which the menu names a pod. */
  podId(pod: Pod): number {
    return podId(this.families, pod);
  }

  /** What a family keeps, for itself, the other families and tests: `world.of(Posts)`. Made when first asked for. */
  of<Store>(kind: new (world: World) => Store): Store {
    let store = this.stores.get(kind) as Store | undefined;
    if (!store) this.stores.set(kind, (store = new kind(this)));
    return store;
  }
}
