import { inject, Service } from '@angular/core';
import { firstValueFrom, merge } from 'rxjs';
import { DatabaseStore } from '../platform/device-stores';
import { Lifecycle } from '../platform/lifecycle';
import { locks } from '../platform/locks';
import { Network } from '../platform/network';
import type { QrBadgePayload } from '../records/badge';
import { Account } from './account';
import { Api, path } from './server/api';

interface PresenceLogEntry {
  /** The signed-in user who scanned the badge. */
  userId?: number;
  eventId: number;
  badge: QrBadgePayload;
}

const PRESENCE_LOG_STORAGE_KEY = 'presenceLog';

/**
 * Logs the people whose badges were scanned at an event. The server needs this log for its e-mails. The device stores
 * the entries until the server has accepted them, and sends them only while the user who scanned them is signed in.
 */
@Service()
export class PresenceLog {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly store = inject(DatabaseStore);
  private readonly sendingEventIds = new Set<number>();

  constructor() {
    merge(inject(Network).reconnected, inject(Lifecycle).pausedOrResumed).subscribe(
      () => void this.sendStoredLogEntries(),
    );
  }

  async logScannedBadge(eventId: number, badge: QrBadgePayload): Promise<void> {
    await this.changeStoredLogEntries((entries) => [
      ...entries,
      { userId: this.getUserId(), eventId, badge },
    ]);
  }

  /** Sends the entries, with one request for each event. Entries of a failed request are sent with the next call. */
  async sendStoredLogEntries(): Promise<void> {
    const events = new Set((await this.readOwnEntries()).map(({ eventId }) => eventId));
    await Promise.all([...events].map((eventId) => this.sendLogEntriesOfEvent(eventId)));
  }

  private async sendLogEntriesOfEvent(eventId: number): Promise<void> {
    if (this.sendingEventIds.has(eventId)) return;
    this.sendingEventIds.add(eventId);
    try {
      await locks.request(`${PRESENCE_LOG_STORAGE_KEY} ${eventId}`, async () => {
        const unsent = (await this.readOwnEntries()).filter((entry) => entry.eventId === eventId);
        // Another window may have sent the entries meanwhile.
        if (!unsent.length) return;
        const badges = unsent.map(({ badge }) => badge);
        const call = path`/events/log/participants/${eventId}/sendEmail`;
        await firstValueFrom(this.api.withoutRefresh.send('POST', call, badges));
        const sentEntries = new Set(unsent.map((entry) => JSON.stringify(entry)));
        await this.changeStoredLogEntries((entries) =>
          entries.filter((entry) => !sentEntries.has(JSON.stringify(entry))),
        );
      });
    } catch (error) {
      console.error(error);
    } finally {
      this.sendingEventIds.delete(eventId);
    }
  }

  private getUserId = () => this.account.loggedUser()?.id;
  private readEntries = () =>
    this.store.get<readonly PresenceLogEntry[]>(PRESENCE_LOG_STORAGE_KEY).catch(() => []);
  private readOwnEntries = async () =>
    (await this.readEntries()).filter(({ userId }) => userId === this.getUserId());

  /** Changes the log under a lock, because all windows of the browser share it. */
  private changeStoredLogEntries(
    update: (entries: readonly PresenceLogEntry[]) => readonly PresenceLogEntry[],
  ): Promise<void> {
    return locks
      .request(PRESENCE_LOG_STORAGE_KEY, async () =>
        this.store.set(PRESENCE_LOG_STORAGE_KEY, update(await this.readEntries())),
      )
      .catch(console.error);
  }
}
