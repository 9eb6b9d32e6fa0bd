import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { close, documentOutline } from 'ionicons/icons';
import { FileOpener } from '../../services/file-opener';
import { UploadRows } from '../../shared/file-field/upload-rows';
import { ui } from '../../shared/ui';
import type { NewFiles } from './new-files';

addIcons({ close, documentOutline });

/** The files that a ticket is still to get. */
@Component({
  selector: 'app-new-file-rows',
  imports: [ui, TranslatePipe, UploadRows],
  template: `
    @for (file of files().described(); track file) {
      <ion-item>
        <ion-icon slot="start" name="document-outline" color="primary" aria-hidden="true" />
        <button type="button" (click)="opener.open({ name: file.name, secureS3Url: file.address })">
          {{ file.description }}
        </button>
        <ion-button
          slot="end"
          size="default"
          fill="clear"
          color="danger"
          [attr.aria-label]="('Excluir' | translate) + ' ' + file.description"
          (click)="files().remove(file)"
        >
          <ion-icon slot="icon-only" name="close" />
        </ion-button>
      </ion-item>
    }
    <app-upload-rows [list]="files().uploads" />
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      flex: 1;
      min-width: 0;
      min-height: 48px;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
      overflow-wrap: anywhere;
      cursor: pointer;
    }
  `,
})
export class NewFileRows {
  readonly files = input.required<NewFiles>();
  protected readonly opener = inject(FileOpener);
}
