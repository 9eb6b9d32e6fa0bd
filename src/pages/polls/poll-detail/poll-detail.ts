import { Component, computed, inject, input, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmarkCircle, pieChart, timerOutline } from 'ionicons/icons';
import type { Observable } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Account } from '../../../services/account';
import { AppEvents } from '../../../services/app-events';
import { Busy } from '../../../services/overlays/busy';
import { ReadMarks } from '../../../services/read-marks';
import { Api, path } from '../../../services/server/api';
import { searchForSentChange } from '../../../services/server/request-retries';
import { Article } from '../../../shared/article/article';
import { ArticleExtras } from '../../../shared/article/article-extras';
import { AuthorRow } from '../../../shared/article/author-row';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { CommentThread, createServerCallsForComments } from '../../../shared/comment-thread/comment-thread';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { ActionMenu, createDeleteAction, type MenuAction } from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { LoadStatus } from '../../../shared/lists/load-status';
import { LocalNumberPipe } from '../../../shared/local-number';
import { ui } from '../../../shared/ui';
import { getPollPictureAddress } from '../poll-picture';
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
  private readonly events = inject(AppEvents);
  private readonly navigation = inject(Navigation);
  private readonly readMarks = inject(ReadMarks);

  protected readonly commentSource = createServerCallsForComments('poll', 'pagesize');
  protected readonly commentThread = viewChild(CommentThread);
  protected readonly getPicture = getPollPictureAddress;

  protected readonly detail = new Detail<PollTO>({
    id: () => this.id(),
    load: (id) => this.loadPoll(id),
    requiredPod: 'Poll',
    managerRight: 'MANAGER_POLL',
    onLoaded: ({ id, answered }) => {
      if (this.mayServerHaveReceivedAnswers && answered) this.markPollNotificationAsRead(id);
      this.mayServerHaveReceivedAnswers = false;
    },
  });
  /**
   * True while the poll reloads because sending the answers has failed. If the reloaded poll is marked as answered, the
   * server has received the answers.
   */
  private mayServerHaveReceivedAnswers = false;

  protected readonly canUserAnswerPoll = computed(() => {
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

  protected readonly pollMenuActions = computed<MenuAction[]>(() => {
    const poll = this.detail.record();
    if (!poll || !(this.detail.isManager() || this.canUserManageGroupPoll(poll))) return [];
    return [
      { text: 'Expirar', icon: 'timer-outline', run: () => this.expire(poll) },
      createDeleteAction(() =>
        this.detail.delete(this.api.send('DELETE', path`/poll/${poll.id}`), {
          errorMessage: 'Error on delete Poll',
        }),
      ),
    ];
  });

  protected markPollAsAnswered({ id }: PollTO): void {
    this.detail.changeRecord((poll) => ({ ...poll, answered: true }));
    this.markPollNotificationAsRead(id);
  }

  protected reloadPollAfterSendingError(): void {
    this.mayServerHaveReceivedAnswers = true;
    this.detail.reload();
  }

  /**
   * Loads the poll again, because the displayed poll may lack the answers that the user has just sent. The displayed
   * poll stays unchanged: if the server first returns stale data, the page would show the form again.
   */
  protected async openPollResults({ id, answered }: PollTO): Promise<void> {
    const latestPoll = searchForSentChange(
      this.loadPoll(id),
      (poll) => poll?.answered || !answered,
      this.events.staleDataPeriodEnd,
    );
    const loaded = await this.busy.run(latestPoll, 'Não foi possível carregar');
    if (loaded.ok && loaded.value) void this.navigation.push('PollAudit', { selectedPoll: loaded.value });
  }

  private loadPoll(id: number): Observable<PollTO | null> {
    return this.api.get(path`/poll/${id}`, { projection: 'FULL' });
  }

  /** Called when the user has answered the poll. If the user only opens the poll, its notification stays unread. */
  private markPollNotificationAsRead(pollId: number): void {
    this.readMarks.markContentAsRead('POLL', 'poll', pollId);
  }

  /** In a work group, the author of the poll and the creator of the group can end or delete the poll. */
  private canUserManageGroupPoll({ workGroupEntity, creator, workGroupTO }: PollTO): boolean {
    const user = this.account.loggedUser()?.id;
    return !!workGroupEntity && user !== undefined && [creator?.id, workGroupTO?.creator?.id].includes(user);
  }

  private async expire({ id }: PollTO): Promise<void> {
    const request = this.api
      .send('PUT', '/poll/status', { id, expireDate: Date.now() })
      .pipe(this.detail.recoverIfRecordShowsChange(({ finished }) => finished));
    if (!(await this.busy.run(request, 'Error on expire Poll')).ok) return;
    await this.navigation.goBack();
  }
}
