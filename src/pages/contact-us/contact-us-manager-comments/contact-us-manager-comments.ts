import { Component, computed, inject, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { chatbubblesOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/server/api';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import type { RowList } from '../../../shared/lists/virtual-rows';
import { MessageBar } from '../../../shared/message-bar/message-bar';
import { MessageBarDraft } from '../../../shared/message-bar/message-bar-draft';
import { Avatar } from '../../../shared/people/avatar';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { escapeHtml } from '../../../shared/text/safe-html';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import type { ContactUsMessageTO, ContactUsTO } from '../records';

addIcons({ chatbubblesOutline });

/** The managers' comments on a report, which the report's author can't see. */
@Component({
  selector: 'page-contact-us-manager-comments',
  imports: [
    ui,
    Avatar,
    DetailHeader,
    EmptyCard,
    ListStatus,
    LocalDatePipe,
    MessageBar,
    PersonNamePipe,
    SpanHtml,
  ],
  template: `
    <app-detail-header heading="Comentários" />
    <ion-content>
      <app-list-status [list]="comments">
        @if (!displayedComments.rows().length) {
          <app-empty-card icon="chatbubbles-outline" heading="Não há comentários" />
        }
      </app-list-status>
      <ion-list class="card">
        <ion-item
          *row="let comment of displayedComments; index as i"
          [class.sending]="i >= comments.rows().length"
        >
          <button
            slot="start"
            type="button"
            [attr.aria-label]="comment.createdBy?.name"
            (click)="openProfile(comment.createdBy)"
          >
            <app-avatar [photo]="comment.createdBy?.photoS3" />
          </button>
          <ion-label class="ion-text-wrap">
            <p class="head">
              <strong>{{ comment.createdBy?.name | personName }}</strong>
              <time>{{ comment.createdOn | localDate: 'dayTime' }}</time>
            </p>
            <spanHTML [code]="comment.message" />
          </ion-label>
        </ion-item>
      </ion-list>
    </ion-content>
    @if (reportId()) {
      <app-message-bar
        [text]="draft.text()"
        (textChange)="draft.writeText($event)"
        placeholder="Digite o comentário..."
        [canMention]="false"
        (send)="draft.send($event)"
      />
    }
  `,
  styles: `
    button {
      align-self: start;
      margin-block: 12px;
      border-radius: 50%;
    }
    .head {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      gap: 0 12px;
      margin-bottom: 4px;
    }
    strong {
      color: var(--ion-text-color);
      font-weight: 600;
    }
  `,
})
export class ContactUsManagerCommentsPage {
  readonly selectedContactUs = input<ContactUsTO>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly reportId = computed(() => this.selectedContactUs()?.id);
  protected readonly comments = new PagedList<ContactUsMessageTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.reportId() ? this.loadComments() : undefined,
  );
  protected readonly draft = new MessageBarDraft({
    draftKey: () => `contactUs comment ${this.reportId()}`,
    getConversation: this.comments.loadedRows,
    loadConversation: () => this.loadComments(),
    getMessages: (comments) =>
      comments.map(({ createdBy, message }) => ({
        text: message,
        isOwn: createdBy?.id === this.account.loggedUser()?.id,
      })),
    addMessage: (comments, text) => [
      ...comments,
      { message: escapeHtml(text), createdBy: this.account.loggedUser(), createdOn: Date.now() },
    ],
    changeConversation: (change) => this.comments.changeRows(change),
    send: (message) =>
      this.api.send('POST', '/contactUs/messages/', { message, idContactUs: this.reportId() }),
  });

  /** The comments, including those that are being sent. */
  protected readonly displayedComments: RowList<ContactUsMessageTO> = {
    rows: computed(() => this.draft.addPendingMessages(this.comments.rows())),
    key: (comment) => this.comments.key(comment),
  };

  constructor() {
    repeatWhilePageIsVisible(() => this.comments.refresh());
  }

  protected openProfile(selectedUser?: UserTO): void {
    if (selectedUser) void this.navigation.push('DirectoryDetail', { selectedUser });
  }

  private loadComments() {
    return this.api.getList<ContactUsMessageTO>(path`/contactUs/messages/list/${this.reportId() ?? 0}`);
  }
}
