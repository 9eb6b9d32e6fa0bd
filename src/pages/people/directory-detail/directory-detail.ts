import { Component, computed, inject, input, signal, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import {
  chatbubblesOutline,
  homeOutline,
  key,
  pencil,
  person,
  personRemoveOutline,
  schoolOutline,
  textOutline,
} from 'ionicons/icons';
import { forkJoin, map, type Observable } from 'rxjs';
import { Conversations } from '../../../navigation/conversations';
import { Navigation } from '../../../navigation/navigation';
import { PhotoViewer } from '../../../navigation/photo-viewer';
import type { KeywordTO, UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Menu } from '../../../services/menu';
import { Busy } from '../../../services/overlays/busy';
import { Api, path } from '../../../services/server/api';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { ActionMenu, type MenuAction } from '../../../shared/headers/action-menu';
import { JobTitlePipe, PersonNamePipe } from '../../../shared/people/name-pipes';
import { ProfileCard } from '../../../shared/people/profile-card';
import { ui } from '../../../shared/ui';
import type { CountryTO, ExpertiseBadgeUserTO, FullUserTO } from '../records';
import { FieldList } from './field-list';
import { PostsSegment } from './posts-segment';
import { listCompanyAndContactFields } from './profile-fields';
import { ProfileSegment } from './profile-segment';
import { TrainingsSegment } from './trainings-segment';

addIcons({
  chatbubblesOutline,
  homeOutline,
  key,
  pencil,
  person,
  personRemoveOutline,
  schoolOutline,
  textOutline,
});

type SegmentName = 'profile' | 'posts' | 'badges';

/** A person's profile, with their posts and trainings. */
@Component({
  selector: 'page-directory-detail',
  imports: [
    ui,
    ActionMenu,
    DetailStatus,
    FieldList,
    JobTitlePipe,
    PersonNamePipe,
    PostsSegment,
    ProfileCard,
    ProfileSegment,
    TrainingsSegment,
    TranslatePipe,
  ],
  templateUrl: './directory-detail.html',
  styleUrl: './directory-detail.scss',
})
export class DirectoryDetail {
  /** The person's id. If missing or empty, the page uses the id of `selectedUser`. */
  readonly id = input<number | string>();
  /** The person's record from the previous page, displayed until the complete profile has loaded. */
  readonly selectedUser = input<UserTO>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  protected readonly conversations = inject(Conversations);
  private readonly account = inject(Account);
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);
  private readonly photoViewer = inject(PhotoViewer);

  protected readonly detail = new Detail<FullUserTO>({
    id: () => this.id() || this.selectedUser()?.id,
    initialRecord: () => this.selectedUser(),
    load: (id) => this.api.get(path`/directory/full/${id}`),
  });
  protected readonly userId = this.detail.id;
  protected readonly user = this.detail.content;
  protected readonly profileFieldsWhileLoading = computed(() =>
    listCompanyAndContactFields(this.user() ?? { id: 0 }, false).filter(({ value }) => value),
  );
  protected readonly expertises = rxResource({
    params: () => this.userId(),
    stream: ({ params: id }) =>
      this.api
        .getList<ExpertiseBadgeUserTO>(path`/expertiseBadge/user/${id}`)
        .pipe(map((badges) => badges.filter(({ expertise, expertiseBadge }) => expertise && expertiseBadge))),
  });

  /** True if the profile belongs to the signed-in user. */
  protected readonly myProfile = computed(() => {
    const loggedUser = this.account.loggedUser();
    return loggedUser !== undefined && loggedUser.id === this.userId();
  });
  /** True if the signed-in user can start a conversation with this person. */
  protected readonly hasChat = computed(
    () => this.account.loggedUser() !== undefined && !this.myProfile() && this.menu.hasPod('Message'),
  );
  /** True if the signed-in user has access to the feed. Otherwise the tab with the person's posts is hidden. */
  protected readonly hasNuvra = computed(() => this.menu.hasPod('Nuvra'));

  protected readonly actions: readonly MenuAction[] = [
    { text: 'Atualizar Perfil', icon: 'person', run: () => this.openProfileForm() },
    { text: 'Atualizar Senha', icon: 'key', run: () => this.changePassword() },
  ];

  /** The selected tab. */
  protected readonly option = signal<SegmentName>('profile');
  private readonly scrollContent = viewChild.required(IonContent);
  private readonly postsSegment = viewChild(PostsSegment);
  private readonly trainingsSegment = viewChild(TrainingsSegment);

  constructor() {
    if (!this.account.loggedUser()) void this.account.getCachedLoggedUserMobile().catch(console.error);
  }

  protected openSegment(segment: SegmentName): void {
    this.option.set(segment);
    void this.scrollContent().scrollToTop();
  }

  /** Reloads the open tab when the user taps its button again. */
  protected reloadOpenSegment(segment: SegmentName): void {
    if (segment !== this.option()) return;
    (this.postsSegment() ?? this.trainingsSegment())?.reload();
    void this.scrollContent().scrollToTop();
  }

  protected showProfileImage(): void {
    const { photoS3: address, firstName: title } = this.user() ?? {};
    if (address) void this.photoViewer.show({ address, title });
  }

  /**
   * Opens the dialog in which users edit the keywords of their profile. The dialog writes each change directly into the
   * array `userKeywords`. So the profile displays the changes even if the dialog returns nothing.
   */
  protected async openTags({ keywords: userKeywords = [] }: FullUserTO): Promise<void> {
    const editedKeywords: KeywordTO[] | undefined = await this.navigation.openModal(
      'DirectoryUpdateTagsPage',
      {
        userKeywords,
      },
    );
    const keywords = [...(editedKeywords ?? userKeywords)];
    const keywordsId = keywords.map(({ id }) => id);
    this.detail.changeRecord((profile) => ({ ...profile, keywords, keywordsId }));
  }

  private async openProfileForm(): Promise<void> {
    const preferredLocale = this.account.loggedUser()?.preferredLocale || 'pt-BR';
    const countries = this.api.getList<CountryTO>('/system/countries', { preferredLocale });
    await this.openFormWithLatestProfile('DirectoryFormPage', { countries });
  }

  private changePassword(): Promise<void> {
    return this.openFormWithLatestProfile('DirectoryUpdatePasswordPage');
  }

  /** Loads the profile again before opening the form, because the displayed profile may be outdated. */
  private async openFormWithLatestProfile(
    page: 'DirectoryFormPage' | 'DirectoryUpdatePasswordPage',
    extraRequests: { countries?: Observable<CountryTO[]> } = {},
  ): Promise<void> {
    const selectedUser = this.api.get<FullUserTO>(path`/directory/full/${this.userId() ?? ''}`);
    const loaded = await this.busy.run(
      forkJoin({ selectedUser, ...extraRequests }),
      'Não foi possível carregar',
    );
    if (!loaded.ok) return;
    await this.navigation.openModal(page, loaded.value);
  }
}
