import { Component, computed, inject, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { documentOutline, videocam } from 'ionicons/icons';
import { FileOpener, findPictureAddress, isDisplayablePicture } from '../../navigation/file-opener';
import { getFileKind } from '../../records/file-kind';
import type { FileTO } from '../../records/records';
import { ui } from '../ui';
import { FileNamePipe } from './file-name';

addIcons({ documentOutline, videocam });

/** A stored file in a list. A tap opens the file. */
@Component({
  selector: 'app-file-row',
  imports: [ui, FileNamePipe],
  template: `
    <ion-item button [detail]="false" (click)="fileOpener.open(file())">
      <ion-thumbnail slot="start">
        @if (thumbnailAddress(); as address) {
          <img [src]="address" alt="" loading="lazy" />
        } @else {
          <ion-icon
            color="primary"
            aria-hidden="true"
            [name]="fileKind() === 'video' ? 'videocam' : 'document-outline'"
          />
        }
      </ion-thumbnail>
      <ion-label class="ion-text-wrap">{{ file() | fileName }}</ion-label>
    </ion-item>
  `,
  styles: `
    ion-thumbnail {
      --size: 44px;
      --border-radius: 6px;

      display: grid;
      place-items: center;
      margin-block: 8px;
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
export class FileRow {
  readonly file = input.required<FileTO>();

  protected readonly fileOpener = inject(FileOpener);
  protected readonly fileKind = computed(() =>
    getFileKind({ type: this.file().mimeType, name: this.file().name }),
  );
  protected readonly thumbnailAddress = computed(() =>
    isDisplayablePicture(this.file()) ? findPictureAddress(this.file()) : this.file().mimeTypeIcon,
  );
}
