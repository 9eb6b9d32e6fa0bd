import { Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmarkCircleOutline, trophy } from 'ionicons/icons';
import { EMPTY, expand, filter, last, map, type Observable, tap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import { Menu } from '../../../services/menu';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { PublicationCard } from '../../../shared/article/publication-card';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { getPollPictureAddress } from '../poll-picture';
import type { PollTO } from '../records';

addIcons({ checkmarkCircleOutline, trophy });

const POLLS_PER_PAGE = 10;

/** The polls of the company or of a work group. */
@Component({
  selector: 'page-poll',
  imports: [
    ui,
    EmptyCard,
    FooterPodsBar,
    ListContent,
    PodHeader,
    PublicationCard,
    SegmentHeader,
    TranslatePipe,
  ],
  templateUrl: './poll.html',
  styleUrl: './poll.scss',
})
export class Poll {
  /** The id of the work group. If it is missing or 0, the page shows the polls of the whole company. */
  readonly workGroupId = input<number | string>();

  private readonly api = inject(Api);
  protected readonly menu = inject(Menu);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  protected readonly groupId = computed(() => parseRecordId(this.workGroupId()) || undefined);
  /** The selected tab: open polls or closed polls. */
  protected readonly range = signal<'active' | 'expired'>('active');
  protected readonly getPicture = getPollPictureAddress;

  /**
   * For each closed poll, the position in the server's list from which the app looks for it. The server's list also
   * contains open polls, so these positions can't be calculated.
   */
  private readonly closedPollPositions = [0];

  protected readonly polls = new PagedList<PollTO>(POLLS_PER_PAGE, (first, size) => {
    const groupId = this.groupId();
    // The server returns all polls of a group at once.
    if (groupId) return first ? undefined : this.api.get(path`/poll/listPollByGroup/${groupId}`);
    return this.range() === 'active' ? this.loadPolls(true, first, size) : this.loadClosedPolls(first);
  });

  protected getPollKindLabel({ type }: PollTO): string {
    return type === 'QUIZ' ? 'Quiz' : type === 'CONFERENCE_TYPE_QUIZ' ? 'Quiz de Conteúdo' : 'Pesquisa';
  }

  protected isNewPoll({ type, newEntity, answered }: PollTO): boolean {
    return type !== 'CONFERENCE_TYPE_QUIZ' && !!newEntity && !answered;
  }

  protected openPoll({ id, type }: PollTO): void {
    if (type === 'CONFERENCE_TYPE_QUIZ') void this.messages.presentToast('Quiz de conteúdo', 'danger');
    else void this.navigation.push('PollDetail', { id });
  }

  private loadPolls(onlyActives: boolean, start: number, maxResults = POLLS_PER_PAGE): Observable<PollTO[]> {
    return this.api.getList('/poll/list', { type: 'poll', onlyActives, first: start, maxResults });
  }

  /** Loads the closed polls from the index `first`. Open polls in the server's list are skipped. */
  private loadClosedPolls(first: number): Observable<PollTO[]> {
    const positions = this.closedPollPositions;
    let index = Math.min(first, positions.length - 1);
    let position = positions[index];
    const closedPolls: PollTO[] = [];
    const seenPollIds = new Set<number>();
    const loadMorePolls = () =>
      this.loadPolls(false, position).pipe(
        // Some servers always return all polls.
        map((polls) => polls.filter(({ id }) => !seenPollIds.has(id))),
        tap((polls) => {
          const maxPolls = Math.max(POLLS_PER_PAGE, polls.length);
          for (const poll of polls) {
            if (closedPolls.length === maxPolls) return;
            seenPollIds.add(poll.id);
            position++;
            if (!poll.finished) continue;
            closedPolls.push(poll);
            positions[++index] = position;
          }
        }),
      );
    const responses = loadMorePolls().pipe(
      expand((polls) => (polls.length && closedPolls.length < POLLS_PER_PAGE ? loadMorePolls() : EMPTY)),
    );
    // The first page is displayed as soon as it contains a poll, and then grows. Each later page must emit only once.
    const displayedResponses = first
      ? responses.pipe(last())
      : responses.pipe(filter((polls) => !polls.length || closedPolls.length > 0));
    return displayedResponses.pipe(map(() => [...closedPolls]));
  }
}
