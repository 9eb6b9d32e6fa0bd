import { Component, computed, DestroyRef, inject, input, linkedSignal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { exitOutline, eyeOutline, pencil, people, personAdd } from 'ionicons/icons';
import { map, type Observable } from 'rxjs';
import { Conversations } from '../../../navigation/conversations';
import { Navigation } from '../../../navigation/navigation';
import { areAddressesOfSameFile } from '../../../records/file-address';
import type { ChatTO, MemberTO, UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { FilePicker } from '../../../services/files/file-picker';
import { UploadList } from '../../../services/files/uploader';
import { Busy } from '../../../services/overlays/busy';
import { Reasons } from '../../../services/reasons';
import { Api, path } from '../../../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../../../services/server/request-retries';
import { UploadRows } from '../../../shared/files/upload-rows';
import { ActionMenu, type MenuAction } from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { Avatar } from '../../../shared/people/avatar';
import { PersonRow } from '../../../shared/people/person-row';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import { Threads } from '../message-detail/threads';
import { MAX_GROUP_NAME_LENGTH } from '../records';

addIcons({ exitOutline, eyeOutline, people, pencil, personAdd });

/** The members of a group with the group's name and picture, or the people who have read a message. */
@Component({
  selector: 'page-message-member-list',
  imports: [
    ui,
    ActionMenu,
    Avatar,
    DetailHeader,
    EmptyCard,
    ListStatus,
    PersonRow,
    TranslatePipe,
    UploadRows,
  ],
  templateUrl: './message-member-list.html',
  styleUrl: './message-member-list.scss',
})
export class MessageMemberList {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly conversations = inject(Conversations);
  private readonly navigation = inject(Navigation);
  private readonly picker = inject(FilePicker);
  private readonly reasons = inject(Reasons);
  private readonly threads = inject(Threads);

  readonly isUsersPostViewers = input(false);
  /** The id of the message whose readers are listed. */
  readonly postId = input(0);
  /** The id of the group whose members are listed. */
  readonly chatId = input(0);
  readonly chatName = input<string>();
  readonly chatLogo = input<string>();
  readonly memberList = input<MemberTO[]>([]);

  protected readonly loggedUser = inject(Account).loggedUser;
  protected readonly name = linkedSignal(() => this.chatName() ?? '');
  protected readonly logo = linkedSignal(() => this.chatLogo());

  protected readonly loadedPeople = new PagedList<MemberTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get(
      this.isUsersPostViewers()
        ? path`/chat/post/${this.postId()}/usersViews`
        : path`/chat/${this.chatId()}/listMembers`,
    ),
  );
  protected readonly displayedMembers = computed(() => {
    const rows = this.loadedPeople.rows();
    return rows.length ? rows : this.memberList();
  });

  /** Displays a new group picture at once. If the server rejects the new picture, the previous one is restored. */
  protected readonly uploads = new UploadList(async (upload) => {
    const stored = await upload.send({ path: '/storage/upload/chat', failure: 'Error' });
    if (!stored.ok) return false;
    const previousLogo = this.logo();
    const { secureS3Url, name = '' } = stored.value;
    this.logo.set(secureS3Url);
    const request = this.api
      .send('PUT', path`/chat/${this.chatId()}/updateLogo`, null, { logo: name })
      .pipe(
        ignoreErrorIfRequestSucceeded(this.loadConversation(), ({ logo }) =>
          areAddressesOfSameFile(logo, secureS3Url),
        ),
      );
    const { ok } = await this.busy.run(request, 'Erro ao salvar');
    if (ok) this.refreshConversation();
    else this.logo.set(previousLogo);
    return ok;
  });

  protected readonly editActions: readonly MenuAction[] = [
    { text: 'Alterar imagem da conversa', run: () => this.changeGroupPicture() },
    { text: 'Alterar nome da conversa', run: () => this.changeGroupName() },
  ];

  constructor() {
    repeatWhilePageIsVisible(() => this.loadedPeople.refresh());
    inject(DestroyRef).onDestroy(() => this.uploads.cancelUploadsUnlessSending());
  }

  protected openMemberProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }

  protected async presentAddUsersModal(): Promise<void> {
    const chatId = this.chatId();
    const user: UserTO | undefined = await this.navigation.openModal('MessageAddMember', { chatId });
    if (user)
      this.loadedPeople.changeRows(() => [
        ...this.displayedMembers().filter(({ id }) => id !== user.id),
        user,
      ]);
  }

  protected async leaveGroup(): Promise<void> {
    const request = this.conversations.leaveConversation(this.chatId());
    if ((await this.busy.run(request, 'Erro ao sair da conversa')).ok)
      await this.navigation.setRoot('Message');
  }

  private async changeGroupPicture(): Promise<void> {
    const heading = 'Escolha uma opção de envio';
    await this.uploads.addAndStartUpload(
      await this.picker.chooseFileToUpload({ heading, galleryText: 'Abrir Galeria' }),
    );
  }

  private async changeGroupName(): Promise<void> {
    const place = path`/chat/${this.chatId()}/updateName`;
    const renamed = await this.reasons.askForReasonAndSend({
      draftKey: place,
      header: 'Digite o novo nome',
      value: this.name(),
      maxLength: MAX_GROUP_NAME_LENGTH,
      confirmText: 'Salvar',
      requiredError: 'Por favor, insira um nome válido',
      send: (name) =>
        this.api.send('PUT', place, null, { name }).pipe(
          ignoreErrorIfRequestSucceeded(this.loadConversation(), (chat) => chat.name === name),
          map(() => name),
        ),
      failure: 'Erro ao salvar',
    });
    if (!renamed?.ok) return;
    this.name.set(renamed.value);
    this.refreshConversation();
  }

  private loadConversation(): Observable<ChatTO> {
    return this.api.get(path`/chat/${this.chatId()}`, { first: 0, pageSize: 1 });
  }

  /** Refreshes the conversation, so that all pages display its new name and picture. */
  private refreshConversation(): void {
    void this.threads.openThread(this.chatId()).refreshPosts();
  }
}
