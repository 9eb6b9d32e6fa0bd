import { inject, Service } from '@angular/core';
import { firstValueFrom, merge } from 'rxjs';
import { Lifecycle } from '../platform/lifecycle';
import { locks } from '../platform/locks';
import { Network } from '../platform/network';
import { GeneralStore } from '../platform/store';
import type { QrBadgePayload } from '../records/badge';
import { Account } from './account';
import { Api, path } from './api';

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
  private readonly sending = new Set<number>();

  constructor() {
    merge(inject(Network).back, inject(Lifecycle).changes).subscribe(() => void this.send());
  }

  async add(eventId: number, badge: QrBadgePayload): Promise<void> {
    await this.change((entries) => [...entries, { userId: this.userId(), eventId, badge }]);
  }

  /** Sends each event's entries, one request at a time; what is refused waits for the next call. */
  async send(): Promise<void> {
    const events = new Set((await this.own()).map(({ eventId }) => eventId));
    await Promise.all([...events].map((eventId) => this.sendOf(eventId)));
  }

  private async sendOf(eventId: number): Promise<void> {
    if (this.sending.has(eventId)) return;
    this.sending.add(eventId);
    try {
      await locks.request(`${KEY} ${eventId}`, async () => {
        const sent = (await this.own()).filter((entry) => entry.eventId === eventId);
        // Another window may have been quicker.
        if (!sent.length) return;
        const badges = sent.map(({ badge }) => badge);
        const call = path`/events/log/participants/${eventId}/sendEmail`;
        await firstValueFrom(this.api.withoutRefresh.send('POST', call, badges));
        const done = new Set(sent.map((entry) => JSON.stringify(entry)));
        await this.change((entries) => entries.filter((entry) => !done.has(JSON.stringify(entry))));
      });
    } catch (error) {
      console.error(error);
    } finally {
      this.sending.delete(eventId);
    }
  }

  private userId = () => this.account.loggedUser()?.id;
  private read = () => this.store.get<readonly Entry[]>(KEY).catch(() => []);
  private own = async () => (await this.read()).filter(({ userId }) => userId === this.userId());

  /** The browser's windows share one log. */
  private change(update: (entries: readonly Entry[]) => readonly Entry[]): Promise<void> {
    return locks
      .request(KEY, async () => this.store.set(KEY, update(await this.read())))
      .catch(console.error);
  }
}
