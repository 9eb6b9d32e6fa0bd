import { inject, Service } from '@angular/core';
import { Navigation } from './navigation';

export interface Photo {
  address: string;
  /** The address for sharing, if it differs from `address`. */
  downloadAddress?: string;
  title?: string;
  /** The picture's data. Needed for sharing if other apps have no access to the picture's address. */
  content?: Blob;
}

/** Displays photos full-screen, with a button to share them. */
@Service()
export class PhotoViewer {
  private readonly navigation = inject(Navigation);

  async show(photos: Photo | readonly Photo[], index = 0): Promise<void> {
    const { PhotoView } = await import('../shared/files/photo-view');
    await this.navigation.openDialog(
      PhotoView,
      { photos: [photos].flat(), index },
      { cssClass: 'photo-viewer' },
    );
  }
}
