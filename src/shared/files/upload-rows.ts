import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { close, refresh } from 'ionicons/icons';
import type { UploadList } from '../../services/files/uploader';
import { ui } from '../ui';
import { UploadRow } from './upload-row';

addIcons({ close, refresh });

/** The running and failed uploads, with buttons to retry and to cancel. Uploads that have not started are hidden. */
@Component({
  selector: 'app-upload-rows',
  imports: [ui, TranslatePipe, UploadRow],
  template: `
    @for (upload of visibleUploads(); track upload) {
      <app-upload-row [upload]="upload">
        @if (upload.canUserRetry()) {
          <ion-button
            size="default"
            fill="clear"
            [attr.aria-label]="'Tentar novamente' | translate"
            (click)="list().startOrRetryUpload(upload)"
          >
            <ion-icon slot="icon-only" name="refresh" />
          </ion-button>
        }
        @if (upload.stage() !== 'final') {
          <ion-button
            size="default"
            fill="clear"
            color="medium"
            [attr.aria-label]="'Cancelar envio' | translate"
            (click)="list().cancelAndRemoveUpload(upload)"
          >
            <ion-icon slot="icon-only" name="close" />
          </ion-button>
        }
      </app-upload-row>
    }
  `,
  styles: ':host { display: block }',
})
export class UploadRows<StoredFile> {
  readonly list = input.required<UploadList<StoredFile>>();
  protected readonly visibleUploads = computed(() =>
    this.list()
      .all()
      .filter((upload) => upload.stage() !== 'ready'),
  );
}
