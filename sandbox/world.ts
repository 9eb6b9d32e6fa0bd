import { Company, type CompanyOptions } from './company.ts';
import type { Feature } from './feature.ts';
import { Files } from './files.ts';
import { Live } from './live.ts';
import { Notices } from './notices.ts';
import { Outbox } from './outbox.ts';
import { type Pod, podId } from './pods.ts';
import { Responses } from './responses.ts';
import { Sessions } from './sessions.ts';

/** The whole state of a running sandbox: the company and everything that has happened in it since the start. */
export class World {
  readonly features: Feature[];
  readonly company: Company;
  readonly sessions = new Sessions();
  readonly outbox = new Outbox();
  readonly responses: Responses;
  readonly files: Files;
  readonly notices: Notices;
  readonly live: Live;
  private readonly stores = new Map<unknown, unknown>();

  constructor(features: readonly Feature[], options?: CompanyOptions) {
    this.features = [...features];
    this.company = new Company(options);
    this.responses = new Responses(this.company);
    this.files = new Files(this.company);
    this.notices = new Notices(this);
    this.live = new Live(this);
  }

  /** The id of a pod in the menu. */
  podId(pod: Pod): number {
    return podId(this.features, pod);
  }

  /**
   * Returns the store of this class, for features and tests: `world.get(Posts)`. It is created when it is first used.
   */
  get<Store>(kind: new (world: World) => Store): Store {
    let store = this.stores.get(kind) as Store | undefined;
    if (!store) this.stores.set(kind, (store = new kind(this)));
    return store;
  }
}
