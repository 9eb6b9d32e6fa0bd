import { Component, computed, effect, inject, input, linkedSignal, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chatboxOutline, shareOutline, trash } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { ShareSheet } from '../../../platform/share';
import type { CommentTO } from '../../../records/records';
import { Deletion } from '../../../services/deletion';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Permissions } from '../../../services/permissions';
import { Api, path } from '../../../services/server/api';
import { PictureZoom } from '../../../shared/files/picture-zoom';
import { onRefresh } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import type { PhotoBookPictureTO } from '../records';

addIcons({ chatboxOutline, shareOutline, trash });

/** Shows the pictures of an album in full screen. Returns `true` if a picture has been deleted. */
@Component({
  selector: 'page-photo-book-picture-detail',
  imports: [ui, PictureZoom, TranslatePipe],
  templateUrl: './photo-book-picture-detail.html',
  styleUrl: './photo-book-picture-detail.scss',
})
export class PhotoBookPictureDetail {
  /** The pictures of the album. This page also updates the number of comments in these objects. */
  readonly selectedPhotoBookPictures = input<readonly PhotoBookPictureTO[]>([]);
  readonly index = model(0);
  /** Called with the index of the displayed picture whenever the user moves to another picture. */
  readonly follow = input<(index: number) => void>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly deletion = inject(Deletion);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly shareSheet = inject(ShareSheet);

  protected readonly manager = inject(Permissions).hasPermission('MANAGER_PHOTOBOOK');
  protected readonly largePictureUrls = computed(() =>
    this.selectedPhotoBookPictures().map(({ pictureLarge }) => pictureLarge),
  );
  protected readonly smallPictureUrls = computed(() =>
    this.selectedPhotoBookPictures().map(({ pictureSmall }) => pictureSmall),
  );
  private readonly displayedPicture = computed(() => this.selectedPhotoBookPictures()[this.index()]);
  protected readonly commentCount = linkedSignal(() => this.displayedPicture()?.commentCount ?? 0);

  /** The picture whose comments were opened last. */
  private lastCommentedPicture?: PhotoBookPictureTO;

  constructor() {
    effect(() => this.follow()?.(this.index()));
    // A comment may still be pending when the comments dialog closes, so the number of comments is updated again later.
    onRefresh(() => this.reloadCommentCount());
  }

  protected dismiss(): void {
    void this.navigation.close();
  }

  protected async presentCommentsModal(isCommenting = false): Promise<void> {
    this.lastCommentedPicture = this.displayedPicture();
    const { id: pictureId } = this.lastCommentedPicture;
    if (await this.navigation.openModal('PhotoBookPictureCommentsPage', { pictureId, isCommenting })) {
      void this.messages.presentToast('Esta foto não existe mais', 'danger');
      return this.navigation.close(true);
    }
    this.reloadCommentCount();
  }

  protected async shareFile(): Promise<void> {
    await this.busy.run(
      this.shareSheet.shareFile(this.displayedPicture().pictureLarge),
      'Erro ao compartilhar',
    );
  }

  protected async deletePicture(): Promise<void> {
    const request = this.api.send('DELETE', path`/photoBook/picture/${this.displayedPicture().id}`);
    if (await this.deletion.confirmAndDelete(request, { successMessage: 'Foto excluída com sucesso' }))
      await this.navigation.close(true);
  }

  private reloadCommentCount(): void {
    const picture = this.lastCommentedPicture;
    if (!picture) return;
    this.api.getList<CommentTO>(path`/photoBook/${picture.id}/comments`).subscribe({
      next: ({ length }) => {
        picture.commentCount = length;
        if (this.displayedPicture() === picture) this.commentCount.set(length);
      },
      error: console.error,
    });
  }
}
