import { Component, computed, inject, input } from '@angular/core';
import { Navigation } from '../../navigation/navigation';
import type { CommentTO } from '../../records/records';
import { RelativeTimePipe } from '../dates/relative-time';
import { Avatar } from '../people/avatar';
import { PersonNamePipe } from '../people/name-pipes';
import { SpanHtml } from '../text/span-html';
import { TranslationNote } from '../text/translation-note';

/** A comment with its author and date. */
@Component({
  selector: 'app-comment-row',
  imports: [Avatar, PersonNamePipe, RelativeTimePipe, SpanHtml, TranslationNote],
  template: `
    @if (canOpenProfile()) {
      <button
        type="button"
        [attr.aria-label]="commentAuthor()?.name | personName"
        (click)="openAuthorProfile()"
      >
        <app-avatar [photo]="commentAuthor()?.photoS3" />
      </button>
    } @else {
      <app-avatar [photo]="commentAuthor()?.photoS3" />
    }
    <div class="bubble">
      <strong>{{ commentAuthor()?.name | personName }}</strong>
      <spanHTML [code]="comment().comment" />
      <div class="below">
        <time>{{ comment().createdOnString ?? comment().createdOn | relativeTime }}</time>
        <app-translation-note [text]="comment()" />
      </div>
    </div>
  `,
  styles: `
    :host {
      display: flex;
      gap: 10px;
      font-size: 0.875rem;
      line-height: 1.4;
    }
    button {
      align-self: start;
      border-radius: 50%;
    }
    .bubble {
      flex: 1;
      min-width: 0;
      padding: 8px 12px;
      border-radius: 4px 14px 14px;
      background: var(--ion-color-light-tint);
    }
    strong {
      font-weight: 600;
    }
    .below {
      display: flex;
      justify-content: space-between;
      gap: 12px;
      margin-top: 2px;
      color: var(--muted);
      font-size: 0.75rem;
    }
  `,
})
export class CommentRow {
  readonly comment = input.required<CommentTO>();
  /** If true, a click on the author's picture opens their profile. */
  readonly canOpenProfile = input(false);

  private readonly navigation = inject(Navigation);
  protected readonly commentAuthor = computed(() => this.comment().user ?? this.comment().createdBy);

  protected openAuthorProfile(): void {
    const selectedUser = this.commentAuthor();
    if (selectedUser) void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
