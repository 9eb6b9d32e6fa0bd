import { Component, computed, inject, input, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import {
  cafeOutline,
  calendarOutline,
  chatbubblesOutline,
  checkmarkCircleOutline,
  folderOutline,
  globeOutline,
  newspaperOutline,
  peopleOutline,
  pricetagOutline,
  timeOutline,
  videocamOutline,
} from 'ionicons/icons';
import { map } from 'rxjs';
import { Conversations } from '../../../navigation/conversations';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Menu } from '../../../services/menu';
import { Api, path, toRowsOrEmptyList } from '../../../services/server/api';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { LoadStatus } from '../../../shared/lists/load-status';
import { PagedList } from '../../../shared/lists/paged-list';
import { LocalNumberPipe } from '../../../shared/local-number';
import { JobTitlePipe, PersonNamePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { CountedKeywordTO, KeywordContentCountTO, KeywordContentType } from '../records';

addIcons({
  cafeOutline,
  calendarOutline,
  chatbubblesOutline,
  checkmarkCircleOutline,
  folderOutline,
  globeOutline,
  newspaperOutline,
  peopleOutline,
  pricetagOutline,
  timeOutline,
  videocamOutline,
});

/**
 * The sections of the app whose content can have keywords. `KeywordDetail` displays for each section how many content
 * items have the keyword. If `type` is missing, the user can't open the list of these items.
 */
const contentTypesByPod: Readonly<Record<string, { icon: string; type?: KeywordContentType }>> = {
  video: { icon: 'videocam-outline', type: 'VIDEOS' },
  news: { icon: 'newspaper-outline', type: 'NEWS' },
  poll: { icon: 'checkmark-circle-outline', type: 'POLL' },
  events: { icon: 'calendar-outline', type: 'EVENTS' },
  wiki: { icon: 'globe-outline', type: 'WIKI' },
  blog: { icon: 'cafe-outline', type: 'BLOG_POST' },
  cms: { icon: 'folder-outline', type: 'CMS' },
  forum: { icon: '' },
};

/** An interest, with the people who share it and the amount of news, videos and other content about it. */
@Component({
  selector: 'page-keyword-detail',
  imports: [
    ui,
    EmptyCard,
    JobTitlePipe,
    ListContent,
    LoadStatus,
    LocalNumberPipe,
    PersonNamePipe,
    PersonRow,
    SegmentHeader,
    TranslatePipe,
  ],
  templateUrl: './keyword-detail.html',
  host: { '(ionViewWillEnter)': 'loadTaggedContentCounts()' },
})
export class KeywordDetail {
  readonly selectedKeyWord = input.required<CountedKeywordTO>();

  protected readonly loggedUser = inject(Account).loggedUser;
  private readonly api = inject(Api);
  private readonly conversations = inject(Conversations);
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);

  /** The selected list: the people with this interest, or the content with this keyword. */
  protected readonly range = signal<'users' | 'content'>('users');
  protected readonly taggedContentCount = computed(() => {
    const { count = 0, countUsers = 0 } = this.selectedKeyWord();
    return Math.max(0, count - countUsers);
  });

  protected readonly people = new PagedList<UserTO>(20, (start, length) =>
    this.range() === 'users'
      ? this.api
          .get<{ users?: UserTO[] }>(path`/keyword/${this.selectedKeyWord().id}/list/users`, {
            start,
            length,
          })
          .pipe(map(({ users }) => users ?? []))
      : undefined,
  );
  private readonly hasUserSelectedContentSegment = signal(false);
  /** The numbers are loaded when the user opens the list "Conteúdos" for the first time. */
  protected readonly contentCountsByPod = rxResource({
    params: () => (this.hasUserSelectedContentSegment() ? this.selectedKeyWord().id : undefined),
    stream: ({ params: id }) => {
      const podIds = this.menu
        .pods()
        .filter(({ podType }) => Object.hasOwn(contentTypesByPod, podType))
        .flatMap(({ id }) => id ?? []);
      return this.api.withoutRefresh
        .post<KeywordContentCountTO[]>(path`/keyword/count/content/${id}`, { podIds })
        .pipe(map((counts) => toRowsOrEmptyList(counts).filter(({ count }) => count > 0)));
    },
  });

  protected openPeopleOrContentList(selectedList: 'users' | 'content'): void {
    this.range.set(selectedList);
    this.loadTaggedContentCounts();
  }

  /** Loads the number of content items for each section of the app, unless the page already displays these numbers. */
  protected loadTaggedContentCounts(): void {
    if (this.range() !== 'content') return;
    if (!this.hasUserSelectedContentSegment()) this.hasUserSelectedContentSegment.set(true);
    else if (!this.contentCountsByPod.hasValue() || !this.contentCountsByPod.value().length)
      this.contentCountsByPod.reload();
  }

  protected findIconAndContentType(appSection: string) {
    return Object.hasOwn(contentTypesByPod, appSection) ? contentTypesByPod[appSection] : undefined;
  }

  protected openContentList({ podType }: KeywordContentCountTO): void {
    const type = this.findIconAndContentType(podType)?.type;
    const selectedKeyWord = { ...this.selectedKeyWord(), podType: type };
    if (type) void this.navigation.push('KeywordResult', { selectedKeyWord });
  }

  /** Opens the conversation with this user, who doesn't have to be online. */
  protected createOnlineUserChat(user: UserTO): void {
    void this.conversations.startConversation(user, {
      isReceiverFirst: true,
      errorText: 'Erro ao criar conversa',
    });
  }

  /** Opens the form for a meeting with this user. */
  protected async createScheduleMeeting(selectedUser: UserTO): Promise<void> {
    const selectedKeyword = this.selectedKeyWord();
    await this.navigation.openModal('KeywordScheduleMeetingPage', { selectedUser, selectedKeyword });
    this.people.refresh();
  }
}
