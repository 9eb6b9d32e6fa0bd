import { Component, computed, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { documentOutline, videocam } from 'ionicons/icons';
import { findPictureAddress, isDisplayablePicture } from '../../navigation/file-opener';
import { getFileKind } from '../../records/file-kind';
import type { FileTO } from '../../records/records';
import { ui } from '../ui';

addIcons({ documentOutline, videocam });

/** A small picture of a stored file. Files that are not pictures have an icon. */
@Component({
  selector: 'app-file-thumbnail',
  imports: [ui],
  template: `
    <ion-thumbnail>
      @if (address(); as address) {
        <img [src]="address" alt="" loading="lazy" />
      } @else {
        <ion-icon color="primary" aria-hidden="true" [name]="isVideo() ? 'videocam' : 'document-outline'" />
      }
    </ion-thumbnail>
  `,
  styles: `
    ion-thumbnail {
      --size: var(--thumbnail-size, 44px);
      --border-radius: 6px;

      display: grid;
      place-items: center;
      background: var(--ion-color-light);
    }
    ion-icon {
      font-size: 1.375rem;
    }
    img {
      object-fit: cover;
    }
  `,
})
export class FileThumbnail {
  readonly file = input.required<FileTO>();
  /** The address of the server's icon for this type of file. Without it, the app's own icon is displayed. */
  readonly typeIconAddress = input<string>();

  protected readonly address = computed(() =>
    isDisplayablePicture(this.file()) ? findPictureAddress(this.file()) : this.typeIconAddress(),
  );
  protected readonly isVideo = computed(
    () => getFileKind({ type: this.file().mimeType, name: this.file().name }) === 'video',
  );
}
