import { Component, input } from '@angular/core';
import { MessageBar } from '../message-bar/message-bar';
import type { CommentThread } from './comment-thread';

/** The text field for new comments. Place this component after the page's `ion-content`. */
@Component({
  selector: 'app-comment-bar',
  imports: [MessageBar],
  template: `
    @if (thread(); as thread) {
      <app-message-bar
        [text]="thread.commentDraft()"
        (textChange)="thread.storeCommentDraft($event)"
        placeholder="Comente e use @ para mencionar..."
        (send)="thread.doComment($event)"
      />
    }
  `,
  styles: ':host { display: contents }',
})
export class CommentBar {
  readonly thread = input.required<CommentThread | undefined>();
}
