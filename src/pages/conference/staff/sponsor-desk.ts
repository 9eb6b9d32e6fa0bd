import { inject, Service } from '@angular/core';
import { Api, path } from '../../../services/api';
import { ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import type { MeetingSlotTO, MeetingSponsorTO } from '../records';
import { firstOf } from './choice';

/** Whose desk and which hour the staff serve: one choice for check-in and check-out. */
@Service()
export class SponsorDesk {
  private readonly api = inject(Api);

  readonly sponsors = new PagedList<MeetingSponsorTO>(ALL_ROWS, () =>
    this.api.get('/meeting/host/appointment/sponsor/list'),
  );
  readonly sponsor = firstOf(this.sponsors);
  readonly slots = new PagedList<MeetingSlotTO>(
    ALL_ROWS,
    () => {
      const sponsor = this.sponsor();
      return sponsor && this.api.get(path`/meeting/sponsor/listSlots/${sponsor.id}`);
    },
    { strict: true },
  );
  readonly slot = firstOf(this.slots);

  /** Whoever comes to the desk begins with its first sponsor. */
  begin(): void {
    if (this.sponsors.state() === 'idle') return;
    this.sponsors.rows.set([]);
    this.serve(undefined);
    this.sponsors.reload();
  }

  serve(sponsor: MeetingSponsorTO | undefined): void {
    this.slot.set(undefined);
    this.sponsor.set(sponsor);
  }
}
