import { Component, inject, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { documentOutline } from 'ionicons/icons';
import { FileOpener } from '../../services/file-opener';
import { UploadRows } from '../../shared/file-field/upload-rows';
import { RemoveButton } from '../../shared/remove-button';
import { ui } from '../../shared/ui';
import type { NewFiles } from './new-files';

addIcons({ documentOutline });

/** The files that a ticket is still to get. */
@Component({
  selector: 'app-new-file-rows',
  imports: [ui, RemoveButton, UploadRows],
  template: `
    @for (file of files().described(); track file) {
      <ion-item>
        <ion-icon slot="start" name="document-outline" color="primary" aria-hidden="true" />
        <button type="button" (click)="opener.open({ name: file.name, secureS3Url: file.address })">
          {{ file.description }}
        </button>
        <app-remove-button
          slot="end"
          label="Excluir"
          [of]="file.description"
          (click)="files().remove(file)"
        />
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
