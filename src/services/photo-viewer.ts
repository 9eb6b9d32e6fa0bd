import { inject, Service } from '@angular/core';
import { Overlays } from './overlays';

export interface Photo {
  address: string;
  title?: string;
  /** The bytes, where the address alone does not give them to others. */
  content?: Blob;
}

/** Shows a photo over the whole screen, with a way to pass it on. */
@Service()
export class PhotoViewer {
  private readonly overlays = inject(Overlays);

  async show(photo: Photo): Promise<void> {
    const { PhotoView } = await import('../shared/photo-view');
    const modal = await (
      await this.overlays.modals()
    ).create({
      component: PhotoView,
      componentProps: { photo },
      cssClass: 'photo-viewer',
    });
    await modal.present();
  }
}
