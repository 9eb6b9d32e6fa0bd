import { inject, Service } from '@angular/core';
import { Api, path } from '../../../services/api';
import { ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import type { MeetingSlotTO, MeetingSponsorTO } from '../records';
import { ListChoice } from './choice';

/** The sponsor and the hour that staff have chosen. The check-in tab and the check-out tab share them. */
@Service()
export class SponsorDesk {
  private readonly api = inject(Api);

  readonly sponsors = new PagedList<MeetingSponsorTO>(ALL_ROWS, () =>
    this.api.get('/meeting/host/appointment/sponsor/list'),
  );
  readonly sponsor = new ListChoice(this.sponsors);
  readonly slots = new PagedList<MeetingSlotTO>(
    ALL_ROWS,
    () => {
      const sponsorId = this.sponsor.id();
      return sponsorId ? this.api.get(path`/meeting/sponsor/listSlots/${sponsorId}`) : undefined;
    },
    { strict: true },
  );
  readonly slot = new ListChoice(this.slots);

  /** Chooses the first sponsor again, each time the page is opened. */
  begin(): void {
    if (this.sponsors.state() === 'idle') return;
    this.sponsors.rows.set([]);
    this.serve(undefined);
    this.sponsors.reload();
  }

  serve(sponsor: MeetingSponsorTO | undefined): void {
    if (sponsor?.id === this.sponsor.id()) return;
    this.slot.row.set(undefined);
    this.sponsor.row.set(sponsor);
  }
}
