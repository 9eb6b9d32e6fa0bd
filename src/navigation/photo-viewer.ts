import { inject, Service } from '@angular/core';
import { Navigation } from './navigation';

export interface Photo {
  address: string;
  title?: string;
  /** The bytes, where the address alone does not give them to others. */
  content?: Blob;
}

/** Shows photos over the whole screen, with a way to pass them on. */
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
