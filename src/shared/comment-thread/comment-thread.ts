import {
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  model,
  output,
  signal,
  untracked,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { ellipsisHorizontal, trash } from 'ionicons/icons';
import { Api, type Query } from '../../services/api';
import { Busy } from '../../services/busy';
import { Account } from '../../services/account';
import { Messages } from '../../services/messages';
import { InfiniteScrollLoader } from '../infinite-scroll-loader';
import { ListStatus } from '../list-status';
import { PagedList } from '../paged-list';
import type { CommentTO } from '../records';
import { escapeHtml } from '../safe-html';
import { ui } from '../ui';
import { uniqueById } from '../unique';
import { CommentRow } from './comment-row';

addIcons({ ellipsisHorizontal, trash });

/** Where the comments of a kind of content are kept. */
export interface CommentSource {
  /** The call for the comments of the content with the id; `first` is how many there are already. */
  list: (id: number, first: number) => [path: string, query?: Query];
  /** The call hands out pages of ten; else it answers with all comments. */
  paged?: boolean;
  /** Takes `{text, id}`. */
  create: string;
  remove: (commentId: number) => string;
}

const PAGE_SIZE = 10;

/**
 * The comments at the end of a detail screen. The screen's message bar writes into them;
 * the screen finds the thread with `viewChild(CommentThread)`:
 *
 *     <app-comment-thread [source]="source" [id]="post.id" [(count)]="count" [manager]="isManager()" />
 *     ...
 *     <app-message-bar [(text)]="thread.draft" (send)="thread.doComment($event)" />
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
  /** The content's own count, which new comments raise at once. */
  readonly count = model<number>();
  /** May remove anybody's comments. */
  readonly manager = input(false);
  /** The server has taken or removed a comment. */
  readonly changed = output();

  /** What is being written. */
  readonly draft = signal('');

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly account = inject(Account);
  private readonly messages = inject(Messages);

  protected readonly stored = new PagedList<CommentTO>(
    PAGE_SIZE,
    (first) => this.api.get(...this.source().list(this.id() ?? 0, first)),
    { idle: true },
  );
  /** Written on this screen: they stand in front, whatever the server's pages bring. */
  private readonly written = signal<readonly CommentTO[]>([]);

  protected readonly comments = computed(() => uniqueById([...this.written(), ...this.stored.rows()]));

  constructor() {
    effect(() => {
      if (this.id() !== undefined) untracked(() => this.stored.reload());
    });
  }

  doComment(text: string): void {
    const id = this.id();
    if (!text || id === undefined) return;
    this.draft.set('');
    const user = this.account.loggedUser();
    const placeholder: CommentTO = { user, comment: escapeHtml(text), createdOn: Date.now() };
    this.written.update((comments) => [placeholder, ...comments]);
    this.raise(1);
    this.scrollToBottom();
    this.api.post<CommentTO>(this.source().create, { text, id }).subscribe({
      next: (comment) => {
        this.written.update((comments) => comments.map((row) => (row === placeholder ? comment : row)));
        this.changed.emit();
        this.scrollToBottom();
      },
      error: () => {
        this.written.update((comments) => comments.filter((row) => row !== placeholder));
        this.raise(-1);
        this.draft.update((typed) => typed || text);
        void this.messages.presentToast('Erro ao inserir seu comentário', 'danger');
      },
    });
  }

  protected isRemovable({ id, user, createdBy }: CommentTO): boolean {
    const author = user ?? createdBy;
    return id !== undefined && (this.manager() || (!!author && author.id === this.account.loggedUser()?.id));
  }

  protected async deleteComment(id = 0): Promise<void> {
    const removal = this.api.send('DELETE', this.source().remove(id));
    if (!(await this.busy.run(removal, 'Erro ao excluir')).ok) return;
    this.written.update((comments) => comments.filter((comment) => comment.id !== id));
    this.stored.remove((comment) => comment.id === id);
    this.raise(-1);
    this.changed.emit();
  }

  private raise(step: number): void {
    this.count.update((count) => Math.max(0, (count ?? 0) + step));
  }

  private scrollToBottom(): void {
    setTimeout(() => void this.host.closest('ion-content')?.scrollToBottom(300), 400);
  }
}
