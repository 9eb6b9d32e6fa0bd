import { Component, computed, effect, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { calendar, time, tv } from 'ionicons/icons';
import { switchMap, tap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Choices } from '../../../services/overlays/choices';
import { Api, path } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { LocalNumberPipe } from '../../../shared/local-number';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import type { MeetingConferenceTO, MeetingTO } from '../records';

addIcons({ calendar, time, tv });

const SESSIONS_REFRESH_INTERVAL_MS = 300_000;
/** If a track has no sessions now, the page displays the track for this long and then displays the next track. */
const DELAY_BEFORE_NEXT_TRACK_MS = 6_000;

interface ConferenceTracks {
  tracks: readonly MeetingTO[];
  displayedTrack?: MeetingTO;
  emptyTrackIds: readonly number[];
}

/** The sessions of a conference that are taking place now. The page displays one track at a time. */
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
  private readonly chosenTrackId = signal<number | undefined>(undefined, { equal: () => false });
  /** The tracks that the user can choose, and the displayed track. */
  protected readonly conferenceTracks = signal<ConferenceTracks>({ tracks: [], emptyTrackIds: [] });
  /** The ids of tracks without current sessions. The page skips these tracks when it looks for the next track. */
  private emptyTrackIds: readonly number[] = [];
  protected readonly sessions = new PagedList<MeetingConferenceTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      const chosenId = this.chosenTrackId();
      const emptyTrackIds = this.emptyTrackIds;
      this.emptyTrackIds = [];
      const date = dayjs().format('DD/MM/YYYY HH:mm:ss');
      return this.api.getList<MeetingTO>('/meeting/whatson/meeting/list', { date }).pipe(
        switchMap((tracks) => {
          const track = tracks.find(({ id }) => id === chosenId) ?? tracks.at(0);
          const address = track
            ? path`/meeting/whatson/${track.id}/conference/list`
            : '/meeting/whatson/conference/list';
          const show = () => this.conferenceTracks.set({ tracks, displayedTrack: track, emptyTrackIds });
          // While the new sessions load, the page still displays the old sessions with the name of their track. If
          // there are no old sessions, the name of the new track is displayed at once.
          if (!this.sessions.rows().length) show();
          return this.api.getList<MeetingConferenceTO>(address, { date }).pipe(tap(show));
        }),
      );
    },
    { hidesPreviousRows: true },
  );

  /** The track that the page displays next if the displayed track has no sessions now. */
  protected readonly nextTrack = computed(() => {
    const { tracks, displayedTrack, emptyTrackIds } = this.conferenceTracks();
    return tracks.find(({ id }) => id !== displayedTrack?.id && !emptyTrackIds.includes(id));
  });

  constructor() {
    repeatWhilePageIsVisible(() => this.sessions.refresh(), SESSIONS_REFRESH_INTERVAL_MS);
    effect((onCleanup) => {
      const [nextTrack, { displayedTrack, emptyTrackIds }] = [this.nextTrack(), this.conferenceTracks()];
      if (!nextTrack || !displayedTrack || this.sessions.state() !== 'loaded' || this.sessions.rows().length)
        return;
      const nextTrackTimer = setTimeout(() => {
        this.emptyTrackIds = [...emptyTrackIds, displayedTrack.id];
        this.chooseTrack(nextTrack.id);
      }, DELAY_BEFORE_NEXT_TRACK_MS);
      onCleanup(() => clearTimeout(nextTrackTimer));
    });
  }

  protected countFreeSeats({ maxInvitees = 0, totalInvitees = 0, ...session }: MeetingConferenceTO) {
    const isFull = totalInvitees >= maxInvitees;
    const left = maxInvitees - (session.totalIniviteesAtConference ?? 0);
    return { isFull, left: isFull ? 0 : Math.max(0, left) };
  }

  protected async selectMeeting(): Promise<void> {
    const { tracks, displayedTrack } = this.conferenceTracks();
    const id = await this.choices.letUserChooseWithRadioButtons(
      tracks.map(({ id, title = '' }) => ({ text: title, value: id })),
      'Selecione o Evento',
      { current: displayedTrack?.id, missing: 'Selecione uma opção' },
    );
    if (id) this.chooseTrack(id);
  }

  /** Displays the name of the chosen track at once, and loads its sessions. */
  private chooseTrack(id: number): void {
    this.conferenceTracks.update((on) => ({
      ...on,
      displayedTrack: on.tracks.find((track) => track.id === id),
    }));
    this.chosenTrackId.set(id);
  }
}
