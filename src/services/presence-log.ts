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
  /** The signed-in user who scanned the badge. */
  userId?: number;
  eventId: number;
  badge: QrBadgePayload;
}

const KEY = 'presenceLog';

/**
 * Logs the people whose badges were scanned at an event. The server needs this log for its e-mails. The device stores
 * the entries until the server has accepted them, and sends them only while the user who scanned them is signed in.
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

  /**
   * Sends the entries, with one request for each event. If a request fails, its entries are sent with the next call.
   */
  async send(): Promise<void> {
    const events = new Set((await this.own()).map(({ eventId }) => eventId));
    await Promise.all([...events].map((eventId) => this.sendOf(eventId)));
  }

  private async sendOf(eventId: number): Promise<void> {
    if (this.sending.has(eventId)) return;
    this.sending.add(eventId);
    try {
      await locks.request(`${KEY} ${eventId}`, async () => {
        const unsent = (await this.own()).filter((entry) => entry.eventId === eventId);
        // Another window may have sent the entries meanwhile.
        if (!unsent.length) return;
        const badges = unsent.map(({ badge }) => badge);
        const call = path`/events/log/participants/${eventId}/sendEmail`;
        await firstValueFrom(this.api.withoutRefresh.send('POST', call, badges));
        const sentEntries = new Set(unsent.map((entry) => JSON.stringify(entry)));
        await this.change((entries) => entries.filter((entry) => !sentEntries.has(JSON.stringify(entry))));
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

  /** Changes the log under a lock, because all windows of the browser share it. */
  private change(update: (entries: readonly Entry[]) => readonly Entry[]): Promise<void> {
    return locks
      .request(KEY, async () => this.store.set(KEY, update(await this.read())))
      .catch(console.error);
  }
}
