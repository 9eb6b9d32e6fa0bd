import { Company, type CompanyOptions } from './company.ts';
import type { Feature } from './feature.ts';
import { FileStore } from './files.ts';
import { LiveConnections } from './live.ts';
import { Notices } from './notices.ts';
import { getMenuEntryId, type MenuEntry } from './pods.ts';
import { ResponseWriter } from './responses.ts';
import { SentMessages } from './sent-messages.ts';
import { Sessions } from './sessions.ts';

/** The whole state of a running sandbox: the company and everything that has happened in it since the start. */
export class World {
  readonly features: Feature[];
  readonly company: Company;
  readonly sessions = new Sessions();
  readonly sentMessages = new SentMessages();
  readonly responses: ResponseWriter;
  readonly files: FileStore;
  readonly notices: Notices;
  readonly live: LiveConnections;
  private readonly stores = new Map<unknown, unknown>();

  constructor(features: readonly Feature[], options?: CompanyOptions) {
    this.features = [...features];
    this.company = new Company(options);
    this.responses = new ResponseWriter(this.company);
    this.files = new FileStore(this.company);
    this.notices = new Notices(this);
    this.live = new LiveConnections(this);
  }

  getMenuEntryId(pod: MenuEntry): number {
    return getMenuEntryId(this.features, pod);
  }

  /**
   * Returns the sandbox's only instance of a store class, for example `world.get(PostStore)`. The first call creates
   * the instance.
   */
  get<Store>(kind: new (world: World) => Store): Store {
    let store = this.stores.get(kind) as Store | undefined;
    if (!store) this.stores.set(kind, (store = new kind(this)));
    return store;
  }
}
