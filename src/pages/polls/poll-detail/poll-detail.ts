import { Component, computed, inject, input, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmarkCircle, pieChart, timerOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/api';
import { Busy } from '../../../services/busy';
import { ReadMarks } from '../../../services/read-marks';
import { Article } from '../../../shared/article/article';
import { ArticleExtras } from '../../../shared/article/article-extras';
import { AuthorRow } from '../../../shared/article/author-row';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { CommentThread, toComments } from '../../../shared/comment-thread/comment-thread';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { type Action, ActionMenu, deleting } from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { LoadStatus } from '../../../shared/lists/load-status';
import { LocalNumberPipe } from '../../../shared/local-number';
import { ui } from '../../../shared/ui';
import { pollPicture } from '../poll-picture';
import type { PollTO, QuizResultTO } from '../records';
import { PollForm } from './poll-form';

addIcons({ checkmarkCircle, pieChart, timerOutline });

/** A poll or quiz with its comments. Each user can answer once, until the poll ends. */
@Component({
  selector: 'page-poll-detail',
  imports: [
    ui,
    ActionMenu,
    Article,
    ArticleExtras,
    AuthorRow,
    CommentBar,
    CommentThread,
    DetailHeader,
    DetailStatus,
    LoadStatus,
    LocalNumberPipe,
    PollForm,
    TranslatePipe,
  ],
  templateUrl: './poll-detail.html',
  styleUrl: './poll-detail.scss',
})
export class PollDetail {
  readonly id = input<number | string>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly navigation = inject(Navigation);
  private readonly readMarks = inject(ReadMarks);

  protected readonly comments = toComments('poll', 'pagesize');
  protected readonly thread = viewChild(CommentThread);
  protected readonly picture = pollPicture;

  protected readonly detail = new Detail<PollTO>({
    id: () => this.id(),
    load: (id) => this.api.get(path`/poll/${id}`, { projection: 'FULL' }),
    pod: 'Poll',
    manager: 'MANAGER_POLL',
    loaded: ({ id, answered }) => {
      if (this.isInDoubt && answered) this.settle(id);
      this.isInDoubt = false;
    },
  });
  /**
   * True while the poll reloads after its answers could not be sent. If the server then returns the poll as answered,
   * the answers have arrived and only the response was lost.
   */
  private isInDoubt = false;

  protected readonly isOpen = computed(() => {
    const { answered, finished } = this.detail.record() ?? {};
    return !answered && !finished;
  });
  protected readonly quizResults = rxResource({
    params: () => {
      const { id, type, answered } = this.detail.record() ?? {};
      return answered && type === 'QUIZ' ? id : undefined;
    },
    stream: ({ params: id }) => this.api.get<QuizResultTO | null>(path`/poll/quiz/${id}/result`),
  });

  protected readonly actions = computed<Action[]>(() => {
    const poll = this.detail.record();
    if (!poll || !(this.detail.isManager() || this.isOwn(poll))) return [];
    return [
      { text: 'Expirar', icon: 'timer-outline', run: () => this.expire(poll) },
      deleting(() =>
        this.detail.delete(this.api.send('DELETE', path`/poll/${poll.id}`), {
          failure: 'Error on delete Poll',
        }),
      ),
    ];
  });

  protected setAsAnswered({ id }: PollTO): void {
    this.detail.change((poll) => ({ ...poll, answered: true }));
    this.settle(id);
  }

  protected lookAgain(): void {
    this.isInDoubt = true;
    this.detail.reload();
  }

  protected openResults(selectedPoll: PollTO): void {
    void this.navigation.push('PollAudit', { selectedPoll });
  }

  /** Marks the poll's notification as read. It stays unread until the user has answered. */
  private settle(id: number): void {
    this.readMarks.mark('POLL', 'poll', id);
  }

  /**
   * The author of a work group's poll and the creator of the group can end and delete the poll, even if they are not
   * managers.
   */
  private isOwn({ workGroupEntity, creator, workGroupTO }: PollTO): boolean {
    const user = this.account.loggedUser()?.id;
    return !!workGroupEntity && user !== undefined && [creator?.id, workGroupTO?.creator?.id].includes(user);
  }

  private async expire({ id }: PollTO): Promise<void> {
    const request = this.api
      .send('PUT', '/poll/status', { id, expireDate: Date.now() })
      .pipe(this.detail.recoverIfShown(({ finished }) => finished));
    if (!(await this.busy.run(request, 'Error on expire Poll')).ok) return;
    await this.navigation.back();
  }
}
