import { inject, Service } from '@angular/core';
import { filter, firstValueFrom, merge } from 'rxjs';
import { Lifecycle } from '../platform/lifecycle';
import { Network } from '../platform/network';
import { GeneralStore } from '../platform/store';
import { Account } from './account';
import { Api, path } from './api';
import type { QrBadgePayload } from '../records/badge';

interface Entry {
  /** Who was at the door. */
  userId?: number;
  eventId: number;
  badge: QrBadgePayload;
}

const KEY = 'presenceLog';

/**
 * Who came to which event, until the server has taken it for its e-mails. The device keeps it meanwhile for the one who
 * wrote it, also when others sign in.
 */
@Service()
export class PresenceLog {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly store = inject(GeneralStore);
  private entries: readonly Entry[] = [];
  private readonly sending = new Set<number>();
  private readonly restored = this.store.get<Entry[]>(KEY).then(
    (kept) => (this.entries = [...kept, ...this.entries]),
    () => undefined,
  );

  constructor() {
    const isBack = inject(Network).changes.pipe(filter(({ connected }) => connected));
    merge(isBack, inject(Lifecycle).changes).subscribe(() => void this.send());
  }

  async add(eventId: number, badge: QrBadgePayload): Promise<void> {
    await this.restored;
    await this.keep([...this.entries, { userId: this.userId(), eventId, badge }]);
  }

  /** Sends each event's entries, one request at a time; what is refused waits for the next call. */
  async send(): Promise<void> {
    await this.restored;
    const events = new Set(this.own().map(({ eventId }) => eventId));
    await Promise.all([...events].map((eventId) => this.sendOf(eventId)));
  }

  private userId = () => this.account.loggedUser()?.id;
  private own = () => this.entries.filter(({ userId }) => userId === this.userId());

  private async sendOf(eventId: number): Promise<void> {
    if (this.sending.has(eventId)) return;
    this.sending.add(eventId);
    const sent = this.own().filter((entry) => entry.eventId === eventId);
    const badges = sent.map(({ badge }) => badge);
    try {
      await firstValueFrom(
        this.api.send('POST', path`/events/log/participants/${eventId}/sendEmail`, badges),
      );
      await this.keep(this.entries.filter((entry) => !sent.includes(entry)));
    } catch (error) {
      console.error(error);
    } finally {
      this.sending.delete(eventId);
    }
  }

  private async keep(entries: readonly Entry[]): Promise<void> {
    this.entries = entries;
    await this.store.set(KEY, entries).catch(console.error);
  }
}
