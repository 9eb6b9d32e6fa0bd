import { Component, input } from '@angular/core';
import { ui } from '../../shared/ui';
import type { CmsFolderTO } from './records';

/** A folder or a document in a list: its icon and name, and the lines put inside. */
@Component({
  selector: 'app-document-row',
  imports: [ui],
  template: `
    <ion-item button lines="inset">
      <img slot="start" [src]="of().mimeTypeIcon" alt="" loading="lazy" />
      <ion-label class="ion-text-wrap">
        <h3>{{ name() || of().name }}</h3>
        <ng-content />
      </ion-label>
    </ion-item>
  `,
  styles: `
    img {
      width: 40px;
      height: 40px;
      object-fit: contain;
    }
    h3 {
      font-weight: 600;
      overflow-wrap: anywhere;
    }
  `,
})
export class DocumentRow {
  readonly of = input.required<Partial<Pick<CmsFolderTO, 'name' | 'mimeTypeIcon'>>>();
  /** In place of the record's own name. */
  readonly name = input<string>();
}
