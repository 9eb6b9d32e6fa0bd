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
import { map, tap } from 'rxjs';
import type { CommentTO } from '../../records/records';
import { uniqueById } from '../../records/unique-by-id';
import { Account } from '../../services/account';
import { Api, path, type Query } from '../../services/api';
import { AppEvents } from '../../services/app-events';
import { Busy, isNotFound } from '../../services/busy';
import { Choices } from '../../services/choices';
import { recoverIfDeleted } from '../../services/deletion';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { InfiniteScrollLoader } from '../lists/infinite-scroll-loader';
import { ListStatus } from '../lists/list-status';
import { PagedList } from '../lists/paged-list';
import { Outbox } from '../message-bar/outbox';
import { whileVisible } from '../refresh-triggers';
import { escapeHtml } from '../text/safe-html';
import { ui } from '../ui';
import { CommentRow } from './comment-row';

addIcons({ ellipsisHorizontal, trash });

/** Where the comments of a kind of content are kept. */
export interface CommentSource {
  /** The call for the comments of the content with the id, for `length` of them after the `first` ones. */
  list: (id: number, first: number, length: number) => [path: string, query?: Query];
  /** The call hands out pages; else it answers with all comments. */
  paged?: boolean;
  /** Takes `{text, id}`. */
  create: string;
  remove: (commentId: number) => string;
}

const PAGE_SIZE = 10;

/** Most pods keep their comments alike, but call the size of a page differently. */
export const toComments = (pod: string, size = 'maxResults'): CommentSource => ({
  list: (id, first, length) => [path`/${pod}/${id}/comments`, { first, [size]: length }],
  paged: true,
  create: `/${pod}/comment`,
  remove: (id) => path`/${pod}/comment/${id}`,
});

const NOT_SENT = 'Erro ao inserir seu comentário';
const LEFT_BEHIND = 'Seu comentário não foi enviado. Ele espera na página em que você o escreveu.';

/**
 * The comments at the end of a detail screen. The screen says where they are kept, and finds the thread
 * with `viewChild(CommentThread)`, for the bar to write into and to show how many there are:
 *
 *     <app-comment-thread
 *       [source]="comments"
 *       [id]="post.id"
 *       [count]="post.comments"
 *       [manager]="detail.isManager()"
 *     />
 *     ...
 *     <app-comment-bar [thread]="thread()" />
 */
@Component({
  selector: 'app-comment-thread',
  imports: [ui, CommentRow, InfiniteScrollLoader, ListStatus, TranslatePipe],
  templateUrl: './comment-thread.html',
  styleUrl: './comment-thread.scss',
})
export class CommentThread {
  readonly source = input.required<CommentSource>();
  /** Of the content; nothing is loaded while it is missing. */
  readonly id = input<number>();
  /** How many comments the content's record counts. */
  readonly count = input<number>();
  /** A dialog's own title may say it already. */
  readonly heading = input('Comentários');
  /** May remove anybody's comments. */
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

  protected readonly stored = new PagedList<CommentTO>(PAGE_SIZE, (first, length) => {
    const id = this.id();
    const { list, paged } = this.source();
    return id === undefined || (first && !paged) ? undefined : this.api.get(...list(id, first, length));
  });
  /** What was commented on has been deleted. */
  readonly isGone = computed(() => {
    const error = this.stored.error();
    return this.stored.state() === 'failed' && isNotFound(error);
  });
  private readonly place = computed(() => {
    const id = this.id();
    // The screen may ask how many there are before it has said of what.
    return id === undefined ? '' : `${this.source().create} ${id}`;
  });
  /** The newest comments that are the user's own. */
  private readonly own = computed(() => {
    const rows = this.stored.rows();
    return this.ownOf(rows.length > PAGE_SIZE && this.source().paged ? rows.slice(0, PAGE_SIZE) : rows);
  });
  /** On their way, perhaps from a screen that was left. */
  private readonly sending = this.outbox.watchPendingTexts(this.place, this.own);

  protected readonly comments = computed(() => {
    const user = this.account.loggedUser();
    const sending = this.sending().map((text): CommentTO => ({
      user,
      comment: escapeHtml(text),
      createdOn: Date.now(),
    }));
    return uniqueById([...sending.reverse(), ...this.stored.rows()]);
  });
  /** One that is on its way has no id yet, but a place of its own, counted from the end. */
  protected readonly rows = computed(() =>
    this.comments().map((comment, i, { length }) => ({ id: comment.id ?? `new ${length - i}`, comment })),
  );

  /** The last comment written here has arrived. */
  protected readonly hasArrived = signal(false);

  /** How many more there are than the record counts, until that is loaded anew. */
  private readonly added = linkedSignal({ source: this.count, computation: () => 0 });
  readonly total = computed(() => {
    const [count, { length }] = [this.count(), this.comments()];
    const isWhole = this.stored.state() === 'loaded' && !(this.source().paged && this.stored.hasMore());
    if (count === undefined || isWhole) return length;
    // Others may have written since.
    return Math.max(length, count + this.added() + this.sending().length);
  });

  /** What is being written. It outlives the screen. */
  readonly draft = computed(() => this.drafts.read(this.place()));

  private isLeft = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.isLeft = true));
    whileVisible(() => this.stored.refresh());
    // Perhaps it was sent from a screen that has been left.
    this.events.listen('commented', ({ place, comment }) => {
      if (place !== this.place()) return;
      this.added.update((count) => count + 1);
      this.stored.change((rows) => uniqueById([comment, ...rows]));
    });
    effect(() => {
      const count = this.count() ?? 0;
      // The content was loaded anew, and counts what others have written.
      untracked(() => {
        if (this.stored.state() === 'loaded' && count > this.comments().length) this.stored.refresh();
      });
    });
    effect(() => void this.outbox.restoreInterrupted(this.place()));
    effect(() => {
      if (this.outbox.removeArrived(this.place(), this.own())) this.messages.withdraw(NOT_SENT);
    });
  }

  write(text: string): void {
    this.drafts.write(this.place(), text);
  }

  async doComment(text: string): Promise<void> {
    const id = this.id();
    if (!text || id === undefined) return;
    const place = this.place();
    this.hasArrived.set(false);
    this.scrollToNewest();
    const outcome = await this.outbox.send(place, text, {
      getOwnMessages: () => (this.stored.state() === 'loaded' ? this.ownOf(this.stored.rows()) : undefined),
      loadOwnMessages: () =>
        this.api.getList<CommentTO>(...this.source().list(id, 0, PAGE_SIZE)).pipe(
          tap((page) => this.stored.change((rows) => uniqueById([...page, ...rows]))),
          map(() => this.ownOf(this.stored.rows())),
        ),
      send: (text) => this.api.post<CommentTO>(this.source().create, { text, id }),
      canTypeMeanwhile: true,
    });
    this.hasArrived.set(outcome.ok);
    if (outcome.ok) {
      const { value: comment } = outcome;
      // The response may lack the author. The outbox must know the comment as the user's own, or it could be mistaken for a
      // later one with the same text.
      const user = comment?.user ?? this.account.loggedUser();
      if (comment) this.events.publish('commented', { place, comment: { ...comment, user } });
      this.messages.withdraw(NOT_SENT);
      this.messages.withdraw(LEFT_BEHIND);
      return;
    }
    // Of what was commented on and is gone, the screen says so itself.
    if (this.isLeft || !isNotFound(outcome.error))
      void this.messages.presentToast(this.isLeft ? LEFT_BEHIND : NOT_SENT, 'danger');
  }

  /** The user's own comments, as they are looked for. */
  private ownOf(comments: readonly CommentTO[]) {
    return comments
      .filter((comment) => comment.id !== undefined && this.isOwn(comment))
      .map(({ id, comment }) => ({ id, text: comment }));
  }

  protected isRemovable(comment: CommentTO): boolean {
    return comment.id !== undefined && (this.manager() || this.isOwn(comment));
  }

  protected isOwn({ user, createdBy }: CommentTO): boolean {
    const author = user ?? createdBy;
    return !!author && author.id === this.account.loggedUser()?.id;
  }

  protected async confirmDelete(id?: number): Promise<void> {
    if (await this.choices.confirm('Confirmar Exclusão')) await this.deleteComment(id);
  }

  protected async deleteComment(id = 0): Promise<void> {
    const removal = this.api.send('DELETE', this.source().remove(id)).pipe(recoverIfDeleted);
    if (!(await this.busy.run(removal, 'Erro ao excluir')).ok) return;
    this.stored.remove((comment) => comment.id === id);
    this.added.update((count) => count - 1);
  }

  /** The screen's end; of a long thread its beginning, where new comments stand. */
  private scrollToNewest(): void {
    setTimeout(() => {
      if (!this.isLeft) this.host.scrollIntoView({ behavior: 'smooth' });
    }, 400);
  }
}
