import { Component, computed, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { addIcons } from 'ionicons';
import { chatbubblesOutline } from 'ionicons/icons';
import { Navigation } from '../../../app/navigation';
import { Api, path } from '../../../services/api';
import { Drafts } from '../../../services/drafts';
import { Messages } from '../../../services/messages';
import { reasonOr } from '../../../services/busy';
import { Avatar } from '../../../shared/avatar';
import { DetailHeader } from '../../../shared/detail-header';
import { EmptyCard } from '../../../shared/empty-card';
import { ListStatus } from '../../../shared/list-status';
import { LocalDatePipe } from '../../../shared/local-date';
import { MessageBar } from '../../../shared/message-bar/message-bar';
import { ALL, PagedList } from '../../../shared/paged-list';
import type { UserTO } from '../../../shared/records';
import { SpanHtml } from '../../../shared/span-html';
import { ui } from '../../../shared/ui';
import { whileOnShow } from '../../../shared/while-on-show';
import type { ContactUsMessageTO, ContactUsTO } from '../records';

addIcons({ chatbubblesOutline });

/** What managers write among themselves about a report. Its author never sees it. */
@Component({
  selector: 'page-contact-us-manager-comments',
  imports: [ui, Avatar, DetailHeader, EmptyCard, ListStatus, LocalDatePipe, MessageBar, SpanHtml],
  template: `
    <app-detail-header heading="Comentários" />
    <ion-content #content>
      <app-list-status [list]="comments">
        <app-empty-card icon="chatbubbles-outline" heading="Não há comentários" />
      </app-list-status>
      <ion-list class="card">
        @for (comment of comments.rows(); track $index) {
          <ion-item>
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
                <strong>{{ comment.createdBy?.name }}</strong>
                <time>{{ comment.createdOn | localDate }}</time>
              </p>
              <spanHTML [code]="comment.message" />
            </ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
    @if (id()) {
      <app-message-bar
        [text]="draft()"
        (textChange)="drafts.write(place(), $event)"
        placeholder="Digite o comentário..."
        [mentions]="false"
        [busy]="sending()"
        (send)="doComment($event)"
      />
    }
  `,
  styles: `
    button {
      align-self: start;
      margin-block: 12px;
      padding: 0;
      border-radius: 50%;
      background: none;
      cursor: pointer;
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

  private readonly api = inject(Api);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  protected readonly drafts = inject(Drafts);
  private readonly content = viewChild.required<unknown, ElementRef<HTMLIonContentElement>>('content', {
    read: ElementRef,
  });

  protected readonly id = computed(() => this.selectedContactUs()?.id);
  protected readonly place = computed(() => `contactUs comment ${this.id()}`);
  protected readonly draft = computed(() => this.drafts.read(this.place()));
  protected readonly sending = signal(false);
  protected readonly comments = new PagedList<ContactUsMessageTO>(ALL, () => {
    const id = this.id();
    return id ? this.api.get(path`/contactUs/messages/list/${id}`) : undefined;
  });

  constructor() {
    whileOnShow(() => this.comments.catchUp());
  }

  protected openProfile(selectedUser?: UserTO): void {
    if (selectedUser) void this.navigation.push('DirectoryDetail', { selectedUser });
  }

  protected doComment(message: string): void {
    const [idContactUs, place] = [this.id(), this.place()];
    this.sending.set(true);
    this.api.send('POST', '/contactUs/messages/', { message, idContactUs }).subscribe({
      next: () => {
        this.sending.set(false);
        this.drafts.write(place, '');
        this.comments.reload();
        setTimeout(() => void this.content().nativeElement.scrollToBottom(300), 400);
      },
      error: (error: unknown) => {
        this.sending.set(false);
        void this.messages.presentToast(reasonOr('Erro ao postar')(error), 'danger');
      },
    });
  }
}
