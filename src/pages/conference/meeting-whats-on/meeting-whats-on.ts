import { Component, computed, effect, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { calendar, time, tv } from 'ionicons/icons';
import { switchMap, tap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/api';
import { Choices } from '../../../services/choices';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { LocalNumberPipe } from '../../../shared/local-number';
import { whileVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import type { MeetingConferenceTO, MeetingTO } from '../records';

addIcons({ calendar, time, tv });

const RELOAD = 300_000;
/** A track without current sessions is displayed for this long before the next track follows. */
const GLANCE = 6_000;

interface Tracks {
  tracks: readonly MeetingTO[];
  track?: MeetingTO;
  tried: readonly number[];
}

/** The sessions that are taking place now, one track of the conference at a time. */
@Component({
  selector: 'page-meeting-whats-on',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, LocalNumberPipe, PodHeader, TranslatePipe],
  templateUrl: './meeting-whats-on.html',
  styles: `
    i {
      flex: none;
      width: 12px;
      height: 12px;
      border-radius: 50%;
      background: var(--ion-color-secondary);
    }
    i.full {
      background: var(--ion-color-danger);
    }
    ion-badge {
      margin: 6px 6px 0 0;
    }
    app-empty-card p {
      margin: 0;
    }
  `,
})
export class MeetingWhatsOn {
  private readonly api = inject(Api);
  private readonly choices = inject(Choices);
  protected readonly navigation = inject(Navigation);

  /** Choosing the same track again reloads its sessions. */
  private readonly chosenId = signal<number | undefined>(undefined, { equal: () => false });
  /** The tracks that have current sessions, and the displayed one. */
  protected readonly on = signal<Tracks>({ tracks: [], tried: [] });
  /**
   * The ids of the tracks that turned out to have no sessions. Passed on from track to track, and cleared by any other
   * request.
   */
  private tried: readonly number[] = [];
  protected readonly sessions = new PagedList<MeetingConferenceTO>(
    ALL_ROWS,
    () => {
      const chosenId = this.chosenId();
      const emptyTrackIds = this.tried;
      this.tried = [];
      const date = dayjs().format('DD/MM/YYYY HH:mm:ss');
      return this.api.getList<MeetingTO>('/meeting/whatson/meeting/list', { date }).pipe(
        switchMap((tracks) => {
          const track = tracks.find(({ id }) => id === chosenId) ?? tracks.at(0);
          const address = track
            ? path`/meeting/whatson/${track.id}/conference/list`
            : '/meeting/whatson/conference/list';
          const show = () => this.on.set({ tracks, track, tried: emptyTrackIds });
          // Displayed sessions keep the name of their track until the new ones have loaded. If there are none, the user
          // can choose another track at once.
          if (!this.sessions.rows().length) show();
          return this.api.getList<MeetingConferenceTO>(address, { date }).pipe(tap(show));
        }),
      );
    },
    { strict: true },
  );

  /** The track to display next if the displayed one has no sessions. */
  protected readonly next = computed(() => {
    const { tracks, track, tried } = this.on();
    return tracks.find(({ id }) => id !== track?.id && !tried.includes(id));
  });

  constructor() {
    whileVisible(() => this.sessions.refresh(), RELOAD);
    effect((onCleanup) => {
      const [nextTrack, { track, tried: emptyTrackIds }] = [this.next(), this.on()];
      if (!nextTrack || !track || this.sessions.state() !== 'loaded' || this.sessions.rows().length) return;
      const nextTrackTimer = setTimeout(() => {
        this.tried = [...emptyTrackIds, track.id];
        this.choose(nextTrack.id);
      }, GLANCE);
      onCleanup(() => clearTimeout(nextTrackTimer));
    });
  }

  protected seatsOf({ maxInvitees = 0, totalInvitees = 0, ...session }: MeetingConferenceTO) {
    const isFull = totalInvitees >= maxInvitees;
    const left = maxInvitees - (session.totalIniviteesAtConference ?? 0);
    return { isFull, left: isFull ? 0 : Math.max(0, left) };
  }

  protected async selectMeeting(): Promise<void> {
    const { tracks, track } = this.on();
    const id = await this.choices.select(
      tracks.map(({ id, title = '' }) => ({ text: title, value: id })),
      'Selecione o Evento',
      { current: track?.id, missing: 'Selecione uma opção' },
    );
    if (id) this.choose(id);
  }

  /** The chosen track's name is displayed at once, even if its sessions load slowly. */
  private choose(id: number): void {
    this.on.update((on) => ({ ...on, track: on.tracks.find((track) => track.id === id) }));
    this.chosenId.set(id);
  }
}
