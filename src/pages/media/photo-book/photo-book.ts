import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, imagesOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Permissions } from '../../../services/permissions';
import { Api } from '../../../services/server/api';
import { PublicationCard } from '../../../shared/article/publication-card';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { PictureUploads } from '../picture-uploads';
import type { PhotoBookTO } from '../records';

addIcons({ createOutline, imagesOutline });

/** The company's photo albums, newest first. */
@Component({
  selector: 'page-photo-book',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PodHeader, PublicationCard, TranslatePipe],
  templateUrl: './photo-book.html',
  styleUrl: './photo-book.scss',
})
export class PhotoBook {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly manager = inject(Permissions).hasPermission('MANAGER_PHOTOBOOK');
  protected readonly albums = new PagedList<PhotoBookTO>(
    10,
    (first, pagesize) => this.api.get('/photoBook/list', { first, pagesize }),
    { storageKey: 'photoBookList' },
  );

  constructor() {
    // Creating this service resumes the uploads that were interrupted when the app was closed.
    inject(PictureUploads);
  }

  protected openAlbum({ id }: PhotoBookTO): void {
    this.albums.changeRows((albums) =>
      albums.map((album) => (album.id === id ? { ...album, newEntity: false, read: true } : album)),
    );
    void this.navigation.push('PhotoBookDetail', { id });
  }

  protected async createAndOpenAlbum(): Promise<void> {
    const album: PhotoBookTO | undefined = await this.navigation.openModal('PhotoBookFormPage');
    if (!album) return;
    this.albums.reloadAndScrollToTop();
    await this.navigation.push('PhotoBookDetail', { id: album.id });
  }
}
