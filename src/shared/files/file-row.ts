import { Component, inject, input } from '@angular/core';
import { FileOpener } from '../../navigation/file-opener';
import type { FileTO } from '../../records/records';
import { ui } from '../ui';
import { FileNamePipe } from './file-name';
import { FileThumbnail } from './file-thumbnail';

/** A stored file in a list. A tap opens the file. */
@Component({
  selector: 'app-file-row',
  imports: [ui, FileNamePipe, FileThumbnail],
  template: `
    <ion-item button [detail]="false" (click)="fileOpener.open(file())">
      <app-file-thumbnail slot="start" [file]="file()" [typeIconAddress]="file().mimeTypeIcon" />
      <ion-label class="ion-text-wrap">{{ file() | fileName }}</ion-label>
    </ion-item>
  `,
  styles: `
    app-file-thumbnail {
      margin-block: 8px;
    }
  `,
})
export class FileRow {
  readonly file = input.required<FileTO>();

  protected readonly fileOpener = inject(FileOpener);
}
