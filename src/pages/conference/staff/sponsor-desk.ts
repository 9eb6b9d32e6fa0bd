import { inject, Service, signal } from '@angular/core';
import { Api, path } from '../../../services/server/api';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import type { MeetingSlotTO, MeetingSponsorTO } from '../records';
import { ListChoice } from './list-choice';

/** The sponsor and the hour that staff have chosen for check-in and check-out. */
@Service()
export class SponsorDesk {
  private readonly api = inject(Api);

  readonly sponsors = new PagedList<MeetingSponsorTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/meeting/host/appointment/sponsor/list'),
  );
  readonly chosenSponsor = new ListChoice(this.sponsors);
  readonly slots = new PagedList<MeetingSlotTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      const sponsorId = this.chosenSponsor.id();
      return sponsorId ? this.api.get(path`/meeting/sponsor/listSlots/${sponsorId}`) : undefined;
    },
    { hidesPreviousRows: true },
  );
  readonly chosenSlot = new ListChoice(this.slots);
  /**
   * True while the Check-Out tab is displayed only to load its list. Staff don't expect this tab, so they can't check
   * guests out yet.
   */
  readonly isPreloadingCheckOutTab = signal(false);

  /**
   * Called when the page opens. Forgets the sponsor that staff chose on their last visit and reloads the sponsors.
   * `ListChoice` then chooses the first one.
   */
  chooseFirstSponsor(): void {
    if (this.sponsors.state() === 'idle') return;
    this.sponsors.rows.set([]);
    this.chooseSponsor(undefined);
    this.sponsors.reload();
  }

  chooseSponsor(sponsor: MeetingSponsorTO | undefined): void {
    if (sponsor?.id === this.chosenSponsor.id()) return;
    this.chosenSlot.row.set(undefined);
    this.chosenSponsor.row.set(sponsor);
  }
}
