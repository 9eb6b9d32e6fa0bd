import { Component, effect, inject, input, viewChild } from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import { Permissions } from '../../../services/permissions';
import { path } from '../../../services/server/api';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { type CommentServerCalls, CommentThread } from '../../../shared/comment-thread/comment-thread';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';

const commentSource: CommentServerCalls = {
  toListRequest: (id) => [path`/photoBook/${id}/comments`],
  createPath: '/photoBook/comment/',
  toDeletePath: (id) => path`/photoBook/comment/${id}`,
};

/** A dialog with the comments on a picture. Returns `true` if the picture no longer exists. */
@Component({
  selector: 'page-photo-book-picture-comments',
  imports: [ui, CommentBar, CommentThread, DialogHeader],
  template: `
    <app-dialog-header heading="Comentários" (cancelled)="dismiss()" />
    <ion-content>
      <app-comment-thread heading="" [source]="commentSource" [id]="pictureId()" [manager]="!!manager()" />
    </ion-content>
    <app-comment-bar [thread]="commentThread()" [attr.autofocus]="isCommenting() || null" />
  `,
  styles: 'app-comment-thread { display: block; padding-top: 12px }',
})
export class PhotoBookPictureCommentsPage {
  readonly pictureId = input.required<number>();
  /** True if the dialog opens with the focus in the message field. */
  readonly isCommenting = input(false);

  private readonly navigation = inject(Navigation);

  protected readonly commentSource = commentSource;
  protected readonly commentThread = viewChild(CommentThread);
  protected readonly manager = inject(Permissions).hasPermission('MANAGER_PHOTOBOOK');

  constructor() {
    effect(() => {
      if (this.commentThread()?.isCommentedRecordDeleted()) this.dismiss();
    });
  }

  protected dismiss(): void {
    void this.navigation.close(this.commentThread()?.isCommentedRecordDeleted());
  }
}
