import { Component, computed, effect, ElementRef, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { images, imagesOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import { removeDuplicateRows } from '../../../records/unique-by-id';
import { AppEvents, STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../../../services/app-events';
import { createFileChooser } from '../../../services/files/file-picker';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { Article } from '../../../shared/article/article';
import { AuthorRow } from '../../../shared/article/author-row';
import { CountIcons } from '../../../shared/article/count-icons';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { UploadRows } from '../../../shared/files/upload-rows';
import {
  ActionMenu,
  createDeleteAction,
  createShowReadersAction,
  type MenuAction,
} from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { ui } from '../../../shared/ui';
import { PictureUploads } from '../picture-uploads';
import type { PhotoBookTO } from '../records';

addIcons({ images, imagesOutline });

const PICTURES_RENDERED_PER_STEP = 60;

/** A photo album. Managers can add pictures here. */
@Component({
  selector: 'page-photo-book-detail',
  imports: [
    ui,
    ActionMenu,
    Article,
    AuthorRow,
    CountIcons,
    DetailHeader,
    DetailStatus,
    TranslatePipe,
    UploadRows,
  ],
  templateUrl: './photo-book-detail.html',
  styleUrl: './photo-book-detail.scss',
})
export class PhotoBookDetail {
  /**
   * The id of the album. If the user has tapped a notification about a picture, `id` is the id of the picture, and
   * `parentId` is the id of the album.
   */
  readonly id = input<number | string>();
  readonly parentId = input<number>();

  private readonly api = inject(Api);
  private readonly events = inject(AppEvents);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly pictureUploads = inject(PictureUploads);

  protected readonly detail = new Detail<PhotoBookTO>({
    id: () => this.parentId() || this.id(),
    load: (id) => this.api.get(path`/photoBook/${id}`),
    managerRight: 'MANAGER_PHOTOBOOK',
    onLoaded: (album) => {
      // The server marks an album as read when the app loads it, so the number of unread notifications changes.
      this.events.publish('updateNotificationCount');
      this.navByNotification(album);
    },
  });
  /** True once the picture from a notification has opened. The picture must not open again when the album reloads. */
  private wasPictureFromNotificationOpened = false;

  protected readonly albumUploads = computed(() => {
    const id = this.detail.id();
    return id === undefined ? undefined : this.pictureUploads.getAlbumUploads(id);
  });
  protected readonly albumPictures = computed(() =>
    removeDuplicateRows([
      ...(this.detail.record()?.pictures ?? []),
      ...(this.albumUploads()?.listPicturesAddedSince(
        this.detail.recordRequestedAt() - STALE_DATA_PERIOD_AFTER_CHANGE_MS,
      ) ?? []),
    ]),
  );
  /**
   * The number of displayed pictures. It grows in steps, so that the first pictures of a large album appear quickly.
   */
  private readonly displayedPictureCount = signal(PICTURES_RENDERED_PER_STEP);
  protected readonly displayedPictures = computed(() =>
    this.albumPictures().slice(0, this.displayedPictureCount()),
  );
  protected readonly albumAuthor = computed(() => {
    const author = this.detail.record()?.createdBy;
    const name = [author?.firstName, author?.lastName].filter(Boolean).join(' ');
    return author && { ...author, name: new PersonNamePipe().transform(name) };
  });

  protected readonly albumMenuActions = computed<MenuAction[]>(() => {
    const album = this.detail.record();
    if (!album || !this.detail.isManager()) return [];
    return [
      { text: 'Incluir Fotos', icon: 'images', run: () => this.pictureOptionActionSheet() },
      createShowReadersAction(() => this.navigation.push('PhotoBookAuditPage', { selectedPhotoBook: album })),
      { text: 'Editar Dados', icon: 'create-outline', run: () => this.editAlbum(album) },
      createDeleteAction(() =>
        this.detail.delete(this.api.send('DELETE', path`/photoBook/${album.id}`), {
          successMessage: 'Álbum excluído com sucesso',
        }),
      ),
    ];
  });

  constructor() {
    effect(() => {
      if (this.displayedPictureCount() < this.albumPictures().length)
        setTimeout(() => this.displayedPictureCount.update((count) => count + PICTURES_RENDERED_PER_STEP));
    });
  }

  protected formatUploadProgress(pictureNumber: number, pictureCount: number): string {
    return this.messages.translate('Progresso do Upload {{place}} de {{total}}', {
      place: pictureNumber,
      total: pictureCount,
    });
  }

  /** Opens a dialog that shows the album's pictures in full screen, beginning with this picture. */
  protected async showModal(pictureIndex: number): Promise<void> {
    let lastIndex = pictureIndex;
    const isChanged = await this.navigation.openModal(
      'PhotoBookPictureDetail',
      {
        selectedPhotoBookPictures: this.albumPictures(),
        index: pictureIndex,
        follow: (displayedIndex) => (lastIndex = displayedIndex),
      },
      { cssClass: 'photo-viewer' },
    );
    if (isChanged) this.detail.reload();
    // If the user has moved to another picture in the dialog, the focus moves to that picture.
    if (lastIndex !== pictureIndex)
      this.host.querySelectorAll<HTMLElement>('.grid button')[lastIndex]?.focus();
  }

  /** Lets the user choose pictures, and uploads them into the album. */
  protected readonly pictureOptionActionSheet = createFileChooser(
    () =>
      this.albumUploads() && {
        heading: '',
        galleryText: 'Abrir Galeria',
        videos: 'as they are',
        recoveryKey: `album ${this.detail.id()}`,
      },
    (files) => this.albumUploads()?.readAndUploadFiles(files),
  );

  private async editAlbum({ id }: PhotoBookTO): Promise<void> {
    await this.navigation.openModal('PhotoBookFormPage', { photobookId: id });
  }

  /** If the user has tapped a notification about a picture, opens this picture. */
  private navByNotification({ pictures = [] }: PhotoBookTO): void {
    if (!this.parentId() || this.wasPictureFromNotificationOpened) return;
    this.wasPictureFromNotificationOpened = true;
    const index = pictures.findIndex(({ id }) => id === parseRecordId(this.id()));
    // Waits until `pictures` has been updated, because the dialog displays these pictures.
    if (index >= 0) setTimeout(() => void this.showModal(index));
  }
}
