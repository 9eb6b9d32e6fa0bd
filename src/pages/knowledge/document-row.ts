import { Component, input, signal } from '@angular/core';
import { addIcons } from 'ionicons';
import { documentOutline } from 'ionicons/icons';
import { ui } from '../../shared/ui';
import type { CmsFolderTO } from './records';

addIcons({ documentOutline });

/** A folder or document in a list, with its icon and name. Content between the tags appears below the name. */
@Component({
  selector: 'app-document-row',
  imports: [ui],
  template: `
    <ion-item button lines="inset">
      @if (document().mimeTypeIcon && !hasIconFailedToLoad()) {
        <img
          slot="start"
          [src]="document().mimeTypeIcon"
          alt=""
          loading="lazy"
          (error)="hasIconFailedToLoad.set(true)"
        />
      } @else {
        <ion-icon slot="start" name="document-outline" aria-hidden="true" />
      }
      <ion-label class="ion-text-wrap">
        <h3>{{ displayName() || document().name }}</h3>
        <ng-content />
      </ion-label>
    </ion-item>
  `,
  styles: `
    img,
    ion-icon {
      width: 40px;
      height: 40px;
      object-fit: contain;
    }
    ion-icon {
      color: var(--ion-color-medium);
    }
    h3 {
      overflow-wrap: anywhere;
    }
  `,
})
export class DocumentRow {
  readonly document = input.required<Partial<Pick<CmsFolderTO, 'name' | 'mimeTypeIcon'>>>();
  /** The name to display instead of the folder's own name, for example a translation. */
  readonly displayName = input<string>();

  /** True if the icon failed to load. The server has icons only for common file types. */
  protected readonly hasIconFailedToLoad = signal(false);
}
