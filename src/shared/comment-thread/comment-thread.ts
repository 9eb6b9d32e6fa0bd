import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { ellipsisHorizontal, trash } from 'ionicons/icons';
import { map } from 'rxjs';
import type { CommentTO } from '../../records/records';
import { removeDuplicateRows } from '../../records/unique-by-id';
import { Account } from '../../services/account';
import { AppEvents } from '../../services/app-events';
import { retryDeletionIfResponseWasLost } from '../../services/deletion';
import { Drafts } from '../../services/drafts';
import { Busy } from '../../services/overlays/busy';
import { Choices } from '../../services/overlays/choices';
import { Messages } from '../../services/overlays/messages';
import { Api, path, type Query } from '../../services/server/api';
import { isNotFoundError } from '../../services/server/server-errors';
import { InfiniteScrollLoader } from '../lists/infinite-scroll-loader';
import { ListStatus } from '../lists/list-status';
import { PagedList } from '../lists/paged-list';
import { Outbox } from '../message-bar/outbox';
import { repeatWhilePageIsVisible } from '../refresh-triggers';
import { escapeHtml } from '../text/safe-html';
import { ui } from '../ui';
import { CommentRow } from './comment-row';

addIcons({ ellipsisHorizontal, trash });

/** The server calls for the comments on one kind of content, such as articles. */
export interface CommentServerCalls {
  /** Returns the path and the query to load `length` comments. The `first` newest comments are skipped. */
  toListRequest: (id: number, first: number, length: number) => [path: string, query?: Query];
  /** True if the server returns the comments page by page. False if it returns all comments at once. */
  isPaged?: boolean;
  /** The path to send a new comment to. The request's body is `{text, id}`, with the id of the article. */
  createPath: string;
  toDeletePath: (commentId: number) => string;
}

const COMMENTS_PER_PAGE = 10;

/**
 * Creates the server calls for comments. Their paths begin with `pathPrefix`, such as "news". `sizeKey` is the name of
 * the query parameter for the page size.
 */
export const createServerCallsForComments = (
  pathPrefix: string,
  sizeKey = 'maxResults',
): CommentServerCalls => ({
  toListRequest: (id, first, length) => [path`/${pathPrefix}/${id}/comments`, { first, [sizeKey]: length }],
  isPaged: true,
  createPath: `/${pathPrefix}/comment`,
  toDeletePath: (id) => path`/${pathPrefix}/comment/${id}`,
});

const COMMENT_FAILED_TEXT = 'Erro ao inserir seu comentário';
const COMMENT_FAILED_AFTER_LEAVING_PAGE_TEXT =
  'Seu comentário não foi enviado. Ele espera na página em que você o escreveu.';

/**
 * The comments at the end of a detail page, newest first. `app-comment-bar` is the text field for new comments:
 *
 *     <app-comment-thread
 *       [source]="comments"
 *       [id]="post.id"
 *       [count]="post.comments"
 *       [manager]="detail.isManager()"
 *     />
 *     ...
 *     <app-comment-bar [thread]="thread()" />
 *
 * The page gets `thread` with `viewChild(CommentThread)`.
 *
 * A new comment is displayed at once, while it is being sent. If sending fails, the text is put back into the text
 * field.
 */
@Component({
  selector: 'app-comment-thread',
  imports: [ui, CommentRow, InfiniteScrollLoader, ListStatus, TranslatePipe],
  templateUrl: './comment-thread.html',
  styleUrl: './comment-thread.scss',
})
export class CommentThread {
  readonly source = input.required<CommentServerCalls>();
  /** The id of the post or article with the comments. No comments are loaded until the id is set. */
  readonly id = input<number>();
  /** The number of comments, as counted by the server in the post or article. */
  readonly count = input<number>();
  /** The heading above the comments. An empty text hides the heading. */
  readonly heading = input('Comentários');
  /** The user has permission to delete all comments, not only their own. */
  readonly manager = input(false);

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly drafts = inject(Drafts);
  private readonly events = inject(AppEvents);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly account = inject(Account);
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);

  protected readonly storedComments = new PagedList<CommentTO>(COMMENTS_PER_PAGE, (first, length) => {
    const id = this.id();
    const { toListRequest, isPaged } = this.source();
    return id === undefined || (first && !isPaged)
      ? undefined
      : this.api.get(...toListRequest(id, first, length));
  });
  /** The post or article has been deleted. */
  readonly isCommentedRecordDeleted = computed(() => {
    const error = this.storedComments.error();
    return this.storedComments.state() === 'failed' && isNotFoundError(error);
  });
  private readonly commentDraftKey = computed(() => {
    const id = this.id();
    // The id is missing until the post or article has loaded.
    return id === undefined ? '' : `${this.source().createPath} ${id}`;
  });
  /** The comments in the format of `Outbox`, which finds out from them which texts the server has received. */
  private readonly messagesForOutbox = computed(() =>
    this.storedComments
      .rows()
      .map((comment) => ({ id: comment.id, text: comment.comment, isOwn: this.isOwnComment(comment) })),
  );
  /** The texts of the comments that are being sent. */
  private readonly pendingTexts = this.outbox.watchPendingTexts(this.commentDraftKey, this.messagesForOutbox);

  protected readonly comments = computed(() => {
    const user = this.account.loggedUser();
    const sending = this.pendingTexts().map((text): CommentTO => ({
      user,
      comment: escapeHtml(text),
      createdOn: Date.now(),
    }));
    return removeDuplicateRows([...sending.reverse(), ...this.storedComments.rows()]);
  });
  /** The rows for `*row`, which needs an id for each row. A comment that is still being sent gets a temporary id. */
  protected readonly rows = {
    rows: computed(() =>
      this.comments().map((comment, i, { length }) => ({ id: comment.id ?? `new ${length - i}`, comment })),
    ),
    // Tells the list which comments are visible, so that it refreshes these comments first.
    displayedRowRange: this.storedComments.displayedRowRange,
  };

  /** True when the user's last comment has been sent. Screen readers then announce the success. */
  protected readonly isUsersLatestCommentSent = signal(false);

  /** The number of comments that the user has added and that `count` does not include yet. */
  private readonly addedCount = linkedSignal({ source: this.count, computation: () => 0 });
  readonly totalCommentCount = computed(() => {
    const [count, { length }] = [this.count(), this.comments()];
    const isWhole =
      this.storedComments.state() === 'loaded' &&
      !(this.source().isPaged && this.storedComments.hasNextPage());
    if (count === undefined || isWhole) return length;
    // `count` may include comments by other people that have not loaded yet.
    return Math.max(length, count + this.addedCount() + this.pendingTexts().length);
  });

  /** The text in the message field. It is stored on the device. */
  readonly commentDraft = computed(() => this.drafts.readDraft(this.commentDraftKey()));

  private hasUserLeftPage = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.hasUserLeftPage = true));
    repeatWhilePageIsVisible(() => this.storedComments.refresh());
    // Adds a sent comment to the list, even if the user has left the page and opened it again meanwhile.
    this.events.listenUntilPageIsDestroyed('commented', ({ place, comment }) => {
      if (place !== this.commentDraftKey()) return;
      this.addedCount.update((count) => count + 1);
      this.storedComments.changeRows((rows) => removeDuplicateRows([comment, ...rows]));
    });
    effect(() => {
      const count = this.count() ?? 0;
      // If `count` is greater than the number of displayed comments, other people have added comments.
      untracked(() => {
        if (this.storedComments.state() === 'loaded' && count > this.comments().length)
          this.storedComments.refresh();
      });
    });
    effect(() => void this.outbox.restoreInterruptedMessages(this.commentDraftKey()));
    effect(() => {
      if (this.outbox.removeDeliveredTextsFromMessageField(this.commentDraftKey(), this.messagesForOutbox()))
        this.messages.closeOutdatedToast(COMMENT_FAILED_TEXT);
    });
  }

  storeCommentDraft(text: string): void {
    this.drafts.writeDraft(this.commentDraftKey(), text);
  }

  async doComment(text: string): Promise<void> {
    const id = this.id();
    if (!text || id === undefined) return;
    const draftKey = this.commentDraftKey();
    this.isUsersLatestCommentSent.set(false);
    this.scrollToNewestComment();
    const outcome = await this.outbox.send(draftKey, text, {
      getMessages: () => (this.storedComments.state() === 'loaded' ? this.messagesForOutbox() : undefined),
      loadMessages: () =>
        this.api.getList<CommentTO>(...this.source().toListRequest(id, 0, COMMENTS_PER_PAGE)).pipe(
          map((page) => {
            this.storedComments.changeRows((rows) => removeDuplicateRows([...page, ...rows]));
            return this.messagesForOutbox();
          }),
        ),
      send: (text) => this.api.post<CommentTO>(this.source().createPath, { text, id }),
    });
    this.isUsersLatestCommentSent.set(outcome.ok);
    if (outcome.ok) {
      const { value: comment } = outcome;
      // The server's response may lack the author. Without an author, `Outbox` would not recognise the user's own
      // comment.
      const user = comment?.user ?? this.account.loggedUser();
      if (comment) this.events.publish('commented', { place: draftKey, comment: { ...comment, user } });
      this.messages.closeOutdatedToast(COMMENT_FAILED_TEXT);
      this.messages.closeOutdatedToast(COMMENT_FAILED_AFTER_LEAVING_PAGE_TEXT);
      return;
    }
    // If the post or article has been deleted, the page already displays an error, so no toast is needed.
    if (this.hasUserLeftPage || !isNotFoundError(outcome.error))
      void this.messages.presentToast(
        this.hasUserLeftPage ? COMMENT_FAILED_AFTER_LEAVING_PAGE_TEXT : COMMENT_FAILED_TEXT,
        'danger',
      );
  }

  protected canDeleteComment(comment: CommentTO): boolean {
    return comment.id !== undefined && (this.manager() || this.isOwnComment(comment));
  }

  protected isOwnComment({ user, createdBy }: CommentTO): boolean {
    const author = user ?? createdBy;
    return !!author && author.id === this.account.loggedUser()?.id;
  }

  /** Deletes the comment if the user confirms. */
  protected async confirmDelete(id?: number): Promise<void> {
    if (await this.choices.confirmDeletion('Confirmar Exclusão')) await this.deleteComment(id);
  }

  protected async deleteComment(id = 0): Promise<void> {
    const removal = this.api
      .send('DELETE', this.source().toDeletePath(id))
      .pipe(retryDeletionIfResponseWasLost);
    if (!(await this.busy.run(removal, 'Erro ao excluir')).ok) return;
    this.storedComments.removeRows((comment) => comment.id === id);
    this.addedCount.update((count) => count - 1);
  }

  /** Scrolls to the top of the component, where the newest comments are. */
  private scrollToNewestComment(): void {
    setTimeout(() => {
      if (!this.hasUserLeftPage) this.host.scrollIntoView({ behavior: 'smooth' });
    }, 400);
  }
}
